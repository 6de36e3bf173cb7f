/*
 * Runs the command line tool against a small temporary workspace and checks what it prints, as
 * text, as JSON and as errors. The tests build on the shared `FILES`, to which `shell` adds or
 * replaces files for a single test, so a change there shifts counts in several expectations. The
 * last test needs no workspace: it hands made-up records straight to the functions that turn them
 * into lines.
 */
import { expect, test } from 'vitest'
import {
  analysisFiles,
  findingFiles,
  idOf,
  insightFiles,
  sessionFiles,
} from '../../../test/study-files'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { toolIn } from '../../../test/tool'
import { analysisLines, outcomeLines } from '../../quant/cli'
import type { AnalysisRecord } from '../../quant/model/analysis-records'
import { summaryLines } from '../../reports/cli'
import type { ReportSummary } from '../../reports/model/report-summary'

const STUDY = 'id: study-a\nname: Checkout\n'
/**
 * Three Notes in two Sessions: S01 holds `a` and `b`, S02 holds `c`. Finding `x` has `a` for it
 * and `c` against it, hence 1 of 2 Sessions except S02; `y` has both for it but its count is off.
 * Nothing cites `b`, which makes it the one uncited Note. The Insight cites `x` and a Finding that
 * doesn't exist.
 */
const FILES = {
  'studies/a/study.yaml': STUDY,
  'studies/b/study.yaml': 'id: study-b\nname: Billing\narchived: true\n',
  'codebook/codebook.yaml':
    'codes:\n  - { id: code-price, name: Price }\n  - { id: code-fees, name: Fees, parent: code-price }\n',
  'studies/a/codebook.yaml': 'codes:\n  - { id: code-card, name: Card, parent: code-price }\n',
  ...sessionFiles('a', 'S01', { a: 1, b: 2 }, 'attributes: { segment: SMB }\n'),
  ...sessionFiles('a', 'S02', { c: 3 }),
  ...findingFiles('a', 'x', {
    cited: '+a -c',
    headline: 'Fees come late',
    more: 'questions: [rq-fees]\n',
  }),
  ...findingFiles('a', 'y', { cited: '+a +c', more: 'count: off\n' }),
  ...insightFiles('i', 'f:x f:gone', 'impact: 4\nstatus: validated\n', 'Late fees end it'),
  'insights/views/by-status.yaml': 'groupBy: status\n',
  ...analysisFiles('a', 'sums', 'n', 12),
}
/**
 * Ids are derived from the short names used in `FILES`, so expectations can be written with `x` or
 * `b` instead of the full id.
 */
const F = (name: string) => idOf('f-', name)
const N = (name: string) => idOf('note-', name)

/**
 * Files in `more` win over `FILES` at the same path, which lets a test break or replace one of
 * them. The tool runs in the new workspace's root with a data folder of its own.
 */
async function shell(more: Record<string, string> = {}) {
  const made = await temporaryWorkspace({ files: { ...FILES, ...more } })
  const run = toolIn({ cwd: made.root, env: { QUILLMOOR_DATA: made.dataRoot } })
  return { ...made, run }
}

test('records are listed one a line, their fields apart by tabs', async () => {
  const { run, root } = await shell()
  // Tabs become bars, so that the columns can be seen in the expected lines. Arguments are split
  // at spaces, so none of them can contain one.
  const lines = async (typed: string) =>
    (await run(typed.split(' '))).out.map((line) => line.replaceAll('\t', '|'))
  // The same Study is typed in several ways on purpose: as `a`, `study-a` and `studies/a/`. The
  // Session, too, is given by id and by a path with `./` and a trailing slash, and the filter is
  // echoed in its plain form.
  const expected: Record<string, string[]> = {
    studies: ['study-b|Billing|studies/b|archived', 'study-a|Checkout|studies/a'],
    codes: [
      'Shared codes (codebook/codebook.yaml)',
      '  code-price|Price|cat-1|0 uses',
      '    code-fees|Fees|cat-2|0 uses',
      'General tags (codebook/codebook.yaml)',
      '  dim-highlights|Highlights|select many|for notes',
      '    code-clip|Clip|cat-5|0 uses',
      'Checkout (studies/a/codebook.yaml)',
      '  code-card|Card|cat-1|0 uses',
      'Reserved task codes',
    ],
    query: ['3 of 3 notes, from 2 sessions'],
    'questions a': [
      'No research questions yet: write them as list items under "Research questions" in studies/a/plan/plan.md.',
    ],
    'query notes --by session --study study-a': [
      '3 of 3 notes where study=study-a, from 2 sessions',
      '  S01     2 notes    1 session   Interview S01',
      '  S02     1 note     1 session   Interview S02',
    ],
    'query --session ./studies/a/sessions/s02/': [
      '1 of 3 notes where session=studies/a/sessions/s02, from 1 session',
    ],
    'query --by tag --session S02': [
      '1 of 3 notes where session=S02, from 1 session',
      '  -     1 note     1 session   Untagged',
    ],
    'query findings': [
      `${F('x')}|1/2 sessions|except S02|Fees come late`,
      `${F('y')}|(2/2, count off)|Finding y`,
    ],
    'query findings --study studies/a/ --question rq-fees --split segment': [
      `${F('x')}|1/2 sessions|except S02|Fees come late`,
      '  1/1 SMB',
      '  0/1 no segment|except S02',
    ],
    'query findings --question rq-other': ['No Finding answers rq-other yet.'],
    'query uncited --study study-a': [
      '1 of 3 notes not cited by any Finding',
      '-|1|Untagged',
      `  transcript-note:${N('b')}|S01|Said b`,
    ],
    insights: [
      `${idOf('ins-', 'i')}|Validated|impact 4 (Big impact)|Late fees end it`,
      `  1 session · 1 study · latest 2026-01-02 · 1 unavailable|cites ${F('x')}, ${F('gone')}`,
    ],
    'insights --unlinked': [`${F('y')}|Checkout|observed across several sessions|Finding y`],
    'summary S01': [
      'studies/a/sessions/s01/summary.md|not written yet',
      expect.stringMatching(/^notesHash: [0-9a-f]{12}\|\(2 notes now\)$/),
    ],
  }
  // Just as many lines are compared as are expected, so a command may print more after them, but
  // not fewer. The typed command stands in both pairs, which makes a failure say which one it was.
  for (const [typed, wanted] of Object.entries(expected))
    expect([typed, (await lines(typed)).slice(0, wanted.length)]).toEqual([typed, wanted])

  // The Insight is validated, so the Draft column comes out empty but is still shown, and the
  // Insight's line is looked for further down.
  const board = await lines('insights --view insights/views/by-status.yaml')
  expect(board.slice(0, 3)).toEqual(['1 of 1 insights, sorted by impact', '', 'Draft (0)'])
  expect(board).toContain(`  ${idOf('ins-', 'i')}|Validated|impact 4|Late fees end it`)
  expect((await lines('next'))[0]).toBe('Study: Checkout (studies/a)')
  // An absolute path inside the workspace is accepted and answered with the relative one.
  expect((await lines(`summary ${root}/studies/a/sessions/s01`))[0]).toMatch(/^studies\/a/)
  expect((await lines('export study-a'))[0]).toBe('# Checkout: synthesis')
})

test('--json gives the same as data', async () => {
  const { run } = await shell()
  // `out` is a list of lines, so the JSON has to be joined again before it can be parsed.
  const json = async (typed: string) =>
    JSON.parse((await run([...typed.split(' '), '--json'])).out.join('\n'))
  // Evidence is given as a number: 2 for `x`, as the Note against it counts like the one for it.
  expect(await json(`query findings ${F('x')}`)).toEqual([
    expect.objectContaining({ id: F('x'), evidence: 2, questions: ['rq-fees'] }),
  ])
  // Both Findings carry the Study's id, although the Study was typed as a folder.
  expect(
    (await json('query findings --study studies/a')).map((each: { study: string }) => each.study),
  ).toEqual(['study-a', 'study-a'])
  // The Study is flattened to its id here as well, where `uncitedEvidence` gives a whole record.
  expect((await json('query uncited --study study-a')).study).toBe('study-a')
  // S02 has its one Note but no summary, so there is no recorded hash to show.
  expect(await json('summary S02')).toMatchObject({ exists: false, notes: 1, recorded: null })
})

// Each row is a command and the one message it gets. `query --study --json` shows that the next
// option isn't taken as a value, and `query participant` that the word alone, without `--by`
// before it, is treated as an unknown subject.
test.each([
  [
    'query --participant P1',
    'Notes are counted by Session: filter with --session <S… id> or group with --by session.',
  ],
  ['query --study --json', '--study needs a value.'],
  ['query participant', 'Nothing to query as “participant”. Try `quillmoor query notes --by tag`.'],
  ['query notes extra', 'Nothing to query as “notes extra”. Try `quillmoor query notes --by tag`.'],
  ['query --split role', '--split is for findings: quillmoor query findings --split <attribute>.'],
  ['query --by mood', "Can't group by “mood”; use one of tag, session, author, study."],
  ['query findings --tag code-a', 'Findings filter by --study and --question only, not --tag.'],
  ['query uncited', 'Name the Study: quillmoor query uncited --study <study>.'],
  ['query uncited --study study-a --by session', 'Uncited Notes group by tag, not “session”.'],
  ['export study-a --format pdf', 'Export as md or html, not “pdf”.'],
  ['summary S01 S02', 'Name one Session, by id (e.g. S03) or folder.'],
  [
    'report studies/a/reports/r --pdf',
    "quillmoor report doesn't know --pdf. It saves a report with --out <file.pptx|file.docx>; the PDF is exported from the app's Report view.",
  ],
  [
    'report studies/a/reports/r --out r.pdf',
    "Save a report as .pptx or .docx, not “r.pdf”. The PDF is exported from the app's Report view.",
  ],
  [
    'analysis run a b',
    'Name one Analysis folder: quillmoor analysis run studies/<study>/analyses/<name>.',
  ],
])('`quillmoor %s` is answered with how it goes', async (typed, message) => {
  const { run } = await shell()
  // A usage error ends with code 2 and leaves `out` empty, so nothing half-done is printed.
  expect(await run(typed.split(' '))).toEqual({ code: 2, out: [], err: [message] })
})

// `r.docx` is there before the report is saved over it; undoing the first entry in the history has
// to bring back its old text.
test('a file that a saved report takes the place of is one undo away', async () => {
  const { run, read, workspace } = await shell({
    'studies/a/reports/r/report.md': '# Fees\n',
    'r.docx': 'Edited in Word',
  })
  const { out } = await run('report studies/a/reports/r --out r.docx'.split(' '))
  expect(out).toContain('  Undo brings back the file that was there.')
  await workspace.undo((await workspace.history.list())[0]!.id)
  expect(await read('r.docx')).toBe('Edited in Word')
})

test('counts say which Notes they miss, and unknown names how to find them', async () => {
  const file = 'studies/a/sessions/s02/notes.yaml'
  // The unclosed bracket makes the Notes of S02 invalid YAML, in place of the valid file from
  // `FILES`.
  const { run } = await shell({ [file]: 'notes: [' })
  const { out, err } = await run(['query'])
  // The Note of S02 is missing from the total as well as from the matches: 2 of 2, not 2 of 3. The
  // message on `err` is what tells the difference.
  expect(out).toEqual(['2 of 2 notes, from 1 session'])
  expect(err).toEqual([
    `${file} is not valid YAML, so its Notes can't be shown. Run \`quillmoor validate ${file}\` to see where.`,
  ])
  // `checkout` is the Study's name, which is neither its id nor its folder. The message has two
  // lines and arrives as two entries.
  expect((await run(['questions', 'checkout'])).err).toEqual([
    'No such Study: checkout',
    '`quillmoor studies` lists them.',
  ])
})

test('a report and an Analysis are shown in a few lines', () => {
  // Zero clips and images leave no trace in the line, while 5 sections become 5 slides and 2
  // outputs become 2 Quant Results.
  const report: ReportSummary = {
    path: 'studies/a/reports/r/report.md',
    folder: 'studies/a/reports/r',
    study: { id: 'study-a', name: 'Checkout', path: 'studies/a' },
    title: 'Fees',
    form: 'deck',
    brand: { id: 'acme', name: 'Acme' },
    sections: 5,
    chapters: 1,
    clips: 0,
    outputs: 2,
    images: 0,
    questionsLeftOut: ['RQ 2: Why?'],
    warnings: ['Slide 3 is full'],
    problems: [],
    html: '',
  }
  expect(summaryLines(report)).toEqual([
    'Fees\tdeck, 5 slides after the cover, 1 research question as chapters, 2 Quant Results, brand Acme',
    '  Leaves out RQ 2: Why?',
    '  Slide 3 is full',
  ])
  // `described` differs from `hash`, which is what makes the description count as out of date
  // below.
  const output = {
    kind: 'table' as const,
    description: 'Sums',
    described: 'old',
    hash: 'new',
    files: ['outputs/t.csv'],
  }
  const analysis: AnalysisRecord = {
    id: 'an-1',
    name: 'sums',
    folder: 'studies/a/analyses/sums',
    run: { at: '2026-02-03T10:11:12.000Z', outcome: 'ok', seconds: 1.5 },
    script: 'then',
    brand: null,
    data: [{ dataset: 'ds-1', file: 'data.csv', hash: 'then' }],
    outputs: [
      {
        ...output,
        id: 'qr-1',
        name: 'Sums',
        title: 'Sums',
        caption: null,
        n: 12,
        base: null,
        note: 'Rounded',
      },
    ],
    stale: ['analysis.R changed since the last run'],
  }
  // Both expectations share this line, but just the listing of an Analysis adds the remark about
  // its description; the outcome of a run leaves it out.
  const line = '  qr-1\ttable\tSums\tn = 12\toutputs/t.csv'
  expect(analysisLines(analysis)).toEqual([
    'studies/a/analyses/sums\tan-1\tlast run 2026-02-03 10:11, ok',
    '  Out of date: analysis.R changed since the last run',
    `${line}\tdescription out of date`,
    '    Rounded',
  ])
  expect(outcomeLines({ analysis, ok: true, added: ['qr-1'], removed: [], console: '' })).toEqual([
    'Ran studies/a/analyses/sums in 1.5 s: 1 output, 1 new',
    line,
    '    Rounded',
    '  Read data.csv',
  ])
})
