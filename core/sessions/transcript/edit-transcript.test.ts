import { expect, test } from 'vitest'
import { refusal } from '../../../test/refusal'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { runResearch } from '../../records/run-research'
import type { TranscriptEdit } from '../model/transcript'

const FOLDER = 'studies/onboarding/sessions/ana'
const FILE = `${FOLDER}/transcript.yaml`

const transcript = `provider: ear/1
edited: 2026-01-01T00:00:00.000Z
speakerError: No voices.
mine: gone after an edit
segments:
  - { start: 0, end: 2, text: hello world }
  - { start: 2, end: 4, text: good bye }
`

test('a correction keeps what still holds, and is one undo away', async () => {
  const { workspace, read } = await temporaryWorkspace({
    files: { [`${FOLDER}/session.yaml`]: 'id: S01\nname: Ana\n', [FILE]: transcript },
  })
  const split = { kind: 'split', index: 0, was: 0, offset: 3, time: 1 } as const
  const cut = await runResearch(workspace, 'editTranscript', 'S01', split)
  expect(cut.segments.map(({ text }) => text)).toEqual(['hello', 'world', 'good bye'])
  // Nobody has a name yet, so the reason still stands.
  expect(await read(FILE)).toMatch(
    /^# Transcript of Session S01: .*\n.*\nprovider: ear\/1\nedited: (?!2026-01-01T00).*\nspeakerError: No voices.\nsegments:\n/,
  )
  const named = await runResearch(workspace, 'splitFromHere', 'S01', { index: 1, was: 1 })
  expect(named.segments.map(({ speaker }) => speaker)).toEqual([null, 'Speaker 1', 'Speaker 1'])
  expect(named.speakerError).toBeUndefined()
  const [last] = await workspace.history.list()
  expect(await workspace.undo(last!.id)).toMatchObject({ undone: true, entry: last })
  expect(await read(FILE)).toContain('speakerError')

  const stale = runResearch(workspace, 'editTranscript', 'S01', { kind: 'merge', index: 0, was: 9 })
  expect(await refusal(stale)).toMatch(/^The transcript changed in the meantime/)
})

test('what an agent corrects at the same moment stays', async () => {
  const { workspace, read, write } = await temporaryWorkspace({
    files: { [`${FOLDER}/session.yaml`]: 'id: S01\n', [FILE]: transcript },
  })
  const save = workspace.writeFile
  workspace.writeFile = async (...args) => {
    workspace.writeFile = save
    await write(FILE, transcript.replace('good bye', 'goodbye'))
    return save(...args)
  }
  const edit = {
    kind: 'segment',
    index: 0,
    was: 0,
    text: 'Hello, world',
    from: 'hello world',
  } as const
  await runResearch(workspace, 'editTranscript', 'S01', edit)
  expect((await read(FILE)).match(/text: .*/g)).toEqual(['text: Hello, world', 'text: goodbye'])
})

test('Notes name their speakers as the transcript does', async () => {
  const note = (start: number, speaker: string) =>
    `  - { id: note-000000000${start}, anchor: { kind: transcript, start: ${start}, end: ${start + 1} }, speaker: ${speaker} }\n`
  const line = (start: number, speaker: string) =>
    `  - { start: ${start}, end: ${start + 1}, speaker: ${speaker}, text: word }\n`
  const { workspace, read } = await temporaryWorkspace({
    files: {
      [`${FOLDER}/session.yaml`]: 'id: S01\n',
      [FILE]: `segments:\n${line(0, 'Ana')}${line(1, 'Ben')}${line(2, 'Ana')}${line(3, 'Ana')}`,
      [`${FOLDER}/notes.yaml`]: `# Mine\nnotes:\n${note(0, 'Ana')}${note(1, 'Ben')}${note(2, 'Ana')}${note(3, 'Ana')}`,
    },
  })
  const edit = (edit: TranscriptEdit) => runResearch(workspace, 'editTranscript', 'S01', edit)
  const speakers = async () =>
    (await read(`${FOLDER}/notes.yaml`)).match(/(?<=speaker: )\w+/g)?.join(' ')
  await edit({ kind: 'renameSpeaker', from: 'Ana', to: 'P03' })
  expect(await speakers()).toBe('P03 Ben P03 P03')
  await edit({ kind: 'segment', index: 3, was: 3, speaker: 'Ben' })
  expect(await speakers()).toBe('P03 Ben P03 Ben')
  await edit({ kind: 'delete', index: 1, was: 1 })
  expect(await speakers()).toBe('P03 Ben P03 Ben')
  await edit({ kind: 'mergeSpeakers', from: 'Ben', into: 'P03' })
  expect(await speakers()).toBe('P03 P03 P03 P03')
  const [last] = await workspace.history.list()
  await workspace.undo(last!.id)
  expect(await speakers()).toBe('P03 Ben P03 Ben')
})
