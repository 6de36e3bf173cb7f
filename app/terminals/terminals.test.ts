/*
 * Checks the terminal code at two levels: pure functions on fixed texts, and a `TerminalHost` that
 * starts real shells. The host tests gather output through `onData` and poll for it, since a shell
 * answers in its own time.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { temporaryFolder } from '../../test/temporary-workspace'
import { agentExitCode, launchFailed } from './agent-exit'
import { foregroundCommand } from './foreground'
import { lettersOf } from './shell'
import { TerminalHost } from './terminal-host'

test('an agent’s end is told once, and its marker never shows', () => {
  const marker = (code: number) => `\x1b]7717;${code}\x07`
  // The marker is cut out and the text on both sides of it is joined.
  expect(agentExitCode(`bye${marker(127)}$ `)).toEqual({ code: 127, data: 'bye$ ' })
  // One call takes one marker, the first; the second stays in the data.
  expect(agentExitCode(`${marker(0)}${marker(1)}`)).toEqual({ code: 0, data: marker(1) })
  expect(agentExitCode('7717;1')).toEqual({ code: null, data: '7717;1' })
})

// Status 1 counts at 3 s but not at 12 s, while 126 and 127 still count after a minute.
test.each([
  [127, 60, true],
  [126, 60, true],
  [1, 3, true],
  [1, 12, false],
  [130, 3, false],
  [0, 1, false],
])('exit status %i after %i s is a failed start: %s', (code, seconds, failed) => {
  expect(launchFailed(code, seconds * 1000)).toBe(failed)
})

// Both 11 and 12 have parent 10, and the later line wins. `PID odd` lacks the two numbers and is
// skipped.
test.each([
  [
    'its last child',
    ' 10 1 -zsh\n 11 10 /usr/bin/node\n 12 10 /opt/my claude \nPID odd',
    'my claude',
  ],
  ['itself', '10 1 /bin/zsh\n11 1 launchd', 'zsh'],
  ['nothing', '11 1 launchd', null],
])('in front of a shell is %s', (_, list, command) => {
  expect(foregroundCommand(list, 10)).toBe(command)
})

test.each([
  ['darwin', {}, { LC_CTYPE: 'UTF-8' }],
  ['darwin', { LANG: 'de_CH.UTF-8' }, {}],
  ['linux', {}, {}],
] as const)('on %s with the locale %j, a terminal adds %j', (system, env, added) => {
  expect(lettersOf(env, system)).toEqual(added)
})

test('what is typed is no work, and what a program says by itself is', async () => {
  let said = ''
  const host = new TerminalHost({
    onData: (_, text) => {
      said += text
    },
    onExit: () => undefined,
    onAgentExit: () => undefined,
  })
  onTestFinished(() => host.killAll())
  // The clock stands still, so the first output is stamped 1000, long after a `lastWriteAt` of 0.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(1000)
  onTestFinished(() => clock.mockRestore())
  const cwd = await temporaryFolder()
  const command = 'echo up; until [ -e go ]; do sleep 0.05; done; echo done; cat'
  const id = host.spawn({ cwd, command, commandFolder: null })
  const workedAt = () => host.activity()[0]!.lastWorkAt
  await expect.poll(() => said).toContain('up')
  // Key press and echo both fall on 5000, a gap of 0 ms, so the work time stays 1000.
  clock.mockReturnValue(5000)
  host.write(id, 'typed')
  await expect.poll(() => said).toContain('typed')
  expect(workedAt()).toBe(1000)
  // 4000 ms after the key press is past the 300 ms of an echo, so `done` counts as work.
  clock.mockReturnValue(9000)
  await writeFile(join(cwd, 'go'), '')
  await expect.poll(() => said).toContain('done')
  expect(workedAt()).toBe(9000)
})

test.runIf(process.platform === 'linux')('a terminal has no hand in the others', async () => {
  let said = ''
  let ended = 0
  const host = new TerminalHost({
    onData: (_, text) => {
      said += text
    },
    onExit: () => ended++,
    onAgentExit: () => undefined,
  })
  // `$$` is the shell itself, so this lists what its own open descriptors point to.
  const command = 'readlink /proc/$$/fd/*'
  for (let n = 0; n < 3; n++) host.spawn({ cwd: '/', command, commandFolder: null })
  await expect.poll(() => ended).toBe(3)
  // Proves that the links were printed at all; without it, empty output would pass the next check.
  expect(said).toContain('/dev/pts/')
  expect(said).not.toContain('ptmx')
})
