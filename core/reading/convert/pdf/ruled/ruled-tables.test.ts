/*
 * Each test draws a small PDF with pdf-lib, gives its bytes to pdfMarkdown and checks the Markdown
 * that comes back. The tests share no state, only the helpers below: drawnPdf makes the pages,
 * grid makes the lines around cells, and table writes the expected Markdown. Places are in points
 * from the lower left corner of a page of 400 by 800, so a larger y stands higher. Texts are drawn
 * in the order in which they are listed, and some tests rely on that order differing from the one
 * on the page. The distances are the real input: a few points more or less can turn one case into
 * another.
 */
import { beginMarkedContent, endMarkedContent, PDFDocument, StandardFonts } from 'pdf-lib'
import { expect, test } from 'vitest'
import { pdfMarkdown } from '../pdf'

/**
 * The place is where the text's baseline begins, not its top. With a line at 702 and a text of
 * size 10 at 690, the letters stand well within the cell below that line.
 */
type Text = [text: string, x: number, y: number, size?: number, isBold?: boolean]
type Line = [x: number, y: number, endX: number, endY: number]

/**
 * Takes one argument for each page. Both fonts are embedded once and serve all pages, and a page
 * with an empty list of lines has texts alone.
 */
async function drawnPdf(...pages: { texts: Text[]; lines: Line[] }[]): Promise<Uint8Array> {
  const pdf = await PDFDocument.create()
  const font = await pdf.embedFont(StandardFonts.Helvetica)
  const bold = await pdf.embedFont(StandardFonts.HelveticaBold)
  for (const { texts, lines } of pages) {
    const page = pdf.addPage([400, 800])
    // A text without a size gets 10, and one without the bold flag gets the regular font. The
    // order of the list becomes the order of drawing, so moving an entry can change what a test
    // shows.
    for (const [text, x, y, size = 10, isBold] of texts)
      page.drawText(text, { x, y, size, font: isBold ? bold : font })
    // In a PDF, content marked as an artifact is no part of the text proper, as with rules and
    // page decoration. The lines come after all texts of their page, so their order cannot tell
    // which texts they surround.
    page.pushOperators(beginMarkedContent('Artifact'))
    for (const [x, y, endX, endY] of lines)
      page.drawLine({ start: { x, y }, end: { x: endX, y: endY }, thickness: 0.5 })
    // Closes what was opened before the loop. Both must be pushed for each page, as marked content
    // has to begin and end within the same content stream.
    page.pushOperators(endMarkedContent())
  }
  return pdf.save()
}

/** Around cells, from the left and from the top. */
const grid = (xs: number[], ys: number[]): Line[] => [
  ...ys.map((y): Line => [xs[0]!, y, xs.at(-1)!, y]),
  ...xs.map((x): Line => [x, ys[0]!, x, ys.at(-1)!]),
]

/**
 * The divider goes in at index 1, so the first row given is the header, and there must be at least
 * one row. With a header of two cells and one more row, three lines come out. Cells are joined as
 * they are, without escaping, so an expected text should hold no upright stroke.
 */
const table = (...rows: string[][]): string =>
  rows
    .toSpliced(
      1,
      0,
      rows[0]!.map(() => '---'),
    )
    .map((cells) => `| ${cells.join(' | ')} |`)
    .join('\n')

test('the lines around cells tell which words are theirs; a framed text is no table', async () => {
  // "Agree" begins at 103 and is about 27 wide, so it ends just before the line at 130, and
  // "Disagree" follows at 133. That gap is hardly wider than a blank, which leaves the line
  // between them to part the two. The first grid has a single cell, from 760 to 740, and its text
  // must come out plain.
  const bytes = await drawnPdf({
    texts: [
      ['Only for us.', 55, 745],
      ['What', 55, 690],
      ['they said', 55, 678],
      ['Agree', 103, 690],
      ['Disagree', 133, 690],
      ['Appeler', 55, 658],
      ['l’école', 55, 646],
      ['12', 103, 658],
      ['\u2013', 133, 658],
      // Browsers draw the blank at a text's end.
      ['Thank you. ', 50, 600],
    ],
    lines: [...grid([50, 300], [760, 740]), ...grid([50, 100, 130, 180], [702, 670, 640])],
  })
  // Lines of one cell, such as those at 690 and 678 between the rules at 702 and 670, are joined
  // with a blank. The blank drawn behind "Thank you." must be gone.
  expect(await pdfMarkdown(bytes)).toBe(
    [
      'Only for us.',
      table(['What they said', 'Agree', 'Disagree'], ['Appeler l’école', '12', '\u2013']),
      'Thank you.',
    ].join('\n\n'),
  )
})

test('a table goes on in the next column, above the footnotes, also where that stands on the left', async () => {
  // The first part stands low on the right, from 140 to 100, and the second one at the top left,
  // from 760 to 720. Their columns are 50 and 70 wide in both places, only 200 points apart. No
  // header is repeated, so "Bo" must become a third row rather than the head of a new table.
  const bytes = await drawnPdf({
    texts: [
      ['Who', 255, 128],
      ['Said', 305, 128],
      ['Ann', 255, 108],
      ['nothing', 305, 108],
      ['Bo', 55, 748],
      ['that nobody', 105, 748],
      ['had told', 105, 736],
      ['him', 105, 724],
    ],
    lines: [...grid([250, 300, 370], [140, 120, 100]), ...grid([50, 100, 170], [760, 720])],
  })
  expect(await pdfMarkdown(bytes)).toBe(
    table(['Who', 'Said'], ['Ann', 'nothing'], ['Bo', 'that nobody had told him']),
  )
})

test("behind a page's end, a table has its header once and the cut row whole", async () => {
  // Used on three pages. On the second it repeats the header of the first and must vanish; on the
  // last, where there are no lines, the same words must stay as text.
  const header: Text[] = [
    ['Who', 55, 748],
    ['Said', 105, 748],
  ]
  // On the second page the row from 740 to 720 holds only "anything.", with nothing below "Who".
  // It is the rest of Ann's row, whose last line stood at 716 on the page before. The extra line
  // at y 740 runs from 44 to 180, beyond the grid's 50 to 170, and must not add a column or part
  // the table.
  const bytes = await drawnPdf(
    {
      texts: [
        ...header,
        ['Ann', 55, 728],
        ['that nobody', 105, 728],
        ['had told her', 105, 716],
        // The number of an item above, which is drawn last.
        ['1.', 40, 780],
      ],
      lines: grid([50, 100, 170], [760, 740, 710]),
    },
    {
      texts: [...header, ['anything.', 105, 728], ['Bo', 55, 708], ['nothing', 105, 708]],
      // The edge of the text's background touches a line.
      lines: [...grid([50, 100, 170], [760, 740, 720, 700]), [44, 740, 180, 740]],
    },
    { texts: [['They left.', 55, 748]], lines: [] },
    // Another one, without lines.
    { texts: [...header, ['Cy', 55, 718], ['yes', 105, 718]], lines: [] },
  )
  // The "1." was drawn behind the table's first part, between the two halves of the cut row. It
  // must neither part the table nor get into a cell, so it is expected after the whole table.
  expect(await pdfMarkdown(bytes)).toBe(
    [
      table(['Who', 'Said'], ['Ann', 'that nobody had told her anything.'], ['Bo', 'nothing']),
      '1.',
      'They left.',
      'Who Said',
      'Cy yes',
    ].join('\n\n'),
  )
})

test("a table's header comes once where a little room was left below its first part", async () => {
  // Both pages have their rows at the same heights, so the second part does not begin at the top
  // of its page. The table ends at 80, while the second page has a text as low as 45: that is the
  // room left below the first part.
  const rows = (name: string): Text[] => [
    ['Who', 55, 108],
    ['Said', 105, 108],
    [name, 55, 88],
    ['yes', 105, 88],
  ]
  const lines = grid([50, 100, 170], [120, 100, 80])
  const bytes = await drawnPdf(
    // The number of an item that is read from the right is drawn last.
    { texts: [...rows('Ann'), ['.1', 180, 140]], lines },
    { texts: [...rows('Bo'), ['They left.', 55, 45]], lines },
  )
  // Asks only for the joined table within the result. Where ".1" and "They left." come out is left
  // open here.
  expect(await pdfMarkdown(bytes)).toContain(table(['Who', 'Said'], ['Ann', 'yes'], ['Bo', 'yes']))
})

test("a table's header comes once in the next column, where a text's last columns end early", async () => {
  const rows = (name: string, left: number, top: number): Text[] =>
    ['Who', 'Said', name, 'yes'].map((text, at) => {
      // The index runs through two columns and two rows: its remainder picks the column, its half
      // the row. For "Ann" at left 50 and top 600, the four texts stand at (55, 588), (105, 588),
      // (55, 568) and (105, 568).
      return [text, left + 5 + 50 * (at % 2), top - 12 - 20 * Math.floor(at / 2)]
    })
  // Left and top of both parts. They must agree with the numbers given to rows below, or the texts
  // would stand outside their lines.
  const places: [number, number][] = [
    [50, 600],
    [250, 760],
  ]
  // The first page holds nothing but a text at 45, which shows how far down this document's pages
  // reach. The part on the left of the second page ends at 560, far above that, and still goes on
  // at the top of the next column.
  const bytes = await drawnPdf(
    { texts: [['They left.', 50, 45]], lines: [] },
    {
      texts: [['They came back.', 50, 748], ...rows('Ann', 50, 600), ...rows('Bo', 250, 760)],
      lines: places.flatMap(([left, top]) =>
        grid([left, left + 50, left + 120], [top, top - 20, top - 40]),
      ),
    },
  )
  expect(await pdfMarkdown(bytes)).toContain(table(['Who', 'Said'], ['Ann', 'yes'], ['Bo', 'yes']))
})

test.each([
  ['however little their pages hold', 760, 10, false],
  ['where that is large and the first one fills its page', 90, 14, false],
  ['where that is bold and the first one fills its page', 90, 10, true],
])("each person's table stays below their name, %s", async (_, top, size, isBold) => {
  // Both pages have the same columns and the same header, which elsewhere in these tests makes two
  // parts one table. Here the name above each grid has to keep them apart, or the second person's
  // answers would end up below the first one's name.
  const header = ['Question', 'Answer']
  // With a top of 760 the table takes up 760 to 720 and the page is nearly empty below it. With 90
  // it goes down to 50, so the first one ends where a table that goes on would end, too.
  const page = (name: string, ward: string) => ({
    texts: [
      [name, 50, 770, size, isBold],
      ...[...header, 'Ward', ward].map(
        (text, at): Text => [text, 55 + 80 * (at % 2), top - 14 - 20 * Math.floor(at / 2)],
      ),
    ] as Text[],
    lines: grid([50, 130, 210], [top, top - 20, top - 40]),
  })
  const bytes = await drawnPdf(page('Participant 1', 'Surgery'), page('Participant 2', 'Kitchen'))
  const markdown = await pdfMarkdown(bytes)
  // Takes away the marks of a second-level heading, so the name may come out as such a heading or
  // as plain text. A heading of another level would leave a sign behind and fail.
  expect(markdown.replaceAll('## ', '')).toBe(
    [
      ...['Participant 1', table(header, ['Ward', 'Surgery'])],
      ...['Participant 2', table(header, ['Ward', 'Kitchen'])],
    ].join('\n\n'),
  )
})

test("a row that wkhtmltopdf draws on both sides of a page's end comes once", async () => {
  // Picks two neighbours from three names: 0 gives Ann and Bo, 1 gives Bo and Cy. Bo thus ends the
  // first page and begins the second one with the same texts.
  const rows = (first: number): Text[] =>
    ['Ann', 'Bo', 'Cy'].slice(first, first + 2).flatMap((name, at): Text[] => [
      [name, 55, 748 - 20 * at],
      ['yes', 105, 748 - 20 * at],
    ])
  const lines = grid([50, 100, 170], [760, 740, 720])
  const drawn = await drawnPdf({ texts: rows(0), lines }, { texts: rows(1), lines })
  // The creator is set on a loaded copy, since drawnPdf returns finished bytes. The equal rows may
  // be dropped here because of that program; other tests expect equal rows to stay.
  const pdf = await PDFDocument.load(drawn)
  pdf.setCreator('wkhtmltopdf 0.12.6')
  expect(await pdfMarkdown(await pdf.save())).toBe(
    table(['Ann', 'yes'], ['Bo', 'yes'], ['Cy', 'yes']),
  )
})

test('the next page of a sheet may have its other columns, or more rows', async () => {
  // All three pages have the same grid and the same places, 46 and 26 for the two rows, so the
  // lines alone cannot tell whether a page brings more rows or other columns. Only the texts
  // differ: "South" stands beside a figure, while "Mails" and "Visits" are words above figures.
  const page = (...rows: string[][]) => ({
    texts: rows.flatMap((row, at) =>
      row.map((text, column): Text => [text, 55 + 50 * column, 46 - 20 * at]),
    ),
    lines: grid([50, 100, 150], [60, 40, 20]),
  })
  const drawn = await drawnPdf(
    page(['Team', 'Calls'], ['North', '12']),
    page(['South', '7'], ['West', '9']),
    page(['Mails', 'Visits'], ['31', '4']),
  )
  const pdf = await PDFDocument.load(drawn)
  pdf.setCreator('Calc')
  const first = table(['Team', 'Calls'], ['North', '12'], ['South', '7'], ['West', '9'])
  // The second page's first row must not be taken for a header, and the third page's must be.
  // Joining all three pages or parting all three would both fail.
  expect(await pdfMarkdown(await pdf.save())).toBe(
    [first, table(['Mails', 'Visits'], ['31', '4'])].join('\n\n'),
  )
})

test('with lines only above and below its rows, a table parts where its texts do', async () => {
  // The three rules leave two bands, and the lower one, from 720 to 665, holds three rows. Its
  // texts stand 12 apart throughout, so distance does not tell the rows either. What does differ
  // is the second column: "quick" at 684 has nothing beside it and goes on with the row above,
  // while "Clear" has a figure and begins a new one.
  const bytes = await drawnPdf({
    texts: [
      ['This is what people answered in the first week.', 50, 760],
      ['Statement', 55, 728],
      ['Agree', 200, 728],
      ['Easy to find', 55, 708],
      ['12 %', 200, 708],
      ['Worth its price, and', 55, 696],
      ['7 %', 200, 696],
      ['quick', 55, 684],
      ['Clear', 55, 672],
      ['81 %', 200, 672],
    ],
    lines: [740, 720, 665].map((y) => [50, y, 250, y]),
  })
  expect(await pdfMarkdown(bytes)).toBe(
    [
      'This is what people answered in the first week.',
      table(
        ['Statement', 'Agree'],
        ['Easy to find', '12 %'],
        ['Worth its price, and quick', '7 %'],
        ['Clear', '81 %'],
      ),
    ].join('\n\n'),
  )
})

test('a short line above a table that has lines only below its rows is no part of its header', async () => {
  // The header at 726 stands above the topmost line at 720, so no line bounds it from above. The
  // text at 740 is just 14 higher and starts at 68, within the first column's width. It has
  // nothing beside it and must stay outside.
  const bytes = await drawnPdf({
    texts: [
      ['in the first week.', 68, 740],
      ['Statement', 55, 726],
      ['Agree', 200, 726],
      ['Easy to find', 55, 708],
      ['12 %', 200, 708],
      ['Clear', 55, 688],
      ['81 %', 200, 688],
    ],
    lines: [720, 700, 680].map((y) => [50, y, 250, y]),
  })
  expect(await pdfMarkdown(bytes)).toBe(
    [
      'in the first week.',
      table(['Statement', 'Agree'], ['Easy to find', '12 %'], ['Clear', '81 %']),
    ].join('\n\n'),
  )
})

test('the header of a table that has no line above it may take several lines, set widely', async () => {
  const rows = [715, 695, 675].flatMap((y): Text[] => [
    ['Kitchen', 55, y],
    ['31', 130, y],
    ['none', 200, y],
  ])
  // The second header line stands at 735, 17 below the first, and the topmost rule is at 729. Both
  // lines are above it, and "a week" must join "Visits" rather than become a row with two empty
  // cells.
  const header: Text[] = [
    ['Ward', 55, 752],
    ['Visits', 130, 752],
    ['a week', 130, 735],
    ['Remark', 200, 752],
  ]
  const lines = [729, 709, 689, 669].map((y): Line => [50, y, 250, y])
  // The same row three times. All three are expected back, so equal rows of a table must not be
  // merged in general.
  const row = ['Kitchen', '31', 'none']
  expect(await pdfMarkdown(await drawnPdf({ texts: [...header, ...rows], lines }))).toBe(
    table(['Ward', 'Visits a week', 'Remark'], row, row, row),
  )
})

test('two paragraphs of a cell stay apart where only the lines within them end in blanks', async () => {
  // Four lines end in a drawn blank, and "Seldom" does not. Taking the missing blank as a sign of
  // a cut word would give "Seldomin June"; a blank is expected there instead.
  const lines = ['Once a ', 'week or ', 'more, in ', 'May ', 'Seldom', 'in June']
  const bytes = await drawnPdf({
    texts: [...lines.map((text, at): Text => [text, 55, 690 - 12 * at]), ['5', 105, 690]],
    lines: grid([50, 100, 130], [702, 625]),
  })
  expect(await pdfMarkdown(bytes)).toContain('| Once a week or more, in May Seldom in June | 5 |')
})

test.each([
  ['a blank would have been drawn', ['Hanover ', 'and ', 'Amsterd', 'am']],
  ['nothing but its end is left', ['Hanover', 'and', 'Amsterda', 'm']],
  ['that could be a word, too', ['Hanover', 'and', 'Barcelon', 'a']],
])('a word that is wider than its cell is whole where %s', async (_, lines) => {
  // The first cell is 54 wide with 5 left free before its text. "Amsterdam" is about 51 wide at
  // this size and would run from 55 past the line at 104, so it is broken without a hyphen.
  // "Barcelona", at about 45, would end near 100, closer to that line than the 5 points on the
  // left.
  const bytes = await drawnPdf({
    texts: [...lines.map((text, at): Text => [text, 55, 690 - 12 * at]), ['5', 109, 690]],
    lines: grid([50, 104, 130], [702, 645]),
  })
  // One pattern serves all three cases. It also asks for the blanks around "and", so joining every
  // line without one would fail as well.
  expect(await pdfMarkdown(bytes)).toMatch(/\| Hanover and (?:Amsterdam|Barcelona) \| 5 \|/)
})

test('the first row between the lines of a table may be empty', async () => {
  const texts: Text[] = [
    ['Ann', 55, 665],
    ['yes', 105, 665],
    ['Bo', 55, 645],
    ['no', 105, 645],
  ]
  // Each rule is drawn in two pieces that meet at 100. There are no upright lines, so that meeting
  // point is the only drawn sign of the edge between the columns. The band from 700 to 680 has no
  // text and must not give an empty header.
  const lines = [700, 680, 660, 640].flatMap((y): Line[] => [
    [50, y, 100, y],
    [100, y, 170, y],
  ])
  expect(await pdfMarkdown(await drawnPdf({ texts, lines }))).toBe(
    table(['Ann', 'yes'], ['Bo', 'no']),
  )
})

test('one cell of a cut row may go on behind a page’s end, alone between the lines there', async () => {
  const texts: Text[] = [
    ['Who', 55, 68],
    ['Said', 105, 68],
    ['Ann', 55, 48],
    ['that nobody', 105, 48],
  ]
  // The second page has one band, from 760 to 740, with text in its second cell only. That text
  // belongs to Ann's answer. As a row of its own it would have an empty first cell.
  const bytes = await drawnPdf(
    { texts, lines: grid([50, 100, 170], [80, 60, 40]) },
    { texts: [['had told her', 105, 748]], lines: grid([50, 100, 170], [760, 740]) },
  )
  expect(await pdfMarkdown(bytes)).toBe(table(['Who', 'Said'], ['Ann', 'that nobody had told her']))
})

test('a paragraph between two tables of the same columns is no row', async () => {
  // Gives three rules, each in pieces that meet at 80. Called with 760 and 640, it leaves the
  // space from 720 to 640 between the tables without lines.
  const rowsAt = (top: number): Line[] =>
    [top, top - 20, top - 40].flatMap((y): Line[] => [
      [50, y, 80, y],
      [80, y, 380, y],
    ])
  const cells = (top: number): Text[] =>
    [top - 14, top - 34].flatMap((y): Text[] => [
      ['Ann', 55, y],
      ['yes', 85, y],
    ])
  const text = 'Nobody of them said it was all up to us, as it is to be.'
  // Six equal lines from 710 down to 650, all between the two tables. They begin at 52, within the
  // first column, but run on far beyond its edge at 80, as no cell of these columns would. All six
  // are expected back, each on its own line.
  const paragraph = [710, 698, 686, 674, 662, 650].map((y): Text => [text, 52, y])
  const texts = [...cells(760), ...paragraph, ...cells(640)]
  const bytes = await drawnPdf({ texts, lines: [...rowsAt(760), ...rowsAt(640)] })
  const rows = table(['Ann', 'yes'], ['Ann', 'yes'])
  expect(await pdfMarkdown(bytes)).toBe(
    [rows, paragraph.map(([line]) => line).join('\n'), rows].join('\n\n'),
  )
})

test('what stands between two tables is no header, where the second one has no line above it', async () => {
  // Rules stand only below rows here: the first one at 740 is under the text at 746, and the
  // second table's first one at 640 is under 646. A row above the topmost rule is therefore part
  // of the table, which is why the text at 676 could be mistaken for one.
  const linesAt = (ys: number[]): Line[] =>
    ys.flatMap((y): Line[] => [
      [50, y, 150, y],
      [150, y, 380, y],
    ])
  const rows = (...ys: number[]): Text[] =>
    ys.flatMap((y): Text[] => [
      ['Ann', 55, y],
      ['yes', 155, y],
    ])
  const text = 'Nobody of them said that it was all up to us.'
  const texts: Text[] = [...rows(746, 726, 706), [text, 50, 676], ...rows(646, 626, 606)]
  const bytes = await drawnPdf({ texts, lines: linesAt([740, 720, 700, 640, 620, 600]) })
  const told = table(['Ann', 'yes'], ['Ann', 'yes'], ['Ann', 'yes'])
  expect(await pdfMarkdown(bytes)).toBe([told, text, told].join('\n\n'))
})

test('a table without lines has its header and each column, however close they stand', async () => {
  const rows: [name: string, visits: string, share: string, remark: string][] = [
    ['Ward', 'Visits', 'Share', 'Remark'],
    ['Surgery', '19', '7 %', 'a clear sign at the door'],
    ['Kitchen', '1031', '12 %', 'larger letters'],
    ['Archive', '640', '31 %', 'a quiet room for talks'],
  ]
  // Drawn without drawnPdf, as figures that end at the same x need the widths of the embedded font
  // to find where they begin.
  const pdf = await PDFDocument.create()
  const font = await pdf.embedFont(StandardFonts.Helvetica)
  const page = pdf.addPage([400, 800])
  for (const [at, [name, visits, share, remark]] of rows.entries()) {
    const draw = (text: string, x: number) =>
      page.drawText(text, { x, y: 760 - 14 * at, size: 10, font })
    draw(name, 50)
    // Figures end at 130 here and at 162 for the share. "19" is about 11 wide at size 10 and so
    // begins near 119. The word "Share" begins near 135, only some 5 points behind the end of
    // "Visits", and the remarks follow at 168.
    draw(visits, 130 - font.widthOfTextAtSize(visits, 10))
    // Some programs draw long texts behind all others.
    draw(remark, 168)
    // Drawn after the remark, though it stands to the left of it. Cells must be put in order by
    // their place, not by when they were drawn.
    draw(share, 162 - font.widthOfTextAtSize(share, 10))
  }
  expect(await pdfMarkdown(await pdf.save())).toBe(table(...rows))
})

test.each(['with its header again', 'without it'])(
  'a table without lines goes on in another column of the next page, %s',
  async (how) => {
    const rows = [
      ['Ward', 'Visits', 'Share'],
      ...['Surgery', 'Kitchen', 'Archive', 'Pharmacy', 'Reception'].map((name, at) => [
        name,
        `${at + 3}`,
        `${at}1 %`,
      ]),
    ]
    // Lays out rows 14 apart and columns 60 apart. From a top of 70, the header and three rows
    // stand at 70, 56, 42 and 28, the foot of the right column; the other rows begin at 760 on the
    // left of the next page.
    const texts = (part: string[][], left: number, top: number) =>
      part.flatMap((cells, at) =>
        cells.map((cell, column): Text => [cell, left + 60 * column, top - 14 * at]),
      )
    // These texts give the page two columns, one from 20 and one from 220, and show how high and
    // how low they reach.
    const above: Text[] = [
      ['Nobody reads the letters.', 20, 760],
      ['Nor do they ask.', 20, 30],
      ['They told us so.', 220, 760],
    ]
    const bytes = await drawnPdf(
      { texts: [...above, ...texts(rows.slice(0, 4), 220, 70)], lines: [] },
      {
        texts: texts(
          [...(how === 'without it' ? [] : rows.slice(0, 1)), ...rows.slice(4)],
          20,
          760,
        ),
        lines: [],
      },
    )
    expect(await pdfMarkdown(bytes)).toContain(table(...rows))
  },
)

test('a table without lines has its header where only that had room in the column before', async () => {
  const rows = [
    ['Ward', 'Visits', 'Share'],
    ...['Surgery', 'Kitchen', 'Archive'].map((name, at) => [name, `${at + 3}`, `${at}1 %`]),
  ]
  const texts = (part: string[][], left: number, top: number) =>
    part.flatMap((cells, at) =>
      cells.map((cell, column): Text => [cell, left + 60 * column, top - 14 * at]),
    )
  // Twelve lines from 760 put the last one at 606, so the header at 590 ends the left column. The
  // right one begins with the three rows and is filled up to 588, which makes both columns end at
  // about the same height.
  const column = Array.from({ length: 12 }, () => ['Nobody reads the letters at all.'])
  const bytes = await drawnPdf({
    texts: [
      ...texts(column, 20, 760),
      ...texts(rows.slice(0, 1), 20, 590),
      ...texts(rows.slice(1), 220, 760),
      ...texts(column.slice(3), 220, 700),
    ],
    lines: [],
  })
  expect(await pdfMarkdown(bytes)).toContain(table(...rows))
})

test('a header on the left of its column stands above the figures on the right of it', async () => {
  const rows = [
    ['Ward', 'Visits', 'Share'],
    ['Surgery', '19', '7 %'],
    ['Kitchen', '31', '2 %'],
    ['Archive', '64', '1 %'],
  ]
  const texts = rows.flatMap(([name = '', visits = '', share = ''], at): Text[] => {
    // Only the rows below the header move 60 to the right. "19" begins at 180, nearer to "Share"
    // at 200 than to "Visits" at 120, so matching each figure with the nearest title would put it
    // in the wrong column.
    const [y, right] = [760 - 14 * at, at > 0 ? 60 : 0]
    return [
      [name, 50, y],
      [visits, 120 + right, y],
      [share, 200 + right, y],
    ]
  })
  // The same texts are read twice, without lines and with three rules. In the second case the band
  // from 756 to 712 holds all three rows, so these still have to be parted by their texts.
  const read = async (lines: Line[]) => pdfMarkdown(await drawnPdf({ texts, lines }))
  expect(await read([])).toBe(table(...rows))
  expect(await read([772, 756, 712].map((y) => [45, y, 290, y]))).toBe(table(...rows))
})

test('without lines, two headers that stand close above figures far on the right stay two', async () => {
  const header = ['Ward', 'Appointments', 'Answered', 'Remark']
  const rows = [
    ['Surgery', '19', '71 %', 'loud'],
    ['Kitchen', '31', '24 %', 'calm'],
    ['Archive', '64', '15 %', 'none'],
  ]
  const cells = (texts: string[], places: number[], y: number) =>
    texts.map((text, column): Text => [text, places[column]!, y])
  // "Appointments" ends at about 181, just where its figures begin, and "Answered" at about 248,
  // before its own at 252. Each column of figures thus stands in the gap behind its title and
  // under no title at all. The two titles must not be taken for one because of that.
  const texts = [
    ...cells(header, [50, 120, 204, 290], 760),
    ...rows.flatMap((row, at) => cells(row, [50, 181, 252, 290], 743 - 17 * at)),
  ]
  const bytes = await drawnPdf({ texts, lines: [] })
  expect(await pdfMarkdown(bytes)).toBe(table(header, ...rows))
})

test.each(['Remark', 'Contact'])(
  'without lines, the rest of a row that is cut below %s stays out of the header',
  async (cut) => {
    const header = ['Ward', 'Visits', 'Remark', 'Contact']
    const [at, row] = [header.indexOf(cut), ['Archive', '64', 'no sign', 'Ann Bo']]
    const cells = (texts: string[], y: number) =>
      texts.map((text, column): Text => [text, 50 + 80 * column, y])
    const first = [header, ['Surgery', '19', 'none', 'Ann'], ['Kitchen', '31', 'loud', 'Cy'], row]
    const last = ['Pharmacy', '7', 'none', 'Bo']
    // The rest at 744 stands 16 below the repeated header and 17 above the next row, so distance
    // does not tell where it belongs. It has to skip the header and join the last row of the page
    // before, in the column given by the index: 210 for "Remark", 290 for "Contact".
    const bytes = await drawnPdf(
      { texts: first.flatMap((texts, line) => cells(texts, 90 - 17 * line)), lines: [] },
      {
        texts: [...cells(header, 760), ['at the door', 50 + 80 * at, 744], ...cells(last, 727)],
        lines: [],
      },
    )
    const whole = row.with(at, `${row[at]} at the door`)
    expect(await pdfMarkdown(bytes)).toBe(table(...first.with(-1, whole), last))
  },
)

test('without lines, a row whose first cell a page’s end cuts, too, is whole around a footnote', async () => {
  const header = ['Ward', 'Visits', 'Remark']
  const row = ['Laboratory of', '64', 'no sign at the door']
  const cells = (texts: string[], y: number) =>
    texts.flatMap((text, column): Text[] => (text ? [[text, 50 + 80 * column, y]] : []))
  const first = [header, ['Surgery', '19', 'none'], ['Kitchen', '31', 'loud'], row]
  // The first of these is no row but the rest of "Laboratory of", with a gap where the 64 was
  // complete. As its first cell is filled, an empty first cell cannot be the only sign of a row
  // that goes on.
  const rest = [
    ['Cardiology', '', 'to the ward'],
    ['Pharmacy', '7', 'none'],
    ['Archive', '9', 'calm'],
  ]
  const bytes = await drawnPdf(
    {
      texts: [
        ...first.flatMap((texts, line) => cells(texts, 90 - 17 * line)),
        ['1 All of them.', 50, 15, 8],
      ],
      lines: [],
    },
    {
      texts: [header, ...rest].flatMap((texts, line) => cells(texts, 760 - 17 * line)),
      lines: [],
    },
  )
  const whole = ['Laboratory of Cardiology', '64', 'no sign at the door to the ward']
  expect(await pdfMarkdown(bytes)).toContain(table(...first.with(-1, whole), ...rest.slice(1)))
})

test('without lines, two columns are a table where figures stand below a word', async () => {
  // Reads two columns at 50 and 150, in rows 17 apart. The three calls below differ in their texts
  // alone, so the layout cannot be what decides between table and text.
  const read = async (rows: string[][]) => {
    const cells = ([left = '', right = '']: string[], at: number): Text[] => [
      [left, 50, 760 - 17 * at],
      [right, 150, 760 - 17 * at],
    ]
    return pdfMarkdown(await drawnPdf({ texts: rows.flatMap(cells), lines: [] }))
  }
  const rows = [
    ['Ward', 'Visits'],
    ['Surgery', '19'],
    ['Kitchen', '7'],
  ]
  expect(await read(rows)).toBe(table(...rows))
  // With one word among the figures, or with labels that end in a colon, the same places must give
  // no table. Only the absence of cells is checked, not how the text is worded.
  expect(await read(rows.with(2, ['Kitchen', 'none']))).not.toContain('|')
  expect(await read(rows.map(([label, answer]) => [`${label}:`, answer!]))).not.toContain('|')
})

test('without lines, a header that stands close at a page’s end is above its rows on the next one', async () => {
  const rows = [
    ['Surgery, York', '19', '71 %'],
    ['Kitchen, York', '7', '4 %'],
    ['Archive, York', '64', '15 %'],
  ]
  const cells = (texts: string[], places: number[], y: number) =>
    texts.map((text, column): Text => [text, places[column]!, y])
  // The titles stand about 6 and 7 points apart at the foot of the page, and the columns on the
  // next one begin at 145 and 165 instead of 129 and 160. The header must still be read as three
  // cells and be matched by order. The small note at 30 stands between it and its rows.
  const bytes = await drawnPdf(
    {
      texts: [
        ...cells(['Ward of them all', 'Visits', 'Share'], [50, 129, 160], 60),
        ['1 All of them.', 50, 30, 8],
      ],
      lines: [],
    },
    { texts: rows.flatMap((row, at) => cells(row, [50, 145, 165], 760 - 17 * at)), lines: [] },
  )
  expect(await pdfMarkdown(bytes)).toContain(
    table(['Ward of them all', 'Visits', 'Share'], ...rows),
  )
})

test.each([3, 2])(
  'without lines, a word of the header may begin above a longer text of %i columns',
  async (count) => {
    const rows = [
      ['Ward', 'Visits', 'Share'],
      ['Cardiology, York', '19', '71'],
      ['Surgery, York', '31', '24'],
      ['Kitchen, York', '64', '15'],
    ].map((row) => row.slice(0, count))
    const cells = (texts: string[], places: number[], y: number) =>
      texts.map((text, column): Text => [text, places[column]!, y])
    // "Cardiology, York" runs from 50 to about 124, while "Visits" begins at 118. No strip is free
    // from the header down to the last row, so the columns cannot be found by looking for one.
    const texts = rows.flatMap((row, at) =>
      cells(row, at > 0 ? [50, 131, 175] : [50, 118, 160], 760 - 17 * at),
    )
    expect(await pdfMarkdown(await drawnPdf({ texts, lines: [] }))).toBe(table(...rows))
  },
)

test('without lines, the last item of a list above a table is no part of it', async () => {
  const rows = [
    ['What', 'People', 'Share', 'Remarks'],
    ['Food', '152', '6%', 'busy on Monday'],
    ['Courses', '202', '39%', 'all were glad'],
    ['Rooms', '110', '71%', 'all were glad'],
  ]
  // The last item at 727 is 22 above the header, and the table's rows are 20 apart. Its number at
  // 56 and its text at 80 also look like two cells, beginning close to the first column at 53.
  const bytes = await drawnPdf({
    texts: [
      ['1.', 56, 740],
      ['Translate the messages', 80, 740],
      ['2.', 56, 727],
      ['Let people call', 80, 727],
      ...rows.flatMap((cells, row) =>
        cells.map((text, column): Text => [text, 53 + 84 * column, 705 - 20 * row]),
      ),
    ],
    lines: [],
  })
  expect(await pdfMarkdown(bytes)).toBe(
    `1. Translate the messages\n2. Let people call\n\n${table(...rows)}`,
  )
})

test('without lines, a justified line is one cell within a table, and no row below it', async () => {
  const rows = [
    ['Ward', 'Visits', 'Share'],
    ['Surgery', '19', '7 %'],
    ['Kitchen', '31', '2 %'],
    ['Archive', '64', '1 %'],
  ]
  const cells = (texts: string[], y: number) =>
    texts.map((text, column): Text => [text, 50 + 80 * column, y])
  // "Night" and "team" are almost 30 points apart but both stand before the second column at 130,
  // so they are one cell, which goes on at 680. The line at 660 has its three words exactly where
  // the columns begin, yet the line at 648 runs across them all and shows both to be a paragraph.
  const texts: Text[] = [
    ...rows.flatMap((row, at) => cells(row, 760 - 17 * at)),
    ['Night', 50, 692],
    ['team', 102, 692],
    ['of York', 50, 680],
    ['7', 130, 692],
    ['4 %', 210, 692],
    ...cells(['Nobody', 'Nobody', 'Nobody'], 660),
    ['said that it was all up to them, as it is to be.', 50, 648],
  ]
  expect(await pdfMarkdown(await drawnPdf({ texts, lines: [] }))).toBe(
    [
      table(...rows, ['Night team of York', '7', '4 %']),
      'Nobody Nobody Nobody\nsaid that it was all up to them, as it is to be.',
    ].join('\n\n'),
  )
})

test('without lines, a widely set line that leaves the same columns free is no last row', async () => {
  const rows = [
    ['Ward', 'Visits', 'Share'],
    ['Surgery', '19', '7 %'],
    ['Kitchen', '31', '2 %'],
    ['Archive', '64', '1 %'],
  ]
  // Drawn 17 below the last row, as far as the rows are from each other, and at the same three
  // places. Nothing but the words tells it from a row: they read on as one sentence, and there are
  // no figures.
  const below = ['Nobody had told us,', 'so we went home again,', 'and came back late']
  const texts = [...rows, below].flatMap((row, at) =>
    row.map((text, column): Text => [text, 50 + 120 * column, 760 - 17 * at]),
  )
  expect(await pdfMarkdown(await drawnPdf({ texts, lines: [] }))).toBe(
    [table(...rows), below.join(' ')].join('\n\n'),
  )
})

test('without lines, cells are told by the blanks that nobody drew, however close they stand', async () => {
  const rows = [
    ['Ward', 'Visits', 'Remark', 'Contact'],
    ['Surgery', '706', 'a quiet room for the first talk', 'Ann Lee'],
    ['Kitchen', '550', '', 'Bo Hill'],
    ['Night team', '49', '', 'Ann Lee'],
  ]
  // "Night team" ends near 98 and its figure begins at 100.5, so the gap between two cells is
  // narrower than a blank of this font, which is about 2.8. The blank within the name is part of
  // its drawn text, while none is drawn between the cells.
  const lefts = [50, 100.5, 136, 270]
  const text = 'Most of us said that it was too loud there to talk with anybody.'
  const bytes = await drawnPdf({
    texts: [
      ...[760, 748].map((y): Text => [text, 50, y]),
      ...rows.flatMap((row, at) =>
        row.flatMap((cell, column): Text[] =>
          cell ? [[cell, lefts[column]!, 720 - 17 * at]] : [],
        ),
      ),
    ],
    lines: [],
  })
  expect(await pdfMarkdown(bytes)).toBe(`${text}\n${text}\n\n${table(...rows)}`)
})

test('without lines, the cells of a table are as widely set as the text above it', async () => {
  const text = 'Most of us said that it was too loud there to talk with anybody'
  // Lines of one cell are 22 apart, and 38 lie between the end of one row and the start of the
  // next. For size 10, 22 is wide enough to look like a new row; the two lines of text above, also
  // 22 apart, show that it is the usual distance here.
  const rows: Text[] = [
    ...['Who', 'Visits', 'Remark'].map((title, at): Text => [title, 50 + 100 * at, 692]),
    ...[660, 600, 540].flatMap((y): Text[] => [
      ['Those who', 50, y],
      ['work at night', 50, y - 22],
      ['12', 150, y],
      ['too loud', 250, y],
    ]),
  ]
  const lines = [text, `${text.toLowerCase()}.`].map((line, at): Text => [line, 50, 762 - 22 * at])
  const row = ['Those who work at night', '12', 'too loud']
  expect(await pdfMarkdown(await drawnPdf({ texts: [...lines, ...rows], lines: [] }))).toBe(
    `${text}\n${text.toLowerCase()}.\n\n${table(['Who', 'Visits', 'Remark'], row, row, row)}`,
  )
})

test('justified lines of three words are no table, though these begin below each other', async () => {
  const font = await (await PDFDocument.create()).embedFont(StandardFonts.Helvetica)
  const lines = ['longer than those', 'before, who then', 'wanted more time']
  const texts = lines.flatMap((line, at) => {
    const words = line.split(' ')
    const widthOf = (text: string) =>
      [...text].reduce((width, sign) => width + font.widthOfTextAtSize(sign, 10), 0)
    // What is left of a width of 130 is shared by the two blanks, so each line runs from 50 to
    // 180. The middle words begin at about 107, 112 and 110, near enough to each other to look
    // like a column.
    const blank = (130 - widthOf(words.join(''))) / 2
    return words.map((word, index): Text => {
      const before = words.slice(0, index)
      return [word, 50 + widthOf(before.join('')) + index * blank, 760 - 14 * at]
    })
  })
  expect(await pdfMarkdown(await drawnPdf({ texts, lines: [] }))).toBe(lines.join('\n'))
})

test('without lines, the name of a row may stand alone in the next column, below the header', async () => {
  const header = ['Ward', 'Visits', 'Share']
  const rows = [
    ['Surgery', '19', '7 %'],
    ['Kitchen', '31', '2 %'],
    ['', '64', '1 %'],
  ]
  const rest = [
    ['Pharmacy', '7', '4 %'],
    ['Reception', '12', '6 %'],
    ['Laboratory', '83', '9 %'],
  ]
  const cells = (texts: string[], left: number, y: number) =>
    texts.flatMap((text, column): Text[] => (text ? [[text, left + 55 * column, y]] : []))
  // The left column ends with a row that has figures but no name. The name comes behind the
  // repeated header, on two lines at 741 and 729 with nothing beside them, and must go back into
  // that row's empty first cell instead of becoming a row or part of the header.
  const texts: Text[] = [
    ...[header, ...rows].flatMap((row, at) => cells(row, 20, 90 - 19 * at)),
    ...cells(header, 220, 760),
    ['Archive of', 220, 741],
    ['York', 220, 729],
    ...rest.flatMap((row, at) => cells(row, 220, 710 - 19 * at)),
  ]
  expect(await pdfMarkdown(await drawnPdf({ texts, lines: [] }))).toBe(
    table(header, ...rows.with(-1, ['Archive of York', '64', '1 %']), ...rest),
  )
})

test('without lines, a header alone at a page’s end is no part of the first row, where that has a gap', async () => {
  const rows = [
    ['Ward', 'Visits', 'Remark'],
    ['Surgery, York', '1816', ''],
    ['Kitchen, York', '187', 'none at all'],
    ['Archive, York', '64', 'loud'],
  ]
  const cells = (texts: string[], y: number) =>
    texts.flatMap((text, column): Text[] => (text ? [[text, 50 + 80 * column, y]] : []))
  // The header is the only thing on its page. The first row on the next one has no remark, which
  // makes it look like the rest of a cut row; joining them would give "Ward Surgery, York" as a
  // title.
  const bytes = await drawnPdf(
    { texts: cells(rows[0]!, 30), lines: [] },
    { texts: rows.slice(1).flatMap((row, at) => cells(row, 760 - 17 * at)), lines: [] },
  )
  expect(await pdfMarkdown(bytes)).toBe(table(...rows))
})

test('without lines, a sign that a narrow column has no room for stands below the end of its figure', async () => {
  const rows = [
    ['Ward', 'Visits', 'Share', 'Remark'],
    ['Surgery', '1816', '64 %', 'a clear sign at the door'],
    ['Kitchen', '187', '13 %', 'none'],
    ['Archive', '64', '31 %', 'loud'],
  ]
  const texts = rows.flatMap(([name = '', visits = '', share = '', remark = ''], at): Text[] => {
    const y = 760 - 28 * at
    // "64 %" gives a figure and a sign, while "Share" has no blank and gives no sign. The figure
    // begins at 160 and is about 11 wide; the sign is about 9 wide and begins at 162.2, so both
    // end near 171. It stands 12 lower with nothing beside it and must join its figure, not form a
    // row.
    const [figure = '', sign] = share.split(' ')
    return [
      [name, 50, y],
      [visits, 120, y],
      [figure, 160, y],
      ...(sign ? [[sign, 162.2, y - 12] as Text] : []),
      [remark, 200, y],
    ]
  })
  expect(await pdfMarkdown(await drawnPdf({ texts, lines: [] }))).toBe(table(...rows))
})
