/*
 * Writes files into a temporary folder, has readSourceFile read them, and compares the Markdown or
 * the reason of a refusal. Most PDFs are drawn here: pdf() puts lines of text at given points, and
 * ownFontPdf() takes raw drawing operators and a font whose letters are known from a map at most;
 * others are fixtures. Sizes, gaps and the order of drawing are the real input of the layout
 * tests, so a changed coordinate can change what a test is about. The tests share the folder, and
 * some share a file name, so each reads its file right after writing it.
 */
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { deflateSync } from 'node:zlib'
import { PDFDocument, PDFName, PDFString, StandardFonts } from 'pdf-lib'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { cpuTime, LONG_MS } from '../../../test/cpu-time'
import { DOCUMENT_LIMITS } from '../limits'
import { readSourceFile } from './read-source-file'

/**
 * Set when the tests start. Tables of cases are built before that, so they may call pdf() but not
 * read().
 */
let folder: string
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'quillmoor-documents-'))
})
// One test makes a folder within this one, so a removal that isn't recursive would fail.
afterAll(() => rm(folder, { recursive: true }))

/**
 * The name counts too: messages quote it, and some tests give an ending that the content
 * contradicts, such as PDF bytes in data.csv.
 */
async function read(name: string, content: string | Uint8Array) {
  const file = join(folder, name)
  await writeFile(file, content)
  return readSourceFile(file)
}

/**
 * In points. y is the line's baseline, counted from the bottom edge, so a larger one stands
 * higher.
 */
type PdfLine = [text: string, size: number, y: number, x?: number]

/**
 * Each argument is a page, and an empty one gives a blank page. Lines are drawn in the order
 * given, not sorted, because several tests are about text that is drawn out of order. Helvetica as
 * a standard font has Latin letters only; other scripts need ownFontPdf().
 */
async function pdf(...pages: PdfLine[][]): Promise<Uint8Array> {
  const document = await PDFDocument.create()
  const font = await document.embedFont(StandardFonts.Helvetica)
  for (const lines of pages) {
    // drawText breaks no line without a given width, so the page is wide enough for the longest,
    // 134 signs at size 13.
    const page = document.addPage([1500, 800])
    for (const [text, size, y, x = 50] of lines) page.drawText(text, { x, y, size, font })
  }
  return document.save()
}

// In turn: a byte order mark, blanks at a line's end and a run of empty lines go, while Markdown's
// own signs stay; bytes that are not valid UTF-8 are read as Latin-1; a doctype outweighs the
// ending .md; tabs part cells as commas do, under the same format.
test.each([
  ['notes.md', '\ufeff# A  \r\n\r\n\r\n\r\nb*c*', 'md', '# A\n\nb*c*\n'],
  ['old.txt', Buffer.from('Größe', 'latin1'), 'txt', 'Größe\n'],
  ['page.md', ' <!DOCTYPE html><p>Hi', 'html', 'Hi\n'],
  ['table.tsv', 'a\tb\n1\t2', 'csv', '| a | b |\n| --- | --- |\n| 1 | 2 |\n'],
])('%s', async (name, content, format, markdown) => {
  expect(await read(name, content)).toEqual({ format, markdown })
})

test('a page that a browser saved whole hides what its styles do, which lie in a folder beside it', async () => {
  await mkdir(join(folder, 'Our team_files'))
  await writeFile(join(folder, 'Our team_files', 'main.css'), '.modal{display:none}')
  // It lies beside the page's folder, not in it. Were it applied, its rule would hide 'Ana'.
  await writeFile(join(folder, 'outside.css'), 'p{display:none}')
  // The first is found only once %20 is decoded, the second leaves the folder by '..', and the
  // third names no file, which must not make the reading fail.
  const links = ['./Our%20team_files/main.css', 'Our%20team_files/../outside.css', 'gone/a.css']
  const head = links.map((href) => `<link href="${href}" rel="stylesheet">`).join('')
  const { markdown } = await read('Team.html', `${head}<p>Ana<div class="modal">0888 123 456</div>`)
  expect(markdown).toBe('Ana\n')
})

test.each(['long.txt', 'long.csv', 'long.md'])(
  '%s is read at once, however many blanks stand in a line',
  async (name) => {
    // A pattern that starts anew at each blank and runs to the end of the blanks would take about
    // 500,000² / 2 steps, 125 billion. The 'b' and 'c' behind the long runs make a search for
    // blanks or # at the line's end fail after it has gone through them.
    const blanks = ' '.repeat(500_000)
    const look = async () => {
      const { markdown } = await read(name, `# a ${blanks}b ${'#'.repeat(500_000)}c`)
      expect(markdown).toContain(blanks)
    }
    expect(await cpuTime(look)).toBeLessThan(LONG_MS)
  },
)

test('what a web page has moved by itself is drawn last, and belongs to its line', async () => {
  // The 6 is an exponent by its look: size 9 is less than 0.9 of 12, and 4.5 points up lies
  // between 0.2 and 0.6 of 12, which are 2.4 and 7.2. The 25 is as small but has no larger text
  // beside it, so it stays a figure. 'and' is drawn before 'price list' and has to go behind it by
  // its x.
  const bytes = await pdf([
    ['n = 10', 12, 700],
    ['people in 24 towns', 12, 700, 92],
    ['read our', 12, 680],
    ['and', 12, 680, 145.4],
    ['They left.', 12, 640],
    ['6', 9, 704.5, 83.7],
    ['price list', 12, 680, 98],
    ['letters.', 12, 680, 168.7],
    ['25', 9, 600, 300],
  ])
  const { markdown } = await read('printed.pdf', bytes)
  expect(markdown).toBe(
    'n = 10⁶ people in 24 towns\nread our price list and letters.\n\nThey left.\n\n25\n',
  )
})

test('a list that a web page has moved by itself stands where it is seen, and a column stays one', async () => {
  const full = 'They looked for the prices everywhere and found none'
  // In the list, 660 and 640 lie between 700 and 600 at the same left edge, so height decides. In
  // the columns, x 600 is far to the right of where this line ends, so Anna's line stays last
  // although 650 is above 600.
  const list = await pdf([
    [full, 12, 700],
    ['They left.', 12, 600],
    ['Paper', 12, 660],
    ['Phone', 12, 640],
  ])
  expect((await read('list.pdf', list)).markdown).toMatch(/none\s+Paper\s+Phone\s+They left/)
  const columns = await pdf([
    [full, 12, 700],
    ['They left.', 12, 600],
    ['Anna has seen it.', 12, 650, 600],
  ])
  expect((await read('columns.pdf', columns)).markdown).toMatch(/none\s+They left\.\s+Anna/)
})

test('a large first letter belongs to its word, and is no heading', async () => {
  // The O stands on 682 and reaches up beside the lines at 700 and 685, which make room for it at
  // x 80; the third line is back at 50. Its size is three times that of the text, which alone
  // would look like a heading.
  const bytes = await pdf([
    ['O', 36, 682],
    ['ne nurse said that she never reads it.', 12, 700, 80],
    ['Most of the others have a list of their own,', 12, 685, 80],
    ['on paper.', 12, 670],
  ])
  const { markdown } = await read('blog.pdf', bytes)
  expect(markdown).toBe(
    'One nurse said that she never reads it.\nMost of the others have a list of their own,\non paper.\n',
  )
})

test('a PDF form comes with its answers', async () => {
  // Answers are fields that lie over the page, not part of its drawn text, so their place has to
  // tell which question they belong to.
  const document = await PDFDocument.load(
    await pdf([
      ['What did you do?', 12, 700],
      ['With a phone', 12, 640, 70],
      ['Where?', 12, 620],
    ]),
  )
  const form = document.getForm()
  const [page] = document.getPages()
  const text = form.createTextField('text')
  text.setText('I gave up at the payment page')
  text.addToPage(page!, { x: 50, y: 670, width: 300, height: 20 })
  const box = form.createCheckBox('box')
  box.addToPage(page!, { x: 50, y: 640, width: 10, height: 10 })
  box.check()
  const choice = form.createDropdown('choice')
  choice.addOptions(['At home', 'At work'])
  choice.select('At work')
  // It reaches from 616 to 634, around the baseline of 'Where?' at 620, and so shares its line.
  // 'At home' was offered but not chosen, and must not appear.
  choice.addToPage(page!, { x: 120, y: 616, width: 100, height: 18 })
  expect((await read('form.pdf', await document.save())).markdown).toBe(
    'What did you do?\n\nI gave up at the payment page\n\n☒ With a phone\n\nWhere? At work\n',
  )
})

test('a PDF is known by its first bytes; headings, bullets and paragraphs by their look', async () => {
  // Size 10 is the text's own, and 17 and 13 make two levels of headings. The long line has size
  // 13 too, but its length makes it a paragraph. Lines are 11 or 12 apart, so the 19 from 617 to
  // 598 begin a new paragraph; 'on here' starts at 70, under its item's words, and belongs to it.
  const bytes = await pdf(
    [
      ['Research plan', 17, 700],
      ['Why we ask', 13, 660],
      ['People *stop* half way', 10, 640],
      ['> 50 % of them, and since', 10, 628],
      ['2024. Then never return.', 10, 617],
      ['We want to know why.', 10, 598],
      ['• first', 10, 588, 60],
      ['• second, which goes', 10, 576, 60],
      ['on here', 10, 564, 70],
      ['• third', 10, 552, 60],
      ['So we ask.', 10, 540],
      ['a long line in larger type '.repeat(5).trim(), 13, 510],
      ['page end', 10, 500],
    ],
    [['next page', 10, 700]],
  )
  // The first bytes outweigh the ending .csv. Stars, '>' and '2024.' are escaped, as Markdown
  // would otherwise take them for emphasis, a quote and a numbered list.
  expect(await read('data.csv', bytes)).toEqual({
    format: 'pdf',
    markdown: `# Research plan

## Why we ask

People \\*stop\\* half way
\\> 50 % of them, and since
2024\\. Then never return.

We want to know why.

- first
- second, which goes
  on here
- third

So we ask.

${'a long line in larger type '.repeat(5).trim()}

page end

next page
`,
  })
})

test('a table without lines that goes on on the next page has its header once, and the row cut there is whole', async () => {
  // Nothing but the repeated starts at 50, 200 and 350 shows the columns.
  const row = (y: number, first: string, ...others: string[]): PdfLine[] =>
    [first, ...others].map((text, at) => [text, 10, y, 50 + 150 * at])
  // The second page repeats the header, which is dropped. The line below it has a first cell only,
  // so it completes the last row of the page before, with 64% and 36%.
  const bytes = await pdf(
    [
      ['What they said', 10, 140],
      ...row(100, 'Statement', 'Agree', 'Disagree'),
      ...row(80, 'Easy to find', '80%', '20%'),
      ...row(60, 'What would have to change', '64%', '36%'),
    ],
    [
      ...row(700, 'Statement', 'Agree', 'Disagree'),
      ['before you told a friend?', 10, 680],
      ...row(660, 'Quick to load', '51%', '49%'),
    ],
  )
  expect((await read('table.pdf', bytes)).markdown).toBe(
    `What they said

| Statement | Agree | Disagree |
| --- | --- | --- |
| Easy to find | 80% | 20% |
| What would have to change before you told a friend? | 64% | 36% |
| Quick to load | 51% | 49% |
`,
  )
})

test('a sentence’s dash at the top of a page begins no list, and an item’s does', async () => {
  // The first page ends without a full stop, so the dash on the next page belongs to the sentence
  // and moves up to its last line. '- paper' stands 30 points from its neighbours and is an item;
  // the last dash goes on from the quote above it.
  const bytes = await pdf(
    [
      ['The line went down in the middle of the talk', 10, 60],
      ['1', 8, 40],
    ],
    [
      ['- it did so twice -, and we went on.', 10, 700],
      ['- paper', 10, 660],
      ['They said more.', 10, 630],
      ['“Too expensive for us”', 10, 600, 80],
      ['– said one of them.', 10, 588, 80],
    ],
  )
  expect((await read('dash.pdf', bytes)).markdown).toBe(
    'The line went down in the middle of the talk -\nit did so twice -, and we went on.\n\n1\n\n- paper\n\nThey said more.\n\n“Too expensive for us”\n– said one of them.\n',
  )
})

test('a little more room behind a sentence begins a paragraph', async () => {
  const full = 'They told us that these settings are hard to find on a telephone'
  // These are 17 apart. The date above and the numbered line at the end are 22 away, and those 5
  // points more have to be enough.
  const lines = [700, 683, 666, 649].map((y): PdfLine => [full, 14, y])
  const bytes = await pdf([
    ['12 May', 14, 722, 400],
    ...lines,
    ['at all.¹', 14, 632],
    ['1. We spoke with ninety.', 14, 610],
  ])
  expect((await read('gaps.pdf', bytes)).markdown).toBe(
    `12 May\n\n${`${full}\n`.repeat(4)}at all.¹\n\n1. We spoke with ninety.\n`,
  )
})

test('a figure keeps its footnote’s mark apart, and words that lines part are whole', async () => {
  // Without its raised mark the figure would read 301. 'infor-' loses its hyphen; 'self-' keeps it
  // because 'self-service' stands whole in the same text, 'pre-' because 'and' follows, and 'E-'
  // because 'Mail' has a capital.
  const lines: PdfLine[] = [
    ['We asked 30', 10, 700],
    ['1', 7, 703.6, 105],
    ['people on self-service and infor-', 10, 700, 112],
    ['mation, in pre- and post-tests of self-', 10, 688],
    ['service tills, by E-', 10, 676],
    ['Mail. And more infor-', 10, 664],
  ]
  const ranges: PdfLine[] = [
    ['It took them 31–', 10, 600],
    ['73 minutes, from right-', 10, 588],
    ['to-left, in all (', 10, 576],
    ['see there)', 10, 564],
  ]
  // As small and nearly as high as the mark above, 7 beside 10 and 3 points up, but it stands
  // apart from its word and stays a plain number.
  const prices: PdfLine[] = [
    ['Price', 10, 640],
    ['25', 7, 643, 85],
  ]
  const bytes = await pdf(lines, [['mation.', 10, 700], ...prices, ...ranges])
  expect((await read('justified.pdf', bytes)).markdown).toBe(
    'We asked 30¹ people on self-service and information,\nin pre- and post-tests of self-service\ntills, by E-Mail.\nAnd more information.\n\nPrice 25\n\nIt took them 31–73\nminutes, from right-to-left,\nin all (see\nthere)\n',
  )
})

test('a word that a page’s end parts is whole, with footer and header behind it', async () => {
  const page = (number: number, ...lines: string[]): PdfLine[] => [
    ['Report', 10, 780],
    ...lines.map((text, at): PdfLine => [text, 10, 700 - 12 * at]),
    [`Page ${number} of 2`, 10, 30],
  ]
  const title: PdfLine[] = [
    ['How people infor-', 20, 750],
    ['med themselves', 20, 726],
  ]
  // The title is drawn before the header that stands above it, and comes first in the result as
  // well.
  const first = [...title, ...page(1, 'They found no infor-')]
  const bytes = await pdf(first, page(2, 'mation on prices.'))
  // Footer and header come between 'infor-' and 'mation' in the order of drawing. The sentence is
  // completed first, and they follow it.
  expect((await read('report.pdf', bytes)).markdown).toBe(
    '# How people informed themselves\n\nReport\n\nThey found no information\non prices.\n\nPage 1 of 2\n\nReport\n\nPage 2 of 2\n',
  )
})

test('a heading and a sentence go on in the next line, and a word behind a footnote', async () => {
  // Of the lines in size 20, the first two are 24 apart and make one heading; the third is 46
  // below and begins another. A dash at the start of a line makes no list where the sentence above
  // has not ended.
  const lines: PdfLine[] = [
    ['What people told us of', 20, 760],
    ['their prices', 20, 736],
    ['And why', 20, 690],
    ['They looked for prices of them and found none', 10, 660, 65],
    ['– so they left', 10, 648],
    ['They looked for prices of it – and they found none', 10, 620],
    ['– so they went to the infor-', 10, 608],
    ['¹ All of them in May.', 8, 100],
  ]
  const bytes = await pdf(lines, [['mation desk.', 10, 760]])
  expect((await read('study.pdf', bytes)).markdown).toBe(
    '# What people told us of their prices\n\n# And why\n\nThey looked for prices of them and found none\n– so they left\n\nThey looked for prices of it – and they found none\n– so they went to the information\ndesk.\n\n¹ All of them in May.\n',
  )
})

test('a title page keeps its lines, a list the marks drawn behind it, and a scale its first sign', async () => {
  // Size and distance are those of the heading that is joined in the test above, but here each
  // line starts at another x, as centred ones do, and with a capital. The bullets drawn last share
  // the heights 600 and 588 with the words at x 60. Two bullets in one line are a scale, which
  // stays as it is.
  const lines: PdfLine[] = [
    ['Buying tickets', 20, 760, 137],
    ['Anna Meyer', 20, 736, 148],
    ['May 2026', 20, 712, 158],
    ['who pays for them', 10, 600, 60],
    ['who needs them', 10, 588, 60],
    ['• yes • no', 10, 540],
    ['• yes • no', 10, 500],
    ['They looked for', 10, 460],
    ['-2-', 10, 448],
    ['their tickets', 10, 436],
    ['•', 10, 600],
    ['•', 10, 588],
  ]
  expect((await read('cover.pdf', await pdf(lines))).markdown).toBe(
    '# Buying tickets\n\n# Anna Meyer\n\n# May 2026\n\n- who pays for them\n- who needs them\n\n• yes • no\n\n• yes • no\n\nThey looked for\n-2-\ntheir tickets\n',
  )
})

test('a text set with two lines’ space keeps its paragraphs', async () => {
  const lines = [
    'They did not find the',
    'export, so most of the',
    'people went to infor-',
    'mation desks there.',
  ]
  // The lines are 22 apart at size 10, which elsewhere would part paragraphs. Between the two
  // paragraphs there are 34, from 634 to 600, so the text's own spacing has to be the measure.
  const paragraph = (top: number) => lines.map((text, at): PdfLine => [text, 10, top - 22 * at])
  const whole =
    'They did not find the\nexport, so most of the\npeople went to information\ndesks there.'
  expect(
    (await read('thesis.pdf', await pdf([...paragraph(700), ...paragraph(600)]))).markdown,
  ).toBe(`${whole}\n\n${whole}\n`)
})

test('paragraphs begin without more space where the line above ends early, or they are indented', async () => {
  // Up to 'surprised us' all lines are 12 apart, so the distance tells nothing: a start at 65
  // instead of 50 begins a paragraph, and so does a line that follows an early end, like 'Next
  // steps'.
  const lines: PdfLine[] = [
    ['They asked friends first.', 10, 700],
    ['Most of them then went to a shop near them.', 10, 688, 65],
    ['There they paid cash, as they had always done.', 10, 676],
    ['Nobody paid online, which', 10, 664, 65],
    ['surprised us. Nor by phone.', 10, 652],
    ['Next steps', 10, 628],
    ['We will ask more people in summer, all of them', 10, 616],
  ]
  expect((await read('indented.pdf', await pdf(lines))).markdown).toBe(
    'They asked friends first.\n\nMost of them then went to a shop near them.\nThere they paid cash, as they had always done.\n\nNobody paid online, which\nsurprised us. Nor by phone.\n\nNext steps\n\nWe will ask more people in summer, all of them\n',
  )
})

test('a text below a list, and header and footer drawn around it, are no part of it', async () => {
  // The number at the bottom is drawn first and the header last, and both keep that order. The
  // text below the list has the bullets' x and no more space above it than an item has.
  const lines: PdfLine[] = [
    ['– 1 –', 10, 30],
    ['• a quiet room with two chairs and a table for all', 10, 700],
    ['• the forms', 10, 688],
    ['They had brought the others, and most of us', 10, 676],
    ['had none.', 10, 664],
    ['Housing', 10, 760],
  ]
  expect((await read('list.pdf', await pdf(lines))).markdown).toBe(
    '– 1 –\n\n- a quiet room with two chairs and a table for all\n- the forms\n\nThey had brought the others, and most of us\nhad none.\n\nHousing\n',
  )
})

test('a paragraph that a page’s end cuts is whole, with footnote and number behind it', async () => {
  // The page ends in 'when', without a full stop. The next one begins with a name, so a small
  // letter can't be what tells that the sentence goes on.
  const first: PdfLine[] = [
    ['They looked for prices everywhere', 10, 700],
    ['and had found none¹ of them, when', 10, 688],
    ['¹ All of them in May.', 8, 60],
    ['-1-', 10, 30],
  ]
  const bytes = await pdf(first, [
    ['Anna, who knew them, called.', 10, 700],
    ['Then they went.', 10, 650],
  ])
  expect((await read('cut.pdf', bytes)).markdown).toBe(
    'They looked for prices everywhere\nand had found none¹ of them, when\nAnna, who knew them, called.\n\n¹ All of them in May.\n\n-1-\n\nThen they went.\n',
  )
})

test('where no program parts words, a hyphen at a line’s end was typed', async () => {
  // 'possibilities' and 'information' were moved down whole though there was room: the lines above
  // them have 15 signs, the longest has 24. That makes two moved words against one parted,
  // 'on-line', and 'online' stands nowhere, so the hyphen counts as typed.
  const text = [
    'They looked for',
    'possibilities to buy on-',
    'line, and found',
    'information at desks',
  ]
  const lines = text.map((line, at): PdfLine => [line, 10, 780 - 12 * at])
  expect((await read('ragged.pdf', await pdf(lines))).markdown).toContain(
    'They looked for\npossibilities to buy on-line,\nand found\ninformation',
  )
})

test('pages that are pictures are named', async () => {
  const stamp = (page: number): PdfLine[] => [[`Scanned with a phone ${page}`, 10, 50]]
  const document = await PDFDocument.load(
    await pdf([['Interview guide', 10, 700]], stamp(2), stamp(3), [], []),
  )
  const picture = await document.embedPng(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAAAAAA6fptVAAAACklEQVR4nGNgAAAAAgABSK+kcQAAAABJRU5ErkJggg==',
  )
  // Counted from 0, so these are the pages 2, 3 and 5. The fourth is blank without a picture and
  // is not named; a stamp of one line doesn't keep its page from being named.
  for (const page of [1, 2, 4]) document.getPage(page).drawImage(picture)
  expect((await read('cover.pdf', await document.save())).markdown).toBe(
    "Interview guide\n\nScanned with a phone 2\n\nScanned with a phone 3\n\n_Pages 2–3, 5 are pictures: their text isn't in here. Ask your agent to transcribe it._\n",
  )
})

/**
 * Its font numbers its signs in its own order, and says which letters each is, or doesn't. `drawing` may hold
 * more than their numbers.
 */
async function ownFontPdf(drawing: string, letters: readonly string[] = []): Promise<Uint8Array> {
  const document = await PDFDocument.create()
  const { context } = document
  const font = { Type: 'Font', BaseFont: 'Own' }
  // This ordering names no known set of letters, so a sign's number alone doesn't tell which
  // letter it is.
  const system = {
    Registry: PDFString.of('Adobe'),
    Ordering: PDFString.of('Identity'),
    Supplement: 0,
  }
  // DW is the width of each sign in thousandths of the size: 7.2 points at size 12. The positions
  // in the tests below are worked out from it.
  const signs = {
    ...font,
    Subtype: 'CIDFontType2',
    CIDSystemInfo: system,
    FontDescriptor: { Type: 'FontDescriptor', FontName: 'Own', Flags: 4 },
    DW: 600,
  }
  // The map wants UTF-16 with the high byte first, and Buffer writes the low one first. An entry
  // may be several letters long.
  const hex = (text: string) => Buffer.from(text, 'utf16le').swap16().toString('hex')
  // Signs are numbered from 0001 in the order of `letters`. The number is put behind three zeros,
  // so there may be nine at most.
  const names = letters.map((text, at) => `<000${at + 1}> <${hex(text)}>`).join('\n')
  const map = `begincmap\n1 begincodespacerange\n<0000> <ffff>\nendcodespacerange\n${letters.length} beginbfchar\n${names}\nendbfchar\nendcmap`
  const page = document.addPage()
  // Identity-H reads each two bytes of the drawing as a sign's number, so <0001> draws the first
  // of `letters`. Without letters the font has no map at all, rather than an empty one.
  page.node.setFontDictionary(
    PDFName.of('F1'),
    context.register(
      context.obj({
        ...font,
        Subtype: 'Type0',
        Encoding: 'Identity-H',
        DescendantFonts: [signs],
        ...(letters.length > 0 && { ToUnicode: context.register(context.stream(map)) }),
      }),
    ),
  )
  // The drawing stands inside an open text block, so one that needs another position or a clip
  // closes it with ET and opens the next with BT.
  const drawn = `BT /F1 12 Tf 50 700 Td ${drawing} ET`
  page.node.set(PDFName.of('Contents'), context.register(context.flateStream(drawn)))
  return document.save({ useObjectStreams: false })
}

test('Hebrew paragraphs are told by their lines, which begin on the right', async () => {
  // A word is three letters and a blank, 4 × 7.2 = 28.8 points, so each line ends at 400 however
  // long it is. The short lines are 30 apart and stay paragraphs of their own; the long ones are
  // 21 apart and make one.
  const lineAt = (y: number, words: number) =>
    `1 0 0 1 ${400 - 28.8 * words} ${y} Tm <${'0001000100010002'.repeat(words)}> Tj`
  const short = [700, 670, 640, 610].map((y) => lineAt(y, 2))
  const long = [580, 559, 538, 517].map((y) => lineAt(y, 10))
  const { markdown } = await read(
    'he.pdf',
    await ownFontPdf([...short, ...long].join(' '), ['א', ' ']),
  )
  expect(markdown.split('\n\n').map((text) => text.trim().split('\n').length)).toEqual([
    1, 1, 1, 1, 4,
  ])
})

test('a Hebrew table without lines has its first column on the right', async () => {
  const rows = [700, 680, 660, 640].flatMap((y, row) =>
    [400, 300, 200].map((right, column) => {
      // Lengths go 1, 2, 3 in the first row and 2, 3, 1 in the second, so the left edges of a
      // column differ and its right edge alone is straight.
      const length = 1 + ((row + column) % 3)
      return `1 0 0 1 ${right - 7.2 * length} ${y} Tm <${'0001'.repeat(length)}> Tj`
    }),
  )
  const { markdown } = await read('he.pdf', await ownFontPdf(rows.join(' '), ['א']))
  expect(markdown.split('\n').filter((line) => line.includes('א'))).toEqual([
    '| א | אא | אאא |',
    '| אא | אאא | א |',
    '| אאא | א | אא |',
    '| א | אא | אאא |',
  ])
})

test('letters that Ghostscript lost are told by their shape, and what has no known one is named', async () => {
  const bytes = await readFile(new URL('fixtures/lost-letters.pdf', import.meta.url))
  expect((await read('smaller.pdf', bytes)).markdown).toBe(
    "Що сказала Ірина: «Передача зміни о 9».\n\n\ufffd\ufffd\n\n_Page 1 has letters that can't be read: each is a \ufffd here. Ask your agent to transcribe them._\n",
  )
})

test.each([
  ['stops', 'لا أعرف. نعم.'],
  ['figures', 'الجدول 1: 203 من 31.'],
])('the %s of an Arabic font are read, whose letters have no known shapes', async (name, text) => {
  const bytes = await readFile(new URL(`fixtures/arabic-${name}.pdf`, import.meta.url))
  expect((await read('ar.pdf', bytes)).markdown).toBe(`${text}\n`)
})

test.each([
  ['letters-in-rows', 'Šéf našel profil: difficile, fluff.'],
  ['thai-tones', 'ที่นี่มีครั้งแรกไม่ใช่น้อย'],
])(
  'what Ghostscript lost in %s.pdf is told by its neighbours and other forms',
  async (name, text) => {
    const bytes = await readFile(new URL(`fixtures/${name}.pdf`, import.meta.url))
    // Only the first line is compared, whatever else the page yields.
    expect((await read('page.pdf', bytes)).markdown.split('\n')[0]).toBe(text)
  },
)

test('letters whose names a program has shifted by one are those that their font knows', async () => {
  const bytes = await readFile(new URL('fixtures/shifted-letters.pdf', import.meta.url))
  expect((await read('he.pdf', bytes)).markdown).toBe('שלום עולם\n')
})

const namelessPdf = (): Promise<Uint8Array> =>
  ownFontPdf('<00360048004F004900030056004800550059004C004600480003005700560003> Tj')

// The numbers in a drawing are places in the list behind it, counted from 1. ActualText gives what
// its signs stand for and outweighs the font's map. In TJ a number moves the next sign by
// thousandths of the size, to the right when negative: at size 12, -200 leaves 2.4 points and -700
// leaves 8.4, so in 'we are' only the latter is a blank. The hyphen drawn on its own stands at
// 57.2, right behind the one sign of 'infor' at 50.
test.each([
  ['a sign for several letters, one an accent', '<000100020003> Tj', ['प्र', 'यो', 'ग'], 'प्रयोग'],
  ['a hyphen by the name of a soft one', '<000100020001> Tj', ['24', '\u00ad'], '24-24'],
  [
    'a blank by the name of a control sign',
    '<000100020001> Tj',
    ['되었음', '\x01'],
    '되었음 되었음',
  ],
  [
    'letters that are drawn in another order than they are read in',
    '<0001> Tj /Span<</ActualText<FEFF0932093F>>> BDC <00020001> Tj EMC <0001> Tj',
    ['ल', 'ि'],
    'ललिल',
  ],
  [
    'a letter that its font calls a blank',
    '<0001> Tj /Span<</ActualText<FEFF0938>>> BDC <0002> Tj EMC <0001> Tj',
    ['ल', ' '],
    'लसल',
  ],
  [
    'a Thai vowel drawn as two signs, of which one is called a line feed',
    '<0001> Tj /Span<</ActualText<FEFF0E33>>> BDC <00020003> Tj EMC <0004> Tj',
    ['ส', 'ำ', '\n', 'หรับ'],
    'สำหรับ',
  ],
  [
    'the quotes that TeX draws in French',
    '<000100020003> Tj',
    ['du ≪\u00a0', 'libre-service', '\u00a0≫'],
    'du « libre-service »',
  ],
  ['the ď that TeX draws with an apostrophe', '<00010002> Tj', ['od', 'pověd’'], 'odpověď'],
  ['an arrow of a font for signs', '/Span<</ActualText<FEFFF0E0>>> BDC <0001> Tj EMC', ['x'], '→'],
  [
    'a hyphen that a program has put, drawn on its own, and a typed one',
    '<0001> Tj ET BT /F1 12 Tf 57.2 700 Td <0002> Tj ET BT /F1 12 Tf 50 688 Td <0003000600040002> Tj 0 -12 Td <0005> Tj',
    ['infor', '-', 'mation', 'self', 'service', ' '],
    'information\nself-service',
  ],
  [
    'the half blank of Persian',
    '[<00030002> 600 <0001>] TJ',
    ['می', '\u200c', 'رود'],
    'می\u200cرود',
  ],
  [
    'what stands below the part that a page shows',
    '<0001> Tj ET 0 690 600 100 re W n BT /F1 12 Tf 50 660 Td <0002> Tj',
    ['next', 'page'],
    'next',
  ],
  [
    'bold letters that a program draws twice',
    '<0001> Tj /Span<</ActualText<>>> BDC <0001> Tj EMC',
    ['제목'],
    '제목',
  ],
  [
    'the room that a program leaves around English words, and a blank',
    '[<0001> -200 <0002> -200 <0001> <0003> <0002>] TJ',
    ['用', 'PDF', ' '],
    '用PDF用 PDF',
  ],
  ['a radical that three languages write as three letters', '<00010002> Tj', ['⼾', '们'], '户们'],
  [
    'a heading with room between its letters',
    '[<0001> -110 <0002> -110 <0003> -110 <0004> -110 <0005> -110 <0001> -110 <0002> -110 <0003> -110 <0004>] TJ',
    ['a', 'i', 'm', 's', ' '],
    'aims aims',
  ],
  [
    'a line of short words with room between their letters',
    '[<0001> -200 <0002> -700 <0003> -200 <0004> -200 <0002>] TJ',
    ['w', 'e', 'a', 'r'],
    'we are',
  ],
  [
    'ﬁ, whose letters Ghostscript turns round',
    '<000100020003> Tj',
    ['con', '昀椀', 'rm'],
    'confirm',
  ],
  ['two Arabic letters in one sign', '<00020001> Tj', ['ب', 'لا'], 'بلا'],
  ['لا, half of which Ghostscript names wrongly', '<000300020001> Tj', ['ب', 'ل', '䐧'], 'بلا'],
  ['a font’s own sign for two Arabic letters', '<00020001> Tj', ['إ', 'ﱃ'], 'إلى'],
])('%s is read as it looks', async (_, drawing, letters, text) => {
  expect((await read('own.pdf', await ownFontPdf(drawing, letters))).markdown).toBe(`${text}\n`)
})

// 'fi' is 28 in the first case and 12 in the second, and the dash is 21 and 123, so no single
// table serves both: the codes that a font uses have to tell which one applies.
test.each([
  ['of all languages', [101, 28, 163, 25, 39, 21], 'efičı’–'],
  ['of English texts', [101, 12, 92, 39, 123], 'efi“’–'],
  ['of signs', [136, 191], '•€'],
])('a font %s that TeX drew as pictures has letters', async (_, codes, text) => {
  const document = await PDFDocument.create()
  const { context } = document
  const page = document.addPage()
  // It sets a width and draws nothing, so no shape can tell the letters.
  const sign = context.register(context.stream('600 0 d0'))
  // Widths needs an entry for each code from FirstChar to LastChar, which is 256. A sign's name is
  // just 'a' and its code.
  const font = {
    Type: 'Font',
    Subtype: 'Type3',
    FontBBox: [0, 0, 600, 600],
    FontMatrix: [0.001, 0, 0, 0.001, 0, 0],
    FirstChar: 0,
    LastChar: 255,
    Widths: Array(256).fill(600),
    Encoding: { Type: 'Encoding', Differences: codes.flatMap((code) => [code, `a${code}`]) },
    CharProcs: Object.fromEntries(codes.map((code) => [`a${code}`, sign])),
  }
  page.node.setFontDictionary(PDFName.of('F1'), context.register(context.obj(font)))
  const drawn = `BT /F1 12 Tf 50 700 Td <${Buffer.from(codes).toString('hex')}> Tj ET`
  page.node.set(PDFName.of('Contents'), context.register(context.flateStream(drawn)))
  expect((await read('old.pdf', await document.save())).markdown).toBe(`${text}\n`)
})

const SCAN =
  ' (it may be a scan: text recognition is not supported; ask your agent to transcribe it into a Markdown file)'

// Some contents are promises, which start when the table is built. In endless.pdf the zeros pack
// into a small file, and only what they unpack to is one byte above the limit.
test.each([
  ['report.zip', 'PK', 'report.zip is not a format Documents read'],
  ['empty.md', ' \n ', 'empty.md has no text in it.'],
  ['scan.pdf', pdf([]), `scan.pdf has no text in it${SCAN}.`],
  [
    'shifted.pdf',
    pdf(Array.from({ length: 30 }, (_, at) => ['DQG WKH UHVW RI WKHP', 10, 780 - 12 * at])),
    "Can't read shifted.pdf as a PDF. Its fonts don't say which letters they draw. Ask",
  ],
  [
    'nameless.pdf',
    namelessPdf(),
    "Can't read nameless.pdf as a PDF. Its fonts don't say which letters they draw. Ask",
  ],
  ['report', 'PK', "Can't read report as a Word document. It is not a Word document (.docx): This"],
  ['broken.xlsx', 'x', "Can't read broken.xlsx as an Excel workbook. It is not a readable Excel"],
  ['broken.pdf', '%PDF-1.7', "Can't read broken.pdf as a PDF. It is damaged or not a PDF ("],
  [
    'locked.pdf',
    readFile(new URL('fixtures/password.pdf', import.meta.url)),
    "Can't read locked.pdf as a PDF. It is password-protected: save a copy without a password first.",
  ],
  [
    'endless.pdf',
    Buffer.concat([
      Buffer.from('%PDF-1.7\n1 0 obj\n<</Filter /FlateDecode>>\nstream\n'),
      deflateSync(Buffer.alloc(DOCUMENT_LIMITS.bytes + 1), { level: 1 }),
    ]),
    'endless.pdf is too large for this app to read.',
  ],
])('%s is refused with its reason', async (name, content, message) => {
  // await takes plain contents as well as promises. toThrow asks that the message contain the
  // text, so a case may stop in the middle of a sentence.
  await expect(read(name, await content)).rejects.toThrow(message)
})
