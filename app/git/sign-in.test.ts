import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { readFile, stat, writeFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { signInOf } from '../../core/sharing/git/sign-in'
import { runProgram } from '../../core/system/run-program'
import { appWithoutWindow } from '../../test/app-without-window'
import { git } from '../../test/git'
import { emptyRemote, teammate } from '../../test/git-team'

afterEach(() => vi.unstubAllEnvs())

/** Each team's Workspace that opens starts git some dozen times. */
/** Serves a folder's repositories to whoever signs in as Ana. */
async function gitHost(folder: string): Promise<string> {
  const allowed = `Basic ${Buffer.from('ana:p@ss/word').toString('base64')}`
  const server = createServer((request, answer) => {
    const { method = '', headers, url = '' } = request
    if (headers.authorization !== allowed)
      return answer.writeHead(401, { 'WWW-Authenticate': 'Basic realm="x"' }).end()
    const [path = '', query = ''] = url.split('?')
    const env = {
      ...process.env,
      GIT_PROJECT_ROOT: folder,
      GIT_HTTP_EXPORT_ALL: '1',
      REMOTE_USER: 'ana',
      REQUEST_METHOD: method,
      PATH_INFO: path,
      QUERY_STRING: query,
      CONTENT_TYPE: headers['content-type'] ?? '',
      HTTP_CONTENT_ENCODING: headers['content-encoding'] ?? '',
    }
    const backend = spawn('git', ['http-backend'], { env })
    request.pipe(backend.stdin)
    const pieces: Buffer[] = []
    backend.stdout.on('data', (piece) => pieces.push(piece))
    backend.on('close', () => {
      const said = Buffer.concat(pieces)
      const end = said.indexOf('\r\n\r\n')
      for (const line of said.toString('latin1', 0, end).split('\r\n')) {
        const [name = '', value = ''] = line.split(': ')
        if (name === 'Status') answer.statusCode = Number.parseInt(value, 10)
        else answer.setHeader(name, value)
      }
      answer.end(said.subarray(end + 4))
    })
  }).listen(0, '127.0.0.1')
  onTestFinished(() => void server.close())
  await once(server, 'listening')
  return `127.0.0.1:${(server.address() as AddressInfo).port}`
}

test('a password pasted with an address is kept for git alone, and never in the address', async () => {
  vi.stubEnv('GIT_CONFIG_GLOBAL', '/dev/null')
  vi.stubEnv('GIT_CONFIG_NOSYSTEM', '1')
  const remote = await emptyRemote()
  const folder = remote.replace('file://', '')
  await git(folder, 'config', 'http.receivepack', 'true')
  const ben = await teammate('Ben', remote)
  await ben.write('.quillmoor/workspace.json', '{"id":"ws-0123456789","format":1}')
  await ben.sync()
  const host = await gitHost(join(folder, '..'))
  const name = folder.split('/').at(-1)
  const { app, dataFolder, window } = await appWithoutWindow()
  await expect(
    window.request('workspace:joinWithGit', [`http://ana:wrong@${host}/${name}`]),
  ).rejects.toThrow("Signing in to 127.0.0.1 didn't work")

  await window.request('workspace:joinWithGit', [`http://ana:p%40ss%2Fword@${host}/${name}`])
  const { root } = app.workspace!
  const config = () => readFile(join(root, '.git/config'), 'utf8')
  expect(await config()).toContain(`url = http://ana@${host}/${name}`)
  expect(await config()).not.toMatch(/p@ss|p%40ss/)
  const kept = join(dataFolder, 'git-credentials')
  expect((await stat(kept)).mode & 0o777).toBe(0o600)
  expect(await window.request('git:sync')).toMatchObject({ ok: true, pushed: 1 })
  expect(app.git.shown.current().question).toBeNull()

  // A file that the repository's own only takes in stays as it is.
  const others = join(dataFolder, 'remotes')
  await writeFile(others, `[remote "old"]\n\turl = http://ana:p%40ss%2Fword@${host}/${name}\n`)
  await git(root, 'config', 'include.path', others)
  // As the app or the researcher set it up before.
  const before = `http://ana:p%40ss%2Fword@${host}/${name}`
  await git(root, 'remote', 'set-url', 'origin', before)
  await app.git.opened()
  expect(await config()).not.toMatch(/p@ss|p%40ss/)
  expect(await config()).not.toContain('"old"')
  expect(app.git.shown.current()).toMatchObject({ fetchProblem: null, question: null })

  // What was typed once is known also where the address alone is given.
  await window.request('workspace:joinWithGit', [`http://ana@${host}/${name}`])
  const command = await window.request('git:signInCommand', [`http://ana:x@${host}/a'b.git`])
  expect(command).toContain(`credential.helper=store --file `)
  const asked = await runProgram('sh', ['-c', `git() { printf '%s\\n' "$@"; }; ${command}`])
  expect(asked.out.toString().split('\n').slice(-3)).toEqual([
    'ls-remote',
    `http://ana@${host}/a'b.git`,
    '',
  ])
})

test.each([
  ['https://x.org/a.git', null],
  ['git@x.org:a.git', null],
  ['https://ana@x.org/a.git', null],
  ['https://ana:p@ss@x.org:8443/a.git', 'https://ana@x.org:8443/a.git'],
  ['https://token:x-oauth-basic@x.org/a.git', 'https://x.org/a.git'],
])('of %s stays %s', (pasted, address) => {
  expect(signInOf(pasted)?.address ?? null).toBe(address)
})
