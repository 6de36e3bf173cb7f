/*
 * Sends lists of sections through `shapeSections` and checks which slides come out, in what order
 * and with which parts. The builders make one part each; `shaped` adds the same sessions and
 * respondents for every test and a new list of problems, which it returns beside the result. The
 * cover is slide 1, so the section at index 0 is slide 2, and a slide added for a clip moves those
 * behind it.
 */
import { expect, test } from 'vitest'
import type { FindingPart, OutputPart, QuotePart, ReportPart } from '../model/report-model'
import { shapeSections } from './shape-sections'

const text = (markdown: string): ReportPart => ({ kind: 'text', markdown })
const finding = (headline: string): FindingPart => ({
  kind: 'finding',
  headline,
  count: '2/3 sessions',
  n: 2,
  of: 3,
  who: ['S01', 'S02'],
  exceptions: [],
  support: [],
  severity: null,
})
const quote = (note: string, words = 'Too dear.'): QuotePart => ({
  kind: 'quote',
  quote: words,
  text: '',
  who: 'S01',
  at: '3:05',
  note,
})
const clip = (note: string, n: number): QuotePart => ({
  ...quote(note),
  clip: { note, n, media: '/a.mp4', kind: 'video', start: 0, end: 2, at: 1 },
})
/**
 * Numbered from 1, so a list with as many texts as `asked` counts as the whole of the questions.
 */
const questions = (...texts: string[]): ReportPart => ({
  kind: 'questions',
  items: texts.map((each, index) => ({ n: index + 1, text: each })),
})

function shaped(sections: ReportPart[][], form: 'deck' | 'document' = 'deck', asked = 1) {
  const problems: string[] = []
  // The ids are out of order and share a language, so that sorting and naming it once both show.
  const base = {
    ids: new Set(['S10', 'S02']),
    languages: new Map([
      ['S02', 'de'],
      ['S10', 'de'],
    ]),
  }
  return {
    ...shapeSections(sections, { form, base, asked, respondents: 1204, problems }),
    problems,
  }
}

test('a list under the research questions gives their reasons, when there is one for each', () => {
  const list = questions('Why?', 'Who?')
  const [why, one] = ['- **Why:** it costs\n  a lot\n- __To know__: whom', '- only one']
  expect(shaped([[list, text(why)]], 'document').sections[0]).toMatchObject([
    { items: [{ reason: 'It costs a lot' }, { reason: 'Whom' }] },
  ])
  // The second has two items for two questions, but one lies inside the other, so neither can be
  // matched to a question.
  for (const other of [one, '- it costs\n  - a lot'])
    expect(shaped([[list, text(other)]], 'document').sections[0]).toEqual([list, text(other)])
})

test('a Finding that repeats the heading is marked, another isn’t', () => {
  const parts = [
    text('## Delivery costs make people leave'),
    finding('Delivery costs shown only at the end make people leave'),
    finding('Nobody reads the terms'),
    finding('Delivery costs don’t make people leave'),
  ]
  // The heading's 5 words that count are all among the 7 of the first Finding. The last one shares
  // them too, but its “don’t” turns the meaning round.
  const [, same, other, opposite] = shaped([parts], 'document').sections[0]!
  expect(same).toHaveProperty('repeats', true)
  expect(other).not.toHaveProperty('repeats')
  expect(opposite).not.toHaveProperty('repeats')
})

test('clips and research questions get slides of their own, and the slide names them rightly', () => {
  const method = text('**Interviews:** 8 people\n\n**Survey:** all')
  const { sections } = shaped([
    [text('# In short')],
    [finding('They **leave**'), clip('note-a', 1)],
    [clip('note-a', 1)],
    [text('## Method'), questions('Why?'), method],
    [text('## What we wanted to know'), text('Much.'), questions('Who?')],
  ])
  // The clip gets one slide although two sections quote it; the second keeps a plain quote. The
  // last section keeps its questions, as its heading is about them.
  expect(sections.map((parts) => parts.map(({ kind }) => kind).join(' '))).toEqual([
    'text',
    'finding quote',
    'clip',
    'quote',
    'text sample text',
    'text text questions',
    'text questions',
  ])
  expect(sections[1]![1]).not.toHaveProperty('clip')
  expect(sections[2]).toMatchObject([{ kicker: 'They leave', quote: { clip: { n: 1 } } }])
  // Six slides stand before the appendix, the clip's among them, so it is section 7 and, after the
  // cover, slide 8.
  expect(sections[4]!.slice(1)).toMatchObject([
    {
      cards: [
        { label: 'Interviews', facts: ['2 sessions', 'German', 'S02, S10'], markdown: '8 people' },
        { label: 'Survey', facts: ['n = 1,204'], markdown: 'All' },
      ],
    },
    { markdown: 'The research questions are in the appendix: [slide 8](#section-7)' },
  ])
})

test('only a list of all research questions leaves its slide, and never that of the open ones', () => {
  const kinds = (heading: string, asked: number) =>
    shaped([[text(heading), text('Nobody knew.'), questions('Why?', 'Who?')]], 'deck', asked)
      .sections[0]!.map(({ kind }) => kind)
      .join(' ')
  // “Who answered”, “Umfrage” and “répondants” hold words for questions or answers but speak of
  // people, so they don't keep the list.
  for (const heading of [
    'Method',
    'Whom we asked',
    'How we asked',
    'Who answered',
    'Unsere Umfrage',
    'Les répondants',
  ])
    expect(kinds(`## ${heading}`, 2)).toBe('text text text')
  // Two questions of three aren't the whole list, so they stay where they are.
  expect(kinds('## Method', 3)).toBe('text text questions')
  for (const heading of ["What we can't answer yet", 'Was offen bleibt', 'What we asked'])
    expect(kinds(`## ${heading}`, 2)).toBe('text text questions')
})

test('a clip plays under the Finding that it was quoted for', () => {
  const { sections } = shaped([
    [clip('note-a', 1), finding('They leave'), finding('They laugh'), clip('note-b', 2)],
  ])
  // The first clip stands before both Findings and goes to the one right after it; the second goes
  // to the one before it.
  expect(sections.slice(1)).toMatchObject([[{ kicker: 'They leave' }], [{ kicker: 'They laugh' }]])
})

test('how many took part stands only where one method can mean them', () => {
  // Both labels speak of sessions and would get the same facts, so neither gets them. Without a
  // Survey no card has a fact left, and the text stays as it was.
  const method = '**Interviews:** 8 people\n\n**Diary study:** 5 people'
  const section = (more: string) => [text('## Method'), questions('Why?'), text(method + more)]
  const { sections } = shaped([section(''), section('\n\n**Survey:** all')])
  expect(sections[0]!.at(-1)).toEqual(text(method))
  expect(sections[1]![1]).toMatchObject({
    cards: [{ facts: [] }, { facts: [] }, { facts: ['n = 1,204'] }],
  })
})

test('quotes that find no room are left out and told; a shorter one behind them stays', () => {
  const long = quote('note-long', 'word '.repeat(300))
  const short = ['a', 'b', 'c', 'd'].map((name) => quote(`note-${name}`))
  const { sections, leftOut, problems } = shaped([
    [text('## Fees'), finding('They leave'), long, ...short],
  ])
  expect(sections[0]).toHaveLength(5)
  // The long quote is higher than the slide, and the fourth short one goes over the limit of three
  // beside a Finding. The key is the section's index, 0, where the message says slide 2.
  expect(leftOut.get(0)).toEqual([long, short[3]])
  expect(problems).toEqual([
    "2 quotes on slide 2 didn't fit (S01, 3:05; S01, 3:05): PowerPoint keeps them in the slide's notes and the PDF leaves them out. Quote fewer or shorter moments there.",
  ])
})

test('a long table goes on in the appendix, every row once', () => {
  const rows = Array.from({ length: 120 }, (_, index) => [`Task ${index + 1}`, '0.5'])
  const output: OutputPart = {
    kind: 'output',
    id: 'qr-tasks',
    output: 'table',
    title: 'Tasks',
    caption: null,
    n: null,
    base: null,
    note: null,
    table: { columns: ['Task', 'Share'], rows, more: 5, formats: { Share: 'percent' } },
  }
  const { sections } = shaped([[text('## Tasks'), output], [text('## End')]])
  const tables = sections.flat().flatMap((part) => (part.kind === 'output' ? [part] : []))
  // Compared in order over all slides, so a row that is lost, doubled or moved at a cut fails
  // here.
  expect(tables.flatMap(({ table }) => table!.rows)).toEqual(rows)
  const kept = tables[0]!.table!.rows.length
  // In all 120 + 5 = 125 rows, of which those not kept are `more`. Two sections after the cover
  // fill slides 2 and 3, so the rest begins on 4.
  expect(tables[0]!.table).toMatchObject({ more: 125 - kept, appendixSlide: 4, fit: { pt: 10 } })
  expect(tables[1]).toMatchObject({ title: 'Tasks (continued)', table: { more: 0 } })
  expect(tables[1]!.caption).toMatch(new RegExp(`^Rows ${kept + 1}–\\d+ of 125$`))
  // PowerPoint tells slides apart by their titles.
  const titles = sections.slice(2).map(([head]) => head?.kind === 'text' && head.markdown)
  expect(titles.slice(0, 2)).toEqual(
    [1, 2].map((n) => `## Appendix: Tasks (${n}/${titles.length})`),
  )
})
