/*
 * Plays two endurance scenes in a short form, with fixed seeds: several programs that write at
 * once, and power cuts. Both need code that is bundled into one folder in dist first: the program
 * before all tests, the tool within the second test. The folder is deleted at the end.
 */
import { rm } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { build } from 'esbuild'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { canMount } from '../scripts/endurance/disk-image'
import { playManyPrograms } from '../scripts/endurance/many-programs'
import { playPowerCuts } from '../scripts/endurance/power-cuts'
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
})

// Where canMount gives false, the test is skipped instead of failing.
test.runIf(canMount())('what the disk was given before a power cut is there', async () => {
  // The outdir stands after the spread, so it wins over one that the config may bring.
  await build({ ...toolConfig(), outdir })
  const found = await playPowerCuts(outdir, { seed: 3, cuts: 2 })
  expect(found).toMatchObject({ lost: [], back: [], torn: [] })
})
