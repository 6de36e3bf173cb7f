/*
 * Builds small tagged PDFs in memory and compares the Markdown that is read from them, whole or in
 * part. `taggedPdf` walks nested tuples once, writing the structure tree and drawing the marked
 * texts on the way, so the tuples' order is that of the tags and, within each page, that of
 * drawing. Tests about the order of blocks also name a producing program, as `inToldOrder` treats
 * files of LibreOffice and of Skia differently.
 */
import {
  PDFDocument,
  PDFName,
  type PDFObject,
  PDFOperator,
  PDFOperatorNames,
  type PDFPage,
} from 'pdf-lib'
import { expect, test } from 'vitest'
import { pdfMarkdown } from '../pdf'

/** A part of the text with those in it, or with what is drawn for it. */
type Part = [role: string, ...(Part | Drawn)[]]
/**
 * Positions count from the page's lower left corner, so a smaller `y` is further down. Only pages
 * 0 and 1 exist.
 */
type Drawn = { text: string; y: number; x?: number; page?: number }

/** A file that tells what its texts are; those of an 'Artifact' belong to no part. */
async function taggedPdf(parts: Part[], program = ''): Promise<Uint8Array> {
  const pdf = await PDFDocument.create()
  if (program) pdf.setProducer(program)
  const { context } = pdf
  // One list for each page, holding the element that owns each marked piece. A piece's MCID is its
  // index in that list, and the lists become the ParentTree, so nothing may be removed or sorted.
  const owners: ReturnType<typeof context.nextRef>[][] = [[], []]
  const pages = owners.map(() => pdf.addPage([600, 800]))
  const mark = (page: PDFPage, name: PDFOperatorNames, ...args: string[]) =>
    page.pushOperators(PDFOperator.of(name, args))
  // The text must stand between its begin and end operators in the same page's content; otherwise
  // it would belong to no piece, or to a wrong one.
  const draw = ({ text, y, x = 50, page = 0 }: Drawn, begin: (on: PDFPage) => void) => {
    begin(pages[page]!)
    pages[page]!.drawText(text, { x, y, size: 10 })
    mark(pages[page]!, PDFOperatorNames.EndMarkedContent)
  }
  // Taken before there is an object for it, because the top elements have to name it as their
  // parent.
  const root = context.nextRef()
  const add = ([role, ...within]: Part, parent: typeof root): (typeof root)[] => {
    // Taken before those of the kids, which need it as their parent. So the numbers rise in the
    // order of the text, on which `inToldOrder` relies for a browser's file.
    const ref = context.nextRef()
    const kids = within.flatMap((each): PDFObject[] => {
      if (Array.isArray(each)) return add(each, ref)
      const { page = 0 } = each
      // It is drawn at its place among the others but gets neither a number nor a kid, so that a
      // footer can stand in the middle of a table's tuples without being part of the table.
      if (role === 'Artifact') {
        draw(each, (on) => mark(on, PDFOperatorNames.BeginMarkedContent, '/Artifact'))
        return []
      }
      // `push` returns the new length, so a page's first piece gets 0, the next one 1.
      const number = owners[page]!.push(ref) - 1
      const properties = `<</MCID ${number}>>`
      draw(each, (on) =>
        mark(on, PDFOperatorNames.BeginMarkedContentSequence, `/${role}`, properties),
      )
      // Each piece names its page, since one element may have pieces on both, and numbers begin at
      // 0 on each.
      return [context.obj({ Type: 'MCR', MCID: number, Pg: pages[page]!.ref })]
    })
    context.assign(ref, context.obj({ S: role, P: parent, K: kids }))
    return role === 'Artifact' ? [] : [ref]
  }
  const kids = parts.flatMap((part) => add(part, root))
  // A number tree is a flat list of keys and values: 0, the first page's owners, 1, the second's.
  // `flatMap` flattens one level only, so the owners stay lists. It has to run after `add` has
  // filled them.
  const numbers = owners.flatMap((refs, at) => [at, refs])
  const tree = { Type: 'StructTreeRoot', K: kids, ParentTree: { Nums: numbers } }
  context.assign(root, context.obj(tree))
  pdf.catalog.set(PDFName.of('StructTreeRoot'), root)
  // The same key as in the ParentTree: it leads from a page's piece back to its element.
  for (const [at, page] of pages.entries())
    page.node.set(PDFName.of('StructParents'), context.obj(at))
  return pdf.save()
}

test('what a tagged PDF calls a heading, a list and a table is one, whatever it looks like', async () => {
  // The lines of a cell are 12 apart in one paragraph, and come out joined by blanks, as a
  // Markdown row can't be broken.
  const cell = (x: number, y: number, ...lines: string[]): Part => [
    'TD',
    ['P', ...lines.map((text, at) => ({ text, x, y: y - 12 * at }))],
  ]
  const bytes = await taggedPdf([
    ['H2', { text: 'Prices', y: 700 }],
    ['P', { text: 'They were asked', y: 686 }],
    [
      'L',
      [
        'LI',
        ['LBody', { text: 'online', y: 672, x: 70 }],
        [
          'L',
          [
            'LI',
            ['Lbl', { text: '–', y: 660, x: 80 }],
            ['LBody', { text: 'twice', y: 660, x: 90 }],
          ],
        ],
      ],
    ],
    [
      'Table',
      [
        'TR',
        ['TH', { text: 'Said', y: 640 }],
        ['TH'],
        ['TH', ['H3', { text: 'Who', y: 640, x: 200 }]],
      ],
      // Cells that a page's end cuts may be told of again.
      ['TR', cell(50, 620, 'far too', 'dear'), ['TD'], cell(200, 620, 'Ann', 'and Bo'), ['TD']],
    ],
    ['P', { text: 'Nobody left.', y: 590 }],
    ['L', ['LI', ['Lbl', { text: 'o', y: 570 }], ['LBody', { text: 'Under 18', y: 570, x: 70 }]]],
  ])
  // The marks '–' and 'o' give way to '-', and the heading in a header cell is plain text there.
  // The second row's fourth cell, empty and without a header, adds no column.
  expect(await pdfMarkdown(bytes)).toBe(
    [
      '## Prices',
      'They were asked',
      '- online\n  - twice',
      '| Said |  | Who |\n| --- | --- | --- |\n| far too dear |  | Ann and Bo |',
      'Nobody left.',
      '- Under 18',
    ].join('\n\n'),
  )
})

test('a paragraph and a table of two pages are whole, before the footer, with one header', async () => {
  const row = (text: string, y: number, page = 0): Part => [
    'TR',
    ['TD', { text, y, page }],
    ['TD', { text: '5', y, page, x: 200 }],
  ]
  const bytes = await taggedPdf([
    ['P', { text: 'We all met', y: 100 }, { text: 'in May.', y: 790, page: 1 }],
    [
      'Table',
      ...[row('Said', 80), row('no', 60)],
      ['Artifact', { text: 'Page 1', y: 20 }],
      ['Artifact', { text: 'Study', y: 775, page: 1 }],
      ['Artifact', { text: 'Said', y: 763, page: 1 }, { text: '5', x: 200, y: 763, page: 1 }],
      row('yes', 745, 1),
      // In the next column of that page.
      [
        'Artifact',
        { text: 'Said', x: 350, y: 763, page: 1 },
        { text: '5', x: 500, y: 763, page: 1 },
      ],
    ],
  ])
  // The header that is drawn again, in either column of the second page, is left out because it
  // says the same as the first row. 'Page 1' and 'Study' are kept, but wait until the table is
  // over.
  expect(await pdfMarkdown(bytes)).toBe(
    'We all met\nin May.\n\n| Said | 5 |\n| --- | --- |\n| no | 5 |\n| yes | 5 |\n\nPage 1\n\nStudy',
  )
})

test('a row that a page’s end cuts within a word is whole', async () => {
  const bytes = await taggedPdf([
    [
      'Table',
      ['TR', ['TD', { text: 'Said', y: 80 }], ['TD', { text: 'By', y: 80, x: 100 }]],
      [
        'TR',
        ['TD', { text: 'an online', y: 60 }, { text: 'form', y: 790, page: 1 }],
        [
          'TD',
          { text: 'the infor-', y: 60, x: 100 },
          { text: 'mation desk', y: 790, x: 100, page: 1 },
        ],
      ],
    ],
  ])
  // Each cell is joined in its own way: a blank comes between 'online' and 'form', while the
  // hyphen of 'infor-' goes and the word closes up.
  expect(await pdfMarkdown(bytes)).toBe(
    '| Said | By |\n| --- | --- |\n| an online form | the information desk |',
  )
})

test('a web page tells of no empty cells, nor what its blocks are; lists keep their numbers and marks', async () => {
  const cell = (text: string, x: number, y: number): Part => ['TD', { text, x, y }]
  const asked = 'We asked all of those who had come to the market on a wet Saturday'
  const item = (text: string, y: number, ...within: Part[]): Part => ['LI', { text, y }, ...within]
  // The first block's lines are 25 apart at a size of 10, and still one paragraph, because both
  // pieces have the same part.
  const bytes = await taggedPdf([
    ['NonStruct', { text: asked, y: 780 }, { text: 'in May.', y: 755 }],
    ['NonStruct', { text: 'They left.', y: 740 }],
    [
      'Table',
      ['TR', cell('Who', 50, 700), cell('Age', 200, 700), cell('Said', 350, 700)],
      ['TR', cell('Ann', 50, 680), cell('no', 350, 680)],
      ['TR', cell('42', 205, 660)],
    ],
    [
      'L',
      item('1.Why?', 640, ['L', item('1. Say more', 620)]),
      item('• tea', 600, ['L', item('o milk', 580)]),
    ],
    ['L', item('2024. május 4-én', 570)],
    ['P', { text: 'Prices ........ 12', y: 560 }],
  ])
  // Places decide the columns where cells are missing: 'no' at 350 goes below 'Said', and '42' at
  // 205 below 'Age', which begins at 200. The year in '2024. május' is no item's number, so that
  // item gets a plain mark.
  expect(await pdfMarkdown(bytes)).toBe(
    [
      `${asked}\nin May.`,
      'They left.',
      '| Who | Age | Said |\n| --- | --- | --- |\n| Ann |  | no |\n|  | 42 |  |',
      '1. Why?',
      '   1. Say more',
      '- tea\n  - milk\n- 2024. május 4-én',
      'Prices 12',
    ].join('\n\n'),
  )
})

test('blocks of a web page that stand in rows and columns are a table', async () => {
  const block = (text: string, x: number, y: number): Part => ['NonStruct', { text, x, y }]
  // No tag tells of a table or list here. 'never' stands 15 below 'no' in the same column and
  // joins its cell, whereas 'Bo' is 25 further down and begins a row. The bullets nest by `x`: 80
  // is within 60.
  const bytes = await taggedPdf([
    block('Two were asked.', 50, 740),
    ...[block('Who', 50, 700), block('Age', 200, 700), block('Said', 350, 700)],
    ...[block('Ann', 50, 680), block('42', 200, 680), block('no', 350, 680)],
    block('never', 350, 665),
    ...[block('Bo', 50, 640), block('yes', 350, 640)],
    block('Both left then, and nobody came back.', 50, 600),
    ...[block('• one came late', 60, 580), block('• by bus', 80, 565), block('• Bo', 60, 550)],
  ])
  expect(await pdfMarkdown(bytes)).toBe(
    [
      'Two were asked.',
      '| Who | Age | Said |\n| --- | --- | --- |\n| Ann | 42 | no never |\n| Bo |  | yes |',
      'Both left then, and nobody came back.',
      '- one came late\n  - by bus\n- Bo',
    ].join('\n\n'),
  )
})

test('rows of two blocks are a table that goes on on the next page; names above what they say are none', async () => {
  const block = (text: string, x: number, y: number, page = 0): Part => [
    'NonStruct',
    ['NonStruct', { text, x, y, page }],
  ]
  // The link's text lies one level deeper than its neighbours. `blockOf` climbs out of a Link when
  // what holds it has text of its own, so all three pieces share the outer block and make one
  // sentence.
  const linked = (y: number): Part => [
    'NonStruct',
    ['NonStruct', { text: 'They ', y }],
    ['Link', ['NonStruct', { text: 'asked ', x: 75, y }]],
    ['NonStruct', { text: 'us.', x: 104, y }],
  ]
  const bytes = await taggedPdf([
    ...[block('Anna', 50, 760), block('10:02', 90, 760), block('Nobody.', 50, 745)],
    ...[block('Otto', 50, 730), block('10:03', 90, 730)],
    ...[linked(690), linked(660)],
    ...[
      block('Who', 60, 620),
      block('Said', 200, 620),
      block('Ann', 60, 600),
      block('no', 200, 600),
    ],
    ...[block('Bo', 60, 780, 1), block('yes', 200, 780, 1)],
  ])
  expect(await pdfMarkdown(bytes)).toBe(
    [
      ...['Anna 10:02', 'Nobody.', 'Otto 10:03', 'They asked us.', 'They asked us.'],
      '| Who | Said |\n| --- | --- |\n| Ann | no |\n| Bo | yes |',
    ].join('\n\n'),
  )
})

test('texts beside each other are a table, also where they stand in the page itself, or are paragraphs', async () => {
  const row = (role: string, y: number, ...texts: string[]): Part[] =>
    texts.map((text, at) => [role, { text, y, x: 50 + 150 * at }])
  // A Span usually belongs to the text around it, but Document is a frame: each of these four is a
  // block of its own, and can be a cell.
  const bytes = await taggedPdf([
    ['Document', ...row('Span', 740, 'Who', 'Said'), ...row('Span', 720, 'Ann', 'no')],
    ['P', { text: 'The others were asked on', y: 680 }, { text: '31. May by phone.', y: 668 }],
    ...[...row('P', 640, 'Who', 'Said'), ...row('NonStruct', 620, 'Bo')],
    // A paragraph has room above it.
    ['P', { text: 'yes', x: 200, y: 609 }],
    ['L', ['LI', { text: 'later', x: 215, y: 595 }]],
  ])
  const table = (who: string, said: string) => `| Who | Said |\n| --- | --- |\n| ${who} | ${said} |`
  // The dot in '31.' is escaped, since a line that begins so would be read as a list's item in
  // Markdown.
  expect(await pdfMarkdown(bytes)).toBe(
    [
      table('Ann', 'no'),
      'The others were asked on\n31\\. May by phone.',
      table('Bo', 'yes later'),
    ].join('\n\n'),
  )
})

test('cards that a page’s end parts below their titles have their own texts', async () => {
  const card = (title: string, text: string, x: number): Part[] => [
    ['H3', { text: title, x, y: 40 }],
    ['P', { text, x, y: 780, page: 1 }],
  ]
  // Page by page the order would be 'Ann', 'Bo', 'She left.', 'He came.'. Sorting by the parts'
  // numbers puts each text back behind its title.
  const bytes = await taggedPdf(
    [
      ['P', { text: 'Two were asked.', y: 80 }],
      ...card('Ann', 'She left.', 50),
      ...card('Bo', 'He came.', 300),
      ['P', { text: 'Nobody else did.', y: 740, page: 1 }],
    ],
    'Skia/PDF m140',
  )
  expect(await pdfMarkdown(bytes)).toBe(
    ['Two were asked.', '### Ann', 'She left.', '### Bo', 'He came.', 'Nobody else did.'].join(
      '\n\n',
    ),
  )
})

test('cards of plain blocks that stand side by side have their own texts', async () => {
  const card = (title: string, text: string, x: number): Part[] => [
    ['NonStruct', { text: title, x, y: 700 }],
    ['NonStruct', { text, x, y: 680 }, { text: 'at noon.', x, y: 668 }],
  ]
  // The cards' lines are level at 700, 680 and 668, as rows of a table would be, but the whole
  // first card is drawn before the second.
  const bytes = await taggedPdf([...card('Ann', 'She left us', 50), ...card('Bo', 'He came', 300)])
  expect(await pdfMarkdown(bytes)).toBe(
    ['Ann', 'She left us\nat noon.', 'Bo', 'He came\nat noon.'].join('\n\n'),
  )
})

test('what a page’s end leaves of two cards stands in one line and has two texts', async () => {
  const card = (first: string, rest: string, x: number): Part[] => [
    ['NonStruct', { text: first, x, y: 40 }, { text: rest, x, y: 780, page: 1 }],
  ]
  // 'She left us' ends long before 300, where 'He came' begins, and its part goes on on the next
  // page: that is when `withRestsApart` ends the line between two items.
  const cards = [...card('She left us', 'at noon.', 50), ...card('He came', 'by bus.', 300)]
  expect(await pdfMarkdown(await taggedPdf(cards, 'Skia/PDF m140'))).toBe(
    ['She left us\nat noon.', 'He came\nby bus.'].join('\n\n'),
  )
})

test('what a page’s end parts from its question is no single text; a sentence goes on with a dash', async () => {
  const option = (text: string, y: number): Part => ['NonStruct', { text, y, page: 1 }]
  // The Div is a frame because of the paragraph in it, which is on the first page only.
  // `OpenPieces.see` adds to its frames and never clears them, so the options on the second page
  // can still be blocks of their own.
  const bytes = await taggedPdf(
    [
      ['Div', ['P', { text: 'How often?', y: 40 }], option('Never', 780), option('Daily', 760)],
      ['P', { text: 'Nobody came', y: 720, page: 1 }, { text: '– not even Ann.', y: 708, page: 1 }],
    ],
    'Skia/PDF m140',
  )
  expect(await pdfMarkdown(bytes)).toBe(
    ['How often?', 'Never', 'Daily', 'Nobody came\n– not even Ann.'].join('\n\n'),
  )
})

test('a text goes on before the one in its page’s margin', async () => {
  // The margin's texts are on the first page but come last in the file's order, so the second
  // page's 'Both left.' has to go before them.
  const bytes = await taggedPdf(
    [
      ['P', { text: 'Two were asked.', y: 80 }],
      ['P', { text: 'Both left.', y: 780, page: 1 }],
      ['H3', { text: 'Where', x: 300, y: 80 }],
      ['P', { text: 'At the market.', x: 300, y: 50 }],
    ],
    'Skia/PDF m140',
  )
  expect(await pdfMarkdown(bytes)).toBe(
    ['Two were asked.', 'Both left.', '### Where', 'At the market.'].join('\n\n'),
  )
})

test('where each line is called a paragraph, what is seen tells', async () => {
  const lines = [
    'We asked',
    'nine of those',
    'who came',
    'to us',
    'in May',
    'or later',
    'and left.',
  ]
  // Seven paragraphs of one short line each, evenly 12 apart: taken at their word, they would come
  // out with empty lines between them.
  const bytes = await taggedPdf(lines.map((text, at) => ['P', { text, y: 700 - 12 * at }]))
  expect(await pdfMarkdown(bytes)).toBe(lines.join('\n'))
})

test('answers with letters don’t go on in each other', async () => {
  const lines = ['a) Post', 'b) Phone', 'c) Shop', 'd) Fax', 'e) Chat', 'f) Other']
  // Set just like the lines of the test before; only the letters in front keep these apart.
  const bytes = await taggedPdf(lines.map((text, at) => ['P', { text, y: 700 - 12 * at }]))
  expect(await pdfMarkdown(bytes)).toBe(lines.join('\n\n'))
})

test('a word that a narrow cell tears is whole where the other lines end in blanks', async () => {
  // Each line but the last two ends in a drawn blank, so its lack after 'Questionnai' shows that
  // the word goes on.
  const lines = ['Once a ', 'week or ', 'more, in ', 'each ', 'Questionnai', 'res']
  const bytes = await taggedPdf([
    ['Table', ['TR', ['TD', ...lines.map((text, at) => ({ text, y: 700 - 12 * at }))], ['TD']]],
  ])
  expect(await pdfMarkdown(bytes)).toContain('| Once a week or more, in each Questionnaires |')
})

test.each([
  ['Weiterentwick', 'lungen'],
  ['Weiterentwicklung ', 'ist nötig'],
])(
  'at a page’s end, too, a drawn blank parts two words, whatever the footer begins with: %s%s',
  async (...texts) => {
    const [above, line] = texts
    const bytes = await taggedPdf(
      [
        ['P', { text: above, y: 60 }, { text: line, y: 760, page: 1 }],
        ['Artifact', { text: ' - 1 -', y: 30 }],
      ],
      'LibreOffice 24.8',
    )
    // Words without a letter are dropped, which removes the footer's '-', '1' and '-' wherever it
    // ends up.
    const words = (await pdfMarkdown(bytes)).split(/\s+/).filter((word) => /\p{L}/u.test(word))
    expect(words).toEqual(texts.join('').split(' '))
  },
)

test('what a mail quotes within a quote stands before its answer', async () => {
  const block = (text: string, y: number): Part => ['NonStruct', ['NonStruct', { text, y }]]
  const inner: Part = ['BlockQuote', block('May I come to your shop?', 676)]
  // Were the outer quote one part, its first and last block would share a number lower than the
  // inner quote's, and sorting would put the answer before the question. `pieceAt` therefore tells
  // of no part for a quote that has blocks in it.
  const quote: Part = ['BlockQuote', block('Dear Ann,', 700), inner, block('Yes, please do.', 652)]
  const bytes = await taggedPdf([quote], 'Skia/PDF')
  expect(await pdfMarkdown(bytes)).toBe('Dear Ann,\n\nMay I come to your shop?\n\nYes, please do.')
})

test('a picture’s caption stands before the text below it, though it was drawn last', async () => {
  const parts: Part[] = [
    ['P', { text: 'We went to the market.', y: 700 }],
    ['P', { text: 'Nobody was there.', y: 500 }],
    ['Artifact', { text: 'Page 1', y: 30 }],
    ['Div', ['Figure', { text: 'Photo 1: The market', y: 550 }]],
  ]
  const read = async (program: string) =>
    (await pdfMarkdown(await taggedPdf(parts, program))).split('\n\n')
  // The caption at 550 goes before the first block that starts lower on its page and overlaps it
  // sideways: the text at 500, not the one at 700.
  expect((await read('LibreOffice 24.8'))[1]).toBe('Photo 1: The market')
})
