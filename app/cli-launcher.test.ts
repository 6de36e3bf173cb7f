/*
 * Tries the launcher on real files: it is written and run, its folder is put on a path, and it is
 * linked as a command. No administrator's dialog appears, because a small `osascript` of the
 * test's own stands first on `PATH` and is run in its place.
 */
import { chmod, mkdir, readFile, stat, writeFile } from 'node:fs/promises'
import { delimiter, join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { runProgram } from '../core/system/run-program'
import { temporaryFolder } from '../test/temporary-workspace'
import {
  installedSystemWide,
  installSystemWide,
  withPathEntry,
  writeLauncher,
} from './cli-launcher'

test('the launcher starts the tool from any folder, and a shell keeps places of its own', async () => {
  // The apostrophe would end a single-quoted shell string, so this name tests the quoting too.
  const folder = await temporaryFolder("Ana's data")
  const script = join(folder, 'tool.cjs')
  await writeFile(
    script,
    'const { QUILLMOOR_SOCKET, QUILLMOOR_DATA } = process.env\nconsole.log(JSON.stringify([QUILLMOOR_SOCKET, QUILLMOOR_DATA, ...process.argv.slice(2)]))',
  )
  const bin = join(folder, 'bin')
  await mkdir(bin)
  // A leftover that isn't executable: the launcher must replace its text and end with mode 0755.
  await writeFile(join(bin, 'quillmoor'), 'of an earlier start', { mode: 0o644 })
  const launcher = await writeLauncher(bin, process.execPath, script, {
    socket: `${folder}/s`,
    data: folder,
  })
  expect((await stat(launcher)).mode & 0o777).toBe(0o755)
  // Only the data folder is set by the caller, so that one stays `/mine` while the socket comes
  // from the launcher. `a b` must remain one argument and `$HOME` must not be expanded.
  const { out } = await runProgram(launcher, ['a b', '$HOME'], { env: { QUILLMOOR_DATA: '/mine' } })
  expect(JSON.parse(String(out))).toEqual([`${folder}/s`, '/mine', 'a b', '$HOME'])
})

test('its folder stands first on the path, once', () => {
  // `/q` stands here twice and there is an empty entry, which a shell would read as the current
  // folder. One `/q` remains, in front, and the rest keep their order.
  const path = ['/usr/bin', '/q', '', '/bin', '/q'].join(delimiter)
  expect(withPathEntry(path, '/q')).toBe(['/q', '/usr/bin', '/bin'].join(delimiter))
  expect(withPathEntry(undefined, '/q')).toBe('/q')
})

test('installed, the command is a link that follows this app', async () => {
  const folder = await temporaryFolder()
  const link = join(folder, 'local/bin/quillmoor')
  const [launcher, other] = ['mine', 'other'].map((name) => join(folder, name)) as [string, string]
  for (const file of [launcher, other]) await writeFile(file, '')
  expect(await installedSystemWide(launcher, link)).toBe(false)
  // Linking `other` first makes the second round replace an existing link; the first has to create
  // `local/bin`.
  for (const each of [other, launcher])
    expect(await installSystemWide(each, link)).toMatchObject({ ok: true, link })
  expect([
    await installedSystemWide(launcher, link),
    await installedSystemWide(other, link),
  ]).toEqual([true, false])
})

test('without the right to write there, macOS asks for an administrator', async () => {
  const folder = await temporaryFolder()
  const osascript = async (lines: string) => {
    await writeFile(join(folder, 'osascript'), `#!/bin/sh\n${lines}\n`)
    await chmod(join(folder, 'osascript'), 0o755)
  }
  const { PATH } = process.env
  process.env.PATH = withPathEntry(PATH, folder)
  // The environment belongs to the whole process, so later tests would find the false `osascript`
  // too.
  onTestFinished(() => {
    process.env.PATH = PATH
  })
  await mkdir(join(folder, 'closed'), { mode: 0o555 })
  // Root may write there all the same.
  const closed = process.getuid?.() === 0 ? '/sys' : join(folder, 'closed')
  const link = `${closed}/quillmoor`
  const install = (mac: boolean) => installSystemWide('/my "app"/quillmoor', link, mac)

  expect(await install(false)).toMatchObject({ ok: false, cancelled: false })
  // `$1` is `-e` and `$2` the script's text, which is kept for the comparison below.
  await osascript(`printf %s "$2" > ${folder}/asked`)
  expect(await install(true)).toMatchObject({ ok: true, link })
  expect(await readFile(join(folder, 'asked'), 'utf8')).toBe(
    `do shell script "mkdir -p '${closed}' && ln -sf '/my \\"app\\"/quillmoor' '${link}'" with administrator privileges`,
  )
  await osascript('echo "execution error: User canceled. (-128)" >&2; exit 1')
  expect(await install(true)).toMatchObject({ ok: false, cancelled: true })
})
