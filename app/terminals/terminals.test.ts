import { expect, test } from 'vitest'
import { agentExitCode, launchFailed } from './agent-exit'
import { foregroundCommand } from './foreground'
import { lettersOf } from './shell'
import { TerminalHost } from './terminal-host'

test('an agent’s end is told once, and its marker never shows', () => {
  const marker = (code: number) => `\x1b]7717;${code}\x07`
  expect(agentExitCode(`bye${marker(127)}$ `)).toEqual({ code: 127, data: 'bye$ ' })
  expect(agentExitCode(`${marker(0)}${marker(1)}`)).toEqual({ code: 0, data: marker(1) })
  expect(agentExitCode('7717;1')).toEqual({ code: null, data: '7717;1' })
})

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
  const command = 'readlink /proc/$$/fd/*'
  for (let n = 0; n < 3; n++) host.spawn({ cwd: '/', command, commandFolder: null })
  await expect.poll(() => ended).toBe(3)
  expect(said).toContain('/dev/pts/')
  expect(said).not.toContain('ptmx')
})
