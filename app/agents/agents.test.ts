import { existsSync } from 'node:fs'
import { chmod, mkdir, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build } from 'esbuild'
import { afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
// @ts-expect-error a script without types
import { toolConfig } from '../../scripts/program-config.js'
import { agentLog, installFakeAgents } from '../../test/fake-agent/install'
import { PATIENCE_MS } from '../../test/patience'
import { temporaryFolder } from '../../test/temporary-workspace'
import { openAsWorkspace } from '../open-workspace'
import { scriptedPlatform } from '../platform/scripted'
import { startApp } from '../start'
import { binDirs, findCommand } from './find-command'

afterEach(() => vi.unstubAllEnvs())

const program = async (file: string, text = '#!/bin/sh\n') => {
  await mkdir(dirname(file), { recursive: true })
  await writeFile(file, text)
  await chmod(file, 0o755)
  return file
}

test('an agent is found in the usual folders, the newest version first, else by the shell', async () => {
  const home = await temporaryFolder('home')
  // Version folders are compared by their numbers: v18.10.0 comes before v18.2.0, and v9.0.0 comes
  // last although plain text order would put it first.
  const node = (version: string) => join(home, '.nvm/versions/node', version, 'bin')
  for (const version of ['v9.0.0', 'v18.10.0', 'v20.1.0', 'v18.2.0'])
    await program(join(node(version), 'codex'))
  expect((await binDirs(home)).slice(-4)).toEqual(
    ['v20.1.0', 'v18.10.0', 'v18.2.0', 'v9.0.0'].map(node),
  )
  expect(await findCommand('codex', { home })).toBe(join(node('v20.1.0'), 'codex'))

  // The script ignores its arguments and prints what it is told to. Each call overwrites the same
  // file, so the lookups have to run one after another.
  const shell = (says: string) => program(join(home, 'shell'), `#!/bin/sh\n${says}\n`)
  const ask = async (says: string, timeoutMs = PATIENCE_MS) =>
    findCommand('claude', { home, shell: await shell(says), timeoutMs })
  // The answer counts as soon as its marked line is complete. The greeting before it is skipped,
  // and the sleeping shell is ended rather than waited for.
  expect(await ask("printf 'Welcome!\\n__quillmoor_path__/opt/claude\\n'; sleep 60")).toBe(
    '/opt/claude',
  )
  // For an alias the shell prints its definition, which isn't an absolute path, so there is
  // nothing to start.
  expect(await ask('echo "__quillmoor_path__alias claude=\'x\'"')).toBeNull()
  expect(await ask('sleep 60', 500)).toBeNull()
})

// The hooks of a Workspace call the built tool.
beforeAll(async () => {
  const outdir = fileURLToPath(new URL('../../dist', import.meta.url))
  // An existing tool.cjs is used as it is, so changes to the tool's source show here only after a
  // new build.
  if (!existsSync(join(outdir, 'tool.cjs'))) await build({ ...toolConfig(), outdir })
})

/** The app with a Workspace, the stand-ins installed and no window of its own. */
async function start(...agents: string[]) {
  const home = await temporaryFolder('home')
  // Must be set before the app starts and looks for agents: the lookup falls back to the home
  // folder and shell of the environment.
  vi.stubEnv('HOME', home)
  vi.stubEnv('SHELL', '/bin/bash')
  await installFakeAgents(home, ...agents)
  const platform = scriptedPlatform(home)
  const app = await startApp(platform, join(home, 'data'), { QUILLMOOR_WORKSPACE: '' })
  const root = await temporaryFolder('research')
  await openAsWorkspace(app, root, true)
  const window = platform.window!
  onTestFinished(async () => {
    app.terminals.killAll()
    await app.workspace?.close()
  })
  const output = (id: number) =>
    window
      .events('terminal:data')
      .filter(([terminal]) => terminal === id)
      .map(([, text]) => text)
      .join('')
  return { home, root, app, window, output }
}
const size = { cols: 80, rows: 24 }

test('an agent starts, works, is interrupted and leaves a shell behind', async () => {
  const { home, app, window, output } = await start('claude')
  expect(await window.request('terminal:launchAgent', ['codex', size])).toBeNull()
  const id = (await window.request('terminal:launchAgent', ['claude', size, 'Hello'])) as number
  await expect.poll(() => app.agentStatus.state).toBe('idle')
  expect(app.agentStatus).toMatchObject({ agentId: 'claude', terminalId: id })
  // The theme's arguments come before the message, which Claude takes as its last argument.
  await expect
    .poll(async () => (await agentLog(home))[0]?.started)
    .toEqual(['--settings', '{"theme":"light"}', 'Hello'])

  // Wait for its first output before typing, as keys sent to an agent that is still coming up
  // would be lost.
  await expect.poll(() => output(id)).toContain('stand-in')
  window.tell('terminal:write', [id, 'write codebook/a.md work\r'])
  await expect.poll(() => app.agentStatus.activity).toBe('Updating the Codebook · 1 file so far')
  expect(app.agentStatus.state).toBe('busy')
  const [entry] = await app.workspace!.history.list()
  expect([entry?.actor, entry?.files[0]?.path]).toEqual(['agent', 'codebook/a.md'])

  window.tell('terminal:write', [id, '\x03'])
  await expect.poll(() => output(id)).toContain('Interrupted by you')
  await expect.poll(() => app.agentStatus.state).toBe('idle')
  // The first Ctrl+C only stopped the work; this one reaches an idle agent and ends it. The
  // terminal lives on with a shell in front.
  window.tell('terminal:write', [id, '\x03'])
  await expect.poll(() => window.events('agents:exited')).toEqual([['claude', id]])
  expect(window.events('agents:launchFailed')).toEqual([])
  // The echo of the typed line holds `6*7` but not 42, so finding 42 proves that the shell ran it.
  window.tell('terminal:write', [id, 'echo $((6*7)); command -v quillmoor\r'])
  await expect.poll(() => output(id)).toMatch(/42\r\n.*data\/bin\/quillmoor/)
  expect(output(id)).not.toContain('7717')
  await expect.poll(() => app.agentStatus.state).toBe('off')
})

test('a program that prints without end waits for the page, and ends with its Workspace', async () => {
  const { app, window, output } = await start()
  const id = (await window.request('terminal:create', [size])) as number
  window.tell('terminal:write', [id, 'command -v quillmoor; yes\r'])
  await expect.poll(() => output(id).length).toBeGreaterThan(400_000)
  const length = output(id).length
  expect(output(id).slice(0, 2000)).toContain('data/bin/quillmoor')
  // `yes` would go on printing in this time, so an unchanged length shows that output is held back
  // until the page reports what it has shown.
  await new Promise((done) => setTimeout(done, 300))
  expect(output(id).length).toBe(length)
  window.tell('terminal:shown', [id, length])
  await expect.poll(() => output(id).length).toBeGreaterThan(length)

  await openAsWorkspace(app, await temporaryFolder('next'))
  await expect.poll(() => window.events('terminal:exit').map(([ended]) => ended)).toEqual([id])
})

test('an agent that can’t run is told apart from one that ended', async () => {
  const { home, window } = await start()
  await program(join(home, '.local/bin/gemini'), '#!/bin/sh\nexit 1\n')
  const id = await window.request('terminal:launchAgent', ['gemini', size])
  await expect.poll(() => window.events('agents:exited')).toEqual([['gemini', id]])
  // Both events come for a program that fails at once, whereas the agent that had worked before it
  // ended sent only `agents:exited`.
  expect(window.events('agents:launchFailed')).toEqual([['gemini', id]])
})
