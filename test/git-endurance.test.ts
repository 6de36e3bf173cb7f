import { rm } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { build } from 'esbuild'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { playGitScenes } from '../scripts/endurance/git-scenes'
import { playGitTeam } from '../scripts/endurance/git-team'
// @ts-expect-error a script without types
import { programConfig } from '../scripts/program-config.js'

const outdir = fileURLToPath(new URL('../dist/git-endurance-test', import.meta.url))
beforeAll(() =>
  build({
    ...programConfig(),
    entryPoints: ['scripts/endurance/git-sync.ts'],
    outdir,
  }),
)
afterAll(() => rm(outdir, { recursive: true, force: true }))

// `npm run endurance` plays all there are, until 20,000 texts are written; what the others do has
// tests of its own.
test('nothing is lost, doubled, back or asked for no reason, whatever happens to a team', async () => {
  const only = ['a Session that waits for a pick is renamed']
  const found = await playGitScenes(outdir, { seed: 5, texts: 1, only })
  const none = { lost: [], doubled: [], returned: [], needless: [], apart: [] }
  expect(found).toMatchObject(none)
})

// `npm run endurance` goes on for 300 rounds.
test('what a team writes in git stays, whoever syncs, clashes or undoes a pull', async () => {
  const found = await playGitTeam({ seed: 3, rounds: 6 })
  expect(found).toMatchObject({ lost: [], torn: [], failed: [], apart: [] })
})
