/*
 * Feeds texts of Findings, synthesis summaries, Insights, board views and Session summaries to the
 * validators and compares the issues with expected ones. An expected issue is written as a line
 * number, a mark and words of the message, where ! stands for an error and ? for a warning. Most
 * tests share one temporary Workspace, built when the module loads, and depend on the ids in it.
 * The last test builds its own, because it replaces the Workspace's readFile.
 */
import { describe, expect, test } from 'vitest'
import { expectIssues } from '../../test/issues'
import { analysisFiles, findingFiles, sessionFiles } from '../../test/study-files'
import { temporaryWorkspace } from '../../test/temporary-workspace'

/**
 * The file name is part of the check: an id in the text that differs from it gets a warning.
 */
const FINDING = 'studies/a/synthesis/findings/f-k3v9x2m4qa.md'
const INSIGHT = 'insights/ins-k3v9x2m4qa.md'
const SUMMARY = 'studies/a/sessions/s01/summary.md'
/**
 * The first is a Note on a Session of Study a, the second on a Session of Study b, the third on a
 * Document of Study a. Which one is cited, and as what type, decides the issue.
 */
const [NOTE, ELSEWHERE, ON_DOCUMENT] = ['note-a000000000', 'note-b000000000', 'note-d000000000']

/**
 * Study a has S01 with a Note, S02 of kind stakeholder, which is not a counted Session, and the
 * diary Document. S03 belongs to Study b. Mood applies to summaries and insights and Type to
 * findings, so either can be put on the wrong item. Each Study has an Analysis whose outputs give
 * one Quant Result of its own and one of another Study. The id in ins-x.md differs from its file
 * name so that a case can claim the same id.
 */
const place = await temporaryWorkspace({
  files: {
    'codebook/codebook.yaml': `codes: [{ id: code-price, name: Price }]
dimensions:
  - { id: dim-mood, name: Mood, select: one, appliesTo: [summaries, insights], values: [{ id: code-good, name: Good }, { id: code-bad, name: Bad }] }
  - { id: dim-type, name: Type, appliesTo: [findings], values: [{ id: code-gain, name: Gain }] }
`,
    ...sessionFiles('a', 'S01', { a: 1 }),
    ...sessionFiles('a', 'S02', {}, 'kind: stakeholder\n'),
    ...sessionFiles('b', 'S03', { b: 1 }),
    'studies/a/plan/plan.md': '## Research questions\n- Why? <!-- rq-why -->\n',
    'studies/a/sources/diary/notes.yaml': `notes: [{ id: ${ON_DOCUMENT} }]\n`,
    ...findingFiles('a', 'x'),
    ...findingFiles('a', 'y', { more: 'id2: 1\n' }),
    ...analysisFiles('a', 'sums', 'r', 12),
    ...analysisFiles('b', 'sums', 's', 12),
    'insights/ins-x.md': '---\nid: ins-taken00000\n---\n# Taken\n',
  },
})
/**
 * With nothing after the text, the text is expected to raise no issue.
 */
const check = (path: string, text: string, ...expected: string[]) =>
  expectIssues(place, path, text, expected)

/**
 * A message may be cut short, as long as the line and the mark are there.
 */
type Case = [text: string, ...issues: string[]]

/**
 * Puts each reference on a line of its own, so an issue can be pinned to one. The final newline is
 * trimmed because callers add their own before the next key.
 */
const cited = (...refs: string[]) =>
  `evidence:\n${refs.map((ref) => `  - { ${ref} }\n`).join('')}`.trimEnd()
/**
 * The role can be a wrong one on purpose; without an argument the reference is valid for a
 * Finding.
 */
const noteRef = (id: string, role = 'supports') =>
  `type: transcript-note, v: 1, id: ${id}, role: ${role}`

describe('Findings', () => {
  /** The front matter's keys from line 3 on. */
  const finding = (more: string, body = '# People pay late') =>
    `---\nid: f-k3v9x2m4qa\n${more}\n---\n${body}\n`
  // Valid evidence for the cases about something else, which would otherwise also get the warning
  // that no evidence is cited.
  const fine = cited(noteRef(NOTE))
  test.each<Case>([
    [
      finding(
        `tags: [code-gain]\nquestions: [rq-why]\nnotApplicable: [S01, P03]\ncount: off\nseverity: major\n${fine}`,
      ),
    ],
    ['# Told\n', '1! This Finding has no front matter.'],
    [
      '---\n- a\n---\n\n',
      '2! The front matter must be a mapping.',
      '4! This Finding has no headline.',
    ],
    [
      '---\n# Mine\n\ntags: [\n---\nSeen by 3 of 8 users\n```\n2/5\n```\n',
      '4! Invalid front matter: ',
      '6? “3 of 8 users” looks like a count',
      '8? “2/5” looks like a count',
    ],
    [`---\n# Mine\ncount: on\n${fine}\n---\n# A`, '2! This Finding has no id.'],
    [`---\n${fine}\nid: 12\n---\n# A`, '4! Finding id 12 must be f- followed by'],
    [
      `---\n${fine}\nid: f-x000000000\n---\n# A`,
      '4? The id f-x000000000 differs from the file name f-k3v9x2m4qa.md.',
      '4! Finding id f-x000000000 is also used by studies/a/synthesis/findings/f-x000000000.md.',
    ],
    [
      finding(
        `tags:\n  - code-price\n  - code-good\n  - 7\nquestions: [rq-gone]\nnotApplicable: [S02, S03]\ncount: yes\n${fine}`,
      ),
      '4! code-price is a topic code; a Finding carries general tags (e.g. Insight type).',
      '4! Mood is a general tag for summary bullets, Insights, not for Study Findings.',
      '6! No general tag 7 in the Codebook.',
      '7! No research question "rq-gone" in the Study\'s plan.',
      '8! "S02" is not a counted Session of this Study.',
      '8! "S03" is not a counted Session',
      '9! count must be on or off.',
    ],
    [
      finding('tags:\nquestions: rq-why\nnotApplicable: S01\nevidence: none'),
      '3! Tags must be a list',
      '4! Research questions must be a list',
      '5! Not applicable Sessions must be a list',
      '6! evidence must be a list',
    ],
    [finding('evidence: []'), '3? This Finding cites no evidence yet.'],
    [
      finding(
        cited(
          `type: transcript-note, id: ${NOTE}`,
          noteRef(NOTE, 'proves'),
          noteRef(NOTE),
          noteRef('note-gone'),
          noteRef(ELSEWHERE),
          noteRef(ON_DOCUMENT),
          `type: source-note, v: 1, id: ${NOTE}, role: contradicts`,
          'type: study-finding, v: 1, id: f-gone, role: supports',
          'type: report-note, v: 1, id: x, role: supports',
          'type: study-finding, v: 1, id: f-lost',
        ),
      ),
      '4! An Evidence Reference needs a format version',
      '5! An evidence role is supports or contradicts, not "proves".',
      `6? ${NOTE} is cited twice.`,
      '7! note-gone is not a Note in the Workspace.',
      `8? ${ELSEWHERE} is a Note of another Study (studies/b/sessions/s03); it doesn't count here.`,
      `9! ${ON_DOCUMENT} is a Note on a Document: its type is source-note.`,
      `10! ${NOTE} is a Note on a Session: its type is transcript-note.`,
      '12! A Finding cites Notes (transcript-note, source-note) and Quant Results (quant-result), not report-note.',
      '13! An evidence role is supports or contradicts, and this one has none.',
    ],
    [
      finding(
        cited(
          'type: quant-result, v: 1, id: qr-r00000000, role: supports',
          'type: quant-result, v: 1, id: qr-r000000000, role: supports',
          'type: quant-result, v: 1, id: qr-s000000000, role: supports',
        ),
      ),
      '4! qr-r00000000 is not a Quant Result in the Workspace.',
      '6? qr-s000000000 is an output of studies/b/analyses/sums, not of this Study.',
    ],
    [
      finding(`${fine}\nsource: agent\nconfidence: 0.9\nseverity: high`),
      '5? An agent-written Finding should name the `skill` it used.',
      '6! confidence must be high, medium, low.',
      '7! severity must be suggestion, minor, major, blocker, not "high".',
    ],
  ])('%j', (text, ...issues) => check(FINDING, text, ...issues))
})

// Uses Study b, which has no Findings until the loop below writes two. They stay in the shared
// Workspace afterwards.
test('the order of a Study’s Findings', async () => {
  const file = 'studies/b/synthesis/summary.md'
  for (const [path, text] of Object.entries({
    ...findingFiles('b', 'z'),
    ...findingFiles('b', 'w'),
  }))
    await place.write(path, text)
  // A summary of blank lines passes, while one with text but no front matter is an error.
  await check(file, '\n\n')
  await check(file, 'So pay.', '1! The synthesis summary has no front matter')
  await check(file, '---\nfindings: f-z\nsource: me\n---\n', '2! findings must be a list')
  await check(
    file,
    '---\nsource: me\nfindings:\n  - f-z000000000\n  - f-x000000000\n  - f-x000000000\n---\nFor 3/8.',
    '2! source must be manual, agent, external.',
    '4? f-w000000000 is not in the order',
    '5! "f-x000000000" is not a Finding of this Study.',
    '6? f-x000000000 is listed twice.',
    '6! "f-x000000000" is not a Finding',
    '8? “3/8” looks like a count',
  )
})

// The same citation of Study b's Note or Quant Result that earns a Finding of Study a a warning
// raises nothing here, as an Insight isn't tied to one Study.
describe('Insights', () => {
  const insight = (more: string) => `---\nid: ins-k3v9x2m4qa\n${more}\n---\n# People pay late\n`
  // A Study Finding serves as the valid evidence, and no role is given: unlike a Finding's
  // references, these pass without one.
  const fine = cited('type: study-finding, v: 1, id: f-x000000000')
  // The second and third cases show what `statusBy` does. An agent-written Insight that is
  // validated and has an impact passes when it names who set the status, and gets warnings on both
  // keys when it doesn't.
  test.each<Case>([
    [insight(`tags: [code-good]\nimpact:\nstatus: draft\nsource: agent\nskill: s\n${fine}`)],
    [insight(`source: agent\nskill: s\nstatus: validated\nimpact: 4\nstatusBy: Ana\n${fine}`)],
    [
      insight(`source: agent\nstatus: validated\nimpact: 4\n${fine}`),
      '3? An agent-written Insight should name the `skill`',
      '4? Insights written by the agent start as Draft',
      "5? Impact is the researcher's call.",
    ],
    [
      insight(`tags: [code-price, code-gain]\nimpact: 2.5\nstatus: null\n${fine}`),
      '3! No general tag "code-price" in the Codebook; an Insight carries',
      '3! Type is a general tag for Study Findings, not for Insights.',
      '4! Impact is a whole number from 1',
      '5! A status is draft, needs-validation, validated, no-longer-relevant, not null.',
    ],
    [
      insight(
        cited(
          'type: study-finding, v: 1, id: f-gone',
          `type: transcript-note, v: 1, id: ${ELSEWHERE}`,
          'type: source-note, v: 1, id: note-gone',
          'type: response-note, v: 1, id: x',
          'type: report-note, v: 1, id: x',
          'type: report-note, v: 1, id: x',
          'type: quant-result, v: 1, id: qr-s000000000',
          'type: study-finding',
        ),
      ),
      '4! f-gone is not a Study Finding in the Workspace.',
      '6! note-gone is not a Note in the Workspace.',
      '8! An Insight cites Study Findings, Notes and Quant Results, not report-note.',
      '9! An Insight cites',
      '9? x is cited twice.',
      '11! An Evidence Reference needs a format version',
    ],
    [
      '---\nid: ins-taken00000\nevidence: []\n---\n',
      '2? The id ins-taken00000 differs from the file name',
      '2! Insight id ins-taken00000 is also used by insights/ins-x.md.',
      '3? This Insight cites no evidence yet.',
      '5! This Insight has no statement.',
    ],
  ])('%j', (text, ...issues) => check(INSIGHT, text, ...issues))
})

describe('board views', () => {
  // A Study can be filtered by its path or by its folder name, as studies/a and b in the first
  // case. An unknown tag or Study in a filter is a warning, since the view just matches nothing,
  // while an unknown `groupBy` dimension or setting is an error. Highlights exists without being
  // in the codebook, so grouping by it gets a warning and not that error.
  test.each<Case>([
    ['name: Mine\ngroupBy: dim-mood\nfilters: { tags: [code-good], studies: [studies/a, b] }\n'],
    ['', '1? This view has no name; it shows by its file name.'],
    [
      'name: A\nlayout: grid\ngroupBy: dim-highlights\nfilters:\n  tags: [code-gone]\n  studies: [c]\n  status: [done]\n  who: 1\nsorted: 1',
      '2! layout must be board or table.',
      "3? Highlights doesn't apply to insights, so every Insight lands in one column.",
      '5? code-gone is not a general tag in the Codebook, so no Insight matches it.',
      '6? There is no Study folder c.',
      '7! done is not a status',
      '8! filters.who is not a filter',
      '9! sorted is not a view setting',
    ],
    ['name: A\ngroupBy: dim-gone', '2! dim-gone is not a general tag dimension in the Codebook.'],
  ])('%j', (text, ...issues) => check('insights/views/mine.yaml', text, ...issues))
})

describe('Session summaries', () => {
  const origin = '---\nsource: manual\nwritten: 2026-09-20T10:00\nnotesHash: 012345678901\n---\n'
  // The opening of a bullet is kept for general tags: a Note there is an error, and so is a tag
  // anywhere later. A reference after a code fence has opened is left alone, which is why the
  // final [[code]] has no issue. Text such as “3 of 4” draws no warning here, though it would in a
  // Finding.
  test.each<Case>([
    [`${origin}- [[code-good]] Paid [[${NOTE}]]\n`],
    ['Paid at once, 3 of 4.', '1? This summary has no front matter'],
    [
      '---\nsource: agent\n---\n',
      '2? An agent-written summary should name the `skill` it used.',
      '2? The front matter has no `notesHash`',
    ],
    [
      '---\nsource: external\nwritten: soon\nnotesHash: ABCDEF012345\n---\n',
      '2! source must be agent or manual.',
      '3! written must be a day',
      '4! notesHash must be the 12-character hash',
    ],
    [
      `${origin}- [[code-good]] [[code-bad]] Both\n- [[code-gain]] Gain\n- [[code-price]] Dear\n- [[code-gone]] Gone\n- Good [[code-good]]\n`,
      '6! Mood takes one value, but this has Good and Bad.',
      '7! Type is a general tag for Study Findings, not for summary bullets.',
      '8! code-price is a topic code; only general tags',
      '9! code-gone is not a code in the Codebook.',
      '10! The general tag code-good must open its bullet.',
    ],
    [
      `${origin}- [[${NOTE}]] Said\n- Said [[${ELSEWHERE}]] [[note-gone]]\n\n[[see appendix]]\n\`\`\`\n[[code]]\n`,
      `6! ${NOTE} opens the bullet, where only general tags go.`,
      `7? ${ELSEWHERE} is a Note of studies/b/sessions/s03, not of this Session.`,
      '7! note-gone is not a Note in the Workspace.',
      '9! [[see appendix]] is not a reference the app knows.',
    ],
  ])('%j', (text, ...issues) => check(SUMMARY, text, ...issues))
})

// The fault lies in the notes file, so the Finding that cites a Note from it must not be told that
// the Note doesn't exist. A null text stands for a file that is there but can't be read.
test.each([
  ['doesn’t parse', `notes:\n  - id: ${NOTE}\n    text: "Unclosed\n`],
  ['can’t be read', null],
])('a Note whose file %s is no mistake of who cites it', async (_, text) => {
  // A Workspace of its own, so that the replaced readFile doesn't reach the other tests.
  const { workspace } = await temporaryWorkspace({
    files: {
      ...sessionFiles('a', 'S01', { a: 1 }),
      ...findingFiles('a', 'x', { cited: '+a' }),
      ...(text !== null && { 'studies/a/sessions/s01/notes.yaml': text }),
    },
  })
  const finding = 'studies/a/synthesis/findings/f-x000000000.md'
  // Kept before the replacement below, which hands most reads on to it; looked up later, it would
  // be the replacement calling itself.
  const { readFile } = workspace
  workspace.readFile = async (path) => {
    // Only the unreadable case fails, and only for notes.yaml. The case with broken YAML reads its
    // file as usual and fails in parsing.
    if (text !== null || !path.endsWith('notes.yaml')) return readFile(path)
    throw Object.assign(new Error('EACCES'), { code: 'EACCES' })
  }
  if (text === null) await workspace.writeFile('studies/a/sessions/s01/notes.yaml', '')
  const { issues } = await workspace.validate([finding])
  // Looks at one kind of message alone, so other issues may be reported without failing the test.
  expect(issues.filter(({ message }) => message.includes('is not a Note'))).toEqual([])
})
