import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import type { ReportPart } from '../model/report-model'
import { readInline } from './inline-text'
import { renderReport } from './render-report'

const note = (id: string, start: number, quote: string) =>
  `  - id: note-${id}\n    anchor: { kind: transcript, start: ${start}, end: ${start + 5} }\n    text: ""\n    quote: "${quote}"\n`
const session = (id: string, notes: string, language = 'en', more = '') => ({
  [`studies/a/sessions/${id}/session.yaml`]: `id: ${id}\nname: ${id} talk\n${more}`,
  [`studies/a/sessions/${id}/transcript.yaml`]: `session: ${id}\nlanguage: ${language}\nsegments: []\n`,
  ...(notes && { [`studies/a/sessions/${id}/notes.yaml`]: `notes:\n${notes}` }),
})
const cites = (role: string, ...ids: string[]) =>
  ids.map((id) => `  - { type: transcript-note, v: 1, id: note-${id}, role: ${role} }\n`).join('')
const finding = (id: string, headline: string, evidence: string, more = '') => ({
  [`studies/a/synthesis/findings/f-${id}.md`]: `---\nid: f-${id}\nevidence:\n${evidence}${more}---\n\n# ${headline}\n`,
})

const FILES = {
  'studies/a/study.yaml': 'id: study-aaaaaaaaaa\nname: Fees\n',
  'studies/a/plan/plan.md':
    '# Plan\n\n## Research questions\n\n- Why? <!-- rq-why -->\n- Who? <!-- rq-who -->\n',
  ...session('S01', note('aaaaaaaaaa', 185, 'Too dear.')),
  ...session('S02', note('bbbbbbbbbb', 1, 'Ich ging.'), 'de-AT'),
  ...session('S03', note('cccccccccc', 5, 'Fine.')),
  ...session('S04', ''),
  ...finding(
    'aaaaaaaaaa',
    'They leave',
    cites('supports', 'aaaaaaaaaa', 'cccccccccc'),
    'notApplicable: [S02]\nquestions: [rq-why]\n',
  ),
  ...finding('bbbbbbbbbb', 'They stay', cites('contradicts', 'bbbbbbbbbb')),
  'studies/a/analyses/tasks/analysis.yaml': `id: an-1
outputs:
  - { id: qr-share, kind: value, title: Found it, n: 212, files: [outputs/share.json] }
  - { id: qr-tasks, kind: table, title: Tasks, files: [outputs/tasks.csv] }
  - { id: qr-gone, kind: table, title: Gone, files: [outputs/gone.csv] }
`,
  'studies/a/analyses/tasks/outputs/share.json': '{ "value": 0.413 }',
  'studies/a/analyses/tasks/outputs/tasks.csv': `task_name,n\n${'Pay,1\n'.repeat(31)}`,
}

async function rendered(
  body: string,
  front = 'form: deck',
  more: Record<string, string | Uint8Array> = {},
) {
  const { workspace } = await temporaryWorkspace({
    files: {
      ...FILES,
      ...more,
      'studies/a/reports/r/report.md': `---\n${front}\n---\n\n${body}\n`,
    },
  })
  return renderReport(workspace, 'studies/a/reports/r')
}
const markdownOf = (parts: ReportPart[] = []) =>
  parts.flatMap((part) => ('markdown' in part ? [part.markdown] : [])).join('\n')

test('citations in a sentence become short labels, links the number of their slide', async () => {
  const { model } = await rendered(`## In short

- They leave [[f-aaaaaaaaaa]] [→](#they-leave)
- Counted [[f-aaaaaaaaaa]]

Said twice [[note-aaaaaaaaaa
note-cccccccccc]]. We found [[qr-share]] of [[qr-tasks]] for [[rq-who]] [[f-bbbbbbbbbb]].

What to do: **lower** the fee [[note-gone]].

---

## They leave
`)
  expect(markdownOf(model.sections[0])).toBe(`## In short

- They leave [slide 3](#section-2)
- Counted (2/2 sessions)

Said twice (S01, 3:05; S03, 0:05). We found 41.3% (n = 212) of (Tasks) for (RQ 2).
**Lower** the fee.`)
  expect(model.problems).toEqual(['note-gone is not a Note in the Workspace, so it is left out.'])
})

test('a slide left empty keeps its place, and is named', async () => {
  const { model } = await rendered('[[note-gone]]\n\n---\n\n## End')
  expect(model.sections).toHaveLength(2)
  expect(model.problems[1]).toMatch(/^Slide 2 is empty, /)
})

test('a chart that R drew with squeezed labels shows as its picture, unless that is damaged', async () => {
  const png = readFileSync(new URL('../../../resources/window.png', import.meta.url))
  const drawnWith = async (label: string, picture: Uint8Array) => {
    const { model } = await rendered('[[qr-chart]]', '', {
      'studies/a/analyses/tasks/analysis.yaml':
        'id: an-1\noutputs:\n  - { id: qr-chart, kind: chart, title: Left, files: [outputs/a.svg, outputs/a.png] }\n',
      'studies/a/analyses/tasks/outputs/a.svg': `<svg><text x='1' textLength='9px'>${label}</text></svg>`,
      'studies/a/analyses/tasks/outputs/a.png': picture,
    })
    const [chart] = model.sections.flat()
    return Object.keys(chart ?? {}).filter((key) => key === 'svg' || key === 'png')
  }
  expect(await drawnWith('Zürich, 12%', png)).toEqual(['svg', 'png'])
  expect(await drawnWith('お支払い', png)).toEqual(['png'])
  expect(await drawnWith('お支払い', png.subarray(0, 900))).toEqual(['svg'])
})

test('a link in a document reads as the title that it leads to', async () => {
  const { model } = await rendered(
    '([→](#who-f-aaaaaaaaaa-leaves-https-a-b-why))\n\n---\n\n## Who [[f-aaaaaaaaaa]] [leaves](https://a.b) [why]',
    '',
  )
  expect(markdownOf(model.sections[0])).toBe('([Who leaves \\[why\\]](#section-2))')
  expect(model.problems).toEqual([])
})

test('a Quant Result counts once, on however many slides it stands', async () => {
  const { model, view } = await rendered('[[qr-tasks]]\n\n---\n\n[[qr-tasks]]\n\n[[qr-share]]')
  expect(model.sections.length).toBeGreaterThan(2)
  expect(view.outputs).toBe(2)
})

test('a report counts on the Sessions that were worked through', async () => {
  const { model, view } = await rendered(
    '[[rq-why]]\n\n[[f-aaaaaaaaaa]]\n\n[[f-bbbbbbbbbb]]\n\n[[note-aaaaaaaaaa]]',
    'title: Schön!',
  )
  expect(model.sections[0]).toMatchObject([
    { kind: 'question', n: 1, findings: 1 },
    { kind: 'finding', count: '2/2 sessions', n: 2, of: 2, who: ['S01', 'S03'] },
    { kind: 'finding', count: '', n: null, exceptions: ['S02'] },
    { kind: 'quote', quote: 'Too dear.', who: 'S01', at: '3:05' },
  ])
  expect(model.warnings).toEqual([
    '“They stay” (f-bbbbbbbbbb) has no evidence behind it, so it shows without a count: add the Notes or Quant Results that support it.',
  ])
  expect(view).toMatchObject({
    form: 'document',
    chapters: 1,
    questionsLeftOut: ['RQ 2: Who?'],
  })
})

test('Sessions are told apart and counted however their files are written', async () => {
  const talk = 'studies/a/sessions/S05'
  const { model } = await rendered(
    '## Whom\n\n**Interviews:** Buyers.\n\n[[rq-why]]\n\n---\n\n[[f-cccccccccc note-bbbbbbbbbb]]',
    'form: deck',
    {
      // Named as the German one; its Note's id stands second.
      ...session('S05', '', 'fr'),
      [`${talk}/session.yaml`]: 'id: S05\nname: S02 talk\n',
      [`${talk}/notes.yaml`]:
        'notes:\n  - anchor: { kind: transcript, start: 1, end: 2 }\n    id: note-eeeeeeeeee\n    quote: Oui.\n',
      ...session('S06', '', 'sv', 'kind: stakeholder\n'),
      ...finding('cccccccccc', 'They `left`', cites('supports', 'deleted000')),
      'studies/a/plan/plan.md':
        '## Research questions\n\n- **Why** do they leave? <!-- rq-why -->\n',
    },
  )
  expect(model.sections[0]?.[1]).toMatchObject({
    cards: [{ facts: ['4 sessions', 'English, German, French', 'S01–S03, S05'] }],
  })
  expect(model.sections.at(-1)?.[1]).toMatchObject({ items: [{ text: 'Why do they leave?' }] })
  expect(
    model.warnings.map((warning) => warning.replace(/(?: and the report|, so).*/, '')),
  ).toEqual([
    'The quote of S02, 0:01 (note-bbbbbbbbbb) is in German',
    '“They left” (f-cccccccccc) has no evidence behind it',
  ])
})

test('whatever can’t be shown is told once, and how to mend it', async () => {
  const { model } = await rendered(
    `[[note-bbbbbbbbbb]]

[[qr-gone]] and [[qr-gone]], [[qr-none]], [[src-x]], [[f-none]] [[rq-none]] [[note-dddddddddd]]

[[qr-tasks]]

![Page](../../../b/page.png)

[See](#nowhere) an [[open one`,
    'brand: acme\nlanguage: x',
    {
      'studies/a/surveys/w/notes.yaml':
        'notes:\n  - id: note-dddddddddd\n    anchor: { kind: response, dataset: ds-a, respondent: R0001, variable: var-a }\n    quote: No.\n',
    },
  )
  expect(model.problems).toEqual([
    'There is no brand preset acme in reports/brands/, so the default brand is used.',
    "The image “Page” is left out: ../../../b/page.png is outside the Study: copy the image into studies/a and give its path from the report's folder.",
    '“Gone” (qr-gone) has no files in studies/a/analyses/tasks/outputs, so it is left out: run the Analysis again.',
    "qr-none is not a Quant Result in the Workspace, so it is left out: quillmoor analysis <folder> lists an Analysis's outputs.",
    '[[src-x]] is not something a report can cite, so it is left out.',
    'f-none is not a Finding of Fees, so it is left out.',
    'rq-none is not a research question in the plan of Fees, so it is left out.',
    'note-dddddddddd is a Note on a survey answer or on something that is gone, so it is left out.',
    'The link to #nowhere leads to no section of the report, so it shows as text: link to a section by its heading, as [→](#what-we-found).',
    'A citation is not closed, so its brackets show as text: write it as [[note-…]].',
  ])
  expect(model.warnings.map((warning) => warning.replace(/: .*/, ''))).toEqual([
    'The quote of S02, 0:01 (note-bbbbbbbbbb) is in German and the report in x, so it shows untranslated',
    '“Tasks” (qr-tasks) has 31 rows; the report shows the first 30. Save a shorter table for the report.',
    '“Tasks” (qr-tasks) has column names written for R (task_name), and the report shows them as they are',
  ])
})

test('a file that doesn’t parse is a problem of the report that is made without it', async () => {
  const { view } = await rendered('## Why', 'title: Fees: why\nbrand: acme', {
    'studies/a/synthesis/summary.md': '---\nfindings: [\n---\n\nWe know.\n',
  })
  expect(view.problems).toEqual([
    expect.stringMatching(/^studies\/a\/reports\/r\/report\.md can't be read\. Line 2: A value/),
    expect.stringMatching(/^studies\/a\/synthesis\/summary\.md can't be read\. Line /),
  ])
})

test('an image is what it holds, whatever its name says', async () => {
  const { model } = await rendered('![GIF](a.png)\n\n![Bitmap](b.jpg)', '', {
    'studies/a/reports/r/a.png': 'GIF89a\u0010\0\u0008\0;',
    'studies/a/reports/r/b.jpg': `BM${'\0'.repeat(16)}\u0010\0\0\0\u0008\0\0\0`,
  })
  expect(model.sections.flat()).toEqual([expect.objectContaining({ caption: 'GIF', type: 'gif' })])
  expect(model.problems).toEqual([
    'The image “Bitmap” is left out: studies/a/reports/r/b.jpg is not a JPG image the app can read.',
  ])
})

test.each([
  ['So [[x]].', 'So.'],
  ['So [[x]] it\nis ([[x]]) [[x]]', 'So it\nis'],
  ['[[x]] so[[x]] it', 'so it'],
  ['So [[n]]\n, p = .05 [[n]] !', 'So (n), p = .05 (n)!'],
  ['So [[x]]\n![Fee](a.png)  \nend', 'So\n![Fee](a.png)  \nend'],
  ['| a | b |\n|-|:-:|\n| - | - |', '| a | b |\n|--|:--:|\n| - | - |'],
])('%j reads %j', (markdown, read) => {
  const reading = {
    labelOf: (id: string) => (id === 'n' ? 'n' : ''),
    figureOf: () => null,
    linkTo: () => null,
    isSection: () => false,
    unclosed: () => {},
  }
  expect(readInline(markdown, reading)).toBe(read)
})
