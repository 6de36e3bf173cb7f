import { readdir, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build } from 'esbuild'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { ENDS, stoppedGit } from '../../../../scripts/endurance/stopped-git'
// @ts-expect-error a script without types
import { programConfig } from '../../../../scripts/program-config.js'
import { repository } from '../../../../test/git'
import { type Teammate, teamAfter } from '../../../../test/git-team'
import { temporaryFolder } from '../../../../test/temporary-workspace'
import { runProgram } from '../../../system/run-program'
import { mendPull } from './mend-pull'

const STUDY = 'studies/onboarding'
const PLAN = `${STUDY}/plan/plan.md`
const lines = (name: string) => Array.from({ length: 3000 }, (_, n) => `${name} ${n}`)
const OLD = `${lines('Question').join('\n')}\n`
const NEW = OLD.replace('Question 1500\n', 'Question of Ben\n')

// In the project, where the program finds its packages.
const outdir = fileURLToPath(new URL('../../../../dist/mend-pull-test', import.meta.url))
const program = `${outdir}/git-sync.js`
beforeAll(() =>
  build({ ...programConfig(), entryPoints: ['scripts/endurance/git-sync.ts'], outdir }),
)
afterAll(() => rm(outdir, { recursive: true, force: true }))

async function begin(ana: Teammate, ben: Teammate): Promise<void> {
  await ana.write(`${STUDY}/study.yaml`, 'id: study-a000000000\nname: Onboarding\n')
  await ana.write(PLAN, OLD)
  await ana.write(`${STUDY}/old.md`, 'Goes\n')
  await ana.write(`${STUDY}/ideas.md`, 'Ideas\n')
  await ana.sync()
  await ben.sync()
  await ben.write(PLAN, NEW)
  await ben.run('rm', '-q', `${STUDY}/old.md`)
  await ben.write(`${STUDY}/a/new.md`, 'Comes\n')
  await ben.sync()
  await ana.write(`${STUDY}/ideas.md`, 'Ideas\nof Ana\n')
}

async function expectWhole(ana: Teammate, ben: Teammate) {
  expect(await ana.sync()).toMatchObject({ ok: true })
  expect(await ben.sync()).toMatchObject({ ok: true })
  for (const { read, run } of [ana, ben]) {
    expect((await read(PLAN)) === NEW).toBe(true)
    expect(await read(`${STUDY}/ideas.md`)).toBe('Ideas\nof Ana\n')
    expect((await run('ls-files', STUDY)).split('\n')).toEqual([
      `${STUDY}/a/new.md`,
      `${STUDY}/ideas.md`,
      PLAN,
      `${STUDY}/study.yaml`,
      '',
    ])
    expect(await run('status', '--porcelain')).toBe('')
  }
  // What nobody wrote has nobody's name on it.
  expect(await ana.run('log', '--no-merges', '--format=%an', '--', PLAN)).toBe('Ben\nAna\n')
}

/** The steps that change the folder. `npm run endurance` ends a pull in each way at all of its calls. */
const CASES = [
  ['the app is ended', 'update-ref'],
  ['git is ended', 'read-tree'],
  ['git can’t write', 'checkout-index'],
] as const

test.each(CASES)('nobody wrote what a pull leaves when %s at %s', async (way, step) => {
  const [ana, ben] = await teamAfter(begin)
  const git = await stoppedGit(await temporaryFolder(), step, ENDS[way])
  await runProgram(process.execPath, [program, ana.root, git.program, 'Ana'])
  await mendPull(ana.repo)
  expect([OLD, NEW]).toContain(await ana.read(PLAN))
  await expectWhole(ana, ben)
})

test('own work stays when git has moved the branch and still says that it failed', async () => {
  const [ana, ben] = await teamAfter(begin)
  const git = await stoppedGit(await temporaryFolder(), 'update-ref', 'git "$@"; exit 1')
  expect(await ana.sync([], git.program)).toMatchObject({ ok: true })
  await expectWhole(ana, ben)
})

test('what an agent writes while a pull is taken back stays', async () => {
  const [ana] = await teamAfter(begin)
  const git = await stoppedGit(await temporaryFolder(), 'update-ref', ENDS['the app is ended'])
  await runProgram(process.execPath, [program, ana.root, git.program, 'Ana'])
  const writes = `echo Agent >> '${join(ana.root, PLAN)}'`
  const mending = await stoppedGit(await temporaryFolder(), 'checkout-index', writes)
  await mendPull(repository(ana.root, mending.program))
  expect((await ana.read(PLAN)) === `${OLD}Agent\n`).toBe(true)
})

test('a Study that was renamed after its pull was cut short stays one', async () => {
  const [ana, ben] = await teamAfter(begin)
  const git = await stoppedGit(await temporaryFolder(), 'update-ref', ENDS['the app is ended'])
  await runProgram(process.execPath, [program, ana.root, git.program, 'Ana'])
  await rename(join(ana.root, STUDY), join(ana.root, 'studies/first-use'))
  for (const { sync } of [ana, ben]) expect(await sync()).toMatchObject({ ok: true })
  for (const { root, read } of [ana, ben]) {
    expect(await readdir(join(root, 'studies'))).toEqual(['first-use'])
    expect((await read(PLAN.replace('onboarding', 'first-use'))) === NEW).toBe(true)
  }
})
