/*
 * Runs the summary commands against a temporary Workspace with one Session and one Note. The tests
 * cover the form of the Notes hash, the way from fresh to stale and back, and what happens to
 * front matter that already exists.
 */
import { expect, test } from 'vitest'
import { refusal } from '../../../test/refusal'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { runResearch as run } from '../../records/run-research'
import { shortHash } from '../../system/hash'
import { notesHash } from './notes-hash'

const SESSION = 'studies/a/sessions/talk'
const NOTE = 'note-aaaaaaaaaa'
/**
 * `rest` is appended as further fields of the same Note, so it needs their four spaces of
 * indentation. The tags are out of order on purpose for the hash test.
 */
const note = (rest = '', tags = '[code-b, code-a]') =>
  `notes:\n  - id: ${NOTE}\n    anchor: { kind: transcript, start: 12.50, end: 20 }\n    quote: "a \\"b\\""\n    tags: ${tags}\n${rest}`

const session = (files: Record<string, string> = {}) =>
  temporaryWorkspace({
    files: {
      [`${SESSION}/session.yaml`]: 'id: S01\nname: Talk\n',
      [`${SESSION}/notes.yaml`]: note(),
      ...files,
    },
  })

test('the hash stands for what the Notes say, in a form that never changes', async () => {
  const { workspace, write } = await session()
  const { currentHash } = await run(workspace, 'readSummary', 'S01')
  // Spells out the hashed text: the tags are sorted, 12.50 is the number 12.5, the missing text is
  // an empty string and the missing questions an empty list.
  expect(currentHash).toBe(
    shortHash(
      `[["${NOTE}",{"kind":"transcript","start":12.5,"end":20},"","a \\"b\\"",["code-a","code-b"],[]]]`,
    ),
  )
  const hashOf = async (text: string) => {
    await write(`${SESSION}/notes.yaml`, text)
    return (await run(workspace, 'readSummary', 'S01')).currentHash
  }
  // Neither a speaker nor another order of tags is part of what the hash covers.
  expect(await hashOf(note('    speaker: P1\n', '[code-a, code-b]'))).toBe(currentHash)
  expect(await hashOf(note('    text: New\n'))).not.toBe(currentHash)
  // No Notes hash the text `[]`. The literal also pins `shortHash` itself, which the comparison
  // above uses on both sides.
  expect(notesHash([])).toBe('4f53cda18c2b')
})

test('a summary is stale once its Notes change, until it is marked current', async () => {
  const { workspace, read } = await session()
  expect(await run(workspace, 'readSummary', 'S01')).toMatchObject({ exists: false, stale: false })
  expect(await refusal(run(workspace, 'markSummaryCurrent', 'S01'))).toBe(
    'Talk has no summary yet.',
  )

  // Cites the same Note twice to show that one citation comes back.
  const written = await run(
    workspace,
    'writeSummary',
    'S01',
    `\n- Gave up [[${NOTE}]] [[${NOTE}]]\n\n`,
    '',
  )
  expect(written).toMatchObject({
    stale: false,
    provenance: { source: 'manual' },
    citations: [{ type: 'transcript-note', v: 1, id: NOTE }],
  })
  expect(await read(`${SESSION}/summary.md`)).toMatch(
    /^---\nsource: manual\nauthor: .+\nwritten: .+\nnotesHash: .+\n---\n\n- Gave up /,
  )

  // Saving a new body leaves the stored hash alone, so the summary stays stale until it is marked
  // current.
  await run(workspace, 'updateNote', NOTE, { text: 'More' }, {})
  expect(await run(workspace, 'writeSummary', 'S01', 'New', written.body)).toMatchObject({
    stale: true,
  })
  expect(await run(workspace, 'markSummaryCurrent', 'S01')).toMatchObject({
    stale: false,
    body: '\nNew\n',
  })
})

test('front matter keeps its comments and digits, and a broken one is left alone', async () => {
  // The hash is all digits with a leading zero; read as a number it would lose that zero.
  const { workspace, read, write } = await session({
    [`${SESSION}/summary.md`]: '---\nnotesHash: 012345678901 # old\nby: me\n---\nText\n',
  })
  expect(await run(workspace, 'readSummary', 'S01')).toMatchObject({ notesHash: '012345678901' })
  const { currentHash } = await run(workspace, 'markSummaryCurrent', 'S01')
  // Quotes are removed before comparing, so the test doesn't depend on whether the hash is written
  // with them.
  const kept = (await read(`${SESSION}/summary.md`)).replace(/"/g, '')
  expect(kept).toBe(`---\nnotesHash: ${currentHash} # old\nby: me\n---\nText\n`)

  // The list is never closed, so the front matter can't be edited and the command refuses.
  await write(`${SESSION}/summary.md`, '---\na: [\n---\nText\n')
  expect(await refusal(run(workspace, 'markSummaryCurrent', 'S01'))).toBe(
    `The front matter of ${SESSION}/summary.md doesn't parse. Fix it first (quillmoor validate).`,
  )
})
