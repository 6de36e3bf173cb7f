/*
 * Checks that a transcript survives the way to YAML text and back, and that a hand-edited file
 * still yields its usable segments. What formatTranscript prints is read both by the app's
 * readYaml and through openYaml, so a quoting mistake that one reader tolerates can still show in
 * the other. The last test goes through a workspace, where a broken file must throw but an absent
 * one gives null.
 */
import { expect, test } from 'vitest'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { openYaml, readYaml } from '../../base/yaml'
import type { Transcript } from '../model/transcript'
import { formatTranscript, parseTranscript, readTranscript } from './transcript-file'

const TRICKY = [
  'Plain words, with ünïcode and [brackets] {too}',
  'key: value',
  'ends with:',
  'a #comment',
  'no',
  'NULL',
  '12',
  '12:30',
  '2026-01-02',
  '3 people',
  '- item',
  '"quoted" and it\'s',
  ' blanks around ',
  'two\nlines\ttabs',
  '🙂 \ud83d',
  'breaks for some: \x85 \u2028 \x7f',
  '',
  'x'.repeat(2000),
]

test('whatever was said reads back the same, by the app and by any YAML reader', () => {
  // The index serves as the start, so times run 0 to 1.25, 1 to 2.25 and so on. Each text is tried
  // as a speaker too, except the empty one, which becomes null.
  const transcript: Transcript = {
    provider: 'import:txt',
    created: '2026-03-02T09:41:07.512Z',
    timing: 'order',
    segments: TRICKY.map((text, start) => ({
      start,
      end: start + 1.25,
      speaker: text || null,
      text,
    })),
  }
  const text = formatTranscript('S01', transcript)
  expect(parseTranscript(readYaml(text))).toEqual(transcript)
  expect(openYaml(text)?.toJS()).toEqual(transcript)
  expect(text.split(/[\n\x85\u2028]/).length).toBe(2 + 4 + 4 * TRICKY.length + 1)
})

test('the file says how to read its times', () => {
  const segments = [{ start: 0, end: 1.5, speaker: null, text: 'Hi' }]
  expect(formatTranscript('S01', { provider: 'sample', language: 'en', segments })).toBe(
    `# Transcript of Session S01: times in seconds from the start of the recording.
# Fix wording, speakers or times here or in the app; keep every segment’s start ≤ end.
provider: sample
language: en
segments:
  - start: 0
    end: 1.5
    speaker: null
    text: Hi
`,
  )
  expect(formatTranscript('S01', { timing: 'order', segments })).toMatch(
    /^# Transcript of Session S01, imported without times: `start` and `end` are line\n# positions \(segment 3 runs from 3 to 4\), not seconds\. Fix/,
  )
})

test.each([
  ['segments: {}', []],
  ['just text', []],
  ['- start: 1', []],
  [
    'segments:\n- {start: 1, end: 2, text: a}\n- {start: "2", end: 3}\n- 4',
    [{ start: 1, end: 2, speaker: null, text: 'a' }],
  ],
  [
    'segments:\n  - start: 1\n    end: 2\n    speaker: A # who\n    text: a\n      b\n',
    [{ start: 1, end: 2, speaker: 'A', text: 'a b' }],
  ],
])('a file changed by hand gives what it can: %j', (text, segments) => {
  expect(parseTranscript(readYaml(text))).toEqual({ segments })
})

test('a broken file is named, a missing one is no transcript', async () => {
  const folder = 'studies/a/sessions/s01'
  // The second colon followed by a space makes the unquoted speaker value invalid YAML.
  const { workspace } = await temporaryWorkspace({
    files: { [`${folder}/transcript.yaml`]: 'segments:\n  - start: 1\n    speaker: a: b\n' },
  })
  await expect(readTranscript(workspace, folder)).rejects.toThrow(
    `${folder}/transcript.yaml is not valid YAML. Run \`quillmoor validate ${folder}/transcript.yaml\` to see where.`,
  )
  expect(await readTranscript(workspace, 'studies/a/sessions/s02')).toBeNull()
})
