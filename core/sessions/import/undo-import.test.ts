/*
 * Tests that undoing an import takes the Session's files away, that undoing the undo restores
 * them, and that neither loses a recording unasked. Each test starts from `imported`, which builds
 * a fresh Workspace, imports one generated recording as an act of its own and hands back helpers
 * bound to that Workspace. An undo is itself an entry in the History, so the tests redo by undoing
 * the latest one. Later tests disturb the process with changed files, failing writes, a second
 * program and a full disk.
 */
import { existsSync, type PathLike } from 'node:fs'
import promises, { readdir, readFile, rename, stat, writeFile } from 'node:fs/promises'
import { syncBuiltinESMExports } from 'node:module'
import { join } from 'node:path'
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { temporaryFolder, temporaryWorkspace } from '../../../test/temporary-workspace'
import { builtInModules, openWorkspace } from '../../index'
import { filesBelow } from '../../kernel/file-tree'
import { runResearch } from '../../records/run-research'
import { runFfmpeg } from '../media/ffmpeg'
import { copyRecordingIn } from '../recording/copy-in'
import { importSession } from './import-recording'

const STUDY = 'studies/onboarding'
const FOLDER = `${STUDY}/sessions/ana`

/** A small recording, and one too large for a History that reads what it keeps. */
const recordings: Record<string, string> = {}
// The recordings are generated once for all the tests, which only read or copy them. The code of
// `runFfmpeg` is checked here, so a failed run shows up before any test needs the files.
beforeAll(async () => {
  const folder = await temporaryFolder('recordings')
  const short = ['-y', '-f', 'lavfi', '-i', 'sine=duration=1']
  // 70 seconds of uncompressed sound come to some 6 MB, while the one second above is compressed
  // to a few kilobytes.
  const long = ['-y', '-f', 'lavfi', '-i', 'sine=duration=70']
  for (const [name, input] of Object.entries({ 'short.m4a': short, 'long.wav': long })) {
    recordings[name] = join(folder, name)
    expect((await runFfmpeg([...input, recordings[name]])).code).toBe(0)
  }
})

async function imported(name: string, mode: 'copy' | 'reference') {
  const temporary = await temporaryWorkspace({
    files: { [`${STUDY}/study.yaml`]: 'name: Onboarding\n' },
  })
  const { workspace, root } = temporary
  // The source lies in a folder of its own outside the Workspace, so a test can move it away
  // without touching the shared recordings.
  const source = join(await temporaryFolder('card'), name)
  const bytes = await readFile(recordings[name]!)
  await writeFile(source, bytes)
  // Both extensions have three letters, so the last four characters are the extension with its
  // dot: `long.wav` gives `recording.wav`.
  const copy = `recording${name.slice(-4)}`
  const input = { study: STUDY, source, name: 'Ana', transcribe: false }
  // Runs the work as one History entry and returns that entry's id, which is the newest once the
  // work is done.
  const act = async (label: string, work: () => Promise<unknown>) => {
    await workspace.history.within(label, work)
    return latest()
  }
  const latest = async () => (await workspace.history.list())[0]!.id
  const undo = async (id: string, force = false) => workspace.undo(id, { force })
  const entry = await act('Import session', () => importSession(workspace, { ...input, mode }))
  const files = () => filesBelow(root, STUDY)
  return { ...temporary, source, bytes, copy, entry, act, latest, undo, files }
}

test.each(['short.m4a', 'long.wav'])(
  'undoing an import takes the copy of %s away, and undoing that brings it back',
  async (name) => {
    const { root, source, bytes, copy, entry, latest, undo, files } = await imported(name, 'copy')
    const before = await files()
    // Taken before the undo, to compare with the file that comes back.
    const { mtimeMs } = await stat(join(root, FOLDER, copy))
    expect(await undo(entry)).toMatchObject({ undone: true })
    expect(await files()).toEqual([`${STUDY}/study.yaml`])
    expect(existsSync(join(root, FOLDER))).toBe(false)

    // With the source out of the way, the copy can't be brought back by reading the card again.
    await rename(source, `${source}.aside`)
    expect(await undo(await latest())).toMatchObject({ undone: true })
    expect(await files()).toEqual(before)
    expect((await readFile(join(root, FOLDER, copy))).equals(bytes)).toBe(true)
    // Only the long recording is held to its old modification time; for both, the bytes must be
    // equal.
    if (name === 'long.wav') expect((await stat(join(root, FOLDER, copy))).mtimeMs).toBe(mtimeMs)

    // The card was emptied meanwhile: only the History would have the recording.
    const again = await latest()
    const path = `${FOLDER}/${copy}`
    const conflicts = [{ path, by: [], reason: 'only-copy' }]
    // The first undo needed no force because the source was still there. Now it is refused and
    // names the file that would be lost.
    expect(await undo(again)).toEqual({ undone: false, conflicts })
    // With force it goes ahead, but still reports which recording is left only in the History.
    expect(await undo(again, true)).toMatchObject({ undone: true, onlyCopies: [path] })
    expect(await undo(await latest())).toMatchObject({ undone: true })
    expect((await readFile(join(root, path))).equals(bytes)).toBe(true)
  },
)

test('undoing “Copy it into the Workspace” takes the copy away, too', async () => {
  const each = await imported('long.wav', 'reference')
  const { workspace, root, source, bytes, copy, act, latest, undo, files } = each
  const before = await files()
  const copying = await act('Copy recording in', () => copyRecordingIn(workspace, 'S01'))
  // The listing is in order, so `recording.wav` comes before `session.yaml` and can simply be put
  // in front of the earlier files.
  expect(await files()).toEqual([`${FOLDER}/${copy}`, ...before])
  expect(await undo(copying)).toMatchObject({ undone: true })
  expect(await files()).toEqual(before)
  // The Session must point at the source again; taking only the copy away would leave it without a
  // recording.
  expect(await workspace.readFile(`${FOLDER}/session.yaml`)).toContain(`path: ${source}`)
  expect(await undo(await latest())).toMatchObject({ undone: true })
  expect((await readFile(join(root, FOLDER, copy))).equals(bytes)).toBe(true)
})

test('a recording that changed since is asked about, and an import that failed leaves no entry', async () => {
  const { workspace, root, copy, entry, undo, act } = await imported('short.m4a', 'copy')
  // Written straight to the disk, past the Workspace, as another program would do it.
  await writeFile(join(root, FOLDER, copy), 'cut')
  const path = `${FOLDER}/${copy}`
  expect(await undo(entry)).toMatchObject({ undone: false, conflicts: [{ path }] })

  // Kept so that the real method can be put back before the History is read.
  const { writeFile: write } = workspace
  workspace.writeFile = async () => {
    throw new Error('no room')
  }
  const input = { study: STUDY, source: recordings['short.m4a']!, mode: 'copy' } as const
  const failed = act('Import session', () => importSession(workspace, input))
  await expect(failed).rejects.toThrow('no room')
  workspace.writeFile = write
  expect((await workspace.history.list())[0]!.files).toEqual([])
  // The folder of the failed import must be gone as well, not just its files.
  expect(await readdir(join(root, STUDY, 'sessions'))).toEqual(['ana'])
})

test('an import that another program undoes while it copies ends there', async () => {
  const { workspace, root, dataRoot, latest } = await imported('short.m4a', 'copy')
  // Shares the root and the data folder, so both see the same History. It watches nothing, and is
  // closed when the test ends.
  const other = await openWorkspace(root, { modules: builtInModules, watch: false, dataRoot })
  onTestFinished(() => other.close())
  const { absolutePath } = workspace
  // A hook into the middle of the import: the first path asked for triggers the other program's
  // undo. The real method is put back first, so this happens once.
  workspace.absolutePath = async (path) => {
    workspace.absolutePath = absolutePath
    expect(await other.undo(await latest())).toMatchObject({ undone: true })
    return absolutePath(path)
  }
  const input = { study: STUDY, source: recordings['short.m4a']!, mode: 'copy' } as const
  const importing = runResearch(workspace, 'importSession', input)
  await expect(importing).rejects.toThrow('Cancelled')
  // The entry undone was that of the running import, so the earlier Session is still there.
  expect(await readdir(join(root, STUDY, 'sessions'))).toEqual(['ana'])
})

test('an undo for which the disk is too full leaves the whole Session', async () => {
  const { workspace, root, entry, files, undo } = await imported('long.wav', 'copy')
  const before = await files()
  const full = Object.assign(new Error('full'), { code: 'ENOSPC' })
  // Linking and copying both fail, so whichever way the recording is put aside finds no room. Only
  // sources ending in `.wav` are refused; other files go to the real function, which is taken
  // before the spy replaces it.
  const refused = (['link', 'copyFile'] as const).map((name) => {
    const real = promises[name]
    return vi
      .spyOn(promises, name)
      .mockImplementation(async (from: PathLike, to: PathLike, mode?: number) =>
        String(from).endsWith('.wav') ? Promise.reject(full) : real(from, to, mode),
      )
  })
  // Modules that import these functions by name see the spies only after this call, and the real
  // ones only after the same call in `restore`.
  syncBuiltinESMExports()
  const restore = () => {
    for (const each of refused) each.mockRestore()
    syncBuiltinESMExports()
  }
  onTestFinished(restore)
  await expect(undo(entry)).rejects.toThrow('Not enough disk space.')
  // Restored early for the second undo. The call at the end of the test covers a failure before
  // this line, and running it twice does no harm.
  restore()
  expect(await files()).toEqual(before)
  expect(await workspace.readFile(`${FOLDER}/session.yaml`)).toContain('id: S01')
  // The failed attempt doesn't use the entry up: the same id can be undone once there is room.
  expect(await undo(entry)).toMatchObject({ undone: true })
  expect(existsSync(join(root, FOLDER))).toBe(false)
})
