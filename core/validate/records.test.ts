/*
 * Tries the checks of study.yaml, session.yaml, transcript.yaml, source.yaml and the plan's files,
 * and ends with paths that are of no kind or carry a former name. A case is the text of a file and
 * the issues it must raise: a line number, or 0 for an issue without a line, then `!` for an error
 * or `?` for a warning, then the message or its beginning. Study a is where the texts are put to
 * the test; Study b holds ids that they can clash with. The tests share one Workspace and write
 * into it, so a test that depends on another file's content must write that file first.
 */
import { describe, expect, test } from 'vitest'
import { expectIssues } from '../../test/issues'
import { temporaryWorkspace } from '../../test/temporary-workspace'

const A = 'studies/a'
const SESSION = `${A}/sessions/talk`
const DOCUMENT = `${A}/sources/diary`

/**
 * The recording is an empty file, as it just has to exist. Study b takes the ids study-b, S03 and
 * src-aaaaaaaaaa, and the plan has the single question rq-why.
 */
const place = await temporaryWorkspace({
  files: {
    [`${A}/plan/plan.md`]: '## Research questions\n- Why? <!-- rq-why -->\n',
    [`${SESSION}/recording.mp4`]: '',
    [`${DOCUMENT}/source.md`]: 'Text',
    'studies/b/study.yaml': 'id: study-b\nname: B\n',
    'studies/b/sessions/first/session.yaml': 'id: S03\nname: First\nimported: 2026-01-01\n',
    'studies/b/sources/other/source.yaml': 'id: src-aaaaaaaaaa\ntitle: Other\n',
  },
})
const check = (path: string, text: string, ...expected: string[]) =>
  expectIssues(place, path, text, expected)

type Case = [text: string, ...issues: string[]]

describe('Studies', () => {
  // A key the app doesn't know, such as `more`, raises nothing. A missing id is a warning without
  // a line, while a malformed one is an error at its own line. `archived: yes` is read as a text
  // and not as true, which the message shows by its quotes.
  test.each<Case>([
    ['id: study-x\nname: A\narchived: false\ncreated: 2026-09-26\nmore: 1\n'],
    ['', '1! study.yaml must be a mapping with id and name.'],
    ['id: [', '1! Invalid YAML: '],
    ['# A\nname: ""', '0? This Study has no id yet.', '2! name must be'],
    ['id: 12', '1! Study id 12 must start with "study-", followed by'],
    ['id: study-b', '1! Study id study-b is also used by studies/b/study.yaml.'],
    [
      'id: study-x_y\narchived: yes\ncreated: soon',
      '1! Study id "study-x_y" must',
      '2! archived must be true or false, not "yes".',
      '3! created must be an ISO date',
    ],
  ])('%j', (text, ...issues) => check(`${A}/study.yaml`, text, ...issues))
})

describe('Sessions', () => {
  const recording = (more: string) => `id: S7\nname: Talk\nrecording:\n  ${more}\n`
  const origin = (file: string) => `id: S7\nname: Talk\ntranscript: ${file}\n`
  test.each<Case>([
    [`${recording('file: recording.mp4\n  speakers: 2')}kind: stakeholder\n`],
    ['- S01', '1! session.yaml must be a mapping'],
    [
      'kind: research',
      '0? This Session has no recording.',
      '1! Session id undefined must be S followed by digits',
      '1! name must be',
      '1! kind is `stakeholder` for',
    ],
    [
      `${recording('path: C:/talk.mp4')}attributes:\n  role: Admin\n  years: 3\n  Email: null\n  tools: [a]\n`,
      '8! `Email` puts personal data',
      '8! attribute Email must be',
      '9! attribute tools must be a single text',
    ],
    [
      'id: S03\nname: Copy\nrecording: talk.mp4\nattributes: SMB\n',
      '1! Session id S03 is also used by studies/b/sessions/first/session.yaml, imported first',
      '3! recording must be a mapping',
      '4! attributes must be a mapping',
    ],
    [
      recording('file: a/b.mp4\n  duration: -1\n  kind: film\n  speakers: 21'),
      '4! recording.file must be a file name',
      '5! recording.duration must be',
      '6! recording.kind must be',
      '7! recording.speakers must be how many people speak in it, a whole number from 1 to 20.',
    ],
    [recording('file: gone.mp4'), `4! The recording gone.mp4 is not in ${SESSION}.`],
    [recording('path: talks/a.mp4'), '4! recording.path must be an absolute path.'],
    [recording('original: a.mp4'), '4! recording needs `file`'],
    [origin('{ file: gone.vtt }'), `3? The original transcript gone.vtt is not in ${SESSION}.`],
    [origin('{ file: a/b.vtt }'), '3! transcript.file must be a file name'],
    [origin('{ format: vtt }'), '3! transcript needs `file`'],
  ])('%j', (text, ...issues) => check(`${SESSION}/session.yaml`, text, ...issues))
})

test('transcripts', async () => {
  const times = (...spans: string[]) =>
    `segments:\n${spans.map((span) => `  - { ${span}, text: Hm }\n`).join('')}`
  const transcript = `${SESSION}/transcript.yaml`
  await check(transcript, 'segments: none', '1! A transcript must have a `segments:` list.')
  // The length must be in session.yaml before the transcript is checked, as the segments' ends are
  // held against it. With 600 seconds, an end at 600.5 passes and 600.6 doesn't.
  await place.write(`${SESSION}/session.yaml`, 'id: S7\nrecording: { duration: 600 }\n')
  // Segment 3 starts at 3, before the 5 of the segment above it, which is a warning; that it ends
  // where it starts is fine. `.inf` is infinity in YAML, which JSON can't write, so the message
  // calls it null.
  await check(
    transcript,
    times(
      'start: 0, end: 600.5',
      'start: 5, end: 600.6',
      'start: 3, end: 3',
      'start: soon, end: 9',
      'start: 4, end: 2',
      'start: 4, end: .inf, speaker: 2',
    ),
    '3! Segment 2 ends at 600.6s, after the recording ends (600s).',
    '4? Segment 3 starts before the segment above it.',
    '5! Segment 4: start must be a number of seconds, not "soon".',
    '6! Segment 5 ends (2) before it starts (4).',
    '7! Segment 6: end must be a number of seconds, not null.',
    '7! Segment 6: speaker must be a label',
  )
  await check(
    transcript,
    'segments:\n  - Hello\n  - { start: 1, end: 2 }',
    '2! Segment 1 must be a mapping',
    '3! Segment 2: text must be text.',
  )
  // Without a recording length there is nothing to hold an end against, so even 9999 passes.
  await place.write(`${SESSION}/session.yaml`, 'id: S7\n')
  await check(transcript, times('start: 0, end: 9999'))
})

describe('Documents', () => {
  // The id that Study b uses is well formed, so it is told as taken, whereas src-1 fails by its
  // form. An original that is gone is just a warning. `2026-9-20` isn't a day, because the month
  // needs two digits.
  test.each<Case>([
    ['id: src-k3v9x2m4qa\ntitle: Diary\nformat: md\nkind: diary-entry\ndate: 2026-09-20\n'],
    ['', '1! source.yaml must be a mapping'],
    [
      'id: src-aaaaaaaaaa\ntitle: Copy\nfile: gone.docx',
      '1! Document id src-aaaaaaaaaa is also used by studies/b/sources/other/source.yaml.',
      `3? The original gone.docx is not in ${DOCUMENT}.`,
    ],
    [
      'id: src-1\nformat: doc\nkind: diary\nstakeholder: 3\nfile: a/b\ndate: 2026-9-20\nsource: me\nconfidence: 1',
      '1! Document id "src-1" must be src- followed by',
      '1! title must be',
      '2! format must be one of md, txt, docx, html, pdf, csv, xlsx.',
      '3! kind must be one of field-notes, diary-entry, desk-research, support-tickets, stakeholder-notes, other.',
      '4! stakeholder must be',
      '5! file must be the name',
      '6! date must be a day',
      '7! source must be one of manual, agent, external.',
      '8! confidence must be one of high, medium, low.',
    ],
  ])('%j', (text, ...issues) => check(`${DOCUMENT}/source.yaml`, text, ...issues))

  // Needs a folder of its own: the diary has a source.md from the start, this one has none.
  test('need their text', () =>
    check(
      `${A}/sources/empty/source.yaml`,
      'id: src-k3v9x2m4qb\ntitle: Empty',
      '1! This Document has no source.md',
    ))
})

test('plan files', async () => {
  await check(
    `${A}/plan/discussion-guide.md`,
    '# Guide\n## Intro\n## *Setup* <!-- rq-why -->\n## Price <!-- rq-gone -->\n',
    "4? Section “Price” serves rq-gone, which is not a research question in this Study's plan.",
  )
  await check(
    `${A}/plan/survey.md`,
    [
      '# Survey',
      '## Questions',
      '### Which? <!-- rq-gone -->',
      '### How?\nType: dropdown',
      '### Sure?\nType: scale 5–1',
      '### What?\nType: single choice\n- One',
      '### Who?\nType: multiple choice',
      '### Else? <!-- rq-why -->\nType: open',
    ].join('\n'),
    '3? Question “Which?” serves rq-gone',
    '3? Question “Which?” has no `Type:` line.',
    "4? Question “How?” has a type Quillmoor doesn't read: “dropdown”.",
    '6? Scale question “Sure?” has no range.',
    '8? Choice question “What?” has one answer option.',
    '11? Choice question “Who?” has no answer options.',
  )
})

// The broken `a: [` shows which check speaks: under the former name only the renaming is told, and
// under `Notes.yaml` only the YAML.
test('files under former names, and files of no kind', async () => {
  await check(`${A}/highlights.yaml`, 'a: [', '1! Highlights are now called Notes')
  await check('studies/notes.yaml', 'no: matter')
  await check(`${SESSION}/Notes.yaml`, 'a: [', '1! Invalid YAML')
  await check(`${A}/archive/plan/survey.md`, '# A\n## B')
  // That no issue came up could also mean the file passed. The empty `checked` shows that it
  // wasn't looked at, since the survey lies one folder too deep.
  const { checked } = await place.workspace.validate([`${A}/archive`])
  expect(checked).toEqual([])
})
