import { rm } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { build } from 'esbuild'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { playGitTeam } from '../scripts/endurance/git-team'
// @ts-expect-error a script without types
import { programConfig } from '../scripts/program-config.js'

const outdir = fileURLToPath(new URL('../dist/git-endurance-test', import.meta.url))
beforeAll(() =>
  build({
    ...programConfig(),
    entryPoints: [fileURLToPath(new URL('../scripts/endurance/git-driver.ts', import.meta.url))],
    outdir,
  }),
)
afterAll(() => rm(outdir, { recursive: true, force: true }))

// `npm run endurance` goes on for 300 rounds.
test('what a team writes in git stays, whoever syncs, clashes or undoes a pull', async () => {
  const found = await playGitTeam(`${outdir}/git-driver.js`, { seed: 3, rounds: 6 })
  expect(found).toMatchObject({ lost: [], torn: [], failed: [], apart: [] })
}, 300_000)
