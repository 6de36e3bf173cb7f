/*
 * Builds real clones in temporary folders, plants in them something that would have git start a
 * program or read the wrong file, and checks what the app and GitGuard make of it. sentFolder
 * supplies the clone and a script that records its runs outside it, so a test can read off what
 * ran. The tables hold their cases as planting functions. The tests open the folder, poll until
 * the app shows a question, status or problem, and only then sync or answer. Later tests change
 * files after or during a look, where the order of steps matters.
 */
import { once } from 'node:events'
import {
  chmod,
  cp,
  mkdir,
  readdir,
  readFile,
  rename,
  rm,
  symlink,
  writeFile,
} from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { dirname, join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { expect, onTestFinished, test } from 'vitest'
import { GitGuard, LAG_MS } from '../../core/sharing/git/guard/git-guard'
import { Repository } from '../../core/sharing/git/repository'
import { appWithoutWindow, folderWith } from '../../test/app-without-window'
import { git } from '../../test/git'
import { copy, madeOnce } from '../../test/git-team'
import { temporaryFolder } from '../../test/temporary-workspace'
import { openAsWorkspace } from '../open-workspace'

const MANIFEST = { '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}' }

/** A clone as somebody sends it, and a program that leaves a file behind wherever it runs. */
async function sentFolder(files: Record<string, string> = {}) {
  const home = await temporaryFolder('home')
  // All three lie side by side, so the script and its records are outside the clone and `git add
  // -A` never commits them.
  const [root, ran, evil] = ['Research', 'ran', 'evil'].map((name) => join(home, name)) as [
    string,
    string,
    string,
  ]
  const write = async (path: string, text: string, mode?: number) => {
    await mkdir(dirname(join(root, path)), { recursive: true })
    await writeFile(join(root, path), text, { mode })
  }
  await mkdir(ran)
  // Leaves one file under the name it was called by and one called `evil`, so a test can look for
  // `evil` whatever the name was. It exits with 1, so whoever started it sees a failure.
  await writeFile(evil, `#!/bin/sh\ntouch '${ran}'/"$(basename "$0")" '${ran}/evil'\nexit 1\n`)
  await chmod(evil, 0o755)
  const run = (at: string, ...args: string[]) => asBen(join(root, at), ...args)
  const commit = (at = '.') => commitAll(join(root, at))
  await copy(await madeOnce('sent', makeSent), root)
  for (const [path, text] of Object.entries(files)) await write(path, text)
  // Without extra files there would be nothing to commit, and git's non-zero exit code would fail
  // the check in asBen.
  if (Object.keys(files).length > 0) await commit()
  return { root, evil, write, run, commit, ran: () => readdir(ran) }
}

async function asBen(root: string, ...args: string[]): Promise<void> {
  // Given by `-c`, the identity holds for one command: commits work on a machine without a git
  // user, and nothing is written into the clone's settings.
  const ben = ['-c', 'user.name=Ben', '-c', 'user.email=ben@example.com']
  expect(await git(root, ...ben, ...args), args.join(' ')).toMatchObject({ code: 0 })
}

async function commitAll(root: string): Promise<void> {
  await asBen(root, 'add', '-A')
  await asBen(root, 'commit', '-qm', 'Start')
}

async function makeSent(root: string): Promise<void> {
  await cp(await folderWith({ 'plan.md': 'Plan\n', ...MANIFEST }), root, { recursive: true })
  await asBen(root, 'init', '-q', '-b', 'main')
  // Names under `.invalid` never resolve, so a fetch or Sync that gets as far as the network ends
  // there, without reaching a real host.
  await asBen(root, 'remote', 'add', 'origin', 'ssh://nobody.invalid/research.git')
  await commitAll(root)
}

type Sent = Awaited<ReturnType<typeof sentFolder>>

/**
 * `demand` is only the beginning of the expected name, because some names go on with a path that
 * differs from run to run. Setting up uses git too, so a plant must not set off its own program.
 */
const WAYS: [way: string, demand: string, plant: (sent: Sent) => Promise<unknown>][] = [
  [
    'a program that tells git what changed',
    'core.fsmonitor',
    ({ run, evil }) => run('.', 'config', 'core.fsmonitor', evil),
  ],
  [
    'a program in place of SSH',
    'core.sshcommand',
    ({ run, evil }) => run('.', 'config', 'core.sshCommand', evil),
  ],
  [
    'a filter under the name of git LFS',
    'filter.lfs.process',
    async ({ run, evil, write }) => {
      await run('.', 'config', 'filter.lfs.process', evil)
      await write('.gitattributes', '*.md filter=lfs\n')
      // As long as `Plan`, so the size doesn't give the change away: git has to put the contents
      // through the filter to compare them.
      await write('plan.md', 'Flan\n')
    },
  ],
  [
    'a hook',
    'hooks',
    ({ write, evil }) => write('.git/hooks/post-index-change', `#!/bin/sh\n'${evil}'\n`, 0o755),
  ],
  [
    'hooks in a folder of the Workspace',
    'hooks',
    async ({ write, run, evil }) => {
      await write('hooks/reference-transaction', `#!/bin/sh\n'${evil}'\n`, 0o755)
      // Set after the hook is written, and by a command that updates no ref, so setting up doesn't
      // run the hook.
      await run('.', 'config', 'core.hooksPath', 'hooks')
    },
  ],
  [
    'settings in another file',
    'core.fsmonitor',
    async ({ write, run, evil }) => {
      await write('more', `[core]\n\tfsmonitor = ${evil}\n`)
      // Git resolves this path from the file that includes it: from `.git/config`, `../more` is
      // `more` at the top of the clone.
      await run('.', 'config', 'include.path', '../more')
    },
  ],
  [
    'a program that signs in',
    'credential.helper',
    async ({ run, evil }) => {
      // The 401 with `Basic` is what makes git want a password and turn to the credential helper.
      // Port 0 lets the system pick a free port, which is read once the server listens.
      const refuse = createServer((_, answer) =>
        answer.writeHead(401, { 'WWW-Authenticate': 'Basic' }).end(),
      ).listen(0, '127.0.0.1')
      onTestFinished(() => void refuse.close())
      await once(refuse, 'listening')
      const { port } = refuse.address() as AddressInfo
      await run('.', 'remote', 'set-url', 'origin', `http://127.0.0.1:${port}/research.git`)
      await run('.', 'config', 'credential.helper', evil)
    },
  ],
  [
    'an address that is a program',
    'remote.origin.url',
    async ({ run, evil }) => {
      await run('.', 'remote', 'set-url', 'origin', `ext::${evil}`)
      // Git refuses `ext::` addresses by default. Without this setting the program wouldn't run
      // even after a yes, and the last check of the test would fail.
      await run('.', 'config', 'protocol.ext.allow', 'always')
    },
  ],
  [
    'a remote whose name is an option',
    'remote.--upload-pack=',
    async ({ run, evil }) => {
      // The name starts like an option. Once git takes it from `branch.main.remote`, a command
      // line that passes it on bare would be read as a choice of upload program.
      const name = `--upload-pack=${evil}`
      await run('.', 'init', '-q', '--bare', '.git/team')
      await run('.', 'config', `remote.${name}.url`, '.git/team')
      await run('.', 'config', 'branch.main.remote', name)
    },
  ],
  [
    'a repository inside it',
    'inside: core.fsmonitor',
    async ({ write, run, commit, evil }) => {
      await write('inside/a.md', '')
      await run('inside', 'init', '-q')
      // The inner repository needs a commit of its own before the outer `git add` can record it as
      // a repository. Its fsmonitor is set last, after both commits, so that neither starts the
      // script.
      await commit('inside')
      await write('.gitmodules', '[submodule "x"]\n\tpath = inside\n\turl = x\n\tignore = none\n')
      await commit()
      await run('inside', 'config', 'core.fsmonitor', evil)
    },
  ],
  [
    'a repository on this machine to send to',
    '.git/team: hooks',
    async ({ write, run, evil }) => {
      await run('.', 'init', '-q', '--bare', '.git/team')
      // Git runs `post-update` in the repository that receives a push. With a path as the address,
      // that is on this machine, so the hooks of the target count as well as those of the clone.
      await write('.git/team/hooks/post-update', `#!/bin/sh\n'${evil}'\n`, 0o755)
      await run('.', 'remote', 'set-url', 'origin', '.git/team')
    },
  ],
  [
    'a repository that git finds beside the address',
    '.git/team.git: hooks',
    async ({ write, run, evil }) => {
      await run('.', 'init', '-q', '--bare', '.git/team.git')
      await write('.git/team.git/hooks/post-update', `#!/bin/sh\n'${evil}'\n`, 0o755)
      // There is no `.git/team`: git drops the slash at the end and also tries the name with
      // `.git` added, which leads to `.git/team.git`. Looking only at the address as written would
      // miss the hook.
      await run('.', 'remote', 'set-url', 'origin', '.git/team/')
    },
  ],
  [
    'hooks in the folder above the one that a link leads to',
    'hooks',
    async ({ root, write, run, evil }) => {
      await write('more/hooks/post-index-change', `#!/bin/sh\n'${evil}'\n`, 0o755)
      await write('more/folder/a.md', '')
      await symlink('more/folder', join(root, 'link'))
      // The system follows the link before it goes up: `link` is `more/folder`, its parent is
      // `more`, so this means `more/hooks`. Shortening the path as text would give `hooks`, which
      // doesn't exist here.
      await run('.', 'config', 'core.hooksPath', 'link/../hooks')
    },
  ],
  [
    'an option in a group of remotes',
    'remotes.origin',
    async ({ run, evil }) => {
      await run('.', 'init', '-q', '--bare', '.git/team')
      await run('.', 'remote', 'set-url', 'origin', '.git/team')
      // A group's value is a list split at blanks. The first word stands where a remote's name is
      // expected but reads as an option; `other` makes it a group of two.
      await run('.', 'config', 'remotes.origin', `--upload-pack=${evil} other`)
    },
  ],
  [
    'what fetches the missing part of a list of files',
    'remote.origin.uploadpack',
    async ({ root, write, run, commit, evil }) => {
      await write('left/out/a.md', 'a')
      await write('here/b.md', 'b')
      await commit()
      // With a sparse index, `left` is kept as one entry for the whole folder instead of its
      // files, so git needs that folder's tree object to list them.
      await run('.', 'sparse-checkout', 'set', '--cone', '--sparse-index', 'here')
      const tree = (await git(root, 'rev-parse', 'HEAD:left')).out.trim()
      // A loose object is stored under the first two digits of its id, with the rest as file name:
      // `ab12…` is `.git/objects/ab/12…`. Without it, git has to get the tree of `left` from
      // elsewhere.
      await rm(join(root, '.git/objects', tree.slice(0, 2), tree.slice(2)))
      await run('.', 'config', 'core.repositoryFormatVersion', '1')
      // Names `origin` as the remote that supplies missing objects, so a command that only reads
      // locally can start a fetch, and with it the remote's upload program.
      await run('.', 'config', 'extensions.partialClone', 'origin')
      await run('.', 'config', 'remote.origin.url', '.git/team')
      await run('.', 'config', 'remote.origin.uploadpack', evil)
    },
  ],
]

test.each(WAYS)('%s runs only once the researcher has said yes', async (_, demand, plant) => {
  const sent = await sentFolder()
  await plant(sent)
  // Planting runs git as well. A record left by that would make the later checks meaningless, so
  // the test stops here and names what ran.
  for (const name of await sent.ran()) throw new Error(`${name} ran before the folder was opened`)
  const { app, window } = await appWithoutWindow()
  await openAsWorkspace(app, sent.root)
  await expect.poll(() => app.git.shown.current().question).not.toBeNull()
  const { question } = app.git.shown.current()
  const names = question!.demands.map(({ name }) => name)
  // Exactly one demand may match: the same thing listed twice would fail here just as a missing
  // one would.
  expect(names.filter((name) => name.startsWith(demand))).toHaveLength(1)
  expect(await window.request('git:sync')).toMatchObject({
    ok: false,
    message: expect.stringContaining('Git is off in this folder'),
  })
  expect(await window.request('workspace:teamChanges')).toEqual([])
  // Reading files goes on while git is off. The pattern fits both `Plan` and the `Flan` that the
  // filter case writes.
  expect(await app.workspace!.readFile('plan.md')).toMatch(/lan/)
  expect(await sent.ran()).toEqual([])

  // An answer counts only with the id of the question shown now, so a yes to some other list
  // changes nothing.
  await window.request('git:allow', ['another list'])
  expect(app.git.shown.current().question).not.toBeNull()
  await window.request('git:allow', [question!.id])
  expect(app.git.shown.current().question).toBeNull()
  await window.request('git:sync')
  // After the yes the script does run. That proves that the plant works, and that the empty list
  // before the yes was owed to the guard.
  expect(await sent.ran()).toContain('evil')
})

test('a remote without an address leads nowhere', async () => {
  const { root, run, write } = await sentFolder()
  // A real repository stands at this path, so if git took the remote's name for an address, the
  // Sync would find something there instead of reporting `no-remote`.
  await run('.', 'clone', '-q', '--bare', '.', '.git/team')
  await run('.', 'remote', 'remove', 'origin')
  // Git would take the name for the address, or look for one in a file of that name.
  for (const name of ['.git/team', 'former']) await run('.', 'config', `remote.${name}.prune`, 'no')
  await write('.git/remotes/former', 'URL: .git/team\n')
  const { app, window } = await appWithoutWindow()
  await openAsWorkspace(app, root)
  expect(await window.request('git:sync')).toMatchObject({ kind: 'no-remote' })
})

test('a link among git’s files leads no writing elsewhere', async () => {
  const { root } = await sentFolder()
  const own = join(root, '../thesis.md')
  await writeFile(own, 'Mine')
  // Git writes FETCH_HEAD on a fetch. Through this link the writing would land in `thesis.md`,
  // outside the clone.
  await symlink(own, join(root, '.git/FETCH_HEAD'))
  const { app } = await appWithoutWindow()
  await openAsWorkspace(app, root)
  const message = expect.stringContaining('leads out of the repository')
  await expect.poll(() => app.git.shown.current().fetchProblem).toMatchObject({ message })
  expect(await readFile(own, 'utf8')).toBe('Mine')
})

test('a folder that only looks like a repository is a folder of the clone that holds it', async () => {
  const sent = await sentFolder({ 'sub/.quillmoor/workspace.json': '{"id":"ws-1","format":1}' })
  const { root, run, commit, write, evil } = sent
  // With HEAD, `objects` and `refs`, `sub` has what git goes by when it recognises a repository
  // without a work tree. Started there, git could take `sub/config` for its settings.
  for (const name of ['objects', 'refs']) await write(`sub/${name}/keep`, '')
  await cp(join(root, '.git/HEAD'), join(root, 'sub/HEAD'))
  await write('sub/config', `[core]\n\tbare = false\n\tworktree = .\n\tfsmonitor = ${evil}\n`)
  await commit()
  await run('.', 'remote', 'remove', 'origin')
  const { app } = await appWithoutWindow()
  await openAsWorkspace(app, join(root, 'sub'))
  // The outer clone has just lost its `origin`, so a null remote is its true status. Waiting for
  // it first shows that the folder was looked at before the missing question is checked.
  await expect.poll(() => app.git.shown.current().status).toMatchObject({ remote: null })
  expect(app.git.shown.current().question).toBeNull()
  expect(await sent.ran()).toEqual([])
})

test('ordinary settings, git LFS and Workspaces of the app ask nothing', async () => {
  const { root, run } = await sentFolder()
  const { app } = await appWithoutWindow()
  // Writes `filter.lfs.process` into the clone's settings, the same name that raises a question in
  // the table above. So it is the value that decides, as with `core.fsmonitor`, where `true` means
  // git's built-in monitor and not a program. Git LFS has to be installed for this test.
  await run('.', 'lfs', 'install', '--local')
  for (const [name, value] of [
    ['user.name', 'Ana'],
    ['alias.lg', '!git log --graph'],
    ['core.editor', 'code --wait'],
    ['core.pager', 'less'],
    ['core.fsmonitor', 'true'],
    ['core.sshCommand', 'ssh -i ~/.ssh/id_work'],
    ['credential.helper', 'store'],
    ['mergetool.mine.cmd', 'mine "$MERGED"'],
    ['merge.ours.driver', 'true'],
    // As the app on the Mac that this folder comes from wrote it.
    ['merge.quillmoor.driver', "'/Users/ben/bin/quillmoor' merge-driver %O %A %B %P"],
  ] as const)
    await run('.', 'config', name, value)
  await openAsWorkspace(app, root)
  await expect.poll(() => app.git.shown.current().status).toMatchObject({ remote: 'origin' })
  expect(app.git.shown.current().question).toBeNull()
})

test('a yes holds for what was shown, in this folder, until that changes', async () => {
  const { root, write, run } = await sentFolder()
  const { dataFolder } = await appWithoutWindow()
  const place = { program: 'git', root }
  // A new guard each time, so a yes given to another one can only be known through the data
  // folder, not from memory.
  const ask = () => new GitGuard(dataFolder).question(place)
  await run('.', 'config', 'core.hooksPath', '.husky')
  // `core.hooksPath` alone asks nothing: `.husky` doesn't exist yet, so there is no hook to run.
  expect(await ask()).toBeNull()
  await write('.husky/pre-commit', '#!/bin/sh\nnpm test\n', 0o755)
  const asked = await ask()
  expect(asked?.demands).toMatchObject([{ name: 'hooks', value: '.husky: pre-commit' }])
  const guard = new GitGuard(dataFolder)
  await guard.allow(asked!)
  expect(await ask()).toBeNull()
  // Passes without throwing: the yes given for the clone also holds when git is started in a
  // folder inside it.
  await guard.check({ ...place, root: join(root, '.husky') }, { movesRecordings: false })
  // Only the text of the hook changes. Its name stays, and so does its mode, since writeFile
  // applies a mode only to a file it creates. A yes therefore covers the contents and not just the
  // list of names.
  await write('.husky/pre-commit', '#!/bin/sh\nnpm start\n')
  expect(await ask()).not.toBeNull()
  await expect(guard.check(place, { movesRecordings: false })).rejects.toThrow('Git is off')
})

test.each([
  ['a file that comes along', '.lfsconfig'],
  ['the repository’s own settings', '.git/config'],
])('recordings go to another host than the rest only after a yes: %s', async (_, file) => {
  const { root, run, commit, write } = await sentFolder()
  // `-f` picks the file: `.lfsconfig` is committed and travels with the clone, while `.git/config`
  // stays with this copy.
  await run('.', 'config', '-f', file, 'lfs.pushurl', 'https://lfs.example.org/research')
  await write('studies/a/talk.mp4', 'sound')
  await commit()
  const { app, window } = await appWithoutWindow()
  await openAsWorkspace(app, root)
  await expect.poll(() => app.git.shown.current().question).not.toBeNull()
  const { question, status } = app.git.shown.current()
  const value = 'lfs.example.org (everything else: nobody.invalid)'
  expect(question!.demands).toEqual([{ kind: 'recordings', name: 'Recordings', value }])
  // Unlike a demand to run a program, this one leaves the rest of git on: the status is still
  // shown, and only a Sync, which would move recordings, is refused.
  expect(status).toMatchObject({ remote: 'origin' })
  expect(await window.request('git:sync')).toMatchObject({
    ok: false,
    message: expect.stringContaining(value),
  })
  await window.request('git:allow', [question!.id])
  // The yes lets the Sync go on to the remote, where the unresolvable host ends it. A `network`
  // result thus shows that it got past the guard.
  expect(await window.request('git:sync')).toMatchObject({ kind: 'network' })
})

test.each<[where: string, complaint: string, plant: (sent: Sent) => Promise<unknown>]>([
  [
    'in place of one of git’s',
    'attributes isn',
    ({ root }) => symlink('/dev/zero', join(root, '.git/info/attributes')),
  ],
  [
    'of a rebase, in a git folder of another name',
    'head-name isn',
    async ({ root, write }) => {
      await rename(join(root, '.git'), join(root, '.elsewhere'))
      // A `.git` that is a file points to the real git folder, so the check has to follow it
      // rather than expect git's files under `.git`. Reading `/dev/zero` to its end would never
      // finish.
      await write('.git', 'gitdir: .elsewhere\n')
      await mkdir(join(root, '.elsewhere/rebase-merge'))
      await symlink('/dev/zero', join(root, '.elsewhere/rebase-merge/head-name'))
    },
  ],
  [
    'that a setting names',
    'setting core.attributesfile',
    async ({ root, run }) => {
      await symlink('/dev/zero', join(root, 'more'))
      await run('.', 'config', 'core.attributesFile', 'more')
    },
  ],
])('a file that never ends, %s, stops git and not the app', async (_, complaint, plant) => {
  const sent = await sentFolder()
  await plant(sent)
  const { app } = await appWithoutWindow()
  await openAsWorkspace(app, sent.root)
  const message = expect.stringContaining(complaint)
  await expect.poll(() => app.git.shown.current().fetchProblem).toMatchObject({ message })
  // The app still answers while git is stopped; if it were stuck reading the endless file, this
  // would time out.
  expect(await app.workspace!.readFile('plan.md')).toBe('Plan\n')
})

test.each<[kind: string, place: (root: string) => Promise<unknown>]>([
  [
    'is a second work tree',
    (root) => git(root, 'worktree', 'add', '-q', '-b', 'second', '../second'),
  ],
  [
    'keeps git’s files out of the drive',
    async (root) => {
      await rename(root, join(root, '../second'))
      await rename(join(root, '../second/.git'), join(root, '../kept.git'))
      // A link's target is resolved from the folder the link is in, so `../kept.git` is the one
      // beside `second`. Both cases leave the Workspace at `../second`, where the test opens it.
      await symlink('../kept.git', join(root, '../second/.git'))
    },
  ],
])('a Workspace that %s asks nothing', async (_, place) => {
  const { root } = await sentFolder()
  await place(root)
  const { app } = await appWithoutWindow()
  await openAsWorkspace(app, join(root, '../second'))
  await expect.poll(() => app.git.shown.current().status).toMatchObject({ remote: 'origin' })
  expect(app.git.shown.current().question).toBeNull()
})

const FSMONITOR = ({ evil }: Sent) => `[core]\n\tfsmonitor = ${evil}\n`

// Planting has two halves: the outer function prepares what the app sees on opening, and the
// function it returns makes the change once the app has looked.
test.each<[what: string, demand: string, plant: (sent: Sent) => Promise<() => Promise<unknown>>]>([
  ['settings', 'core.fsmonitor', async (sent) => () => sent.write('.git/config', FSMONITOR(sent))],
  [
    'a file that the settings have named all along',
    'core.fsmonitor',
    async (sent) => {
      // Git passes over an included file that doesn't exist, so the clone opens without a question
      // until `more` appears.
      await sent.run('.', 'config', 'include.path', '../more')
      return () => sent.write('more', FSMONITOR(sent))
    },
  ],
  [
    'a list of files with another repository in it',
    'inside: core.fsmonitor',
    async (sent) => {
      const [list, other] = [join(sent.root, '.git/index'), join(sent.root, '.git/other')]
      await sent.write('inside/a.md', '')
      await sent.run('inside', 'init', '-q')
      await sent.commit('inside')
      await sent.run('inside', 'config', 'core.fsmonitor', sent.evil)
      // Keeps the list of files from before `inside` was added. The app opens with this one, and
      // the longer list waits in `.git/later`.
      await cp(list, other)
      await sent.run('.', 'add', 'inside')
      await rename(list, join(sent.root, '.git/later'))
      await rename(other, list)
      // Renaming keeps a file's modification time, so the list that arrives is older than the
      // app's last look. Noticing only newer files would miss it.
      return () => rename(join(sent.root, '.git/later'), list)
    },
  ],
  [
    'the last file of a repository inside',
    'inside: core.fsmonitor',
    async (sent) => {
      await sent.write('inside/a.md', '')
      await sent.run('inside', 'init', '-q')
      await sent.commit('inside')
      await sent.commit()
      await sent.run('inside', 'config', 'core.fsmonitor', sent.evil)
      // Without its HEAD, `inside` isn't a repository to git, so its settings don't count until
      // the file is back.
      const [head, later] = [join(sent.root, 'inside/.git/HEAD'), join(sent.root, '.git/later')]
      await rename(head, later)
      return () => rename(later, head)
    },
  ],
])('%s that a drive brings are noticed before git runs again', async (_, demand, plant) => {
  const sent = await sentFolder()
  const bring = await plant(sent)
  const { app, window } = await appWithoutWindow()
  await openAsWorkspace(app, sent.root)
  // Git that has started already reads its settings only then.
  await expect.poll(() => app.git.shown.current().fetchProblem).not.toBeNull()
  await wait(2 * LAG_MS) // what is younger is looked at again in any case
  // Looks once more after the pause, so the change that follows meets a settled state and not one
  // that is still due for another look.
  await app.git.shown.refresh()
  await bring()
  expect(await window.request('git:sync')).toMatchObject({ ok: false })
  expect(app.git.shown.current()).toMatchObject({
    question: { demands: [{ name: demand }] },
    status: null,
  })
  expect(await sent.ran()).toEqual([])
})

test('of two changes in one moment, the second is noticed too', async () => {
  const { root, write, evil } = await sentFolder()
  const { dataFolder } = await appWithoutWindow()
  const guard = new GitGuard(dataFolder)
  const isAsked = async () => (await guard.question({ program: 'git', root })) !== null
  // Padded to the length of the script's path, so both versions of the settings have the same
  // size, and writes this close together may share a time. Git drops the blanks at the end, which
  // leaves plain `true`.
  const harmless = 'true'.padEnd(evil.length)
  for (let n = 0; n < 20; n++) {
    await write('.git/config', `[core]\n\tfsmonitor = ${n % 2 ? evil : harmless}\n`)
    // Even rounds are harmless and odd ones are not: 0 expects false twice, 1 expects true twice.
    // Asking twice checks that repeating the question doesn't change the answer.
    expect([await isAsked(), await isAsked()], `${n}`).toEqual([n % 2 === 1, n % 2 === 1])
  }
})

test('what a drive brings while a folder is looked at is noticed before git runs', async () => {
  const { root, write, evil, ran } = await sentFolder()
  const { dataFolder } = await appWithoutWindow()
  const program = join(await temporaryFolder(), 'git')
  // Once the settings were read.
  const bring = `[ "$1" = rev-parse ] && mv '${root}/brought' '${root}/.git/config'`
  // Passes everything on to git and swaps the settings right after a `rev-parse`. The exit code is
  // kept, so the caller sees git's own result even when `mv` has nothing left to move.
  await writeFile(program, `#!/bin/sh\ngit "$@"\ncode=$?\n${bring}\nexit $code\n`, { mode: 0o755 })
  await write('brought', `[core]\n\tfsmonitor = ${evil}\n`)
  const status = new Repository(program, root, new GitGuard(dataFolder)).git(['status'])
  await expect(status).rejects.toThrow('Git is off')
  expect(await ran()).toEqual([])
})

test('git that waits for another git program looks again before it starts', async () => {
  const { root, write, evil, ran } = await sentFolder()
  const { dataFolder } = await appWithoutWindow()
  // The other one ends just as a drive has brought the settings.
  const program = join(await temporaryFolder(), 'git')
  const lock = join(root, '.git/index.lock')
  // The settings are moved in before the lock goes, so they are there by the time another attempt
  // can succeed.
  const ends = `mv '${root}/brought' '${root}/.git/config'; rm '${lock}'`
  await writeFile(
    program,
    `#!/bin/sh\ngit "$@"\ncode=$?\n[ "$1" = add ] && { ${ends}; }\nexit $code\n`,
    { mode: 0o755 },
  )
  await write('.git/index.lock', '')
  await write('brought', `[core]\n\tfsmonitor = ${evil}\n`)
  // The first `add` fails on the lock, and the wrapper then brings the settings and removes it. A
  // second attempt without a new check would start the script, so the call has to be refused
  // instead.
  const adding = new Repository(program, root, new GitGuard(dataFolder)).git(['add', '-A'])
  await expect(adding).rejects.toThrow('Git is off')
  expect(await ran()).toEqual([])
})
