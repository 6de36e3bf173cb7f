// Lets two to six programs change one Workspace at random, with kills in between, then a team share
// one through git and in each kind of drive, and tells what is lost or torn at the end:
// `npm run endurance`, or `npm run endurance -- <seed>`.
import { rm } from 'node:fs/promises'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { build } from 'esbuild'
import { programConfig } from './program-config.js'

const RUNS = [
  { name: '10,000 changes', changes: 10_000, kills: 100 },
  { name: '1,000 kills', changes: 1000, kills: 1000 },
]
const TEAM_ROUNDS = 300

function tell(found) {
  for (const [what, list] of Object.entries(found)) {
    console.log(`  ${list.length === 0 ? '✓' : '✗'} ${list.length} ${what}`)
    for (const each of list.slice(0, 20)) console.log(`      ${each}`)
    if (list.length > 0) process.exitCode = 1
  }
}

const seed = Number(process.argv[2] ?? 1)
const source = fileURLToPath(new URL('endurance', import.meta.url))
const bundle = fileURLToPath(new URL('../dist/endurance', import.meta.url))
await build({
  ...programConfig(),
  entryPoints: ['many-programs', 'program', 'git-team', 'git-driver', 'team-on-drive'].map(
    (name) => `${source}/${name}.ts`,
  ),
  outdir: bundle,
  sourcemap: 'inline',
})
const built = (name) => import(pathToFileURL(`${bundle}/${name}.js`).href)
const { playManyPrograms } = await built('many-programs')
for (const { name, ...plan } of RUNS) {
  const start = performance.now()
  const onProgress = (changes, kills) =>
    process.stdout.isTTY && process.stdout.write(`\r  ${changes} changes, ${kills} kills `)
  const { changes, kills, ...found } = await playManyPrograms(`${bundle}/program.js`, {
    seed,
    onProgress,
    ...plan,
  })
  const minutes = ((performance.now() - start) / 60_000).toFixed(1)
  console.log(`\r${name} (seed ${seed}): ${changes} changes, ${kills} kills in ${minutes} min`)
  tell(found)
}

const { playGitTeam } = await built('git-team')
const team = await playGitTeam(`${bundle}/git-driver.js`, {
  seed,
  rounds: TEAM_ROUNDS,
  onProgress: (round) => process.stdout.isTTY && process.stdout.write(`\r  round ${round} `),
})
const { syncs, merges, undone, ...rest } = team
console.log(
  `\rTwo people and their agents in git, ${TEAM_ROUNDS} rounds (seed ${seed}): ${syncs} Syncs, ${merges} clashes settled, ${undone} pulls undone`,
)
tell(rest)

const { playTeamOnDrive } = await built('team-on-drive')
for (const drive of ['Dropbox', 'Google Drive', 'iCloud Drive', 'OneDrive']) {
  const onProgress = (round) => process.stdout.isTTY && process.stdout.write(`\r  ${round} rounds `)
  const plan = { drive, seed, rounds: TEAM_ROUNDS, onProgress }
  const { written, copies, doubled, ...found } = await playTeamOnDrive(plan)
  console.log(
    `\r${TEAM_ROUNDS} rounds in ${drive} (seed ${seed}): ${written} texts, ${copies} conflict copies, ${doubled} texts twice`,
  )
  tell(found)
}
await rm(bundle, { recursive: true, force: true })
