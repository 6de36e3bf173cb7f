/*
 * Builds small reports in memory, writes them as PowerPoint files and checks the XML inside the
 * zip, not a rendered slide. `deck` gives a model, `unpacked` turns it into a map from file name
 * to text, and `linked` and `words` draw relationships and visible text out of that map. Slide
 * numbers are offset against sections: the cover is slide 1, so the section at index 0 is slide 2.
 * The last two tests are about splitting and warnings, and look mostly at the model's side without
 * unpacking a file.
 */
import { dirname, posix } from 'node:path'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'
import { readZipEntry, zipEntries } from '../../../reading/zip'
import { dataUrl } from '../../html/elements'
import { BUILT_IN_BRAND } from '../../model/default-brand'
import type { OutputPart, QuotePart, ReportModel, ReportPart } from '../../model/report-model'
import { documentSlides } from '../../slides/document-slides'
import { slideWarnings } from '../../slides/slide-warnings'
import { officeImage } from '../office-image'
import { reportOffice } from '../report-office'
import { reportPptx } from './report-pptx'
import type { SlideMedia } from './slide-pieces'

const text = (markdown: string): ReportPart => ({ kind: 'text', markdown })
/**
 * The vertical tab and the lone surrogate can't stand in XML 1.0, while `&` and `<` can once they
 * are escaped. Tests that draw this quote expect the first two to be gone and the others to be
 * kept.
 */
const quote: QuotePart = {
  kind: 'quote',
  quote: 'Zu teuer.\u000b',
  translation: '“Too dear\ud800 & <late>.”',
  text: '',
  who: 'S01',
  at: '3:05',
  note: 'note-a',
}
/**
 * One cell is empty, so that a table drawn from it also covers a cell without any words.
 */
const table: OutputPart = {
  kind: 'output',
  id: 'qr-a',
  output: 'table',
  title: 'Tasks',
  caption: null,
  n: 8,
  base: null,
  note: null,
  table: {
    columns: ['Task', 'Share'],
    rows: [
      ['Pay', '0.5'],
      ['Find', ''],
    ],
    more: 0,
    formats: {},
  },
}

/**
 * `more` is spread last, so a test can replace any field. The heading font's name holds quotes and
 * an ampersand, which would break an XML attribute if written as they stand.
 */
const deck = (sections: ReportPart[][], more: Partial<ReportModel> = {}): ReportModel => ({
  title: 'Fees & more',
  subtitle: '',
  form: 'deck',
  date: '2026-03-04',
  brand: null,
  language: 'en',
  study: 'Fees',
  sessions: 3,
  sections,
  leftOut: new Map(),
  problems: [],
  warnings: [],
  questionsLeftOut: [],
  look: { ...BUILT_IN_BRAND, fonts: { heading: 'A "B" & C', body: 'System UI' } },
  logo: null,
  ...more,
})

/**
 * Contents are decoded as UTF-8, which is exact for XML but not for pictures: a byte that isn't
 * valid there becomes U+FFFD.
 */
async function unpacked(model: ReportModel, media: Partial<SlideMedia> = {}) {
  const file = await reportPptx(model, null, { clips: new Map(), visuals: new Map(), ...media })
  return new Map(
    zipEntries(file).map((name) => [name, Buffer.from(readZipEntry(file, name)!).toString()]),
  )
}
/** Every file that another one leads to. */
const linked = (files: ReadonlyMap<string, string>): string[] =>
  [...files].flatMap(([name, xml]) =>
    name.endsWith('.rels')
      ? [...xml.matchAll(/Target="([^":]+)"/g)].map(([, to]) =>
          posix.join(dirname(dirname(name)), to!),
        )
      : [],
  )
/**
 * The text is still escaped, so expectations are written with `&amp;` and `&lt;`. A missing file
 * counts as empty and gives no words.
 */
const words = (xml = ''): string[] => [...xml.matchAll(/<a:t>([^<]*)/g)].map(([, said]) => said!)

test('a deck holds nothing that PowerPoint would repair', async () => {
  const files = await unpacked(
    deck([
      [text('## Fees\n\n- **Late** [slide 3](#section-2)\n- [web](https://x.y/?a=1&b=2)'), table],
      [quote, table, table],
      [text('| Task | n |\n|---|---|\n| Pay | |')],
    ]),
  )
  // Matches `ppt/slides/slide2.xml`, but not its `.rels` file, a slide layout or a page of notes.
  // Three sections and the cover make four.
  const slides = [...files].filter(([name]) => /slides\/slide\d+\.xml$/.test(name))
  expect(slides).toHaveLength(4)
  for (const [, xml] of slides) {
    // Shape ids have to be unique within one slide, not across the deck, so each slide is compared
    // with itself.
    const ids = [...xml.matchAll(/<p:cNvPr id="(\d+)"/g)].map(([, id]) => id)
    expect(new Set(ids).size).toBe(ids.length)
    // In order: paragraph properties after a run, where the schema wants them first; a run without
    // text; characters that XML forbids, or the mark a lone surrogate leaves when encoded; and the
    // font's name with its quotes unescaped.
    expect(xml).not.toMatch(/<\/a:r><a:pPr|<a:t><\/a:t>|[\u0000-\u0008\u000b\ufffd]|" & C"/)
  }
  // A part that the content types declare has to be in the zip, or PowerPoint finds the package
  // damaged.
  const parts = [...files.get('[Content_Types].xml')!.matchAll(/PartName="\/([^"]+)"/g)]
  expect(parts.filter(([, name]) => !files.has(name!))).toEqual([])
  // The same for relationships. `slide3.xml`, named in `ppt/slides/_rels/slide2.xml.rels`,
  // resolves to `ppt/slides/slide3.xml`; targets with a colon, such as web addresses, are passed
  // over.
  expect(linked(files).filter((name) => !files.has(name))).toEqual([])
  // As high as PowerPoint's own type, not as the table's.
  expect(files.get('ppt/slides/slide4.xml')).not.toContain('<a:endParaRPr/>')
  expect(words(files.get('ppt/slides/slide3.xml'))).toContain('Too dear &amp; &lt;late&gt;.')
  // Sections are counted from 1 in links, and the cover comes before them, so `#section-2` leads
  // to the third slide.
  expect(files.get('ppt/slides/_rels/slide2.xml.rels')).toContain('Target="slide3.xml"')
})

// `leftOut` is keyed by the section's index: 1 is the second section, thus slide 3 and
// `notesSlide3.xml`. Slide 2 must get no notes page at all.
test('quotes that found no room are in the notes of their slide, and no other has any', async () => {
  const files = await unpacked(
    deck([[text('A')], [text('B')]], { leftOut: new Map([[1, [quote]]]) }),
  )
  const notes = [...files.keys()].filter((name) => /notesSlide\d+\.xml$/.test(name))
  expect(notes).toEqual(['ppt/notesSlides/notesSlide3.xml'])
  // The empty paragraph between the heading and the quote has no text run, so the two follow each
  // other directly here.
  expect(words(files.get(notes[0]!)).slice(0, 2)).toEqual([
    "Quotes that didn't fit this slide:",
    '“Too dear &amp; &lt;late&gt;.” (Zu teuer.) S01, 3:05',
  ])
  // PowerPoint would repair a file whose masters share one.
  const themes = linked(files).filter((name) => name.startsWith('ppt/theme/'))
  expect(new Set(themes)).toEqual(new Set(['ppt/theme/theme1.xml', 'ppt/theme/theme2.xml']))
  expect(files.get('[Content_Types].xml')).toContain('/ppt/theme/theme2.xml"')
})

test('an SVG picture has a PNG beside it, without what it names on this machine', async () => {
  // A picture that really exists on disk: were the path wrong, the comparison below would hold
  // even if the file were read.
  const secret = fileURLToPath(new URL('../../../../resources/window.png', import.meta.url))
  const svg = (content: string) =>
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 20 10"><path d="M0 0h9v9z"/>${content}</svg>`
  const drawn = async (content: string) => {
    const problems: string[] = []
    const image = await officeImage(dataUrl('image/svg+xml', svg(content)), 'It', { problems })
    return { image: image!, problems }
  }
  // Spaces around the equals sign and single quotes are valid XML too, so a search for `href="`
  // alone would miss this one.
  const { image, problems } = await drawn(`<image width="20" height="10" href = '${secret}'/>`)
  expect(problems).toEqual([])
  const { image: alone } = await drawn('')
  // Apart from `data`, the result equals that of a drawing which never named the file, so nothing
  // of that file's picture shows in it.
  expect(image).toEqual({ ...alone, data: image.data })
  const picture = { kind: 'image', caption: '', path: 'a.svg', type: 'svg' } as const
  const part: ReportPart = { ...picture, data: image.data, width: 20, height: 10 }
  // The key has to be the part's `path`, by which `slidePieces` looks up a picture.
  const files = await unpacked(deck([[part]]), { visuals: new Map([['a.svg', image]]) })
  // The dot stands for the first byte of a PNG, 0x89, which isn't valid UTF-8 and was decoded as a
  // single replacement character.
  expect(files.get('ppt/media/image-2-1.png')).toMatch(/^.PNG/)
  expect(files.get('ppt/media/image-2-2.svg')).toMatch(/^<svg/)
})

test('a clip plays on its slide, behind its picture', async () => {
  const at = { note: 'note-a', media: '', kind: 'video', start: 1, end: 2, at: 1.5, n: 1 } as const
  const slide: ReportPart = { kind: 'clip', kicker: 'Fees', quote: { ...quote, clip: at } }
  const picture = { type: 'png', data: Buffer.from('frame'), width: 16, height: 9 } as const
  // The key is the clip's `n`, not its place in the report.
  const clips = new Map([[1, { data: Buffer.from('film'), picture }]])
  const files = await unpacked(deck([[slide]]), { clips })
  const media = [...files].filter(([name]) => name.startsWith('ppt/media/'))
  // Exactly two files: neither the film nor its picture may be stored twice. Sorting keeps their
  // order in the zip out of the comparison.
  expect(media.map(([, content]) => content).sort()).toEqual(['film', 'frame'])
  expect(linked(files)).toEqual(expect.arrayContaining(media.map(([name]) => name)))
})

test('PowerPoint’s accessibility check finds a title on each slide and a text for all that shows', async () => {
  const at = { note: 'note-a', media: '', kind: 'video', start: 1, end: 2, at: 1.5, n: 1 } as const
  const picture = { type: 'png', data: Buffer.from('frame'), width: 16, height: 9 } as const
  const finding: ReportPart = {
    ...{ kind: 'finding', headline: 'They leave', count: '6/8 sessions', n: 6, of: 8 },
    ...{ who: [], exceptions: [], support: [], severity: null, repeats: false },
  }
  const files = await unpacked(
    deck([
      [text('## **Late** fees'), finding, quote, text('## And more')],
      [{ kind: 'question', n: 1, text: 'Who pays?', findings: 0 }],
      [{ kind: 'clip', kicker: 'They leave', quote: { ...quote, clip: at } }],
      [quote, finding],
      [table],
      [text('- **Pay** later')],
      [],
    ]),
    { clips: new Map([[1, { data: Buffer.from('film'), picture }]]) },
  )
  // The `s` flag lets a shape run over several lines, and the lazy `.*?` ends it at its own
  // closing tag. Without a match the result is null, not an empty list.
  const shapes = (slide: number, kind: string) =>
    files.get(`ppt/slides/slide${slide}.xml`)!.match(new RegExp(`<p:${kind}>.*?</p:${kind}>`, 'gs'))
  // Gives a list for each slide, so that a second title would show up as well as a missing one.
  // No-break spaces are read as plain ones.
  const titles = [1, 2, 3, 4, 5, 6, 7, 8].map((slide) =>
    shapes(slide, 'sp')!
      .filter((shape) => shape.includes('<p:nvPr><p:ph type="title"/></p:nvPr>'))
      .map((shape) => words(shape).join('').replaceAll('\u00a0', ' ')),
  )
  // Slide 2 keeps its first heading, though a finding and another heading follow. Slide 5 is named
  // after its finding, though a quote comes first, and slide 8, which has no parts, falls back to
  // its number.
  expect(titles).toEqual([
    ['Fees &amp; more'],
    ['Late fees'],
    ['Who pays?'],
    ['They leave · Clip 1 · S01, 3:05'],
    ['They leave'],
    ['Tasks'],
    ['Pay later'],
    ['Slide 8'],
  ])
  expect(shapes(4, 'pic')![0]).toContain(
    ' descr="Clip 1 · S01, 3:05: “Too dear &amp; &lt;late&gt;.”">',
  )
  const silent = shapes(1, 'sp')!.filter((shape) => !shape.includes('<a:t>'))
  // Without this, the next check would also pass on a cover that had no shapes without text.
  expect(silent.length).toBeGreaterThan(0)
  expect(silent.filter((shape) => !shape.includes('adec:decorative'))).toEqual([])
  // `firstRow` marks the header row, from which a screen reader can tell what a column holds.
  expect(files.get('ppt/slides/slide6.xml')).toMatch(
    / descr="Table: Task, Share"\/>.*<a:tblPr firstRow="1"\/>/s,
  )
})

test('what a slide shows begins below its heading, and without one in the middle', async () => {
  const files = await unpacked(deck([[text('## Fees'), quote], [text('## Fees'), table], [quote]]))
  const [said, shown, alone] = [2, 3, 4].map((slide) => {
    // Positions are in EMU, 914,400 to the inch. The first one more than an inch down is taken,
    // which leaves out whatever stands at the very top.
    const shapes = files.get(`ppt/slides/slide${slide}.xml`)!.matchAll(/<a:off x="\d+" y="(\d+)"/g)
    return [...shapes].map(([, y]) => Number(y) / 914_400).find((y) => y > 1)!
  })
  expect(Math.max(said!, shown!)).toBeLessThan(1.6)
  expect(alone).toBeGreaterThan(2.5)
})

test('what doesn’t fit a document’s slide goes on to the next, in its order', async () => {
  const media = { clips: new Map(), visuals: new Map() }
  const slidesOf = (...sections: ReportPart[][]) =>
    documentSlides(deck(sections, { form: 'document' }), media)
  // About 180 words each, so that a few chapters fill a slide and all five don't fit on one.
  const chapters = [1, 2, 3, 4, 5].map((n) => `## Chapter ${n}\n\n${`${n} word `.repeat(90)}`)
  const finding: ReportPart = {
    ...{ kind: 'finding', headline: 'They leave', count: '2/3 sessions', n: 2, of: 3 },
    ...{ who: [], exceptions: [], support: [], severity: null, repeats: true },
  }
  // Only `note` and the repeated digit tell these quotes apart; the order is checked by `note`.
  const quotes = [1, 2, 3, 4, 5, 6, 7, 8].map((n) => ({
    ...quote,
    note: `note-${n}`,
    translation: `${n} `.repeat(250),
  }))
  const written = [
    [text(chapters.join('\n\n'))],
    [text('## They leave'), finding, ...quotes],
    [text('See [it](#section-2)')],
  ]
  const slides = slidesOf(...written)
  const heads = slides.map(([first]) => first?.kind === 'text' && first.markdown.split('\n')[0])
  // The first section becomes two slides and the second three. The link to section 2 must
  // therefore be rewritten to `#section-3`, where that section now begins.
  expect(heads).toEqual([
    '## Chapter 1',
    '## Chapter 4',
    '## They leave',
    '## They leave (continued)',
    '## They leave (continued)',
    'See [it](#section-3)',
  ])
  // Compares the whole list, so a quote that is lost, doubled or moved across a slide's end fails.
  const shown = slides.flat().flatMap((part) => (part.kind === 'quote' ? part.note : []))
  expect(shown).toEqual(quotes.map(({ note }) => note))
  const read = slides.flatMap((parts) =>
    parts.map((part) => (part.kind === 'text' ? part.markdown : '')).join('\n\n'),
  )
  // Joined by the same blank lines as the source, so a chapter is found only if none of its words
  // were dropped or parted by something else.
  for (const chapter of chapters) expect(read.join('\n\n')).toContain(chapter.trim())

  // The warnings are read from the model itself, as writing the file adds them to `problems`.
  const told = async (...parts: ReportPart[]) => {
    const model = deck([parts], { form: 'document' })
    await reportOffice(model, 'pptx')
    return model.problems
  }
  expect(await told(text(chapters.join('\n\n')))).toEqual([])
  // A single paragraph of 3000 words stays too long for any slide. `Short` has slide 2 to itself,
  // which makes the long one slide 3.
  expect(await told(text('Short'), text('word '.repeat(3000)))).toEqual([
    expect.stringMatching(/^Slide 3 doesn't fit, even set smaller, so part of it is cut off/),
  ])
})

test('a slide that can’t fit is told, with what to do', () => {
  const long = text('word '.repeat(3000))
  const questions: ReportPart = { kind: 'questions', items: [{ n: 1, text: 'Why?' }] }
  const told = (...parts: ReportPart[]) => slideWarnings(deck([[text('Short')], parts]))
  expect(told(long)).toEqual([
    "Slide 3 doesn't fit, even set smaller, so part of it is cut off in PowerPoint: shorten its text, or split it into two slides at a --- line.",
  ])
  // The advice depends on what else is on the slide: research questions and tables each add their
  // own way to save room.
  expect(told(long, questions)[0]).toMatch(/list fewer research questions/)
  expect(told(long, questions, table)[0]).toMatch(/cut the table short/)
  // For a document, `reportPptx` adds the warning while it draws, so this function must stay
  // silent or it would be told twice.
  expect(slideWarnings(deck([[long]], { form: 'document' }))).toEqual([])
  const chart: ReportPart = { ...table, output: 'chart', size: { width: 7.4, height: 4 } }
  expect(told(chart, chart)).toEqual([])
  // Two charts of this size still pass, the third is too many.
  expect(told(chart, chart, chart)[0]).toMatch(/^Slide 3 .* the chart runs into what is below it/)
})
