/*
 * Packs small Word archives in memory, has `docxMarkdown` read them and compares the whole
 * Markdown, so each space and blank line counts. The helpers build the XML from the inside out:
 * runs go into paragraphs, paragraphs into cells, and `docx` adds the relationships and styles.
 * The cases in the long table leave the styles part empty; the tests after it bring styles,
 * another part name, or bytes that are no Word file.
 */
import { expect, test } from 'vitest'
import { writeZip } from '../../zip'
import { docxMarkdown } from './word'

/**
 * The relationship to the core properties comes first, and the one to the text has a leading slash
 * that the name in the archive lacks, so a reader can neither take the first one nor use its
 * target as it stands. `body` and `styles` go in as raw XML.
 */
const docx = (body: string, part = 'word/document.xml', styles = '') =>
  writeZip([
    {
      name: '_rels/.rels',
      data: Buffer.from(
        `<Relationships><Relationship Id="rId1" Type="http://schemas.openxmlformats.org/package/2006/relationships/metadata/core-properties" Target="docProps/core.xml"/><Relationship Id="rId2" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument" Target="/${part}"/></Relationships>`,
      ),
    },
    { name: part, data: Buffer.from(`<w:document><w:body>${body}</w:body></w:document>`) },
    { name: 'word/styles.xml', data: Buffer.from(`<w:styles>${styles}</w:styles>`) },
  ])

/**
 * `text` goes in unescaped, so a case has to write `&amp;` itself. The spaces at its ends belong
 * to the text: cases such as `'Very '` count on them.
 */
const run = (text: string, properties = '') =>
  `<w:r><w:rPr>${properties}</w:rPr><w:t xml:space="preserve">${text}</w:t></w:r>`
/**
 * Content that begins with `<` is taken for finished XML, and anything else becomes one run. A
 * case that mixes runs must therefore begin with markup, or all of it would land inside a single
 * `t`.
 */
const p = (content: string, properties = '') =>
  `<w:p><w:pPr>${properties}</w:pPr>${content.startsWith('<') ? content : run(content)}</w:p>`
/**
 * Where the styles part is empty, the id alone has to tell what the paragraph is.
 */
const styled = (style: string, text: string) => p(text, `<w:pStyle w:val="${style}"/>`)
/**
 * A `numId` of 0 would take the bullet away; 3 keeps it. Levels count from 0, so level 2 gets four
 * spaces before its dash.
 */
const item = (level: number, text: string) =>
  p(text, `<w:numPr><w:ilvl w:val="${level}"/><w:numId w:val="3"/></w:numPr>`)
/** What stands in the code, and what the field shows. */
const field = (...parts: string[]) =>
  `${mark('begin')}${parts.join(mark('separate'))}${mark('end')}`
/**
 * A field has no element around it, only these marks in a row. So fields can nest, and one can
 * begin without ever ending.
 */
const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`
/**
 * In half points: 36 is text of 18 points.
 */
const sized = (size: number, text: string) => p(run(text, `<w:sz w:val="${size}"/>`))
const cell = (...content: string[]) => `<w:tc>${content.join('')}</w:tc>`
/**
 * Rows are joined as they are, so `trPr` can stand beside the cells to delete a row or to skip
 * columns.
 */
const table = (...rows: string[][]) =>
  `<w:tbl>${rows.map((row) => `<w:tr>${row.join('')}</w:tr>`).join('')}</w:tbl>`

// In the case of larger text, 22 comes three times and is the body size. Headings then begin at 22
// × 1.15 = 25.3 and top ones at 22 × 1.6 = 35.2: 36 gives `#`, 28 gives `##`, and 120 letters at
// 28 are too long for a heading. Beside the footnote, a run of size 18 is raised above 18 × 0.25 =
// 4.5, so position 7 makes `²` and position 2 leaves the 5 alone. A ninth heading under a title
// would be 10 deep and stops at 6.
test.each([
  [
    'a title moves headings down',
    styled('Title', 'Plan *A*') + styled('Heading1', 'Why') + styled('berschrift 9', 'Deep'),
    '# Plan \\*A\\*\n\n## Why\n\n###### Deep',
  ],
  ['without a title they keep their level', styled('heading1', 'Why') + p('Text'), '# Why\n\nText'],
  [
    'list items stand together',
    p('Before') + item(0, 'One') + item(2, 'Two') + p('• Three') + p('After'),
    'Before\n\n- One\n    - Two\n- Three\n\nAfter',
  ],
  [
    'larger text is a heading',
    sized(36, 'Top') +
      sized(28, 'Second') +
      sized(28, 'x'.repeat(120)) +
      sized(22, 'a') +
      sized(22, 'b') +
      sized(22, 'c'),
    `# Top\n\n## Second\n\n${'x'.repeat(120)}\n\na\n\nb\n\nc`,
  ],
  [
    'bold and italic',
    p(
      run('Very ', '<w:b/>') +
        run('loud', '<w:b/><w:i/>') +
        run(' not', '<w:b w:val="false"/><w:bCs/>'),
    ),
    '**Very** **_loud_** not',
  ],
  [
    'tabs and breaks, but no tab stops',
    p(
      `${run('a')}<w:r><w:tab/><w:t>b</w:t><w:br/><w:t>c &amp; d</w:t></w:r><w:r><w:delText>gone</w:delText></w:r>`,
      '<w:tabs><w:tab w:val="left" w:pos="720"/></w:tabs>',
    ),
    'a\tb\nc & d',
  ],
  [
    'a table',
    table([cell(p('a'), p('b')), cell(p('x|y'))], [cell('<w:p/>'), cell(p('1')), cell(p('2'))]),
    '| a b | x\\|y |  |\n| --- | --- | --- |\n|  | 1 | 2 |',
  ],
  [
    'merged cells keep the values behind them under their headings',
    table(
      [cell('<w:tcPr><w:gridSpan w:val="2"/></w:tcPr>', p('a')), cell(p('b'))],
      ['<w:trPr><w:gridBefore w:val="1"/></w:trPr>', cell(p('1')), cell(p('2'))],
    ),
    '| a |  | b |\n| --- | --- | --- |\n|  | 1 | 2 |',
  ],
  [
    'boxes in a row are no bullets',
    p(run('○ Yes ○ No')) + p(run('○ Maybe')),
    '○ Yes ○ No\n\n- Maybe',
  ],
  [
    'hyphens that keep words together, and ticked boxes',
    p(
      '<w:r><w:sym w:font="Wingdings" w:char="F0FE"/><w:t> 5</w:t><w:noBreakHyphen/><w:t>10 minutes</w:t><w:sym w:font="Wingdings" w:char="F0FF"/><w:t> \uf0a8</w:t></w:r>',
    ),
    '☑ 5-10 minutes ☐',
  ],
  [
    'arrows and signs of symbol fonts',
    p(
      '<w:r><w:t>n </w:t><w:sym w:font="Symbol" w:char="F0B3"/><w:t> 30, </w:t><w:sym w:font="Symbol" w:char="F061"/><w:t> = .8, Login </w:t><w:sym w:font="Wingdings" w:char="F0E0"/><w:t> Settings \uf0b1</w:t></w:r><w:r><w:rPr><w:rFonts w:ascii="Symbol"/></w:rPr><w:t>\uf062</w:t></w:r><w:r><w:rPr><w:rFonts w:ascii="Wingdings"/></w:rPr><w:t> \uf078</w:t></w:r>',
    ),
    'n ≥ 30, α = .8, Login → Settings ±β ☒',
  ],
  [
    'letters that a run draws as signs',
    p(
      [
        ['Wingdings', 'ü'],
        ['Webdings', 'a\uf072'],
        ['Wingdings 3', 'p'],
        ['Segoe UI Symbol', '→ a'],
      ]
        .map(([font, text]) => run(text!, `<w:rFonts w:ascii="${font}" w:hAnsi="${font}"/>`))
        .join(''),
    ),
    '✓✔✖▲→ a',
  ],
  [
    'a footnote’s mark and an exponent make no other figure',
    p(
      run('30') +
        run('1', '<w:vertAlign w:val="superscript"/>') +
        run(' of 10') +
        run('-6', '<w:vertAlign w:val="superscript"/>') +
        run(', the 1') +
        run('st', '<w:vertAlign w:val="superscript"/>') +
        run(' CO') +
        run('2', '<w:vertAlign w:val="subscript"/>') +
        run(' 5', '<w:position w:val="2"/><w:sz w:val="18"/>') +
        run('2', '<w:position w:val="7"/><w:sz w:val="18"/>'),
    ),
    '30¹ of 10⁻⁶, the 1st CO2 5²',
  ],
  [
    'formulas say the same figures on one line',
    p(
      `${run('n = 10')}<m:oMath><m:sSup><m:e><m:r><m:t>·10</m:t></m:r></m:e><m:sup><m:r><m:t>6</m:t></m:r></m:sup></m:sSup><m:f><m:num><m:r><m:t>a+b</m:t></m:r></m:num><m:den><m:r><m:t>2</m:t></m:r></m:den></m:f></m:oMath>`,
    ),
    'n = 10·10⁶ (a+b)/2',
  ],
  [
    'the brackets and signs of a formula, and a mean',
    p(
      '<m:oMath><m:r><m:t>2</m:t></m:r><m:d><m:dPr><m:endChr m:val="}"/></m:dPr><m:e><m:r><m:t>a+b</m:t></m:r></m:e></m:d><m:nary><m:naryPr><m:chr m:val="∑"/></m:naryPr><m:e><m:acc><m:accPr><m:chr m:val="\u0305"/></m:accPr><m:e><m:r><m:t>x</m:t></m:r></m:e></m:acc></m:e></m:nary></m:oMath>',
    ),
    '2(a+b}∑x\u0305',
  ],
  [
    'what comes of a field, and not what it was made from',
    p(
      run('Dear ') +
        field(field('', run('f')), run('Ms')) +
        run(' Miller') +
        '<w:r><w:fldChar w:fldCharType="begin"/></w:r>',
    ) + p('Thanks'),
    'Dear Ms Miller\n\nThanks',
  ],
  [
    'nothing of what was deleted',
    p(`${run('a')}<w:del><w:r><w:tab/><w:delText>x</w:delText><w:br/></w:r></w:del>${run('b')}`) +
      table([cell(p('c'))], ['<w:trPr><w:del w:id="1"/></w:trPr>', cell(p('d'))], [cell(p('e'))]),
    'ab\n\n| c |\n| --- |\n| e |',
  ],
  [
    'a paragraph whose bullet was taken away, and a heading over two lines',
    p('No item', '<w:pStyle w:val="ListParagraph"/><w:numPr><w:numId w:val="0"/></w:numPr>') +
      p(`${run('One')}<w:r><w:br/></w:r>${run('Two')}`, '<w:pStyle w:val="Heading1"/>') +
      p(`${run('a')}<w:r><w:br/></w:r>${run('b')}`, '<w:numPr/>'),
    'No item\n\n# One Two\n\n- a\n  b',
  ],
  [
    'a large first letter, a deleted break, and how a name is read',
    p(run('T', '<w:sz w:val="84"/>'), '<w:framePr w:dropCap="drop"/>') +
      p('he study ', '<w:rPr><w:del w:id="1"/></w:rPr>') +
      p(
        `${run('began. ', '<w:sz w:val="22"/>')}<w:r><w:ruby><w:rt>${run('たなか')}</w:rt><w:rubyBase>${run('田中')}</w:rubyBase></w:ruby></w:r>`,
      ),
    'The study began. 田中(たなか)',
  ],
  [
    'what was chosen in a form',
    p(
      '<w:r><w:fldChar><w:ffData><w:checkBox><w:default w:val="0"/><w:checked/></w:checkBox></w:ffData></w:fldChar><w:t> Yes </w:t><w:fldChar><w:ffData><w:checkBox><w:default w:val="1"/><w:checked w:val="0"/></w:checkBox></w:ffData></w:fldChar><w:t> No: </w:t><w:fldChar><w:ffData><w:ddList><w:result w:val="1"/><w:listEntry w:val="Daily"/><w:listEntry w:val="R&amp;D"/></w:ddList></w:ffData></w:fldChar></w:r>',
    ),
    '☒ Yes ☐ No: R&D',
  ],
  [
    'fields that nobody has filled in, and what one says itself',
    ['DefaultPlaceholder_-18', 'A1B2']
      .map((part) =>
        p(
          `<w:sdt><w:sdtPr><w:placeholder><w:docPart w:val="${part}"/></w:placeholder><w:showingPlcHdr/></w:sdtPr><w:sdtContent><w:r><w:t>Tap here.</w:t></w:r></w:sdtContent></w:sdt>`,
        ),
      )
      .join(''),
    `${'\\_'.repeat(8)}\n\nTap here.`,
  ],
  [
    'a row of tildes begins no code',
    p('~~~~~') + p('Text') + item(0, '~~~'),
    '\\~~~~~\n\nText\n\n- \\~~~',
  ],
  [
    'what is hidden stays out',
    p(
      run('Ask ') +
        run('Rose Miller, 0151 23', '<w:vanish/>') +
        `<w:r><w:rPr><w:vanish/></w:rPr><w:tab/><w:txbxContent>${p('Boxed')}</w:txbxContent></w:r>` +
        run('them', '<w:vanish w:val="0"/>'),
      '<w:rPr><w:vanish/></w:rPr>',
    ),
    'Ask them',
  ],
  [
    'a frame around headings, lists and tables',
    table([cell(styled('Heading1', 'Why'), item(0, 'One'), table([cell(p('a')), cell(p('b'))]))]) +
      table([cell(p('One'), p('line'))]),
    '# Why\n\n- One\n\n| a | b |\n| --- | --- |\n\n| One line |\n| --- |',
  ],
  [
    'words whose paragraphs were joined in a cell',
    table([cell(p('be', '<w:rPr><w:del w:id="1"/></w:rPr>'), p('gan\n  here')), cell(p('z'))]),
    '| began here | z |\n| --- | --- |',
  ],
  [
    'a table within a table',
    table([cell(p('out'), table([cell(p('in')), cell(p('ner'))]), p('side')), cell(p('z'))]),
    '| out in ner side | z |\n| --- | --- |',
  ],
  [
    'a text box and an emoji come once, and the paragraph around them stays',
    p(
      `${run('Before ')}<w:r><mc:AlternateContent><mc:Choice><wps:txbx><w:txbxContent>${p('Boxed')}</w:txbxContent></wps:txbx></mc:Choice><mc:Fallback><w:txbxContent>${p('Boxed')}</w:txbxContent></mc:Fallback></mc:AlternateContent></w:r>${run('after')}<w:r><mc:AlternateContent><mc:Choice><w16se:symEx w16se:font="Segoe UI Emoji" w16se:char="1F60A"/></mc:Choice><mc:Fallback><w:t>😊</w:t></mc:Fallback></mc:AlternateContent></w:r>`,
    ),
    'Boxed\n\nBefore after😊',
  ],
  [
    'text moved elsewhere comes once',
    p(`<w:moveFrom>${run('moved')}</w:moveFrom>${run('stays')}`) +
      p(`<w:moveTo>${run('moved')}</w:moveTo>`),
    'stays\n\nmoved',
  ],
])('%s', (_, body, markdown) => {
  expect(docxMarkdown(docx(body))).toBe(markdown)
})

/**
 * `more` holds what the style is based on and its properties. The type stays `paragraph` even for
 * `Mark` below, which a run refers to.
 */
const style = (id: string, name: string, more = '') =>
  `<w:style w:type="paragraph" w:styleId="${id}"><w:name w:val="${name}"/>${more}</w:style>`

// The id `Nagwek2` says nothing, but the name `heading 2` does. The title moves headings one down,
// so that one becomes `###`, and `Heading1`, which the styles part doesn't list, becomes `##` by
// its id.
test('in Word of any language, styles are known by their names', () => {
  // `Hidden` stands before `Base`, from which it takes `vanish`: inheritance must not depend on
  // the order in the file.
  const styles = [
    style('Hidden', 'z-Top of Form', '<w:basedOn w:val="Base"/>'),
    style('Base', 'Base', '<w:rPr><w:vanish/></w:rPr>'),
    style('Ttulo', 'Title'),
    style('Nagwek2', 'heading 2'),
    style('a5', 'List Paragraph'),
    style('Mark', 'footnote reference', '<w:rPr><w:vertAlign w:val="superscript"/></w:rPr>'),
  ]
  // The 1 before "people" has no `vertAlign` of its own and is raised only through its `rStyle`.
  const body =
    styled('Ttulo', 'Guía') +
    styled('Hidden', 'Top of Form') +
    styled('Nagwek2', 'Pytania') +
    styled('a5', '質問') +
    styled('Heading1', 'By its id') +
    p(run('30') + run('1', '<w:rStyle w:val="Mark"/>') + run(' people'))
  expect(docxMarkdown(docx(body, 'word/document.xml', styles.join('')))).toBe(
    '# Guía\n\n### Pytania\n\n- 質問\n\n## By its id\n\n30¹ people',
  )
})

// Neither ids nor names say heading or list here, so the answer has to come from the properties of
// the styles.
test('own styles are headings and lists where they say so', () => {
  // `outlineLvl` counts from 0, so the 1 that `Chapter` inherits from `H` means depth 2.
  // `Contents` would inherit it too, but its own 9, Word's level for body text, takes its place.
  const styles = [
    style('Chapter', 'Kapitel', '<w:basedOn w:val="H"/>'),
    style('H', 'Base', '<w:pPr><w:outlineLvl w:val="1"/></w:pPr>'),
    style('Contents', 'Inhalt', '<w:basedOn w:val="H"/><w:pPr><w:outlineLvl w:val="9"/></w:pPr>'),
    style('Point', 'Punkt', '<w:pPr><w:numPr><w:numId w:val="4"/></w:numPr></w:pPr>'),
  ]
  const body = styled('Chapter', 'Why') + styled('Contents', 'What') + styled('Point', 'Who')
  expect(docxMarkdown(docx(body, 'word/document.xml', styles.join('')))).toBe(
    '## Why\n\nWhat\n\n- Who',
  )
})

// The paragraphs without a size have to count with that of their style. If only sizes named by
// runs counted, 28, 22 and 18 would come once each, the first would win as body size, and "Why"
// would be no heading.
test('text that says no size is as large as its style', () => {
  // In Word the default paragraph style goes before the document's defaults, so text that says
  // nothing is 22 here and not 20.
  const styles =
    '<w:docDefaults><w:rPrDefault><w:rPr><w:sz w:val="20"/></w:rPr></w:rPrDefault></w:docDefaults>' +
    '<w:style w:type="paragraph" w:default="1" w:styleId="Normal"><w:rPr><w:sz w:val="22"/></w:rPr></w:style>'
  // "Pasted" names the very size that others take from their style, and must stay text like them.
  const body =
    sized(28, 'Why') + p('One') + p('Two') + p('Three') + sized(18, 'Small') + sized(22, 'Pasted')
  expect(docxMarkdown(docx(body, 'word/document.xml', styles))).toBe(
    '## Why\n\nOne\n\nTwo\n\nThree\n\nSmall\n\nPasted',
  )
})

// `document.xml` is only the usual name. What leads to the text is the relationship of the type
// `officeDocument`, which `docx` points at the given part.
test('the text is found whatever its part is called', () => {
  expect(docxMarkdown(docx(p('On the web'), 'word/document2.xml'))).toBe('On the web')
})

// The first bytes are no archive at all; the second are an archive with a spreadsheet's part in
// it. Both reasons come within the same sentence.
test.each([
  [Buffer.from('plain text'), 'This is not a ZIP archive.'],
  [
    writeZip([{ name: 'xl/workbook.xml', data: Buffer.from('<workbook/>') }]),
    'it has no document text.',
  ],
])('what is no Word file is refused with its reason', (bytes, reason) => {
  // The call stands in a function so that `expect` can catch what it throws.
  expect(() => docxMarkdown(bytes)).toThrow(
    `It is not a Word document (.docx): ${reason} Save it again as .docx.`,
  )
})
