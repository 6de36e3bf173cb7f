import { chmod, readFile, rename, rm, truncate, utimes, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { git } from '../../../test/git'
import { emptyRemote, teammate } from '../../../test/git-team'
import { temporaryFolder } from '../../../test/temporary-workspace'
import { fileKind } from './commit-message'
import { fetchRemote } from './fetch'
import { hostFailure } from './host-failure'
import { keepOutOfGit } from './keep-out'
import { finishGitMerge } from './pull/finish-merge'
import { gitMergeView } from './pull/open-merge'
import { undoPull } from './pull/undo-pull'
import { syncStatus } from './sync-status'

/** Each starts git some dozen times, which a busy machine takes its time for. */
vi.setConfig({ testTimeout: 120_000 })

const NOTES = 'studies/a/sessions/s1/notes.yaml'
const ANA = { name: 'Ana', email: 'ana@example.com' }

test('two people send each other their changes', async () => {
  const remote = await emptyRemote()
  const ana = await teammate('Ana', remote)
  await ana.write('studies/a/study.yaml', 'name: Onboarding\n')
  await ana.write(NOTES, 'notes: []\n')
  await ana.write('.DS_Store', 'x')
  expect(await syncStatus(ana.repo)).toMatchObject({ incoming: 0, toSend: 1 })
  expect(await ana.sync()).toEqual({
    ok: true,
    committed: '.gitattributes, Notes in s1, Study Onboarding (Ana)',
    pulled: 0,
    pushed: 1,
    large: [],
    message: 'Committed your changes, sent 1.',
  })
  expect(await ana.run('ls-files')).not.toContain('.DS_Store')
  expect(await ana.sync()).toMatchObject({ message: 'Nothing new to sync.' })

  // Ben began on his own, with the same files.
  const ben = await teammate('Ben', remote, 'research')
  expect(await ben.sync()).toMatchObject({ ok: true, pulled: 1, pushed: 2 })
  expect(await ana.sync()).toMatchObject({ message: 'Pulled 2 from your team.' })
  expect(await syncStatus(ana.repo)).toEqual({
    remote: 'origin',
    incoming: 0,
    toSend: 0,
    merging: false,
  })
})

test('nothing of the private store goes out, not even what was committed before', async () => {
  const ana = await teammate('Ana', await emptyRemote())
  await ana.sync()
  await ana.write('a b.md', 'Met\nANA RUIZ today\n')
  await ana.run('add', '-A')
  await ana.run('commit', '-qm', 'By hand')
  await ana.write('c.md', 'x\n')
  const stopped = await ana.sync(['Ana Ruiz'])
  expect(stopped).toMatchObject({ kind: 'private', hits: [{ path: 'a b.md', line: 2 }] })
  expect(await ana.run('diff', '--cached', '--name-only')).toBe('')
  expect(await ana.run('ls-remote')).toContain(
    await ana.run('rev-parse', 'HEAD~1').then((id) => id.trim()),
  )
  // Taken out, it doesn't go along in the commit made before either.
  await ana.write('a b.md', 'Met\nsomebody today\n')
  await ana.write('sessions/ana-ruiz/notes.yaml', '')
  expect(await ana.sync(['Ana Ruiz'])).toMatchObject({
    hits: [{ path: 'sessions/ana-ruiz', line: null }],
    message: expect.stringContaining('sessions/ana-ruiz (its name) has a value'),
  })
  await rename(join(ana.root, 'sessions/ana-ruiz'), join(ana.root, 'sessions/s1'))
  expect(await ana.sync(['Ana Ruiz'])).toMatchObject({ ok: true, pushed: 1 })
  const sent = await ana.run('log', '-p', 'origin/main')
  expect(sent).toContain('+somebody today')
  expect(sent).not.toMatch(/ana.ruiz/i)
  // Git itself shows no lines of these.
  await ana.run('lfs', 'install', '--local')
  await ana.write(
    '.gitattributes',
    '* -diff\n*.csv filter=lfs diff=lfs merge=lfs -text\n*.sav diff\n',
  )
  const wide = Buffer.from('\ufeffname\r\nAna Ruiz\r\n', 'utf16le')
  const hidden = {
    'answers.sps': 'name\nAna Ruiz\n',
    'forced.sav': wide,
    'raw.csv': 'name\nAna Ruiz\n',
    'ü big.tsv': Buffer.from(wide).swap16(),
    'ü export.tsv': wide,
    'ü plain.tsv': wide.subarray(2),
  }
  for (const [path, text] of Object.entries(hidden)) await ana.write(path, text)
  await ana.write('picture.png', Buffer.from([0, 0, 1, 0, ...Buffer.from('Ana Ruiz')]))
  const searched = await ana.sync(['Ana Ruiz'])
  const hits = (!searched.ok && searched.kind === 'private' && searched.hits) || []
  expect(hits.map(({ path }) => path).sort()).toEqual(Object.keys(hidden))
  expect(new Set(hits.map(({ line }) => line))).toEqual(new Set([2]))
  for (const path of Object.keys(hidden)) await rm(join(ana.root, path))
  // Nor what somebody wrote about a commit.
  await ana.write('sessions/s1/more.md', 'y\n')
  await ana.run('add', '-A')
  await ana.run('commit', '-qm', 'Thanks to Ana\nRuiz')
  expect(await ana.sync(['Ana Ruiz'])).toMatchObject({ ok: true, pushed: 1 })
  expect(await ana.run('log', 'origin/main')).not.toContain('Ruiz')
  // What the team has is no news.
  await ana.write('sessions/s1/more.md', 'x\n')
  expect(await ana.sync(['sessions'])).toMatchObject({ ok: true })
  // A check that fails is no check.
  const failing = join(await temporaryFolder(), 'git')
  await writeFile(
    failing,
    '#!/bin/sh\ncase "$*" in *" -U0 "*) echo broken >&2; exit 1;; esac\nexec git "$@"\n',
    { mode: 0o755 },
  )
  expect(await ana.sync(['Somebody'], failing)).toMatchObject({
    kind: 'failed',
    message: "Git couldn't check the changes: broken",
  })
})

test('files too big for a host stop a Sync until they are kept out', async () => {
  const ana = await teammate('Ana', await emptyRemote())
  for (const [name, bytes] of [
    ['a #1.bin', 104_857_601],
    ['b.bin', 52_428_801],
    ['c.bin', 52_428_800],
  ] as const) {
    await ana.write(name, '')
    await truncate(join(ana.root, name), bytes)
  }
  await ana.write('a  1.bin', '')
  expect(await ana.sync()).toMatchObject({
    kind: 'too-big',
    message:
      'a #1.bin (100 MB) is over 100 MB, more than a git host takes. Keep it out of git, then Sync again.',
    large: [{ path: 'a #1.bin' }, { path: 'b.bin' }],
  })
  await keepOutOfGit(ana.repo, 'a #1.bin')
  await keepOutOfGit(ana.repo, 'a #1.bin')
  expect(await ana.read('.gitignore')).toBe(
    '# Quillmoor: too big for git, kept on this Mac\n/a\\ \\#1.bin\n',
  )
  expect(await ana.sync()).toMatchObject({
    ok: true,
    message: 'Committed your changes, sent 1. Over 50 MB: b.bin (50 MB).',
  })
})

test('what is written while the team’s changes are merged stays', async () => {
  const remote = await emptyRemote()
  const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote)]
  for (const path of ['a.md', 'b.md', 'c.md', 'd.md']) await ana.write(path, '1\n2\n3\n4\n')
  await ana.sync()
  await ben.sync()
  for (const path of ['a.md', 'b.md']) await ben.write(path, 'Ben\n1\n2\n3\n4\n')
  await ben.sync()
  await ana.write('a.md', '1\n2\n3\n4\nAna\n')
  // An agent writes right after the commit, and again in the middle of the merge.
  const once = '[ -e .git/wrote ] || echo'
  await ana.write('.git/hooks/post-commit', `#!/bin/sh\n${once} Early >> c.md\n`)
  await chmod(join(ana.root, '.git/hooks/post-commit'), 0o755)
  const agent = `${once} x > .~c.md.0123456789ab.tmp; ${once} Agent >> b.md; rm -f d.md; touch .git/wrote`
  const driver = `${agent}; git merge-file -q %A %O %B`
  await ana.run('config', 'merge.quillmoor.driver', driver)
  expect(await ana.sync()).toMatchObject({ ok: true })
  expect(await ana.read('a.md')).toBe('Ben\n1\n2\n3\n4\nAna\n')
  expect(await ana.read('b.md')).toBe('Ben\n1\n2\n3\n4\nAgent\n')
  expect(await ana.read('c.md')).toBe('1\n2\n3\n4\nEarly\n')
  expect(await ana.run('ls-files')).not.toContain('d.md')
  expect(await ana.run('status', '--porcelain', '-b')).toBe(
    '## main...origin/main\n?? .~c.md.0123456789ab.tmp\n',
  )
})

test('a correction as long as what it corrects, in the second of the last save, stays', async () => {
  const remote = await emptyRemote()
  const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote)]
  await ana.write('plan.md', 'Teh plan\n\nWho\n\nWhen\n')
  await ana.write('ideas.md', 'Ideas\n')
  await ana.sync()
  await ben.sync()
  await ben.write('plan.md', 'Teh plan\n\nWho\n\nWhen and where\n')
  await ben.sync()
  await ana.write('ideas.md', 'More ideas\n')
  const saved = '2026-05-01T10:00:00Z'
  await utimes(join(ana.root, 'plan.md'), new Date(saved), new Date(saved))
  await ana.run('config', 'core.trustctime', 'false')
  // An agent is at it while the merge is made, and all within one second.
  const program = join(await temporaryFolder(), 'git')
  const edit = `printf 'The plan\\n\\nWho\\n\\nWhen\\n' > plan.md; touch -d ${saved} plan.md .git/index`
  const script = `#!/bin/sh\ncase "$*" in *merge-tree*) [ -e '${program}.done' ] || { touch '${program}.done'; ${edit}; };; esac\nexec git "$@"\n`
  await writeFile(program, script, { mode: 0o755 })
  expect(await ana.sync([], program)).toMatchObject({ ok: true })
  expect(await ana.read('plan.md')).toBe('The plan\n\nWho\n\nWhen and where\n')
})

test('a team that presses Sync at once needs no second press', async () => {
  const remote = await emptyRemote()
  const team = [await teammate('Ana', remote), await teammate('Ben', remote)]
  // A mistake in what says where other repositories are is no reason to stop.
  await team[0]!.write('.gitmodules', 'mistake [\n')
  for (const { sync } of team) await sync()
  const together = team.map(async ({ write, sync }, n) => {
    await write(`${n}.md`, 'x\n')
    return sync()
  })
  for (const result of await Promise.all(together)) expect(result).toMatchObject({ ok: true })
  for (const { sync } of team) await sync()
  for (const { run } of team) expect(await run('ls-files')).toContain('0.md\n1.md\n')
})

test('what somebody began in a terminal ends there', async () => {
  const ana = await teammate('Ana', await emptyRemote())
  const save = async (text: string) => {
    await ana.write('a.json', text)
    await ana.run('add', '-A')
    await ana.run('commit', '-qm', text)
  }
  await save('1')
  await ana.run('checkout', '-qb', 'side')
  await save('2')
  await ana.run('checkout', '-q', 'main')
  await save('3')
  const { out } = await git(ana.root, 'cherry-pick', 'side')
  expect(out).toContain('CONFLICT')
  expect(await ana.sync()).toMatchObject({
    kind: 'failed',
    message: expect.stringContaining('stopped at a.json'),
  })
  await ana.run('cherry-pick', '--abort')
  await git(ana.root, 'rebase', 'side')
  expect(await ana.sync()).toMatchObject({
    kind: 'failed',
    message: expect.stringContaining('A rebase is under way'),
  })
  await ana.run('rebase', '--abort')
  expect(await ana.sync()).toMatchObject({ ok: true })
})

test('a repository inside the Workspace isn’t taken for sent', async () => {
  const ana = await teammate('Ana', await emptyRemote())
  await ana.run('init', '-q', 'my analysis')
  await ana.write('my analysis/a.R', '1')
  const refused = { message: expect.stringContaining('my analysis is a git repository of its own') }
  expect(await ana.sync()).toMatchObject(refused)
  await ana.run('-C', 'my analysis', 'add', '-A')
  await ana.run(
    '-C',
    'my analysis',
    '-c',
    'user.name=a',
    '-c',
    'user.email=b',
    'commit',
    '-qm',
    'x',
  )
  expect(await ana.sync()).toMatchObject(refused)
  expect(await ana.sync()).toMatchObject(refused)
  await rm(join(ana.root, 'my analysis/.git'), { recursive: true })
  expect(await ana.sync()).toMatchObject({ ok: true })
  expect(await ana.run('ls-files')).toContain('my analysis/a.R')
})

test('a Sync waits for another git program, and says how to go on after one that was cut short', async () => {
  const ana = await teammate('Ana', await emptyRemote())
  await ana.write('.git/index.lock', '')
  expect(await ana.sync()).toMatchObject({ message: expect.stringMatching(/remove .*index\.lock/) })
  setTimeout(() => rm(join(ana.root, '.git/index.lock')), 500)
  expect(await ana.sync()).toMatchObject({ ok: true })
})

test('what is staged elsewhere in the repository stays out of a merge', async () => {
  const remote = await emptyRemote()
  const ana = await teammate('Ana', remote, 'research')
  const ben = await teammate('Ben', remote, 'research')
  await ana.write('a.md', '1\n')
  await ana.sync()
  await ben.sync()
  await ben.write('a.md', 'Ben\n')
  await ben.sync()
  await ana.write('a.md', 'Ana\n')
  await ana.write('../code.js', '1\n')
  await ana.run('add', '../code.js')
  expect(await ana.sync()).toMatchObject({
    message: expect.stringContaining('code.js would be committed with the merge'),
  })
  await ana.run('reset', '-q', '--', '../code.js')
  expect(await ana.sync()).toMatchObject({ kind: 'merge', files: ['a.md'] })
})

/** Ana and Ben changed the same things, and Ana's Sync stops. */
async function clash() {
  const remote = await emptyRemote()
  const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote)]
  const start = {
    'int 1.json': '1',
    'int [1].json': '1',
    'latin.csv': 'x\n',
    'plan.md': 'Plan\n',
    'free.md': 'a\nb\nc\n',
  }
  for (const [path, text] of Object.entries(start)) await ana.write(path, text)
  await ana.sync()
  await ben.sync()
  await ben.run('rm', '-q', ':(literal)int [1].json')
  await ben.write('latin.csv', Buffer.from('caf\xe9\n', 'latin1'))
  await ben.write('plan.md', 'Plan of Ben\n')
  await ben.write('free.md', 'a\nb\nc\nBen\n')
  await ben.sync()
  await ana.write('int [1].json', '2')
  await ana.write('latin.csv', Buffer.from('\xfcber\n', 'latin1'))
  await ana.write('plan.md', 'Plan of Ana\n')
  const before = await ana.run('rev-parse', 'HEAD')
  expect(await ana.sync()).toMatchObject({
    kind: 'merge',
    files: ['int [1].json', 'latin.csv', 'plan.md'],
  })
  return { ana, ben, before }
}

test('what is picked ends a pull, and what was written meanwhile is part of it', async () => {
  const { ana, ben } = await clash()
  const key = async () => {
    const files = (await gitMergeView(ana.repo))?.files ?? []
    expect(files.map(({ kind }) => kind)).toEqual(['deleted-there', 'both-changed', 'items'])
    const file = files[2]
    return file?.kind === 'items' ? file.conflicts[0]!.key : ''
  }
  const whole = { 'int [1].json': 'theirs', 'latin.csv': 'ours' } as const
  const stale = { ...whole, 'plan.md': { [await key()]: 'theirs' } } as const
  await ana.write('plan.md', 'Plan of Ana, longer\n')
  await ana.write('latin.csv', Buffer.from('\xfcber\nmore\n', 'latin1'))
  await expect(finishGitMerge(ana.repo, stale, ANA)).rejects.toThrow(
    'Pick what to keep in plan.md first (or it changed meanwhile: pick again).',
  )
  const picks = { ...whole, 'plan.md': { [await key()]: 'both' } } as const
  await finishGitMerge(ana.repo, picks, ANA)
  expect(await ana.sync()).toMatchObject({ ok: true, pushed: 2 })
  await ben.sync()
  expect(await ben.read('plan.md')).toBe('Plan of Ana, longer\nPlan of Ben\n')
  expect(Buffer.from(await ben.run('show', 'HEAD:latin.csv')).toString()).toContain('more')
  expect((await ben.run('ls-files')).split('\n')).toContain('int 1.json')
  expect((await ben.run('ls-files')).split('\n')).not.toContain('int [1].json')
})

test('undoing a pull keeps what was written while it was open', async () => {
  const { ana, before } = await clash()
  await ana.write('plan.md', 'Plan of Ana, longer\n')
  await ana.write('free.md', 'Ana\na\nb\nc\nBen\n')
  await ana.run('add', 'free.md')
  await ana.write('.git/hooks/pre-commit', '#!/bin/sh\necho Not today >&2; exit 1\n')
  await chmod(join(ana.root, '.git/hooks/pre-commit'), 0o755)
  const waiting = (await gitMergeView(ana.repo))!.files
  const picks = waiting.map((file) => [
    file.path,
    file.kind === 'items' ? { [file.conflicts[0]!.key]: 'theirs' } : 'theirs',
  ])
  await expect(finishGitMerge(ana.repo, Object.fromEntries(picks), ANA)).rejects.toThrow(
    "Git couldn't make the merge commit: Not today",
  )
  await undoPull(ana.repo)
  expect(await ana.run('rev-parse', 'HEAD')).toBe(before)
  expect(await ana.read('plan.md')).toBe('Plan of Ana, longer\n')
  expect(await ana.read('free.md')).toBe('Ana\na\nb\nc\n')
  expect(await ana.read('int [1].json')).toBe('2')
  expect(await syncStatus(ana.repo)).toMatchObject({ toSend: 1, merging: false })
})

test('undoing the first pull of a new repository leaves its files as they were', async () => {
  const remote = await emptyRemote()
  const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote)]
  await ben.write('plan.md', 'Plan of Ben\n')
  await ben.sync()
  await ana.write('plan.md', 'Plan of Ana\n')
  expect(await ana.sync()).toMatchObject({ kind: 'merge' })
  await ana.write('.gitattributes', '*.md merge=quillmoor\n')
  await undoPull(ana.repo)
  expect(await ana.run('ls-files')).toBe('')
  expect(await ana.read('plan.md')).toBe('Plan of Ana\n')
})

test('git and SSH never ask in the terminal that the app was started from', async () => {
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
  expect(await readFile(`${ssh}.log`, 'utf8')).toMatch(
    /^-i key -o ConnectTimeout=\d+ -o ServerAliveInterval=\d+ .*x\.org git-upload-pack/,
  )
})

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

test('a path is named by its kind', () => {
  const paths = ['a/Notes.yml', 'transcript.vtt', 'reports/synthesis/a.md', 'plan/x.md', 'x.csv']
  expect(paths.map(fileKind)).toEqual(['Notes', 'Transcript', 'Synthesis', 'Plan', 'x.csv'])
})
