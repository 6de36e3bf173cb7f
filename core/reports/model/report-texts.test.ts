/*
 * Checks the pure functions that turn report parts into wording, slide layouts, type sizes and
 * table cells. Small builders make parts with plain defaults, and a test overrides just the fields
 * its case turns on. The layout cases sit on either side of word and quote limits, so changing a
 * limit in the layout code means changing the numbers here.
 */
import { expect, test } from 'vitest'
import {
  findingBadge,
  findingFigure,
  findingNotes,
  findingSeen,
  longDate,
  outputCaption,
  outputCells,
} from './part-texts'
import type { FindingPart, OutputPart, QuotePart, ReportPart } from './report-model'
import {
  documentOrder,
  slideDensity,
  slideEvidence,
  slideHead,
  slideSplit,
  slideTablePt,
  slideType,
} from './slide-layout'
import { wrappedLines } from './text-estimates'
import { wordCount } from './word-count'

/**
 * Trimmed because `slideHead` trims what it leaves below a heading, and the two must compare
 * equal.
 */
const text = (words: number, head = ''): ReportPart => ({
  kind: 'text',
  markdown: `${head}${'word '.repeat(words).trim()}`,
})
const finding = (fields: Partial<FindingPart> = {}): FindingPart => ({
  kind: 'finding',
  headline: 'They leave',
  count: '4/9 sessions',
  n: 4,
  of: 9,
  who: ['S01', 'S02'],
  exceptions: [],
  support: [],
  severity: null,
  ...fields,
})
const quote = (fields: Partial<QuotePart> = {}): QuotePart => ({
  kind: 'quote',
  quote: 'I left.',
  text: '',
  who: 'S01',
  at: '1:02',
  note: 'note-a',
  ...fields,
})
const clip = {
  note: 'note-a',
  media: '/a.mp4',
  kind: 'video',
  start: 0,
  end: 2,
  at: 1,
  n: 1,
} as const
const output: OutputPart = {
  kind: 'output',
  id: 'qr-a',
  output: 'table',
  title: 'Tasks',
  caption: 'By plan',
  n: 12,
  base: null,
  note: null,
  table: {
    columns: ['Task', 'Change', 'Sig'],
    rows: [['Pay', '-3', 'TRUE']],
    more: 4,
    formats: { Change: 'change_lower', Sig: 'sig' },
    appendixSlide: 9,
  },
}

// Each row expects figure, seen line, badge and notes in that order, empty where a function gives
// null. A severity moves the count into the badge; without `n`, the words of `count` go to the
// notes.
test.each<[string, FindingPart, string[]]>([
  ['few', finding(), ['', 'Seen in 4 of 9 sessions · S01, S02', '', '']],
  ['many', finding({ n: 5, exceptions: ['S03'] }), ['5 of 9 sessions', '', '', 'Except S03']],
  ['rated', finding({ severity: 'major' }), ['', '', '4/9 sessions · Major', '']],
  [
    'uncounted',
    finding({ n: null, count: 'observed across several sessions', support: ['Support tickets'] }),
    ['', '', '', 'Observed across several sessions|Support tickets'],
  ],
])('a Finding that is %s tells its count once', (_, part, told) => {
  const figure = findingFigure(part)
  expect([
    figure ? `${figure.n} ${figure.of}` : '',
    findingSeen(part) ?? '',
    findingBadge(part) ?? '',
    findingNotes(part).join('|'),
  ]).toEqual(told)
})

test('a slide’s layout follows from what it holds', () => {
  expect(slideHead([text(2, '## Why they *leave* ##\n\n')])).toEqual({
    head: 'Why they *leave*',
    body: [text(2)],
  })
  expect(slideSplit([finding(), quote(), text(70)])).toMatchObject({ quotes: [quote()] })
  // A clip needs its room, so one playable quote rules the split out.
  expect(slideSplit([finding(), quote({ clip })])).toBeNull()
  // The Finding's own words count too, which takes 79 more past the limit of 80.
  expect(slideSplit([finding(), quote(), text(79)])).toBeNull()
  expect(slideEvidence([output, text(100), finding()])).toMatchObject({ visual: output })
  expect(slideEvidence([output, text(100), output])).toBeNull()
  // The limits themselves still belong to the lighter density: 90 is normal, 91 dense.
  expect([90, 91, 171].map((words) => slideDensity([text(words)]))).toEqual([
    'normal',
    'dense',
    'packed',
  ])
  expect(slideDensity([quote(), quote(), quote()])).toBe('dense')
  // Dense by its word count, yet text alone is measured and stays normal if it fills at most 0.85
  // of the room. The Finding below prevents measuring, so there the count decides.
  expect(slideType([text(91)])).toBe('normal')
  expect(slideType([text(91), finding()])).toBe('dense')
  expect(slideType([text(400)])).toBe('packed')
  expect(documentOrder([text(3, '# Head\n'), output])).toMatchObject([
    { markdown: '## Head' },
    output,
    text(3),
  ])
})

test('a table that stands alone on its slide is set as large as fits', () => {
  const table = (rows: number): ReportPart => ({
    kind: 'text',
    markdown: `| Who | What |\n|---|---|\n${'| S01, lives alone | boxes left downstairs: over two days of carrying, sore for a week, and nobody to help with any of it |\n'.repeat(rows)}`,
  })
  // Unrounded, the first is 0.85 × 18 = 15.3 and the last 0.85 × 12 = 10.2, the packed size when
  // nothing larger fits.
  expect([3, 10, 40].map((rows) => Math.round(slideTablePt([table(rows)])))).toEqual([15, 12, 10])
})

test('text without spaces takes its room too', () => {
  expect(wordCount('  two  words ')).toBe(2)
  // Twelve characters without spaces count as six words.
  expect(wordCount('配送料が最後に表示される')).toBe(6)
  expect(wrappedLines('配'.repeat(40), 18, 5.3)).toBe(wrappedLines('m'.repeat(80), 18, 5.3))
})

test('tables and days read as people write them', () => {
  // One row held plus `more: 4` makes the 5.
  expect(outputCaption(output)).toBe(
    'By plan · first 1 of 5 rows, the rest in the appendix (slide 9)',
  )
  expect(outputCells(output.table!)).toEqual({
    rows: [['Pay', '▼ 3', '*']],
    numeric: [false, true, false],
    tones: [[null, 'better', 'better']],
    sig: [false, false, true],
  })
  // The second has the right form but is no real day, so it comes back as written.
  const days = ['2025-03-04', '2025-02-31', 'soon']
  expect(days.map(longDate)).toEqual(['4 March 2025', '2025-02-31', 'soon'])
})
