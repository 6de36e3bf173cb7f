/*
 * Lays out printed lines by hand, passes them to linesMarkdown and compares the Markdown, to
 * settle when a line goes on with the block above it and when it begins another. The lines go in
 * as an array whose order need not follow y: y falls down a page and rises again at the next
 * column or page. Where a test sets no right edge itself, the number of characters gives it, so a
 * text's length decides how full its line is. In the result a blank line parts blocks, a single
 * break parts lines or items, and Chinese and Japanese lines meet without either.
 */
import { expect, test } from 'vitest'
import { linesMarkdown } from '../lines-markdown'
import type { PrintedLine } from '../printed-lines'

test.each([
  ['Hebrew', 'הוא היסס זמן רב ולבסוף לחץ על הכפתור', 'ואחר כך סגר את החלון.'],
  ['Hindi', 'यह तरीका सबके लिए आसान है, लेकिन इससे उन्हें', 'असुरक्षा महसूस होती है।'],
])('a sentence in %s goes on in a widely set line, and on the next page', (_, full, last) => {
  const line = (text: string, y: number, page: number): PrintedLine => {
    // The length counts code units, so a vowel sign in Hindi widens the line by 5 just as a letter
    // does.
    return { text, x: 50, end: 50 + 5 * text.length, y, size: 10, page }
  }
  const lines = [line(full, 700, 0), line(last, 680, 0), line(full, 650, 0), line(last, 700, 1)]
  expect(linesMarkdown(lines, '')).toBe(`${full}\n${last}\n\n${full}\n${last}`)
})

// Hebrew runs to the left, so a line that is too long sticks out at x and not at `end`.
test('a line of Hebrew that TeX set beyond the edge, since it is too long, goes on in the next one', () => {
  const full = 'בהשוואה לשנה שעברה הודעות הביטול נשלחו באנגלית בלבד לכל מי'
  const last = 'שביקש אותן אחרי השעה הזאת בלבד.'
  const texts = [full, last, last, full, last]
  const lines = texts.map((text, at): PrintedLine => {
    // The fourth line reaches 12 further left than the others; its right edge stays where its
    // length puts it. Taken for an indent, the odd x would part it from its last line.
    const x = at === 3 ? 38 : 50
    return { text, x, end: 50 + 5 * text.length, y: 700 - 15 * at, size: 10, page: 0 }
  })
  // The break at the end of two entries makes a blank line with the one from `join`: blocks of
  // two, one and two lines.
  expect(linesMarkdown(lines, '')).toBe([full, `${last}\n`, `${last}\n`, full, last].join('\n'))
})

/**
 * Breaks off within a sentence. Tests that need a line of the same width at a sentence's end swap
 * its last letter for a full stop.
 */
const ARABIC = 'تصل رسائل التذكير بعد موعد الإعادة مما يؤدي إلى غرامات غير عادلة في'
const ARABIC_END = 'الأسبوع الأول.'

const arabicLine = (text: string, y: number, page = 0): PrintedLine => {
  return { text, x: 50, end: 50 + 5 * text.length, y, size: 10, page }
}

// Each row gives what stands at the page's edge, as fields laid over a plain line, and the text
// that the second page has in its place.
test.each([
  ['a page’s number in Arabic figures', { text: '١', x: 300, end: 305, y: 40 }, '٢'],
  [
    'a header that is drawn behind the text',
    { text: 'دراسة', x: 160, end: 190, y: 740, size: 5 },
    '',
  ],
])('a sentence goes on behind %s', (_, running, next) => {
  // The row's fields come last and win; size 10 and page 0 remain where it names none.
  const below = { ...arabicLine('', 0), ...running }
  // An empty `next` falls back to the first page's text, as a header repeats itself while a page's
  // number changes.
  const second = { ...below, page: 1, text: next || below.text }
  // The first page's number or header stands between the halves of the sentence. `goesOn` turns
  // down a line right behind a running one, so being the next in the array can't join them.
  const lines = [arabicLine(ARABIC, 90), below, arabicLine(ARABIC_END, 700, 1), second]
  expect(linesMarkdown(lines, '')).toContain(`${ARABIC}\n${ARABIC_END}`)
})

test('behind a sentence, a last line of Arabic may stand as far below as others do within one', () => {
  // One character replaces another, so the line stays exactly as full as it was and only the stop
  // is new.
  const ended = `${ARABIC.slice(0, -1)}.`
  // The gaps are 13, 16.4, 30, 13 and 16.4. The first 16.4 stands within a sentence and shows that
  // a last line may lie this low; the second follows a full stop and has to be read the same way.
  // Only 30 parts paragraphs.
  const places = [700, 687, 670.6, 640.6, 627.6, 611.2]
  const texts = [ARABIC, ARABIC, ARABIC_END, ARABIC, ended, ARABIC_END]
  const lines = texts.map((text, at) => arabicLine(text, places[at]!))
  expect(linesMarkdown(lines, '')).toBe(
    [texts.slice(0, 3), texts.slice(3)].map((each) => each.join('\n')).join('\n\n'),
  )
})

test('below a line that begins with a figure, a paragraph may begin further in', () => {
  const ended = `43 ${ARABIC.slice(0, -1)}.`
  const texts = [ARABIC, ARABIC_END, ARABIC, ended, ARABIC, ARABIC_END]
  // Only x changes, 70 and 50 in turn, with 13 between all lines: nothing but the indent tells
  // where a paragraph begins.
  const lines = texts.map((text, at) => ({
    ...arabicLine(text, 700 - 13 * at),
    x: at % 2 ? 50 : 70,
  }))
  expect(linesMarkdown(lines, '')).toBe(
    [0, 2, 4].map((at) => texts.slice(at, at + 2).join('\n')).join('\n\n'),
  )
})

// All lines are 15 apart, so the step from 50 to 70 is the only sign. Lines of one paragraph are
// joined without a blank, which Chinese doesn't use between words.
test('Chinese paragraphs begin further in, without more space above them', () => {
  const line = (text: string, x: number, at: number): PrintedLine => {
    return { text, x, end: x + 10 * text.length, y: 700 - 15 * at, size: 10, page: 0 }
  }
  const first = ['研究人员没有打断参与者，只是在最后补', '充了几个问题，然后把记录整理成表格。']
  const second = ['多数人并不关心技术细节，他们只想尽快', '把事情办完。']
  const lines = [...first, ...second].map((text, at) => line(text, at % 2 ? 50 : 70, at))
  expect(linesMarkdown(lines, '')).toBe(`${first.join('')}\n\n${second.join('')}`)
})

// Japanese sets no small "ャ" at the beginning of a line, so "キャ" moves to the next one as a whole
// and needs room for two letters.
test('a letter from which no line parts the next one had no room for both behind a sentence', () => {
  const texts = [
    '父親の利用は週末に集中していたことが多い',
    '祖父母と共有したいという要望があった。',
    'キャンセル待ちの順番が見えない。',
  ]
  const lines = texts.map((text, at): PrintedLine => {
    return { text, x: 50, end: 50 + 10 * text.length, y: 700 - 15 * at, size: 10, page: 0 }
  })
  // The first line now ends at 259 and the second, of 19 letters, at 240. That leaves 19, room for
  // one letter of 10 but not for the 20 that "キャ" takes, so the second line counts as full and the
  // stop at its end begins no paragraph.
  lines[0]!.end += 9
  expect(linesMarkdown(lines, '')).toBe(texts.join(''))
})

test('a comma behind the edge of another page’s text leaves no room behind a full line', () => {
  const line = (text: string, y: number, page: number): PrintedLine => {
    return { text, x: 50, end: 50 + 10 * text.length, y, size: 10, page }
  }
  const full = '周末停车位不足是大家抱怨最多的事情也是最难的事情。'
  const next = '馆长认为预算问题比技术问题更难解决。'
  const hanging = '在城南分馆，部分参与者担心个人借阅记录会被别人看到，'
  // `full` has 25 characters and ends at 300; the hanging comma puts this edge at 311. Measured
  // against it, the first page's line would seem to have 11 left, enough for another character of
  // 10, and its sentence would look like a paragraph's end.
  const end = 50 + 10 * full.length + 11
  const lines = [line(full, 700, 0), line(next, 685, 0), { ...line(hanging, 700, 1), end }]
  expect(linesMarkdown(lines, '')).toContain(full + next)
  // Nor does a table beside it, seen by its lines.
  const row = { table: 't', cells: [{ id: 'c', columns: 1, rows: 1 }] }
  // A line with `told` goes through `addTold` and not `addSeen`; with `cell` set and level 0 it
  // begins a plain block, without the marks of a heading or an item.
  const told = { id: 'c', level: 0, items: [], cell: { id: 'c', row } }
  const cell = { ...line('备注', 660, 1), told }
  expect(linesMarkdown([...lines, cell], '')).toContain(full + next)
})

test('what somebody says on the next page stands behind the colon', () => {
  const line = (text: string, y: number, page: number): PrintedLine => {
    return { text, x: 50, end: 50 + 10 * text.length, y, size: 10, page }
  }
  // The index serves as the page too: the first line stands at the foot of page 0, the second at
  // the top of page 1.
  const texts = ['在城南分馆的走廊里，一位退休教师说：', '“我来这里也是为了见朋友”。']
  const lines = texts.map((text, page) => line(text, page ? 700 : 60, page))
  expect(linesMarkdown(lines, '')).toBe(texts.join(''))
})

// NOTE has a branch for each: a blank and then a letter, or a letter of a script without capitals
// right behind the figure.
test.each(['1 参与者的姓名均为化名。', '1参与者的姓名均为化名。'])(
  'a Chinese sentence goes on behind its page’s footnote, "%s"',
  (mark) => {
    const line = (text: string, y: number, page = 0, size = 10): PrintedLine => {
      return { text, x: 50, end: 50 + size * text.length, y, size, page }
    }
    // The first two have 18 characters each, so the second is a full line. It breaks within a
    // word, whose other half opens the next page.
    const texts = [
      '大多数参与者会先看价格，然后才阅读。',
      '赵敏说，她第一次打开应用时，完全不知',
      '道应该点哪里。',
    ]
    const [whole = '', start = '', rest = ''] = texts
    const note = line(mark, 80, 0, 8.6)
    // Both the note, in size 8.6, and the page's number stand between the halves of the sentence,
    // and both begin with "1". Neither may take the next page's line or end the paragraph for
    // good.
    const lines = [line(whole, 130), line(start, 115), note, line('1', 50), line(rest, 770, 1)]
    expect(linesMarkdown(lines, '')).toContain(`${start}${rest}`)
  },
)

// With 12 between all lines, only x and the signs can tell. Items begin at 60 and go on at 72,
// below their words; so the last text, at 60 like the items' numbers, belongs to none of them.
test('text set as tightly as the list above it is no item: others go on below their words', () => {
  const texts: [string, number][] = [
    ['— les étiquettes avec les noms de toutes les pièces, dans', 60],
    ['l’ordre habituel', 72],
    ['— de quoi boire', 60],
    ['Ce qui compte pour eux est simple : que quelqu’un décroche.', 50],
    ['1. Who helped you, and what did they do?', 60],
    ['2. When did you last speak with the landlord, and what for,', 60],
    ['or was it someone else?', 72],
    ['3. What did it cost?', 60],
    ['Half of them didn’t trust the desk in the hall, and said it.', 60],
  ]
  const lines = texts.map(([text, x], at): PrintedLine => {
    return { text, x, end: x + 5 * text.length, y: 700 - 12 * at, size: 10, page: 0 }
  })
  const blocks = linesMarkdown(lines, '').split('\n\n')
  // The dash and its blank are cut off, since Markdown's own "- " takes their place. An item's
  // further line is indented by two, and the next item follows without a blank line.
  expect(blocks[0]).toBe(`- ${texts[0]![0].slice(2)}\n  ${texts[1]![0]}\n- de quoi boire`)
  expect(blocks[1]).toMatch(/^Ce qui/)
  expect(blocks.at(-1)).toBe(texts[8]![0])
})

// Paragraphs begin at 70 and go on at 50, while items stand at 60. The text below the list is thus
// further in than the items, yet it is a paragraph's first line and not the rest of the second
// item.
test('Thai footnotes with plain figures are apart, and a paragraph further in is no part of the list above', () => {
  const texts: [text: string, x: number, size?: number][] = [
    ['ผู้ป่วยส่วนใหญ่มาถึงคลินิกก่อนเวลาเปิดเกือบหนึ่งชั่วโมงเพื่อรับบัตร', 70],
    ['คิว', 50],
    ['พยาบาลต้องตอบคำถามเดิมซ้ำทางโทรศัพท์ตลอดเช้า และจดลงสมุดก่อน', 70],
    ['พิมพ์', 50],
    ['1. เพิ่มเก้าอี้', 60],
    ['2. ส่งยาทางไปรษณีย์', 60],
    ['คนวัยทำงานขอให้เปิดบริการในวันเสาร์', 70],
    ['1ตอบได้มากกว่าหนึ่งข้อ', 50, 8],
    ['2ไม่รวมผู้ป่วยฉุกเฉิน', 50, 8],
  ]
  const lines = texts.map(([text, x, size = 10], at): PrintedLine => {
    // Vowel signs and tone marks above or below a letter take no room, so they are left out of the
    // width; counted, they would make lines with many of them look too full.
    const end = x + (size / 2) * text.replace(/\p{M}/gu, '').length
    return { text, x, end, y: 700 - 15 * at, size, page: 0 }
  })
  const blocks = linesMarkdown(lines, '').split('\n\n')
  expect(blocks.slice(-3)).toEqual(texts.slice(-3).map(([text]) => text))
})

// Two lines have a single gap between them, so no other gap shows what is usual in this text; 23
// and 25 at size 10 must be wide enough by themselves.
test.each([25, 23])('two paragraphs of Thai stay two where each has one line, %d apart', (gap) => {
  const texts = ['คุณแม่แยกจดหมายบนโต๊ะ', 'ส่วนโฆษณาทิ้งโดยไม่อ่าน']
  const lines = texts.map((text, at): PrintedLine => {
    return { text, x: 50, end: 50 + 5 * text.length, y: 700 - gap * at, size: 10, page: 0 }
  })
  expect(linesMarkdown(lines, '')).toBe(texts.join('\n\n'))
})

test('a Thai paragraph ends where more space follows, however full its last line is', () => {
  const full = 'ผู้วิจัยไม่ได้ขัดจังหวะและถามคำถามเพิ่มเติมในตอนท้าย'
  // The gaps are 15 but for 23 between the fourth line and the fifth. As all lines end at 350,
  // none looks like a last one, and the space alone makes two blocks.
  const ys = [700, 685, 670, 655, 632, 617]
  const lines = ys.map((y): PrintedLine => ({ text: full, x: 50, end: 350, y, size: 10, page: 0 }))
  expect(linesMarkdown(lines, '').split('\n\n')).toHaveLength(2)
})

// Five of the seven lines are items 70 wide, while the first line is 200. Such short lines mustn't
// become the measure of a full one, nor the close list below cut the sentence at its comma.
test('a Chinese sentence goes on behind a comma, also above a list of short items', () => {
  const texts = ['研究人员没有打断参与者的话只是在最后补，', '充了几个问题。']
  const items = ['1. 记录原话', '2. 准备录音', '3. 整理笔记', '4. 提前到达', '5. 备份文件']
  const lines = [...texts, ...items].map((text, at): PrintedLine => {
    return { text, x: 50, end: 50 + 10 * text.length, y: 700 - 15 * at, size: 10, page: 0 }
  })
  expect(linesMarkdown(lines, '')).toContain(texts.join(''))
})

// Without a second line in any item, nothing shows where an item's words would go on. The step
// back from 85 to 70 has to be enough, since the gap stays 12.
test('a text that stands further out than a numbered list is no part of it, where no item has a second line', () => {
  const texts: [string, number][] = [
    ['1. Who helped you?', 85],
    ['2. When did you last speak with the landlord?', 85],
    ['Half of them didn’t trust the desk in the hall.', 70],
  ]
  const lines = texts.map(([text, x], at): PrintedLine => {
    return { text, x, end: x + 5 * text.length, y: 700 - 12 * at, size: 10, page: 0 }
  })
  expect(linesMarkdown(lines, '').split('\n\n').at(-1)).toBe(texts[2]![0])
})

// The number stands only 12 below the note. BULLET passes over a dash that is followed by up to
// three digits and a closing dash, so "– 2 –" is no item either.
test('a page’s number is no part of the footnote that stands right above it', () => {
  const line = (text: string, y: number, page = 0): PrintedLine => {
    return { text, x: 50, end: 50 + 5 * text.length, y, size: 10, page }
  }
  const lines = [
    line('1 All names were changed.', 62),
    line('– 2 –', 50),
    line('They left.', 700, 1),
  ]
  expect(linesMarkdown(lines, '')).toBe('1 All names were changed.\n\n– 2 –\n\nThey left.')
})

test('the first line of a page is no header where all lines stand far apart', () => {
  const line = (text: string, y: number, page: number): PrintedLine => {
    return { text, x: 50, end: 50 + 5 * text.length, y, size: 10, page }
  }
  const texts = [
    'سنحذف التسجيلات الصوتية خلال ستة أشهر من انتهاء',
    'المشروع، واللافت أن الشباب أيضا اشتكوا من تعقيد',
    'رمز التحقق، ولذلك يطلب كبار السن من أبنائهم هذا',
    'التسجيل بدلا منهم.',
  ]
  // The y are 112 and 80, then 790 and 758 on the next page: 32 each time, more than three times
  // the size. Only the 58 down to the last line is wider than usual, so the third line mustn't be
  // set apart as a header for the space below it.
  const lines = texts.map((text, at) => line(text, at < 2 ? 112 - 32 * at : 854 - 32 * at, at >> 1))
  const next = line('الخطوات التالية', 700, 1)
  expect(linesMarkdown([...lines, next], '')).toBe(`${texts.join('\n')}\n\n${next.text}`)
})

// Neither a larger line nor a short one that ends the paragraph may be skipped to reach the text
// below it, which must stay behind the line it follows on its page.
test.each([
  ['heading', 'การใช้แอปพลิเคชัน', 14],
  ['end of its own paragraph', 'ในตอนเช้าของทุกวัน', 10],
])('a Thai sentence at a page’s end goes on behind no %s, nor in a caption', (_, first, larger) => {
  const line = (text: string, y: number, page: number, size = 10): PrintedLine => {
    return { text, x: 50, end: 50 + 5 * text.length, y, size, page }
  }
  const last = 'ผู้ป่วยส่วนใหญ่มาถึงคลินิกก่อนเวลาเปิดเกือบหนึ่งชั่วโมงเพื่อรับบัตรคิว'
  const text = 'หมอใช้เวลาคุยกับคนไข้เฉลี่ยเพียงหกนาที และตัวหนังสือบนหน้าจอเล็กเกินไป'
  const next = [line(first, 700, 1, larger), line(text, 670, 1), line(text, 655, 1)]
  const read = linesMarkdown([line(last, 115, 0), line(last, 100, 0), ...next], '')
  // "หมอ" begins `text` and occurs in no other line, so its place shows where that paragraph was
  // put.
  expect(read.indexOf(first)).toBeLessThan(read.indexOf('หมอ'))
  const caption = line('ตารางที่ 1: บทสรุป', 700, 1)
  expect(linesMarkdown([line(last, 115, 0), line(last, 100, 0), caption], '')).toMatch(
    /คิว\n\nตารางที่ 1: บทสรุป$/,
  )
})

// The header stands on one page only, so no repetition gives it away.
test('a sentence goes on below the header that only the second page has', () => {
  const line = (text: string, y: number, page: number): PrintedLine => {
    return { text, x: 50, end: 50 + 5 * text.length, y, size: 10, page }
  }
  const lines = [
    line('The office opens at eight, but the queue begins', 92, 0),
    line('much earlier, and then everybody waits for their', 80, 0),
    line('Guide for caretakers', 790, 1),
    line('turn, as they said.', 754, 1),
    line('Next steps', 724, 1),
  ]
  // The header comes first on its page and in the array, yet the result has it behind the
  // sentence, which stays whole.
  expect(linesMarkdown(lines, '')).toMatch(
    /for their\nturn, as they said\.\n\nGuide for caretakers\n\nNext steps$/,
  )
})

test('a sentence goes on behind a capital at a page’s end, as "I" is', () => {
  const texts = ['Most of them had waited for an hour by then, and I', 'asked what they did.']
  const lines = texts.map((text, page): PrintedLine => {
    return { text, x: 50, end: 50 + 5 * text.length, y: page ? 700 : 60, size: 10, page }
  })
  expect(linesMarkdown(lines, '')).toBe(texts.join('\n'))
})

// The sentences break off at "read", so the last one on each page is open to more. The footer lies
// 28 below it, where the lines are 20 apart.
test('a footer close below a sentence that goes on is no part of it', () => {
  const words = ['nurses', 'people', 'guests']
  const page = (number: number): PrintedLine[] =>
    [0, 1, 2, 3, 4].map((at) => {
      // The three words have six letters each, so all these lines are equally wide, while their
      // texts differ from page to page. Only the footers resemble each other.
      const full = `Then ${at + 3} of the ${words[number]} agreed that nobody read`
      const text = at === 4 ? `Page ${number + 1} of 3` : full
      const y = 140 - 20 * at - (at === 4 ? 8 : 0)
      return { text, x: 50, end: 50 + 5 * text.length, y, size: 10, page: number }
    })
  const blocks = linesMarkdown([...page(0), ...page(1), ...page(2)], '').split('\n\n')
  expect(blocks.filter((block) => block.includes('Page'))).toEqual([
    'Page 1 of 3',
    'Page 2 of 3',
    'Page 3 of 3',
  ])
})

test('the number of a heading in the next column, or of a footnote, begins a new text', () => {
  const line = (text: string, x: number, y: number, size = 10): PrintedLine => {
    return { text, x, end: x + 5 * text.length, y, size, page: 0 }
  }
  const full = 'We asked them where they would look first, and'
  const heading = [line('6. Costs', 350, 700), line(`${full} why.`, 350, 686)]
  // The column goes first in the array though the heading stands higher: y jumps from 134 to 700
  // on the same page, as it does at the top of a next column.
  const column = [
    line(full, 50, 146),
    line('nobody had read the letters that we wrote them.', 50, 134),
  ]
  expect(linesMarkdown([...column, ...heading], '')).toContain('them.\n\n6. Costs')
  // The sentence above ends in "and" and the note is just 12 below it. What parts them is its
  // number and its size, 9 below 10.
  const note = line('1 Most of them were nurses.', 50, 134, 9)
  expect(linesMarkdown([line(full, 50, 146), note], '')).toBe(`${full}\n\n${note.text}`)
})

test('a full line right below the last row of a table begins a paragraph', () => {
  const line = (text: string, at: number, isRow = false): PrintedLine => {
    return { text, x: 50, end: 50 + 5 * text.length, y: 700 - 15 * at, size: 10, page: 0, isRow }
  }
  const rows = ['Surgery 733', 'Archive 136']
  const text = ['It surprised nobody in the team that the costs were', 'never discussed.']
  // Rows and text are all 15 apart; the rows differ by `isRow` and a second cell at 90. Without
  // these marks the table's last row would take the paragraph's first line.
  const lines = [
    ...rows.map((row, at) => ({ ...line(row, at, true), cell: 90 })),
    ...text.map((each, at) => line(each, rows.length + at)),
  ]
  expect(linesMarkdown(lines, '')).toBe(`${rows.join('\n')}\n\n${text.join('\n')}`)
})

/**
 * A line of which a row states only what matters to it; the test fills in the rest.
 */
type Drawn = Partial<PrintedLine> & { text: string }
const FULL = 'Several of them told us that nobody reads the letter.'
/**
 * The name ends at 60 and the words begin at 90, as in an interview where speakers stand in a
 * column of their own.
 */
const row = (name: string, text: string): Drawn => {
  return { text: `${name} ${text}`, cell: 90, firstCell: { text: name, end: 60, next: 90 } }
}

// Each row has the lines above and then the one that must begin a paragraph. All are 12 apart, so
// something else has to tell: an indent, a smaller size, a caption, an address or a name.
test.each<[string, Drawn[], Drawn]>([
  [
    'a first line further in, behind an address',
    [
      { text: FULL, x: 65 },
      { text: 'They left.' },
      { text: FULL, x: 65 },
      { text: 'https://a.org/19' },
    ],
    { text: FULL, x: 65 },
  ],
  ['code, in smaller letters', [{ text: FULL }], { text: 'import pandas', size: 9 }],
  ['a caption', [{ text: FULL }], { text: 'Table 2: Costs' }],
  ['a French caption', [{ text: FULL }], { text: 'Tableau 2 : Coûts' }],
  [
    'what follows the rest of an address',
    [{ text: 'Nobody has read all of it: https://example.org/data/' }, { text: 'visits/19' }],
    { text: 'Kind regards' },
  ],
  ['the text below a title as long as a line', [{ text: FULL, size: 10.5 }], { text: FULL }],
  [
    'a first line further in, below the items of a list',
    [
      ...[{ text: FULL, x: 65 }, { text: 'They left.' }],
      ...['1. fewer forms', '2. a sign', '3. one number for all that anybody may ask'].map(
        (text) => ({
          ...{ text, x: 65 },
        }),
      ),
    ],
    { text: FULL, x: 65 },
  ],
  [
    'a greeting below what was said beside names',
    [row('I:', 'And then?'), row('P3:', 'They never read it, they said.')],
    { text: 'Kind regards' },
  ],
  ['what was said beside a name', [{ text: 'Interviewer' }], row('I:', 'And then?')],
])('without more space above it, a paragraph begins with %s', (_, above, below) => {
  const lines = [...above, below, { text: FULL }].map((line, at): PrintedLine => {
    const x = line.x ?? 50
    // The line is spread last, so its own x or size wins over the defaults; `end` is reckoned from
    // that x, and FULL at 50 thus ends at 315.
    return { x, end: x + 5 * line.text.length, y: 700 - 12 * at, size: 10, page: 0, ...line }
  })
  expect(linesMarkdown(lines, '')).toContain(`${above.at(-1)!.text}\n\n${below.text}`)
})

test('where paragraphs begin further in, a line at the left of the next page goes on behind a sentence', () => {
  // It ends in a full stop, and all seven lines repeat it, so punctuation can't tell the
  // paragraphs apart; only places and widths do.
  const full = 'קבוצות קטנות ענו על השאלות בקצרה ובלי לחשוב הרבה לפני כן.'
  const places: [x: number, y: number][] = [
    [70, 130],
    [50, 115],
    [70, 100],
    [50, 85],
    [50, 700],
    [70, 685],
    [50, 670],
  ]
  const lines = places.map(([x, y], at): PrintedLine => {
    // The second and the fifth line are short and end their paragraphs. The fourth is full, so the
    // fifth, at 50 on the next page, goes on with it although a sentence has just ended: blocks of
    // 2, 3 and 2.
    const end = at === 1 || at === 4 ? 200 : 350
    return { text: full, x, end, y, size: 10, page: at < 4 ? 0 : 1 }
  })
  const blocks = linesMarkdown(lines, '').split('\n\n')
  expect(blocks.map((block) => block.split('\n').length)).toEqual([2, 3, 2])
})

test('lines that stand further apart than those of the form above them begin a paragraph', () => {
  const lines = ['Phone: 0873', 'Role: Kitchen', FULL, FULL, FULL, FULL].map(
    (text, at): PrintedLine => {
      // The form's lines are 14 apart, the paragraph's 24, and 22 lies between both. That is less
      // than within the paragraph, so it must be held against the 14 above it.
      const y = 700 - (at < 2 ? 14 * at : 24 * at - 12)
      return { text, x: 50, end: 50 + 5 * text.length, y, size: 10, page: 0 }
    },
  )
  expect(linesMarkdown(lines, '')).toMatch(/^Phone: 0873\nRole: Kitchen\n\nSeveral/)
})

// Only the first pair belongs together, as its bracket is still open. The others are apart even
// where no full stop ends the column: behind an address, a greeting or a name.
test.each([
  ['nobody had read any of the letters (8.5', '%).', false],
  ['nobody had read any of the letters.', 'The others had left.', true],
  ['They are at https://example.org/1', 'Surgery', true],
  ['//example.org/data/visits/1', 'Thanks', true],
  ['With kind regards', 'Ann Lee', true],
  ['They all are at https:', 'In the second week, some came', true],
  ['Kind regards', '__________', true],
])('a column ends in %j, the next begins with %j', (last, first, isApart) => {
  const line = (text: string, x: number, y: number): PrintedLine => {
    return { text, x, end: x + 5 * text.length, y, size: 10, page: 0 }
  }
  const column = [line('We asked them where they would look, but', 50, 112), line(last, 50, 100)]
  const lines = [...column, line(first, 350, 700), line('They said so.', 350, 670)]
  // Takes out the backslashes that escape signs in Markdown, so that the plain texts can be looked
  // up.
  const markdown = linesMarkdown(lines, '').replaceAll('\\', '')
  expect(markdown).toContain(`${last}${isApart ? '\n\n' : '\n'}${first}`)
})

test('a text that is set more widely than the quotes above it keeps its sentences whole', () => {
  const quote = [
    '“We never read any of it, and then',
    'nobody told us to do so, as far as',
    'I know, nor did we ask for any.”',
  ]
  const wide = [
    'Several of them told us that nobody',
    'reads the letter, nor the one (n =',
    '44). All that they had seen was that',
    'Reception has it, as they said.',
  ]
  const lines = [...quote, ...quote, ...quote, ...wide].map((text, at): PrintedLine => {
    // Nine lines of quotes are 14 apart, then four are 21.5 apart, the first of these included.
    // Measured by the quotes, each of the four would be a paragraph; "44)." and the capital of
    // "Reception" make two of them look like beginnings besides.
    const y = 700 - (at < 9 ? 14 * at : 112 + 21.5 * (at - 8))
    return { text, x: 50, end: 50 + 5 * text.length, y, size: 10, page: 0 }
  })
  expect(linesMarkdown(lines, '').split('\n\n').at(-1)).toBe(wide.join('\n'))
})

test('a footnote goes on below the next column, though it is narrower than the text', () => {
  const line = (text: string, x: number, y: number, size = 10): PrintedLine => {
    return { text, x, end: x + (size / 2) * text.length, y, size, page: 0 }
  }
  const column = (x: number) => [line(FULL, x, 700), line(FULL, x, 688), line('They left.', x, 676)]
  const notes = [line('² It became clear that', 50, 100, 8), line('nobody read it.', 400, 100, 8)]
  // A whole column stands between the halves of the note. They share y 100 and size 8, and the
  // first half is 88 wide where a full line of the text has 265.
  const lines = [...column(50), notes[0]!, ...column(400), notes[1]!]
  expect(linesMarkdown(lines, '')).toContain('² It became clear that\nnobody read it.')
})

test('no caption, item or heading of the next page or column goes on with what stands above', () => {
  type Text = [text: string, x: number, y: number, page: number, size?: number]
  const read = (...texts: Text[]) => {
    const lines = texts.map(([text, x, y, page, size = 10]) => {
      return { text, x, end: x + 0.5 * size * text.length, y, size, page }
    })
    // Splits at blank lines and single breaks alike, so the expectations below name lines and not
    // blocks.
    return linesMarkdown(lines, '').split(/\n+/)
  }
  const full = 'Half of them had written down where they found it: https://example.org/visits'
  expect(read([full, 50, 100, 0], ['Table 2: Costs', 50, 88, 0])).toEqual([full, 'Table 2: Costs'])
  const text = 'Voici ce que les personnes interrogées demandent pour leurs visites.'
  const items: Text[] = [
    ['— une liste imprimée pour les urgences', 66, 100, 0],
    ['— un panneau clair à l’entrée pour toutes les familles qui arrivent', 66, 85, 0],
    ['— moins de champs dans le formulaire', 66, 700, 1],
    ['— un seul numéro', 66, 685, 1],
  ]
  const list = read([text, 50, 115, 0], ...items, [text, 50, 660, 1])
  expect(list.slice(1, -1)).toEqual(items.map(([item]) => item.replace('—', '-')))
  // Size 17 is just 1.7 times the text's 10, which `marksBySize` still takes for "# ". The second
  // line begins at 60, behind the number, and joins the first with a blank.
  const heading: Text[] = [
    ['2 Randevular ve', 50, 660, 0, 17],
    ['hatırlatmalar', 60, 638, 0, 17],
  ]
  // The first 46 characters end before the address, so these are plain lines of text.
  const below = [600, 585, 570].map((y): Text => [full.slice(0, 46), 50, y, 0])
  expect(read(...heading, ...below)[0]).toBe('# 2 Randevular ve hatırlatmalar')
})

// The quote's line is shorter than those around it and ends in the first word of a new sentence;
// with 15 between all lines, it must stay within its paragraph.
test('a short line of a quote in which a sentence begins is no title', () => {
  const quote = [
    'der Ankunft selten lesen. Die',
    'Nachbefragung bestätigte, dass die Hälfte',
    'der Briefe und auch viele ältere',
    'Besucherinnen den Schildern nicht glauben',
  ]
  const lines = [FULL, FULL, 'Sie sagten uns, dass sie den Brief vor', ...quote].map((text, at) => {
    const x = at < 2 ? 50 : 80
    return { text, x, end: x + 5 * text.length, y: 700 - 15 * at, size: 10, page: 0 }
  })
  expect(linesMarkdown(lines, '')).toContain(quote.join('\n'))
})

test('a line that stands further in than all of the paragraph above it begins another one', () => {
  const texts = [
    FULL,
    FULL,
    'and most of them said that they don’t, since nobody had told them to.',
    FULL,
  ]
  const lines = texts.map((text, at): PrintedLine => {
    const x = at === 3 ? 65 : 50
    // All lines end at 315 whatever their text, so the right edge says nothing; the step from 50
    // to 65 alone makes the second block.
    return { text, x, end: 50 + 5 * FULL.length, y: 700 - 14 * at, size: 10, page: 0 }
  })
  expect(linesMarkdown(lines, '').split('\n\n')).toHaveLength(2)
})

// Paragraphs begin at 75 here, and so do both lines of the quote. By its x the second would be a
// paragraph of its own, but the quotation marks open in one line and close in the other.
test('a quote’s second sentence is no paragraph, though it begins a line in a text whose paragraphs begin further in', () => {
  const texts: [string, number][] = [
    [FULL, 75],
    ['They left.', 50],
    [FULL, 75],
    ['They left.', 50],
    [`“${FULL.slice(0, 60)} so.`, 75],
    ['They had not read it.”', 75],
  ]
  const lines = texts.map(([text, x], at): PrintedLine => {
    return { text, x, end: x + 5 * text.length, y: 700 - 14 * at, size: 10, page: 0 }
  })
  expect(linesMarkdown(lines, '')).toContain('so.\nThey had not')
})

test('a line that TeX set beyond the edge of a ragged text takes no room from the others', () => {
  const text = 'In March, several of them told us that nobody reads the letter.'
  // The second line ends at 389, the first at 365. Each line ends a sentence, and the next begins
  // with "In", which needs 15 with its blank. Against 365 the later lines have 3 to 12 left, too
  // little, so they are full; against 389 each would seem to end a paragraph.
  const lines = [0, 24, -3, -6, -9, -12].map((beyond, at): PrintedLine => {
    const end = 50 + 5 * text.length + beyond
    return { text, x: 50, end, y: 700 - 14 * at, size: 10, page: 0 }
  })
  expect(linesMarkdown(lines, '').split('\n\n')).toHaveLength(1)
})
