/*
 * Tests how Sessions are read from their folders, how they are numbered and found again, and how
 * their details are edited. Each test writes small `session.yaml` files into a temporary Workspace
 * and looks at the records, or at the exact text of the file afterwards. Two rules run through
 * them: a number shared by several folders belongs to one of them, and an edit leaves alone what
 * it wasn't asked to change.
 */
import { Stats } from 'node:fs'
import { expect, onTestFinished, test } from 'vitest'
import { temporaryWorkspace } from '../../test/temporary-workspace'
import { listSessions, nextSessionId, readSession } from './list-sessions'
import { lastingRef, sessionRef } from './model/session'
import {
  renameSession,
  replaceSharedId,
  setSessionAttributes,
  setSessionDate,
  setSessionStakeholder,
} from './session-details'

const STUDY = 'studies/onboarding'
/**
 * Gives a one-entry object to spread into `files`, so several Sessions can stand side by side.
 */
const session = (name: string, text: string) => ({
  [`${STUDY}/sessions/${name}/session.yaml`]: text,
})

test('a Session reads as its file says, and as its folder when that says nothing', async () => {
  const { workspace } = await temporaryWorkspace({
    files: {
      ...session(
        'ana',
        [
          'id: S7',
          'name: Ana',
          'recording: { path: /nowhere/ana.m4a, kind: audio, duration: 61.5, speakers: 40 }',
          'imported: 2026-03-02T09:41:07.512Z',
          'attributes: { " segment ": " SMB ", empty: "", n: 3, list: [1] }',
        ].join('\n'),
      ),
      ...session('out', 'recording: { file: ../../../../../talk.mp4 }'),
      ...session(
        'text',
        'transcript: { file: original-transcript.text, link: "https://x.example/a" }',
      ),
      [`${STUDY}/sessions/text/transcript.yaml`]: 'timing: order\nsegments: []\n',
      ...session('broken', 'name: [unclosed'),
      [`${STUDY}/sessions/loose.mp4`]: '',
    },
  })
  // Sorted by name, where a folder without a usable name goes by its own. `loose.mp4` is a file
  // and not a folder, so nothing is left in `rest`.
  const [ana, broken, out, text, ...rest] = await listSessions(workspace, STUDY)
  expect(rest).toEqual([])
  // Names and values of attributes are trimmed, a number becomes text, and the empty value and the
  // list are dropped. 40 speakers are read as null, and the date comes from `imported` as the file
  // has none.
  expect(ana).toMatchObject({
    id: 'S7',
    name: 'Ana',
    folder: `${STUDY}/sessions/ana`,
    study: { name: 'Onboarding', path: STUDY },
    attributes: { segment: 'SMB', n: '3' },
    date: '2026-03-02',
    timed: true,
    transcription: { state: 'none' },
    recording: {
      mode: 'reference',
      original: 'ana.m4a',
      kind: 'audio',
      duration: 61.5,
      speakers: null,
      missing: true,
      elsewhere: false,
      size: 0,
    },
  })
  expect(broken).toMatchObject({ id: '', name: 'broken', recording: null, date: null })
  // Four steps up from the Session's folder reach the Workspace's root and the fifth leaves it, so
  // this recording isn't accepted.
  expect(out).toMatchObject({ recording: null })
  // `timing: order` means that the segments have no times. The extension `.text` is read as the
  // format `txt`.
  expect(text).toMatchObject({
    transcriptOrigin: { format: 'txt', link: 'https://x.example/a' },
    timed: false,
    transcription: { state: 'done' },
  })
  await expect(readSession(workspace, 'S99')).rejects.toThrow('No such Session: S99')
})

test('of copied folders the first imported keeps the id, and a copy gets the next free one', async () => {
  const { workspace, read } = await temporaryWorkspace({
    files: {
      ...session('b', 'id: S03\nimported: 2026-01-01T00:00:00Z\n'),
      ...session(
        'a-copy',
        '# mine\nid: S03 # stable\nimported: 2026-02-01T00:00:00Z\nphone: 0791\n',
      ),
      ...session('a-broken', 'id: S03\nname: [unclosed\n'),
      ...session('undated', 'id: S03\n'),
      ...session('last', 'id: S09\nname: Last\n'),
      ...session('none', 'id: s07\n'),
    },
  })
  const folder = `${STUDY}/sessions/a-copy`
  // Four folders carry S03. `b` has the earliest import, the undated one can't claim to be first,
  // and the one that doesn't parse isn't taken for the original.
  expect((await readSession(workspace, 'S03')).folder).toBe(`${STUDY}/sessions/b`)
  const copy = await readSession(workspace, folder)
  expect(copy.duplicateOf).toBe('S03')
  // A copy is referred to by its folder, since its id would lead to `b`.
  expect(sessionRef(copy)).toBe(folder)
  // The highest number in use is 9, from S09, so the next is 10.
  expect(await nextSessionId(workspace)).toBe('S10')

  expect((await replaceSharedId(workspace, folder)).id).toBe('S10')
  // Only the id changes: both comments stay, and so does the unknown `phone` with its leading
  // zero.
  expect(await read(`${folder}/session.yaml`)).toBe(
    '# mine\nid: S10 # stable\nimported: 2026-02-01T00:00:00Z\nphone: 0791\n',
  )
  // With its new number the folder is no longer a copy, so a second call has nothing to replace.
  await expect(replaceSharedId(workspace, folder)).rejects.toThrow("S10 is a-copy's own id")
  // The file says `s07`, but an id needs the capital S.
  await expect(replaceSharedId(workspace, `${STUDY}/sessions/none`)).rejects.toThrow(
    'none has no id to replace.',
  )
})

test('a deleted Session’s number stays taken while a Finding or an Insight goes by it', async () => {
  // `front` is the part between the dashes and `text` the body, so a test can cite a Session in
  // either.
  const finding = (name: string, front: string, text = '') => ({
    [`${STUDY}/synthesis/findings/${name}.md`]: `---\n${front}\n---\n# A\n${text}`,
  })
  const { workspace, write } = await temporaryWorkspace({
    files: {
      [`${STUDY}/study.yaml`]: 'name: Onboarding\n',
      ...session('ana', 'id: S03\n'),
      ...finding('a', 'notApplicable: [S05]'),
      ...finding('b', 'evidence: []', 'S09 said so.\n'),
    },
  })
  // S05 counts because a Finding lists it under `notApplicable`. S09 stands only in the body,
  // which isn't searched, so the next number is 6 and not 10.
  expect(await nextSessionId(workspace)).toBe('S06')
  // This id lies inside an object in a list, and Insights count as well as Findings: 7 is now the
  // highest.
  await write('insights/a.md', '---\nevidence:\n  - { type: session, id: S07 }\n---\n# A\n')
  expect(await nextSessionId(workspace)).toBe('S08')
})

test('where a disk keeps no times of creation, the folder known first is the original', async () => {
  // Each read Stats has it as its own.
  Object.defineProperty(Stats.prototype, 'birthtimeMs', {
    // The getter reports 0 for each file. The setter takes the value that Node assigns and drops
    // it; the assignment then creates no property that would hide the getter.
    get: () => 0,
    set() {},
    configurable: true,
  })
  // Works only because the property is configurable. Left in place, it would change the times for
  // the tests that follow.
  onTestFinished(() => void Reflect.deleteProperty(Stats.prototype, 'birthtimeMs'))
  const text = 'id: S01\nimported: 2026-01-01T00:00:00Z\n'
  const { workspace, write } = await temporaryWorkspace({ files: session('kim', text) })
  // This listing matters beyond its count: it is how `kim` becomes known before the copy exists.
  expect(await listSessions(workspace, STUDY)).toHaveLength(1)
  // Same text, so neither id nor import time tells them apart; and "copy of kim" sorts before
  // "kim", so the order of names can't give the right answer by chance.
  await write(`${STUDY}/sessions/copy of kim/session.yaml`, text)
  expect((await readSession(workspace, 'S01')).folder).toBe(`${STUDY}/sessions/kim`)
})

test('details are set, checked and removed in place', async () => {
  const { workspace, read } = await temporaryWorkspace({
    files: session('ana', 'id: S01\nname: Ana\nattributes:\n  old: yes # why\n'),
  })
  const file = `${STUDY}/sessions/ana/session.yaml`
  // The attributes are replaced as a whole, so `old` goes. The empty name and the blank value are
  // dropped, and 3 is stored as text, hence the quotes in the file below.
  await setSessionAttributes(workspace, 'S01', { ' segment ': ' SMB ', n: 3, '': 'x', no: ' ' })
  await setSessionStakeholder(workspace, 'S01', true)
  const renamed = await renameSession(workspace, 'S01', ' Ana from Sales ')
  expect(renamed).toMatchObject({ id: 'S01', name: 'Ana from Sales' })
  const dated = await setSessionDate(workspace, 'S01', '2026-09-12')
  expect(dated).toMatchObject({ date: '2026-09-12', stakeholder: true })
  expect(await read(file)).toBe(
    'id: S01\nname: Ana from Sales\nattributes:\n  segment: SMB\n  n: "3"\nkind: stakeholder\ndate: 2026-09-12\n',
  )
  // An empty object, false and an empty string each remove their key, so no empty `attributes:` is
  // left behind.
  await setSessionAttributes(workspace, 'S01', {})
  await setSessionStakeholder(workspace, 'S01', false)
  await setSessionDate(workspace, 'S01', '')
  expect(await read(file)).toBe('id: S01\nname: Ana from Sales\n')

  // The form is right but the day doesn't exist, so checking the pattern alone wouldn't do.
  await expect(setSessionDate(workspace, 'S01', '2026-02-30')).rejects.toThrow(
    '"2026-02-30" is not a date: use YYYY-MM-DD, e.g. 2026-09-12',
  )
  // An array is an object to JavaScript, so it needs a refusal of its own; the cast only gets it
  // past the compiler.
  await expect(setSessionAttributes(workspace, 'S01', [] as never)).rejects.toThrow(
    'Attributes are names with a value each',
  )
})

test('a file that does not parse is refused, not replaced', async () => {
  const { workspace, read } = await temporaryWorkspace({ files: session('ana', 'name: [a\n') })
  // The folder serves as the reference because a file without an id can't be found by number.
  const folder = `${STUDY}/sessions/ana`
  await expect(setSessionDate(workspace, folder, '2026-09-12')).rejects.toThrow(
    `${folder}/session.yaml is not valid YAML. Run \`quillmoor validate ${folder}/session.yaml\``,
  )
  expect(await read(`${folder}/session.yaml`)).toBe('name: [a\n')
})

test('what its page calls a Session leads to it, whoever has its number and wherever it lies', async () => {
  // Takes a single digit: 2 gives 09:02. The time tells the Sessions apart once their numbers no
  // longer do.
  const imported = (minute: number) => `imported: 2026-03-02T09:0${minute}:00.000Z\n`
  const { workspace, write } = await temporaryWorkspace({
    files: {
      ...session('ana', `id: S01\n${imported(2)}`),
      ...session('bo', `id: S02\n${imported(2)}`),
    },
  })
  // Holds the number together with the time of import. `bo` has the same time at first, so here
  // the number has to decide.
  const ref = lastingRef(await readSession(workspace, 'S01'))
  const found = async () => (await readSession(workspace, ref)).folder
  expect(await found()).toBe(`${STUDY}/sessions/ana`)
  // Moves `bo` to 09:03, which leaves `ana` the only Session imported at 09:02. With two of them,
  // the search by time would give up.
  await write(`${STUDY}/sessions/bo/session.yaml`, `id: S02\n${imported(3)}`)
  // An earlier import with the same number makes `kim` the holder of S01 and `ana` the copy.
  await write(`${STUDY}/sessions/kim/session.yaml`, `id: S01\n${imported(1)}`)
  expect((await readSession(workspace, 'S01')).folder).toBe(`${STUDY}/sessions/kim`)
  // S01 now leads to a Session imported at 09:01, which doesn't fit the reference, so the time
  // finds `ana` instead.
  expect(await found()).toBe(`${STUDY}/sessions/ana`)
  await workspace.rename(STUDY, 'studies/other')
  expect(await found()).toBe('studies/other/sessions/ana')
  await workspace.remove('studies/other/sessions/ana')
  // `kim` still carries S01, but another Session's page must not lead there.
  await expect(found()).rejects.toThrow('No such Session: S01')
})
