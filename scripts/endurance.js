// Does everything that the app can do, each time with what may come after it. Lets two to six programs
// change one Workspace at random, with kills in between, then a team share one through git and in each
// kind of drive, and tells what is lost or torn at the end, and what was asked for no reason. The power
// of a disk goes at random, and at last people type in the window and press everything there twice:
// `npm run endurance`. One run alone, from another seed: `npm run endurance -- changes 7`, or in one
// drive: `npm run endurance -- scenes "Google Drive"`.
// Stopped early, it still says what it found.
import { copyFile, rm } from 'node:fs/promises'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { build } from 'esbuild'
import { setup as buildApp } from '../e2e/build-first.js'
import { programConfig, toolConfig } from './program-config.js'

const TEAM_ROUNDS = 300
const DRIVES = ['Dropbox', 'Google Drive', 'iCloud Drive', 'OneDrive']
const RUNS = {
  actions: () => everyAction(),
  undo: () => undoRows(),
  changes: () => manyPrograms({ changes: 10_000, kills: 1000 }),
  records: () => sharedRecords(),
  git: () => gitTeam(),
  'git-scenes': () => gitScenes(),
  'git-pulls': () => brokenPulls(),
  drives: async () => {
    for (const drive of drives) await teamOn(drive)
  },
  scenes: async () => {
    for (const drive of drives) await scenesOn(drive)
  },
  order: () => inAnyOrder(),
  power: () => powerCuts(),
  window: () => windows(),
  presses: () => presses(),
}

const given = process.argv.slice(2)
const seed = Number(given.find((each) => Number(each)) ?? 1)
const wanted = Object.keys(RUNS).filter((name) => given.includes(name))
const named = DRIVES.filter((drive) => given.includes(drive))
const drives = named.length > 0 ? named : DRIVES

const source = fileURLToPath(new URL('endurance', import.meta.url))
const bundle = fileURLToPath(new URL('../dist/endurance', import.meta.url))
await build({
  ...programConfig(),
  entryPoints: [
    ...['many-programs', 'program', 'power-cuts', 'disk-image'],
    ...['record-plays', 'git-team', 'git-scenes', 'git-sync', 'actions/run-actions'],
    'actions/undo-rows',
    ...['team-on-drive', 'drive-scenes', 'paper-team'],
  ].map((name) => `${source}/${name}.ts`),
  outdir: bundle,
  sourcemap: 'inline',
})
await build({ ...toolConfig(), outdir: bundle })
const built = (name) => import(pathToFileURL(`${bundle}/${name}.js`).href)
const stopped = new AbortController()
for (const signal of ['SIGINT', 'SIGTERM'])
  process.once(signal, () => {
    console.log('\nStopping: the programs end what they began.')
    stopped.abort()
  })
for (const name of wanted.length > 0 ? wanted : Object.keys(RUNS))
  if (!stopped.signal.aborted) await RUNS[name]()
await rm(bundle, { recursive: true, force: true })

async function manyPrograms(plan) {
  const { playManyPrograms } = await built('many-programs')
  const start = performance.now()
  const onProgress = (changes, kills) => show(`${changes} changes, ${kills} kills`)
  const outcome = await playManyPrograms(`${bundle}/program.js`, {
    seed,
    onProgress,
    stop: stopped.signal,
    ...plan,
  })
  const { changes, kills, ...found } = outcome
  const minutes = ((performance.now() - start) / 60_000).toFixed(1)
  tell(`Two to six programs: ${changes} changes, ${kills} kills in ${minutes} min`, found)
}

/** Each command, and what may come after it. */
async function everyAction() {
  const { playActions } = await built('actions/run-actions')
  for (const isShared of [false, true]) {
    const onProgress = (pairs) => show(`${pairs} pairs`)
    const { pairs, ...found } = await playActions({ isShared, stop: stopped.signal, onProgress })
    const then = isShared ? 'a Sync' : 'undo, rename, delete and the like'
    tell(`Each command, then ${then}: ${pairs} pairs`, found)
  }
}

/** All that was done at random is undone, and done again, also after a Study was renamed or away. */
async function undoRows() {
  const { playUndoRows } = await built('actions/undo-rows')
  const onProgress = (rows) => show(`${rows} rows`)
  const { rows, ...found } = await playUndoRows({
    seed,
    rows: 200,
    stop: stopped.signal,
    onProgress,
  })
  tell(`Rows of changes, undone and done again: ${rows} rows`, found)
}

/** Notes, transcripts, tables and research questions that two change at once. */
async function sharedRecords() {
  const { playLateWrites, playSharedRecords } = await built('record-plays')
  const onProgress = (plays) => show(`${plays} files`)
  const plan = { seed, onProgress, stop: stopped.signal }
  const { plays, ...found } = await playSharedRecords({ ...plan, plays: 3000 })
  tell(`Records that two change in git: ${plays} files`, found)
  const late = await playLateWrites({ ...plan, plays: 600 })
  tell(`Records that a program had read before they were saved: ${late.plays} files`, {
    wrong: late.wrong,
  })
}

/** What the disk was given before must be there. */
async function powerCuts() {
  const { canMount } = await built('disk-image')
  if (!canMount()) return console.log('Power cuts: left out, as only root on Linux can make a disk')
  const { playPowerCuts } = await built('power-cuts')
  const onProgress = (cuts) => show(`${cuts} power cuts`)
  const plan = { seed, cuts: 100, onProgress, stop: stopped.signal }
  const { cuts, saved, ...found } = await playPowerCuts(bundle, plan)
  tell(`A disk whose power goes at random: ${cuts} power cuts, ${saved} texts`, found)
}

/** A researcher types in the real window while a program writes in the same file. */
async function windows() {
  buildApp()
  // In one piece, right below the app that it starts.
  const entryPoints = [`${source}/window/plays.ts`]
  // What runs in the page is sent there as it stands, without what keeps names.
  const config = { ...programConfig(), keepNames: false, splitting: false }
  await build({ ...config, entryPoints, outdir: bundle })
  const { playWindows } = await built('plays')
  const onProgress = (plays) => show(`${plays} plays`)
  const plan = { seed, plays: 500, atOnce: 4, stop: stopped.signal, onProgress }
  const { plays, texts, questions, ...found } = await playWindows(plan)
  tell(`Typing beside a program: ${plays} plays, ${texts} texts, ${questions} questions`, found)
}

/** People double-click everything, and press again when nothing seems to happen. */
async function presses() {
  buildApp()
  const entryPoints = [`${source}/window/presses.ts`]
  // Parts of it run in the page, which knows none of the helpers for names.
  const config = { ...programConfig(), keepNames: false }
  await build({ ...config, entryPoints, outdir: bundle, splitting: false })
  // It is looked for beside whoever installs it.
  await copyFile(`${source}/../../test/fake-agent/agent.js`, `${bundle}/agent.js`)
  const { playPresses } = await built('presses')
  const onProgress = (presses) => show(`${presses} controls`)
  const only = given.find((each) => each.includes('.'))
  const plan = { atOnce: 4, only, stop: stopped.signal, onProgress }
  const { presses, ...found } = await playPresses(plan)
  tell(`Each control of every page, pressed twice: ${presses} controls`, found)
}

function teamPlan() {
  let rounds = 0
  const onProgress = (round) => {
    rounds = round
    show(`round ${round}`)
  }
  const plan = { seed, rounds: TEAM_ROUNDS, stop: stopped.signal, onProgress }
  return { plan, played: () => rounds }
}

async function gitTeam() {
  const { playGitTeam } = await built('git-team')
  const { plan, played } = teamPlan()
  const { syncs, merges, undone, ...found } = await playGitTeam(plan)
  const did = `${syncs} Syncs, ${merges} clashes settled, ${undone} pulls undone`
  tell(`Two people and their agents in git, ${played()} rounds: ${did}`, found)
}

async function gitScenes() {
  const { playGitScenes } = await built('git-scenes')
  const onProgress = (texts) => show(`${texts} texts`)
  const plan = { seed, texts: 20_000, atOnce: 4, stop: stopped.signal, onProgress }
  const { texts, questions, ...found } = await playGitScenes(bundle, plan)
  tell(`What happens to a team in git: ${texts} texts, ${questions} real questions`, found)
}

async function brokenPulls() {
  const { playBrokenPulls } = await built('git-scenes')
  const onProgress = (pulls) => show(`${pulls} pulls`)
  const plan = { atOnce: 4, stop: stopped.signal, onProgress }
  const { pulls, texts, questions, ...found } = await playBrokenPulls(bundle, plan)
  tell(`A pull that is ended at each of its steps: ${pulls} pulls, ${texts} texts`, found)
}

async function teamOn(drive) {
  const { playTeamOnDrive } = await built('team-on-drive')
  const { plan, played } = teamPlan()
  const { written, copies, doubled, ...found } = await playTeamOnDrive({ drive, ...plan })
  const did = `${written} texts, ${copies} conflict copies, ${doubled} texts twice`
  tell(`A team in ${drive}, ${played()} rounds: ${did}`, found)
}

/** What teams do every day, until 5,000 texts are written: in none of it does anybody disagree. */
async function scenesOn(drive) {
  const { playDriveScenes } = await built('drive-scenes')
  const onProgress = (texts) => show(`${texts} texts`)
  const plan = { drive, seed, texts: 5000, atOnce: 8, stop: stopped.signal, onProgress }
  const found = await playDriveScenes(plan)
  const { written, copies, ...problems } = found
  tell(`Everyday scenes in ${drive}: ${written} texts, ${copies} conflict copies`, problems)
}

/** The same rules without disks, in whatever order texts, copies and what is said of them arrive. */
async function inAnyOrder() {
  await onPaper('Two files that three people change all the time', 10_000)
  await onPaper('The same beside agents without hooks', 5000, { past: 0.2 })
  const unseen = { past: 0.2, pastClosed: 1 }
  await onPaper('The same when these also write while the app is closed', 5000, unseen)
  await onPaper('The same when people often take back a merge', 5000, { undoneMerges: 0.05 })
  await onPaper('The same when people take back their own last change', 5000, { undone: 0.01 })
}

async function onPaper(title, texts, plan = {}) {
  const { playPaperTeam } = await built('paper-team')
  const sum = { written: 0, copies: 0, asked: 0, needless: 0, returned: 0 }
  const found = { lost: [], doubled: [] }
  for (let game = seed; sum.written < texts && !stopped.signal.aborted; game++) {
    const played = playPaperTeam({ seed: game, turns: 100, ...plan })
    const { lost, doubled, needless, returned, ...counts } = played
    Object.assign(counts, { needless: needless.length, returned: returned.length })
    for (const what of Object.keys(sum)) sum[what] += counts[what]
    found.lost.push(...lost)
    found.doubled.push(...doubled)
  }
  const did = `${sum.written} texts, ${sum.copies} conflict copies, ${sum.asked} questions`
  const left = `${sum.needless} for nothing; ${sum.returned} deleted texts are back`
  tell(`${title}: ${did}, ${left}`, found)
}

function show(progress) {
  if (process.stdout.isTTY) process.stdout.write(`\r  ${progress} `)
}

function tell(summary, found) {
  console.log(`\r${summary} (seed ${seed})`)
  for (const [what, list] of Object.entries(found)) {
    console.log(`  ${list.length === 0 ? '✓' : '✗'} ${list.length} ${what}`)
    for (const each of list.slice(0, 100)) console.log(`      ${each}`)
    if (list.length > 0) process.exitCode = 1
  }
}
