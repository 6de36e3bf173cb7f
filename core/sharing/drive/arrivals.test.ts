import { rename, rm, stat, utimes, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { afterEach, expect, test, vi } from 'vitest'
import { inDrive } from '../../../test/copies-in-drive'
import { temporaryFolder, temporaryWorkspace } from '../../../test/temporary-workspace'
import { isThere } from '../../kernel/workspace-path'
import { ConflictCopies } from './conflict-copies'
import { OriginRecord } from './origin-record'

afterEach(() => vi.useRealTimers())

const PLAN = 'plan.md'
const plan = (...texts: string[]) => `${['# Plan', 'Aims', ...texts].join('\n\n')}\n`
const HERS = plan('By an agent of hers')
const DAY_MS = 86_400_000

/** My laptop, which a drive brings what a teammate's agent wrote while her app was closed. */
async function laptop(drive: string, copy: string) {
  const yesterday = new Date(Date.now() - DAY_MS)
  const files = { [PLAN]: plan() }
  const { workspace, root, read } = await temporaryWorkspace({ files, written: yesterday })
  const { history, stateDir, writeFile: save, remove } = workspace
  const machine = async () => 'a00000000000'
  const origins = new OriginRecord({ root, history, machine, toldAfterMs: 1 })
  let isHeld = false
  const copies = new ConflictCopies({
    ...{ root, history, stateDir, origins, drive, writeFile: save },
    async remove(path, how) {
      if (!isHeld) return remove(path, how)
      isHeld = false
      throw new Error('EBUSY')
    },
    rename: async () => {},
    teammates: async () => [],
    auto: true,
    othersWaitMs: 500,
  })
  let looked = Promise.resolve()
  const look = (path: string, removed = false) => {
    looked = copies.look([{ path, removed, added: path === copy }])
    return copies.idle()
  }
  const bring = async (path: string, text: string, at: Date) => {
    const file = join(await temporaryFolder(), 'brought')
    await writeFile(file, text)
    await utimes(file, at, at)
    await rename(file, join(root, path))
  }
  let mine: string[] = []
  let savedAt = yesterday
  const write = async (text: string, past: boolean) => {
    mine = [...mine, text]
    await (past ? writeFile(join(root, PLAN), plan(...mine)) : save(PLAN, plan(...mine)))
    savedAt = (await stat(join(root, PLAN))).mtime
  }
  const STEPS = {
    /** In the app, and by my agent past it. */
    save: () => write(`Mine ${mine.length}`, false),
    agent: () => write(`My agent's ${mine.length}`, true),
    rewrite: async () => {
      await writeFile(join(root, PLAN), plan('By my agent'))
      // The disk's clock is some milliseconds behind: it would seem written before the last look.
      const now = new Date()
      await utimes(join(root, PLAN), now, now)
    },
    /** The drive puts my text aside, and hers in its place. */
    copy: () => bring(copy, plan(...mine), savedAt),
    hers: () => bring(PLAN, HERS, yesterday),
    /** Another program holds the copy when it is to go. */
    held: async () => {
      isHeld = true
    },
    gone: () => rm(join(root, PLAN)),
    /** The app looks at the copy, at the file, or finds that gone. */
    'look-copy': () => look(copy),
    look: () => look(PLAN),
    'look-gone': () => look(PLAN, true),
    /** Her text comes so late that my copy is taken for what the plan says anyhow. */
    late: async () => {
      await expect.poll(() => copies.mayMerge([{ path: 'other.md' }])).toBe(false)
      await copies.idle()
    },
    sleep: async () => vi.setSystemTime(Date.now() + DAY_MS),
  }
  await look(PLAN)
  const take = async (steps: string) => {
    for (const step of steps.split(' ')) await STEPS[step as keyof typeof STEPS]()
  }
  return {
    async isSettledAfter(steps: string) {
      await take(steps)
      const isSettled = await Promise.race([looked.then(() => true), wait(5000, false)])
      copies.close()
      return isSettled
    },
    async hasCopyAfter(steps: string) {
      await take(steps)
      copies.close()
      return isThere(join(root, copy))
    },
    async play(steps: string) {
      await take(steps)
      await expect.poll(() => isThere(join(root, copy))).toBe(false)
      copies.close()
      await origins.close()
      return { text: await read(PLAN), mine }
    },
  }
}

test.each([
  // With ten more files on their way, the app looks at the file long after the copy.
  'save look copy hers look-copy look',
  'save look hers copy look-copy look',
  'save look copy look-copy hers look-copy look',
  'save look copy look-copy hers look',
  'save look copy gone look-copy look-gone hers look',
  // Only an earlier text of mine was looked at before the drive put aside the last.
  'save look save copy hers look-copy look',
  'save look agent copy hers look-copy look',
  'save look agent hers look copy look-copy',
  'agent look agent look copy hers look-copy look',
  'save look copy look-copy sleep look-copy hers look',
  'save look copy held hers look-copy look',
  'save look copy look-copy late hers look',
  // Nobody looked between my agent's text and what I made of it.
  'save look agent save copy hers look-copy look',
  'agent look agent save copy hers look-copy look',
  'agent look agent save hers look copy look-copy',
])('my words are there after: %s', async (steps) => {
  vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true })
  for (const [drive, copy] of [
    ['Dropbox', "plan (Ana's conflicted copy).md"],
    ['iCloud Drive', 'plan 2.md'],
  ] as const) {
    const { text, mine } = await (await laptop(drive, copy)).play(steps)
    for (const each of ['hers', ...mine]) expect(text).toContain(each)
  }
})

test('two files that held the same each get back what a late text takes out', async () => {
  const [mine, hers] = [plan('Mine'), plan('Hers')]
  const names = ['tea', 'jam']
  const files = Object.fromEntries(names.map((name) => [`${name}.md`, plan()]))
  const { isThere, save, arrive, read } = await inDrive(files)
  const copyOf = (name: string) => `${name} (Ana's conflicted copy).md`
  for (const name of names) {
    await save(`${name}.md`, mine)
    await arrive(copyOf(name), mine)
    await expect.poll(() => isThere(copyOf(name))).toBe(false)
  }
  for (const name of names) {
    await arrive(`${name}.md`, hers, plan())
    await expect.poll(() => read(`${name}.md`)).toMatch(/Mine.*Hers|Hers.*Mine/s)
  }
})

test('a duplicate stays, also when an agent writes its file anew', async () => {
  const { hasCopyAfter } = await laptop('iCloud Drive', 'plan 2.md')
  expect(await hasCopyAfter('save look copy look-copy late rewrite look late')).toBe(true)
})

test('nobody waits for good when a file goes just before its copy would be merged', async () => {
  const { isSettledAfter } = await laptop('Dropbox', "plan (Ana's conflicted copy).md")
  expect(await isSettledAfter('save look copy hers look-copy look gone')).toBe(true)
})
