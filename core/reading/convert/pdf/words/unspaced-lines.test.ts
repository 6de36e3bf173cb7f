/*
 * Sets printed lines by hand and checks which of them become one text. A text passes through three
 * steps in a fixed order: withEdges looks at all lines together, joinedLines makes from its result
 * the rule for two neighbours, and withUnspacedLines applies that rule where the layout lets a
 * sentence go on. The edges have to come first, as a line counts as full only by its distance from
 * them. Widths are plain multiples of 10 points, so that free room can be counted in letters.
 */
import { expect, test } from 'vitest'
import { withEdges } from '../column-edges'
import type { PrintedLine } from '../printed-lines'
import { joinedLines } from './line-ends'
import { withUnspacedLines } from './unspaced-lines'

/** Lines of 10 points a letter; `_` is a blank drawn at their end. */
const printed = (texts: string[], page = 0): PrintedLine[] =>
  texts.map((written, at) => {
    // The mark is neither text nor width: it survives only as endsInBlank, and a line may have one
    // at most, since this replaces the first alone.
    const text = written.replace('_', '')
    // Vowels and tones above or below a Thai letter take no room: คิว is three signs but two
    // letters wide, so it ends at 70.
    const end = 50 + 10 * text.replace(/\p{M}/gu, '').length
    // Lines go down by 15 points, thus y falls from 0, and all begin at 50.
    return { text, x: 50, end, y: -15 * at, size: 10, page, endsInBlank: text !== written }
  })

const whole = (texts: string[]): string => {
  // A break that stays comes back as the same | that parted the lines, so a result can be read
  // against its input.
  const lines = withEdges(printed(texts))
  return withUnspacedLines(lines, joinedLines(lines)).join('|')
}

// A row holds its name, its lines parted by |, and the expected result, or null where the breaks
// stay as they are. In the first row, two lines of 16 letters fill the column, while the third has
// 11 and ends in 。, which leaves five letters free. Behind a sentence's end just 1.04 are allowed
// beside the room of what follows, so 次の人 begins anew. In Korean, the rest of a parted word moves
// up and the break stays behind it: 메뉴|를 고르고 becomes 메뉴를|고르고.
test.each([
  [
    'words that lines part, and a paragraph set tightly below',
    '参加者の多くは見つけることができ|ず、途中であきらめ、価格は1か月|12,500円でした。|次の人もそうだった。',
    '参加者の多くは見つけることができず、途中であきらめ、価格は1か月12,500円でした。|次の人もそうだった。',
  ],
  [
    'a language whose lines end behind a word',
    'ไม่สามารถคัดลอกไดเรกทอรีทั้ง|ยวงได้',
    'ไม่สามารถคัดลอกไดเรกทอรีทั้งยวงได้',
  ],
  [
    'a Thai letter that a line parts from its vowel, though that had room',
    'ในสัปดาห์แรก คุณป้าคนหนึ่งในห้องรอตรวจบอกว่|า ฉันกลัวกดผิดแล้วนัดของฉันจะหายไปทั้งหมด',
    'ในสัปดาห์แรก คุณป้าคนหนึ่งในห้องรอตรวจบอกว่า ฉันกลัวกดผิดแล้วนัดของฉันจะหายไปทั้งหมด',
  ],
  [
    'a sentence of Thai talk, behind which there is a blank',
    'ตอนแรกก็ไม่รู้เลยว่ามันใช้ทำอะไรครับ|เพื่อนก็เลยสอนให้ใช้ทีละขั้นตอน',
    'ตอนแรกก็ไม่รู้เลยว่ามันใช้ทำอะไรครับ|เพื่อนก็เลยสอนให้ใช้ทีละขั้นตอน',
  ],
  [
    'Khmer, which has a blank before a figure and behind a quote',
    'យើងបាននិយាយជាមួយអ្នកប្រើប្រាស់|៥៨ នាក់ហើយនាងបាននិយាយថា «ទេ»|ហើយត្រឡប់ទៅកម្មវិធី',
    null,
  ],
  [
    'Thai, which has a blank on both sides of a quote, and none in "early"',
    'คุณป้าคนหนึ่งในห้องรอตรวจบอกว่า|“ฉันกลัวกดผิดแล้วนัดของฉันจะหายไป”|พยาบาลจึงขอให้ผู้ป่วยมาที่คลินิกก่อน|เวลาเปิด',
    'คุณป้าคนหนึ่งในห้องรอตรวจบอกว่า|“ฉันกลัวกดผิดแล้วนัดของฉันจะหายไป”|พยาบาลจึงขอให้ผู้ป่วยมาที่คลินิกก่อนเวลาเปิด',
  ],
  [
    'a line that ends with a quote’s beginning, and one of figures before a footnote’s mark',
    '从整体上看他只说了一句话：“|我来这里是为了见朋友”，这次的回收率为|12%。³',
    '从整体上看他只说了一句话：“我来这里是为了见朋友”，这次的回收率为12%。³',
  ],
  [
    'a quoted word that some programs part from nothing beside it',
    '外地来的务工人员需要出示居住证才能办理借书卡，读者们|经常把手机里的这两个按钮混为一谈，例如“提|交”和“确认”同时出现。',
    '外地来的务工人员需要出示居住证才能办理借书卡，读者们经常把手机里的这两个按钮混为一谈，例如“提交”和“确认”同时出现。',
  ],
  ['the fields of a form', 'お名前|お仕事|ご住所', null],
  [
    'the rows of a table of contents',
    '参与者告诉我们的内容..........1|访谈对象的选择................1|研究的局限....................2',
    null,
  ],
  ['languages with blanks', 'The first line of it|and the second line', null],
  [
    'English words in a text with blanks around them',
    '我们 店里 用 iPad 点单，也会用 PayPal 收|钱，不过老顾客还是喜欢直接拿现金或者|Visa 卡付给我们店里的老板娘。',
    '我们 店里 用 iPad 点单，也会用 PayPal 收钱，不过老顾客还是喜欢直接拿现金或者|Visa 卡付给我们店里的老板娘。',
  ],
  [
    'Korean words that lines part',
    '그 필터를 매일 켜고 검색한 다음에 새 메뉴|를 고르고 저장합니다. 하지만 저는 이것|이 무엇인지 몰라서 다시 물어보았습니다.',
    '그 필터를 매일 켜고 검색한 다음에 새 메뉴를|고르고 저장합니다. 하지만 저는 이것이|무엇인지 몰라서 다시 물어보았습니다.',
  ],
  [
    'Korean endings and numbers, with which no word begins',
    '그 필터를 매일 켜고 검색한 다음에 새 메뉴|를 고르고 저장합니다. 하지만 저는 이것|이 무엇인지 몰라서 알림 문자가 꼭 광고|처럼 보입니다. 그래서 배달이 평균 이|십 분쯤 늦습니다.',
    '그 필터를 매일 켜고 검색한 다음에 새 메뉴를|고르고 저장합니다. 하지만 저는 이것이|무엇인지 몰라서 알림 문자가 꼭 광고처럼|보입니다. 그래서 배달이 평균 이십|분쯤 늦습니다.',
  ],
  [
    'drawn blanks, which tell a Korean word from a parted one',
    '우리 동네 시장은 물건이 아주 싱싱하지만 주차_|할 곳이 없어서 아쉽다고 말하는 손님 고객|센터에 전화를 하신 분이 아주 많았습니다_',
    '우리 동네 시장은 물건이 아주 싱싱하지만 주차|할 곳이 없어서 아쉽다고 말하는 손님 고객센터에|전화를 하신 분이 아주 많았습니다',
  ],
  [
    'a Korean blank that had no room where all others are drawn',
    '지난 분기에 구독을 해지한 손님들과 함께_|이야기를 나누었습니다 그리고 알림 설정을_|혼동하는 사람이 여럿 있었다고 했습니다_|대부분의 참가자는 가입 양식이 복잡하다고_|느꼈지만 중간에 포기한 사람은 전혀 없었고_|경영진은 지금 그 의사소통을 아주 크게|개선했습니다.',
    null,
  ],
  [
    'a particle behind a figure, which begins no word',
    '후속 설문에 따르면 모든 응답자의 20.3%가|고객 센터에 한 번 이상 전화를 했다고 말했습|니다.',
    '후속 설문에 따르면 모든 응답자의 20.3%가|고객 센터에 한 번 이상 전화를 했다고 말했습니다.',
  ],
  [
    'a blank that somebody typed behind a paragraph, which tells nothing of others',
    '매우 좋았다._|사용자는 제한 조건들을 자기가 스스로 정할|수 있습니다 그리고 파일을 연 다음에 저장합니|다.',
    '매우 좋았다.|사용자는 제한 조건들을 자기가 스스로 정할|수 있습니다 그리고 파일을 연 다음에 저장합니다.',
  ],
  [
    'a letter that had room, but not what must stand behind it',
    '参加者の多くは見つけることができず途中であき|らめて画面の端から引き離したといいます。|ウィンドウが開いた。',
    '参加者の多くは見つけることができず途中であきらめて画面の端から引き離したといいます。ウィンドウが開いた。',
  ],
  [
    'what is counted, which a line parts from its figure',
    '그 사람은 모두 합해서 1시간 그리고 40|분입니다.',
    '그 사람은 모두 합해서 1시간 그리고 40분입니다.',
  ],
  [
    'how many there were, with all that Korean says behind it',
    '이용 약관을 끝까지 모두 읽은 사람은 43|명뿐이었습니다.',
    '이용 약관을 끝까지 모두 읽은 사람은 43명뿐이었습니다.',
  ],
  [
    'what is going to happen, where other lines part words',
    '그 필터를 매일 켜고 검색한 다음에 새 메뉴|를 고르고 저장합니다. 그 시험은 곧 열릴|예정입니다. 하지만 저는 무엇인지 몰랐습|니다.',
    '그 필터를 매일 켜고 검색한 다음에 새 메뉴를|고르고 저장합니다. 그 시험은 곧 열릴|예정입니다. 하지만 저는 무엇인지 몰랐습니다.',
  ],
  [
    'a Korean quote, which has a blank before it',
    '그런데 그 말을 들은 한지우 씨는 저희에게|"글씨가 조금 더 크면 좋겠는데요"라고 했다.',
    null,
  ],
  [
    'field notes, each of which begins with its time',
    '10:16 この結果は次の調査の手がかりになりました。|10:25 鈴木さんは最初の画面で長く迷っていました。',
    null,
  ],
  [
    'a quote whose bracket had room, but no letter behind it',
    '我平常在通勤的時候會用它看當天行程。|「是按這裡嗎？」她一邊問一邊繼續操作然後|完成。',
    '我平常在通勤的時候會用它看當天行程。「是按這裡嗎？」她一邊問一邊繼續操作然後完成。',
  ],
  [
    'a full line among many labels',
    '1. 訪談問題|2. 研究概述|3. 訪談問題|您為什麼會這樣想呢可以再說得詳細一點嗎下週三下午|八點我們見面。',
    '1. 訪談問題|2. 研究概述|3. 訪談問題|您為什麼會這樣想呢可以再說得詳細一點嗎下週三下午八點我們見面。',
  ],
  [
    'a justified text in which only lines with other letters are stretched',
    '我们决定先修好PDF这个问题然后再|用新的版本测试API所有的功能并且|把结果记在本子上用Word写下来给|同事看一看然后大家一起在会议上讨|论付款按钮藏在屏幕最下面的问题。|然后再继续。',
    '我们决定先修好PDF这个问题然后再用新的版本测试API所有的功能并且把结果记在本子上用Word写下来给同事看一看然后大家一起在会议上讨论付款按钮藏在屏幕最下面的问题。然后再继续。',
  ],
  [
    'a number at whose end a table and the times of day have blanks',
    '8:58 老板娘还是喜欢直接拿现金。|9:12 他说等了很久然后又回去看了一遍说等了|45分钟才付了钱。|合理 72|页 3',
    '8:58 老板娘还是喜欢直接拿现金。|9:12 他说等了很久然后又回去看了一遍说等了45分钟才付了钱。|合理 72|页 3',
  ],
  [
    'a number that a full line parts behind its point',
    '그 설문에 따르면 응답자의 모두 28.|8%가 고객 센터에 전화했습니다.',
    '그 설문에 따르면 응답자의 모두 28.8%가|고객 센터에 전화했습니다.',
  ],
  [
    'a sign of percent that begins a line',
    '在那里的访谈以后有人说大概是55.6|%的人。',
    '在那里的访谈以后有人说大概是55.6%的人。',
  ],
  [
    'a blank before a name, where one is typed behind others',
    'Slack 进行了编码这些记录随后都用|Zoom 做完。',
    null,
  ],
  [
    'an address, which has blanks around it where other names have none',
    '在那里的访谈我们都用PDF写完然后发到|ann@port.org 这个地址。',
    null,
  ],
  [
    'two words of Korean that stand side by side in another line, and one that stands whole there',
    '그 사람은 태블릿 한 대를 샀고 전화번호를 원했습니다. 태블릿|한 대를 팀 전체가 함께 썼고 채팅 대신에 모두가 전화|번호를 원했습니다.',
    '그 사람은 태블릿 한 대를 샀고 전화번호를 원했습니다. 태블릿|한 대를 팀 전체가 함께 썼고 채팅 대신에 모두가 전화번호를|원했습니다.',
  ],
  [
    'a number that a full line parts',
    '在那里的访谈一共持续了4|5到90分钟并且录了音。',
    '在那里的访谈一共持续了45到90分钟并且录了音。',
  ],
])('%s', (_, lines, expected) => {
  // For null the input itself is expected, without the marks of drawn blanks, which no text
  // contains.
  expect(whole(lines.split('|'))).toBe(expected ?? lines.replaceAll('_', ''))
})

test('a Chinese paragraph goes on in the next column, and items begin anew', () => {
  const line = (text: string, x: number, y: number) => {
    return { text, x, end: x + 10 * text.length, y, size: 10, page: 0 }
  }
  // The paragraph jumps from the foot of one column to the top of the next, and its last line is a
  // lone 。, which may follow a line of any length because no word begins with it.
  const lines = withEdges([
    line('这一段文字在第一栏中开始并且在那里', 50, 100),
    line('的末尾继续而不会因为这个就在那里停', 50, 88),
    line('到第二栏的顶部才会真正地结束', 300, 700),
    line('。', 300, 688),
    line('1. 第一个问题', 300, 676),
  ])
  expect(withUnspacedLines(lines, joinedLines(lines))).toEqual([
    '这一段文字在第一栏中开始并且在那里的末尾继续而不会因为这个就在那里停到第二栏的顶部才会真正地结束。',
    '1. 第一个问题',
  ])
})

test('columns of a last page go on in each other, though they are as short as cells', () => {
  const line = (text: string, x: number, y: number, page: number) => {
    return { text, x, end: x + 10 * text.length, y, size: 10, page }
  }
  // Twelve full lines for a column, so that the first page shows clearly where both columns begin
  // and end.
  const column = (x: number, page: number) =>
    Array.from({ length: 12 }, (_, at) =>
      line('这一段文字在第一栏中开始并且在那里', x, 700 - 12 * at, page),
    )
  const last = [
    line('这一段文字在最后一页中开始并且在那', 50, 700, 1),
    line('里继续到第二栏的顶部。', 300, 700, 1),
  ]
  // Of the first column, but drawn behind the second one.
  const note = line('¹注', 50, 500, 0)
  // The edges need the full page, but the paragraph is just the last two lines, so the others are
  // cut off after that step.
  const lines = withEdges([...column(50, 0), ...column(300, 0), note, ...last]).slice(-2)
  expect(withUnspacedLines(lines, joinedLines(lines))).toEqual([
    last.map(({ text }) => text).join(''),
  ])
})

test('what follows an indented list begins anew, however full its last line is', () => {
  // The list stands 30 points further in, yet its lines of 16 letters and the following one of 19
  // all end at 240, and the distance between lines is the same throughout. What parts them is the
  // step back: behind a sentence's end, 30 points are more than the 2.3 letters allowed.
  const lines = withEdges([
    ...printed(['我们决定先修好这个问题然后再用新', '的版本重新测试一遍所有功能菜单。']).map(
      (line) => ({ ...line, x: line.x + 30, end: line.end + 30 }),
    ),
    ...printed(['付款按钮藏在屏幕最下面他说自己找了很久', '。']).map((line) => ({
      ...line,
      y: line.y - 30,
    })),
  ])
  expect(withUnspacedLines(lines, joinedLines(lines))).toEqual([
    '我们决定先修好这个问题然后再用新的版本重新测试一遍所有功能菜单。',
    '付款按钮藏在屏幕最下面他说自己找了很久。',
  ])
})

test('a quote ends as far before the edge as it begins behind the other one', () => {
  const quote = ['ผู้ป่วยมาถึงคลินิกก่อนเวลาเปิดเพื่อรับบัตร', 'คิว'].map((text) => text)
  const [above, line] = printed(quote).map((each) => ({ ...each, x: 80, end: each.end + 30 }))
  // Its end is set by hand to reach 30 points beyond the quote, as far as the quote stands in on
  // the left.
  const wide = { ...above!, x: 50, end: above!.end + 30, y: 30, text: 'ผู้ป่วย' }
  // The wide line must be gone before the joining: the quote's own edge is found from the smallest
  // indent of the lines given, which would be 0 with it.
  const lines = withEdges([wide, above!, line!]).slice(1)
  expect(withUnspacedLines(lines, joinedLines(lines))).toEqual([quote.join('')])
})

test('the rows of a table stay apart', () => {
  const rows = ['มีใครใช้แอปนี้อีกบ้าง_', 'ใช่ 280 53.0 %', 'ไม่ใช่ 139 26.3 %', 'รวม 419 100.0 %']
  // With one common end all lines look full, so isRow is what keeps them apart.
  const lines = withEdges(printed(rows).map((row, at) => ({ ...row, end: 300, isRow: at > 0 })))
  expect(withUnspacedLines(lines, joinedLines(lines)).slice(1)).toEqual(rows.slice(1))
})

test('the cells of a table are whole, and none goes on in the next', () => {
  const line = (text: string, x: number, y: number, cell?: number) => {
    // Where a row has a further cell, its end is measured from there by the last word: 因为不知道车 has
    // 6 letters and ends at 260.
    return {
      text,
      x,
      cell,
      end: (cell ?? x) + 10 * text.split(' ').at(-1)!.length,
      y,
      size: 10,
      page: 0,
    }
  }
  // Cells come column by column, so y goes back up from 58 to 70 at the second one. A line of 6
  // letters would be too short to go on in running text, where 11 are needed, but in a cell 4 are
  // enough.
  const lines = withEdges([
    line('这一段文字在表格的上面并且比它宽得多所以在这里', 50, 100),
    line('结束。', 50, 88),
    line('一共有十二位', 50, 70),
    line('参加', 50, 58),
    line('今后应该改进', 200, 70),
    line('什么', 200, 58),
    line('研究概述 因为不知道车', 50, 40, 200),
    line('什么时候来', 200, 28),
    line('研究概述 访谈问题', 50, 10, 200),
  ])
  expect(withUnspacedLines(lines, joinedLines(lines))).toEqual([
    '这一段文字在表格的上面并且比它宽得多所以在这里结束。',
    '一共有十二位参加',
    '今后应该改进什么',
    '研究概述 因为不知道车什么时候来',
    '研究概述 访谈问题',
  ])
})

test('a paragraph ends where the file begins another part, however full its line is', () => {
  const parts = [
    ['a', 'a'],
    ['a', 'a'],
    ['b', 'b'],
  ] as const
  // The first two lines have 17 letters each, so the second leaves no room that could tell of an
  // end. The new part does, together with the full stop before it.
  const lines = printed([
    '我们决定先修好这个问题，然后再用新',
    '的版本重新测试一遍所有的功能菜单。',
    '付款按钮藏在屏幕最下面。',
  ])
  const withRoom = withEdges(lines.map((line, at) => ({ ...line, parts: parts[at]! })))
  expect(withUnspacedLines(withRoom, joinedLines(withRoom))).toEqual([
    '我们决定先修好这个问题，然后再用新的版本重新测试一遍所有的功能菜单。',
    '付款按钮藏在屏幕最下面。',
  ])
})

test('a sentence ends at the end of the second column, and the next one begins in the first', () => {
  // Here left and edge are given by hand instead of by withEdges. Both lines fill their columns
  // and have an indent of 0; compared by x alone, the step from 300 back to 50 would look like a
  // new beginning.
  const lines = printed(['夜班工人更喜欢入口旁的自助机。', '办公室搬到二楼以后，会员拍下了读数。'])
  const [above, line] = lines.map((each, at) => ({
    ...each,
    left: at ? 50 : 300,
    edge: at ? 230 : 450,
  }))
  const columns = [{ ...above!, x: 300, end: 450 }, line!]
  // The rule for neighbours agrees to everything, which leaves the decision to the layout.
  expect(withUnspacedLines(columns, () => true)).toHaveLength(1)
})

test('in a paragraph that the file tells of, a narrow box parts no sentence, and office programs draw all blanks', () => {
  const told = { id: 'a', level: 0, items: [], cell: null }
  const withTold = (texts: string[]) => {
    // This line puts the text's edge far to the right, so the short ones below can't count as full
    // by it. It is dropped once the edges are known.
    const wide = { text: '一段文字', x: 50, end: 700, y: 100, size: 10, page: 0 }
    return withEdges([wide, ...printed(texts).map((line) => ({ ...line, told }))]).slice(1)
  }
  const box = withTold(['ある看護師は、スマートフォンで蔵書を検索したことがない', 'と話しました。'])
  expect(withUnspacedLines(box, joinedLines(box))).toHaveLength(1)
  // Seven letters are far too few for a long line, but the lines are evenly wide and the last one
  // ends in a full stop, which no address does.
  const card = withTold(['図書館員は二人', 'とも入口の機械', 'を好んだ。'])
  expect(withUnspacedLines(card, joinedLines(card))).toHaveLength(1)
  // Just as even in width, but without a full stop at the end, so these may be an address and stay
  // three.
  const names = withTold(['東京都港区三丁目', '港調査事務所二階', '山田太郎'])
  expect(withUnspacedLines(names, joinedLines(names))).toHaveLength(3)
  // The first line is long enough to go on, but the second is 16 letters narrower, so no box can
  // have parted them.
  const address = withTold(['ตรวจแบตเตอรี่ของเครื่องบันทึกเสียง', 'ที่จอดรถสำหรับ', 'ผู้มาเยือน'])
  expect(withUnspacedLines(address, joinedLines(address))).toHaveLength(3)
  // Behind ครับ a blank is likely: its count of 5 and the start of -1.5 give 3.5, above zero. No
  // blank is drawn here, which settles it the other way for a program that draws them all.
  const [above, line] = withTold(['ตอนแรกก็ไม่รู้เลยว่ามันใช้ทำอะไรครับ', 'เพื่อนก็เลยสอนให้ใช้ทีละขั้นตอน'])
  const areJoined = ['', 'LibreOffice 24.8'].map((program) =>
    joinedLines([above!, line!], program)(above!, line!),
  )
  expect(areJoined).toEqual([false, true])
})
