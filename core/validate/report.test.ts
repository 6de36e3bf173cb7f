/*
 * Tries the checks of a Study's report and of a brand preset. The Workspace holds one thing for
 * each way a citation can turn out: a Note of this Study and one of another, a Finding with
 * support and one without, and a table whose column name is written for R. A case is the whole
 * text of a report, followed by the issues it must raise, with their lines.
 */
import { expect, test } from 'vitest'
import { expectIssues } from '../../test/issues'
import { temporaryWorkspace } from '../../test/temporary-workspace'

const A = 'studies/a'
const note = (id: string) =>
  `notes:\n  - id: note-${id}\n    anchor: { kind: transcript, start: 1, end: 2 }\n    quote: Yes\n`
/**
 * The role decides whether the Finding has anything behind it: `supports` counts, `contradicts`
 * doesn't.
 */
const finding = (role: string) =>
  `---\nevidence:\n  - { type: transcript-note, v: 1, id: note-aaaaaaaaaa, role: ${role} }\n---\n# F\n`

const place = await temporaryWorkspace({
  files: {
    [`${A}/plan/plan.md`]: '## Research questions\n- Why do they leave? <!-- rq-why -->\n',
    [`${A}/sessions/talk/notes.yaml`]: note('aaaaaaaaaa'),
    'studies/b/sessions/talk/notes.yaml': note('bbbbbbbbbb'),
    [`${A}/synthesis/findings/f-supported.md`]: finding('supports'),
    [`${A}/synthesis/findings/f-against.md`]: finding('contradicts'),
    [`${A}/analyses/t/analysis.yaml`]:
      'outputs:\n  - { id: qr-t, kind: table, title: Tasks, files: [outputs/t.csv] }\n',
    [`${A}/analyses/t/outputs/t.csv`]: 'task_name,n\nPay,1\n',
    [`${A}/reports/r/page.png`]: 'x',
    'reports/brands/acme.yaml': 'name: Acme\n',
  },
})
const FRONT = '---\ntitle: T\nform: document\n---\n'

test.each<[text: string, ...issues: string[]]>([
  [
    `${FRONT}## What we found\n[[note-aaaaaaaaaa]]\n[[f-supported]] [[rq-why]]\n[Up](#What-we-found)\n![](page.png)\n`,
  ],
  ['Hi', '1! This report has no front matter.'],
  [
    '---\nsubtitle:\nlanguage: english\nbrand: ../../../x\nwritten: soon\nsource: me\n---\n\n---\n',
    '2? This report has no title.',

    '2! subtitle must be text.',
    '2? This report has no form, so it shows as a document.',
    '3! language must be a language code',
    '4! There is no brand preset ../../../x.',
    '5! written must be a day like 2026-09-20.',
    '6! source must be agent or manual.',
    '8? This report has nothing in it yet.',
  ],
  [
    '---\ntitle: " "\nform: Deck\nbrand: " acme "\nlanguage: pt-BR\ndate: 2026-09-20T14:00\n---\nHi',
    '2! title must be a non-empty text.',
    '3! form must be deck or document, not "Deck".',
  ],
  [
    `${FRONT}See ![a](page.png)\n![b](gone.png)\n[x](#gone) for 3 of 8 users\n`,
    '5? The image page.png is not on a line of its own',
    '6! The image gone.png is left out: there is no studies/a/reports/r/gone.png.',
    '7? “3 of 8 users” looks like a count typed by hand.',
    '7! The link to #gone leads to no section of the report.',
  ],
  [
    `${FRONT}[[src-x]] [[note-none]] [[note-bbbbbbbbbb]] [[note-a\n\n[[qr-t]]\n[[f-against]]\n[[f-against]] [[f-none]] [[rq-other]] [[qr-none]]`,
    '5! [[src-x]] is not something a report can cite.',
    '5! note-none is not a Note in the Workspace.',
    '5? note-bbbbbbbbbb is a Note of studies/b, not of this Study.',
    '5! This citation is not closed.',
    '7? qr-t (“Tasks”) has column names written for R (task_name)',
    '8? f-against has no evidence behind it',
    '9! f-none is not a Finding of this Study.',
    "9! rq-other is not a research question in this Study's plan.",
    '9! qr-none is not a Quant Result in the Workspace.',
  ],
])('%j', (text, ...issues) => expectIssues(place, `${A}/reports/r/report.md`, text, issues))

test('a brand preset is checked as reports read it, one bad line at a time', async () => {
  await expectIssues(
    place,
    'reports/brands/Acme Blue.yaml',
    'name: Blue\ncolours:\n  accent: #2b4c7e\nlogo: logo.png\nfonts:\n  body: Comic Neue\ntone: dry\n',
    [
      "1? The preset name Acme Blue is hard to write in a report's `brand:`.",
      '3! colours.accent must be a hex colour like "#2b4c7e", not null.',
      '4! The logo reports/brands/logo.png is missing.',
      '6? Comic Neue is not a font the app knows',
      '7? tone is not a brand setting.',
    ],
  )
  // Called without paths, so it isn't bound to the preset above. It asks only that some issue is
  // found, not which.
  const { issues } = await place.workspace.validate()
  expect(issues.length).toBeGreaterThan(0)
})
