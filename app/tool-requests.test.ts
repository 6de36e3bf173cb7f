/*
 * Tests the way from the command line tool to the window, and the socket under it. The first test
 * runs the tool against a started app with a scripted platform and reads both the tool's answer
 * and the events that reached the window. The second talks to `serveApp` directly with raw text.
 */
import { mkdir, symlink, writeFile } from 'node:fs/promises'
import { connect } from 'node:net'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { sessionFiles } from '../test/study-files'
import { temporaryFolder } from '../test/temporary-workspace'
import { toolIn } from '../test/tool'
import { openAsWorkspace } from './open-workspace'
import { scriptedPlatform } from './platform/scripted'
import { serveApp } from './socket-server'
import { startApp } from './start'

async function workspaceFolder(): Promise<string> {
  const root = await temporaryFolder('research')
  const files = {
    '.quillmoor/workspace.json': '{"id":"ws-1"}',
    ...sessionFiles('a', 'S01', { a: 75 }),
  }
  for (const [path, text] of Object.entries(files)) {
    // `..` after the file's path gives the folder it lies in, which must exist before the file is
    // written.
    await mkdir(join(root, path, '..'), { recursive: true })
    await writeFile(join(root, path), text)
  }
  return root
}

test('the tool shows places of the open Workspace in the window', async () => {
  const home = await temporaryFolder('home')
  // App and tool get this same object, not copies of it.
  const env: NodeJS.ProcessEnv = {}
  const platform = scriptedPlatform(home)
  const app = await startApp(platform, join(home, 'data'), env)
  // Both folders hold a Workspace with the id `ws-1`; only their paths tell them apart.
  const [root, other] = [await workspaceFolder(), await workspaceFolder()]
  const run = toolIn({ cwd: root, env })
  const refused = (error: string) => ({ code: 1, out: [], err: [error] })
  expect(await run(['open', 'S01'])).toEqual(
    refused(`The app has no Workspace open. Open ${root} in the app first.`),
  )

  await openAsWorkspace(app, root)
  // The link has another path than the open Workspace, yet must count as the same folder.
  await symlink(root, join(home, 'link'))
  const seeking = ['seek', 'S01', '1:15', '--play', '--workspace', join(home, 'link')]
  expect(await run(seeking)).toEqual({
    code: 0,
    out: ['Opened Interview S01 at 1:15, playing'],
    err: [],
  })
  expect((await run(['open', 'studies/a/sessions/s01/notes.yaml'])).out).toEqual([
    'Opened studies/a/sessions/s01/notes.yaml',
  ])
  // Two events for two successful requests: 1:15 arrives as 75 seconds, and the refused request
  // before them pushed nothing.
  expect(platform.window?.events('app:navigate')).toEqual([
    [expect.objectContaining({ view: expect.anything(), at: { time: 75, play: true } })],
    [{ file: 'studies/a/sessions/s01/notes.yaml', title: 'notes.yaml' }],
  ])
  expect(await toolIn({ cwd: other, env })(['open', 'S01'])).toEqual(
    refused(`The app has ${root} open, not ${other}. Open that Workspace in the app first.`),
  )
  expect(await run(['sync'])).toEqual(
    refused(expect.stringMatching(/^Sync is for a Workspace shared via git/)),
  )
  // The Workspace is still open here, but a missing window is noticed first.
  platform.closeWindow()
  expect(await run(['open', 'S01'])).toEqual(refused('The app has no window open.'))
  await platform.end()
})

test('requests that make no sense are answered, and only the first of a connection counts', async () => {
  const folder = await temporaryFolder()
  // The folder `new` doesn't exist yet, so serving has to create it.
  const firstStart = await serveApp(join(folder, 'new/app.sock'), async () => '')
  firstStart.close()
  const socket = join(folder, 'app.sock')
  // An ordinary file in the socket's place must not keep the app from listening.
  await writeFile(socket, 'left behind')
  const asked: unknown[] = []
  // `push` returns the new length, so each answer is the number of requests heard so far.
  const server = await serveApp(socket, async (request) => `${asked.push(request)}`)
  const answer = (text: string) =>
    new Promise<string>((resolve) => {
      let reply = ''
      // The client never ends its side; the promise settles when the server ends the connection.
      const client = connect(socket, () => client.write(text))
      client.on('data', (piece) => {
        reply += piece
      })
      client.on('end', () => resolve(reply))
    })
  const unreadable = '{"ok":false,"error":"The app could not read the request."}\n'
  // Broken JSON, values that aren't requests, an empty target, and a target beside a sync.
  for (const text of [
    '{',
    '7',
    '[]',
    '{"target":{}}',
    '{"workspace":"/w","target":null,"sync":{}}',
  ])
    expect(await answer(`${text}\n`)).toBe(unreadable)
  const good = '{"workspace":"/w","sync":{"byAgent":true}}\n'
  // Two requests in one write get one answer. Its `1` also shows that none of the unreadable ones
  // reached the handler.
  expect(await answer(good + good)).toBe('{"ok":true,"message":"1"}\n')
  expect(asked).toHaveLength(1)
  server.close()
})
