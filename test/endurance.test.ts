import { rm } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { build } from 'esbuild'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { canMount } from '../scripts/endurance/disk-image'
import { playDriveScenes } from '../scripts/endurance/drive-scenes'
import { playManyPrograms } from '../scripts/endurance/many-programs'
import { playPowerCuts } from '../scripts/endurance/power-cuts'
import { playTeamOnDrive } from '../scripts/endurance/team-on-drive'
// @ts-expect-error a script without types
import { programConfig, toolConfig } from '../scripts/program-config.js'

// In the project, where the program finds its packages.
const outdir = fileURLToPath(new URL('../dist/endurance-test', import.meta.url))
beforeAll(() =>
  build({
    ...programConfig(),
    entryPoints: [fileURLToPath(new URL('../scripts/endurance/program.ts', import.meta.url))],
    outdir,
  }),
)
afterAll(() => rm(outdir, { recursive: true, force: true }))

// `npm run endurance` goes on for 10,000 changes and 1,000 kills.
test('what several programs write at once stays, whatever is undone and whoever is killed', async () => {
  const found = await playManyPrograms(`${outdir}/program.js`, { seed: 7, changes: 60, kills: 6 })
  expect(found).toMatchObject({ lost: [], left: [], doubled: [], torn: [], failed: [] })
}, 180_000)

test.runIf(canMount())(
  'what was saved two seconds before a power cut is there',
  async () => {
    await build({ ...toolConfig(), outdir })
    const found = await playPowerCuts(outdir, { seed: 3, cuts: 2 })
    expect(found).toMatchObject({ lost: [], back: [], torn: [] })
  },
  180_000,
)

/** Of those in which one Mac waits for another, only one: each takes up to 40 seconds. */
const SCENES = [
  'Notes changed, deleted and taken',
  'a Note deleted while another is taken',
  'two lines of a transcript',
  'a Finding each',
  'a plan that two begin',
  'a Mac away for a week',
]

// `npm run endurance` plays all there are, until 2,500 texts are written.
test('nothing that a team does every day in a drive is lost, doubled, back or asked about', async () => {
  const plan = { seed: 1, texts: 1, only: SCENES, atOnce: 2 }
  const found = await playDriveScenes({ drive: 'Google Drive', ...plan })
  expect(found).toMatchObject({ lost: [], doubled: [], returned: [], asked: [] })
  expect(found.copies).toBeGreaterThan(5)
}, 180_000)

test.each(['Dropbox', 'iCloud Drive'] as const)(
  'what two researchers and their agents write at once in %s is with both in the end',
  async (drive) => {
    const found = await playTeamOnDrive({ drive, seed: 1, rounds: 25 })
    expect(found).toMatchObject({ lost: [], torn: [], differing: [], unmerged: [], failed: [] })
    expect(found.copies).toBeGreaterThan(5)
  },
  180_000,
)
