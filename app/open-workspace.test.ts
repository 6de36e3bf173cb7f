/*
 * Checks how one Workspace takes the place of another, and what the app does for the open one: job
 * news, IDs for research questions and the setup for git. Openings run one after another through
 * `app.switches`. Each prepares the next Workspace while the one before is still open, then asks
 * the window for its last saves, and only then swaps, so a failure while preparing changes
 * nothing. Tests that depend on waiting fake the timers or `stat`.
 */
import { execFileSync } from 'node:child_process'
import promises, { mkdir, readFile } from 'node:fs/promises'
import { syncBuiltinESMExports } from 'node:module'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { appWithoutWindow, folderWith } from '../test/app-without-window'
import { temporaryWorkspace } from '../test/temporary-workspace'
import { openAsWorkspace } from './open-workspace'
import { keepQuestionIds } from './question-ids'

/**
 * With a manifest the folder counts as set up, not as one that is only being looked at.
 */
const MANIFEST = { '.quillmoor/workspace.json': '{"id":"ws-1","format":1}' }

test('what is being written is saved where it belongs before another Workspace opens', async () => {
  const { app, window } = await appWithoutWindow()
  const first = await folderWith({ 'a.md': 'first' })
  const second = await folderWith({ 'a.md': 'second' })
  await openAsWorkspace(app, first)
  // Runs when the app asks for the last saves, before the swap. Both folders have an `a.md`, so a
  // later save would land in the second one.
  window.onSave(() => void window.request('workspace:editFile', ['a.md', 'half a sentence', null]))
  await window.request('workspace:openPath', [second])
  expect(await readFile(join(first, 'a.md'), 'utf8')).toBe('half a sentence')
  expect(await readFile(join(second, 'a.md'), 'utf8')).toBe('second')
})

test('a folder that can’t be opened leaves the Workspace as it was, and says what to do', async () => {
  const { app, window } = await appWithoutWindow()
  const root = await folderWith({ 'a.md': '' })
  await openAsWorkspace(app, root)
  await expect(window.request('workspace:openPath', [join(root, 'gone')])).rejects.toThrow(
    /^There is no .*gone\. If it lies on a drive, connect that/,
  )
  await expect(window.request('workspace:openPath', [join(root, 'a.md')])).rejects.toThrow(
    'Not a folder',
  )
  expect(await window.request('workspace:tree')).toMatchObject({ children: [{ name: 'a.md' }] })
  // Only the first opening was announced: both refusals came before the swap.
  expect(window.events('workspace:opened')).toHaveLength(1)
})

test('a Workspace that can’t be remembered is open all the same, and the failure is told', async () => {
  const { app, window, dataFolder } = await appWithoutWindow()
  const root = await folderWith({ 'a.md': '' })
  // A folder in the place of the state file makes remembering fail. The swap goes on regardless,
  // and the error is thrown after it.
  await mkdir(join(dataFolder, 'state.json'))
  await expect(openAsWorkspace(app, root)).rejects.toThrow(
    'is open, but won’t be among your recent',
  )
  expect(window.events('workspace:opened')).toMatchObject([[{ root }]])
  expect(await window.request('workspace:readFile', ['a.md'])).toBe('')
})

/** Time passes only as a test says: nobody is given up for being slow. */
function standStill() {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
}

test('of Workspaces opened at once the last stays, and only that one', async () => {
  const { app, window } = await appWithoutWindow()
  const roots = await Promise.all(['a', 'b', 'c'].map((name) => folderWith({ [name]: '' })))
  const closed: string[] = []
  // At the time of the last saves `app.workspace` is still the one about to be replaced, so each
  // one that gives way is noted when it closes.
  window.onSave(() => {
    const { workspace } = app
    workspace?.onClose(() => void closed.push(workspace.root))
  })
  // Later openings tell the earlier ones to give up after GIVE_UP_MS. With the clock still that
  // never comes, so all three open in turn and the first two are closed.
  standStill()
  await Promise.all(roots.map((root) => openAsWorkspace(app, root)))
  expect(app.workspace?.root).toBe(roots[2])
  expect(closed).toEqual(roots.slice(0, 2))
})

test('a folder that doesn’t answer keeps no other from opening', async () => {
  const { app } = await appWithoutWindow()
  const silent = await folderWith({ 'a.md': '' })
  const { stat } = promises
  const asked = vi.spyOn(promises, 'stat')
  // Anything below the silent folder gets a promise that never settles; other paths go to the real
  // `stat`, which was kept before the spy replaced it.
  asked.mockImplementation((path) =>
    String(path).startsWith(silent) ? new Promise(() => undefined) : stat(path),
  )
  // Named imports of a built-in module see the replaced function only after this call, and the
  // real one again only after the same call in the cleanup.
  syncBuiltinESMExports()
  onTestFinished(() => {
    asked.mockRestore()
    syncBuiltinESMExports()
  })
  // The expectation is attached before the second opening starts, as that is what sets off the
  // time limit for this one. The second then waits in turn until this one is given up, about three
  // seconds in real time.
  const waiting = expect(openAsWorkspace(app, silent)).rejects.toThrow('didn’t answer')
  const root = await folderWith({ 'a.md': '' })
  await openAsWorkspace(app, root)
  await waiting
  expect(app.workspace?.root).toBe(root)
})

test('a burst of job news reaches the page as one list', async () => {
  const { app, window } = await appWithoutWindow()
  await openAsWorkspace(app, await folderWith({}))
  standStill()
  const before = window.events('jobs:changed').length
  const work = { kind: 'sample', title: 'Sample' }
  await app.workspace?.jobs.start(work, ({ log }) => {
    for (let line = 0; line < 50; line++) log(`${line}`)
  }).result
  // The first change starts a timer of 150 ms and the others find it waiting. The list is read
  // when it fires, so the one message already holds all 50 lines and the state `done`.
  vi.advanceTimersByTime(1000)
  expect(window.events('jobs:changed')).toHaveLength(before + 1)
  expect(window.events('jobs:changed').at(-1)).toMatchObject([[{ state: 'done', logLines: 50 }]])
})

test('questions of a plan get IDs once the researcher has paused, in their own Study only', async () => {
  const plan = '## Research questions\n\n- Why do teams stall?\n'
  const { workspace, read, write } = await temporaryWorkspace({
    files: { 'studies/a/study.yaml': 'id: study-a\n', 'studies/b/study.yaml': 'id: study-b\n' },
  })
  const { app } = await appWithoutWindow()
  app.workspace = workspace
  let tell: Parameters<typeof workspace.onChange>[0] = () => undefined
  // A copy of the Workspace whose changes are told by the test itself, so that their timing is
  // exact.
  const watched = {
    ...workspace,
    onChange(listener: typeof tell) {
      tell = listener
      return () => undefined
    },
  }
  app.workspace = watched
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  try {
    keepQuestionIds(app, watched)
    // The second plan lies one folder deeper than `plan/plan.md` and must stay without IDs, though
    // its change is told as well.
    for (const path of ['studies/a/plan/plan.md', 'studies/b/plan/deeper/plan.md'])
      await write(path, plan)
    const changed = (path: string) => tell([{ kind: 'changed', path, nodeKind: 'file' }])
    changed('studies/a/plan/plan.md')
    vi.advanceTimersByTime(3000)
    changed('studies/a/plan/plan.md')
    changed('studies/b/plan/deeper/plan.md')
    vi.advanceTimersByTime(3000)
    // The change at 3000 ms started the pause anew: at 6000 ms only 3000 have passed since, so
    // nothing is written yet. At 7000 ms it is 4000, and the pause is over.
    expect(await read('studies/a/plan/plan.md')).toBe(plan)
    vi.advanceTimersByTime(1000)
  } finally {
    vi.useRealTimers()
  }
  // The timer only starts the work; reading and writing the plan go on after it, so the result is
  // polled.
  await expect.poll(() => read('studies/a/plan/plan.md')).toContain('<!-- rq-')
  expect(await read('studies/b/plan/deeper/plan.md')).toBe(plan)
  const [entry] = await workspace.history.list()
  expect(entry).toMatchObject({ label: 'Give research questions IDs', owner: 'app' })
})

test('a folder that is only looked at stays as it is, until it is set up', async () => {
  const { app, window } = await appWithoutWindow()
  const text = '## Research questions\n\n- Why?\n'
  const root = await folderWith({ 'studies/a/plan/plan.md': text })
  const plan = () => readFile(join(root, 'studies/a/plan/plan.md'), 'utf8')
  await openAsWorkspace(app, root)
  // That nothing happens can't be polled, so an unwanted write gets a moment to show itself.
  await new Promise((done) => setTimeout(done, 100))
  expect(await plan()).toBe(text)
  await window.request('workspace:scaffold')
  await expect.poll(plan).toContain('<!-- rq-')
})

test('a Workspace in git merges research files in the researcher’s own pulls', async () => {
  const { app, dataFolder } = await appWithoutWindow()
  const root = await folderWith({ ...MANIFEST })
  const git = (...args: string[]) => execFileSync('git', args, { cwd: root, encoding: 'utf8' })
  git('init', '-q')
  git('config', 'user.email', 'ana@example.com')
  await openAsWorkspace(app, root)
  // Opening doesn't wait for the git setup, hence the poll. Git fills in the placeholders: %O is
  // the common ancestor, %A the own version, %B the other one and %P the path.
  await expect
    .poll(() => readFile(join(root, '.git/config'), 'utf8'))
    .toContain(`'${join(dataFolder, 'bin/quillmoor')}' merge-driver %O %A %B %P`)

  const host = app.git.host
  expect(await host.author(root)).toMatchObject({ email: 'ana@example.com' })
  expect(await host.agentBusy()).toBe(false)
  // A run noted in the history is enough for the git host to count the agent as busy.
  await app.workspace?.history.agentRun('session', 'Mend the notes')
  expect(await host.agentBusy()).toBe(true)
})
