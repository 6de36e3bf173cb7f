/*
 * Sends requests to the bridge by channel name, in an app without a real window, and checks the
 * answers and the calls that the platform recorded. What the operating system would be asked to do
 * is thus compared rather than done. The folders are real ones on disk, because the handlers
 * resolve links and read bytes there.
 */
import { symlink } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { appWithoutWindow, folderWith } from '../../test/app-without-window'
import { sessionFiles } from '../../test/study-files'
import { openAsWorkspace } from '../open-workspace'

const recording = (file: string) => `recording:\n  file: ${file}\n`
const origin = (link: string) =>
  `transcript:\n  file: original-transcript.vtt\n  original: a.vtt\n  format: vtt\n  link: ${link}\n`

test('only recordings and safe links leave the app; other files are shown in their folder', async () => {
  const { app, platform, window } = await appWithoutWindow()
  const root = await folderWith({
    ...sessionFiles('a', 'S01', {}, recording('talk.mp4')),
    ...sessionFiles('a', 'S02', {}, recording('talk.command')),
    ...sessionFiles('a', 'S03', {}, recording('link.mp4')),
    ...sessionFiles('a', 'S04', {}, origin('HTTPS://calls.example/1')),
    ...sessionFiles('a', 'S05', {}, origin('file:///bin/sh')),
    'studies/a/sessions/s01/talk.mp4': 'film',
    'studies/a/sessions/s02/talk.command': '#!/bin/sh',
  })
  const sessions = join(root, 'studies/a/sessions')
  // The link has a film's name but leads to the `.command` file, so S03 must be judged by its
  // target: the second `showInFolder` names the file of `s02`.
  await symlink(join(sessions, 's02/talk.command'), join(sessions, 's03/link.mp4'))
  await openAsWorkspace(app, root)
  // Calls made while the Workspace opened are left out of the comparison.
  const done = platform.calls.length
  for (const session of ['S01', 'S02', 'S03', 'S04'])
    await window.request('media:openRecording', [session])
  // S01 has no link and the one of S05 is `file:`, so only S04 leads to a call. Its upper-case
  // `HTTPS` must pass.
  for (const session of ['S01', 'S04', 'S05'])
    await window.request('media:openRecordingLink', [session])
  expect(platform.calls.slice(done)).toEqual([
    ['openFile', join(sessions, 's01/talk.mp4')],
    ['showInFolder', join(sessions, 's02/talk.command')],
    ['showInFolder', join(sessions, 's02/talk.command')],
    ['openLink', 'HTTPS://calls.example/1'],
  ])
})

test('each kind of import asks for its own files', async () => {
  const { platform, window } = await appWithoutWindow()
  // Two answers for three requests: the last picker finds nothing scripted, and the page must get
  // null.
  platform.script.pickFiles.push(['/a.png'], ['/b.mp4', '/c.vtt'])
  expect(await window.request('media:pick', ['logo'])).toBe('/a.png')
  expect(await window.request('media:pickMany')).toEqual(['/b.mp4', '/c.vtt'])
  expect(await window.request('media:pick', ['dataset'])).toBeNull()
  const pickers = platform.calls.flatMap(([name, options]) =>
    name === 'pickFiles' ? [options as { title: string; filters: unknown[]; many?: boolean }] : [],
  )
  expect(pickers.map(({ title, filters, many }) => [title, filters.length, many])).toEqual([
    ['Choose a Logo', 1, undefined],
    ['Import Recording or Transcript', 4, true],
    ['Import Dataset', 1, undefined],
  ])
})

test('the page gets texts only', async () => {
  const { app, window } = await appWithoutWindow()
  const root = await folderWith({ 'a.md': '\ufeffzwölf\r\n', 'b.bin': 'a\0b' })
  await openAsWorkspace(app, root)
  // 0xf6 is “ö” in Latin-1, but alone it isn't valid UTF-8. This file is refused for its encoding,
  // `b.bin` for its NUL.
  await app.workspace?.writeFile('latin.txt', Uint8Array.of(0x7a, 0xf6))
  expect(await window.request('workspace:readFile', ['a.md'])).toBe('\ufeffzwölf\r\n')
  for (const path of ['b.bin', 'latin.txt'])
    await expect(window.request('workspace:readFile', [path])).rejects.toThrow('isn’t a text file')
  await expect(window.request('workspace:readFile', ['../a.md'])).rejects.toThrow(
    'Path is outside the Workspace: ../a.md',
  )
})
