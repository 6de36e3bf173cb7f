/*
 * Checks how the error output of git and SSH becomes a kind of problem and a message. Two tests
 * run real processes: one compares process groups, the other puts a script in place of SSH and
 * follows its complaint through a fetch and a whole Sync. The tables after them feed text straight
 * to the functions that judge it, so they need neither network nor repository.
 */
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { git } from '../../../test/git'
import { teammate } from '../../../test/git-team'
import { temporaryFolder } from '../../../test/temporary-workspace'
import { fetchRemote } from './fetch'
import { hostFailure } from './host-failure'
import { remoteProblem, teamRemote } from './team-repository'

test('git and SSH never ask in the terminal that the app was started from', async () => {
  // `$$` is the shell that git starts for the alias, while `process.pid` is filled in here, so
  // `ps` prints one group for each. Two different numbers mean that git runs outside the test's
  // own group; a shared group would leave one in the set.
  const groups = `ps -o pgid= -p $$ -p ${process.pid}`
  const { out } = await git('/', '-c', `alias.groups=!${groups}`, 'groups')
  // A terminal is shared by a session, which has one group in front.
  expect(new Set(out.match(/\d+/g)).size).toBe(2)
})

test('a host that is silent over SSH holds no Sync, whatever SSH is set up to do', async () => {
  const ana = await teammate('Ana', 'ssh://x.org/team.git')
  const ssh = join(await temporaryFolder(), 'ssh')
  const script = `#!/bin/sh\necho "$@" >'${ssh}.log'\necho 'Connection to x.org port 22 timed out' >&2\nexit 255\n`
  await writeFile(ssh, script, { mode: 0o755 })
  await ana.run('config', 'core.sshCommand', `${ssh} -i key`)
  const message = "Can't reach x.org: check the network, then Sync again."
  expect(await fetchRemote(ana.repo)).toEqual({ kind: 'network', message })
  expect(await ana.sync()).toMatchObject({
    kind: 'network',
    message: `${message} Your changes are committed here and go along next time.`,
  })
  // The researcher's own `-i key` has to survive, with the time limits added behind it and before
  // the host.
  expect(await readFile(`${ssh}.log`, 'utf8')).toMatch(
    /^-i key -o ConnectTimeout=\d+ -o ServerAliveInterval=\d+ .*x\.org git-upload-pack/,
  )
})

// Several rows match more than one pattern and so pin the order of the checks: `Connection closed`
// comes with a line that also reads as missing access. In the rejected row the reason is the last
// bracket on that line, neither `(a)` before it nor `(b)` on the next.
test.each([
  ['fatal: unable to access: Could not resolve host: x', 'network', "Can't reach x.org: "],
  [
    'Connection closed by 10.0.0.1 port 22\nfatal: Could not read from remote repository.',
    'network',
    "Can't reach x.org: ",
  ],
  [
    'error: RPC failed; curl 92 HTTP/2 stream 5 was not closed cleanly\nerror: failed to push some refs',
    'network',
    "Can't reach x.org: ",
  ],
  ['remote: Repository not found.', 'sign-in', "Signing in to x.org didn't work: "],
  [
    ' ! [rejected] main -> main (a) (fetch first)\nerror: failed to push (b)',
    'rejected',
    'x.org rejected the push (fetch first). ',
  ],
  [
    'batch request: git-lfs-authenticate: not found\nerror: failed to push some refs',
    'failed',
    "x.org didn't take the recordings: git-lfs-authenticate: not found. ",
  ],
  ['\nfatal: odd', 'failed', "Git couldn't sync: fatal: odd"],
])('%j is a failure of kind %s', (stderr, kind, message) => {
  expect(hostFailure(stderr, 'x.org')).toMatchObject({
    kind,
    message: expect.stringContaining(message),
  })
})

test.each([
  // What is pasted, and what git says of it.
  ['https://x.org/team/research/tree/main', 'fatal: could not read Username for x'],
  ['https://x.org/team/research?tab=readme', "fatal: repository 'x' not found"],
  [
    'https://x.org/team',
    'fatal: https://x.org/team/info/refs not valid: is this a git repository?',
  ],
])('the page %j is told from a repository', (address, stderr) => {
  expect(remoteProblem(stderr, address).message).toMatch(/^That isn’t a repository address\./)
})

test.each([
  [' "https://x.org/a.git" ', 'https://x.org/a.git'],
  ['“git@x.org:team/a.git”', 'git@x.org:team/a.git'],
  ['<https://x.org/src/a.git>', 'https://x.org/src/a.git'],
])('the quotes around %j come off', (pasted, address) => {
  expect(teamRemote(pasted).address).toBe(address)
})
