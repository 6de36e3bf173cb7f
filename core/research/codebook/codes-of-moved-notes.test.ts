/*
 * Moves a Session folder between two Studies on disk and runs `takeCodesAlong` after each move.
 * The codes cover the possible cases: a shared one, one whose name the other Study already has,
 * one it lacks, that one's parent, and one no Note uses.
 */
import { rename } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { runResearch } from '../../records/run-research'
import { codesFor } from './codebook-file'

const note = (tags: string) =>
  `notes:\n  - id: note-0123456789\n    anchor: { kind: transcript, start: 0, end: 1 }\n    text: Waits\n    tags: [${tags}] # mine\n`

test('a Session that is moved to another Study keeps its tags, there and back', async () => {
  const tags = 'code-shared, code-card, code-delay'
  const { workspace, root, read } = await temporaryWorkspace({
    files: {
      'codebook/codebook.yaml': 'codes:\n  - { id: code-shared, name: Shared, colour: cat-1 }\n',
      'studies/a/study.yaml': 'id: study-a\nname: A\n',
      'studies/a/codebook.yaml':
        'codes:\n  - { id: code-pay, name: Pay, colour: cat-1, parent: code-shared }\n  - { id: code-card, name: Card, colour: cat-2, parent: code-pay }\n  - { id: code-delay, name: Delay, colour: cat-3 }\n  - { id: code-unused, name: Unused, colour: cat-3 }\n',
      'studies/a/sessions/ana/notes.yaml': note(tags),
      'studies/b/study.yaml': 'id: study-b\nname: B\n',
      'studies/b/codebook.yaml': 'codes:\n  - { id: code-late, name: delay, colour: cat-4 }\n',
      'studies/b/sessions/kim/session.yaml': 'id: S02\n',
    },
  })
  const [old, now] = ['a', 'b'].map((study) => `studies/${study}/sessions/ana`)
  const move = async (from: string, to: string) => {
    // Renames the folder directly, past the Workspace, as somebody would in a file manager.
    // Validation comes before the codes are taken along, so tags from another Study mustn't count
    // as errors in between.
    await rename(join(root, from), join(root, to))
    const { issues } = await workspace.validate([`${to}/notes.yaml`])
    expect(issues.filter(({ severity }) => severity === 'error')).toEqual([])
    await runResearch(workspace, 'takeCodesAlong')
  }
  await move(old!, now!)
  const codes = new Map((await codesFor(workspace, 'studies/b')).map((code) => [code.id, code]))
  const [shared, card, delay] = /\[(.*)\] # mine/
    .exec(await read(`${now}/notes.yaml`))![1]!
    .split(', ')
  // code-delay becomes code-late because Study b's `delay` has the same name but for case.
  expect([shared, delay]).toEqual(['code-shared', 'code-late'])
  expect(codes.get(card!)).toMatchObject({ name: 'Card', colour: 'cat-2' })
  // No Note is tagged with Pay; it comes along as Card's parent, while its own parent is shared
  // and keeps its id.
  expect(codes.get(codes.get(card!)!.parent!)).toMatchObject({ name: 'Pay', parent: 'code-shared' })
  expect([...codes.values()].map(({ name }) => name)).not.toContain('Unused')
  await move(now!, old!)
  // Study a still has its codes, so the names lead back to the original ids and the file is the
  // same to the letter.
  expect(await read(`${old}/notes.yaml`)).toBe(note(tags))
})
