/*
 * Lets three programs and an agent write to a disk image, cuts its power at a random moment, and
 * compares what survived with what their journals say was saved. The journals are kept in the home
 * folder, apart from the disk's own. Each round starts new processes with new journals on the same
 * disk, and reads all journals so far, so a text from an early round is checked again after each
 * later cut. Findings gather over the rounds; the folder is removed if there are none and left
 * otherwise.
 */
import { type ChildProcess, execFile } from 'node:child_process'
import { once } from 'node:events'
import { appendFile, cp, mkdtemp, readdir, readFile, rm, statfs, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { promisify } from 'node:util'
import { DATA_ENV } from '../../core/kernel/state-folder'
import { DiskImage } from './disk-image'
import { forgetSince, noteIn, Outcome } from './journal'
import { marksOf, tornFiles, wholeFiles } from './look'
import { marked } from './marks'
import { Random } from './random'
import { setScene, textNames } from './scene'
import { allWrittenBy, startProgram } from './started-program'

/**
 * The seed settles the waits and the programs' own seeds, but not how the processes interleave.
 * `stop` is looked at only between rounds, so a round that has begun is finished.
 */
export interface PowerPlan {
  seed: number
  cuts: number
  stop?: AbortSignal
  onProgress?(cuts: number): void
}

/** On the machine's own disk, whatever else writes there would hold up the one whose power goes. */
async function quietFolder(): Promise<string> {
  const memory = await statfs('/dev/shm').catch(() => null)
  // Free blocks times block size must exceed 1e9 bytes: 300,000 blocks of 4,096 are about 1.23e9
  // and enough. Where `/dev/shm` is missing, the temporary folder serves.
  return memory && memory.bavail * memory.bsize > 1e9 ? '/dev/shm' : tmpdir()
}

/**
 * Programs change a Workspace, and an agent with the built tool another, on a disk whose power goes
 * at random. `built` is the folder of both programs.
 */
export async function playPowerCuts(built: string, plan: PowerPlan) {
  const home = await mkdtemp(join(await quietFolder(), 'quillmoor-power-'))
  const disk = new DiskImage(home, 256)
  const data = join(disk.folder, 'data')
  const [shared, agents] = ['shared', 'agents'].map((name) => join(disk.folder, name))
  const random = new Random(plan.seed)
  const journals: string[] = []
  // Sets, because a mark that is lost turns up again in each later round and should count once.
  const lost = new Set<string>()
  const back = new Set<string>()
  const torn = new Set<string>()
  let cuts = 0
  let saved = 0

  // Its number is settled at once: programs that start together would share one, and their marks.
  const newJournal = async () => {
    const number = journals.length + 1
    const journal = join(home, `journal-${number}`)
    journals.push(journal)
    await writeFile(journal, '')
    return { journal, number }
  }

  async function start(): Promise<ChildProcess> {
    const { journal, number } = await newJournal()
    // With seed 7 the first round's programs get 8, 9 and 10. The agent takes journal 4, so the
    // next round goes on with 12, and no program repeats another's run.
    const place = { root: shared!, data, journal, number, seed: plan.seed + number }
    return startProgram(join(built, 'program.js'), place)
  }

  for (const root of [shared!, agents!]) await setScene(root)
  disk.stop()
  disk.start()
  while (cuts < plan.cuts && !plan.stop?.aborted) {
    const running = await Promise.all([start(), start(), start()])
    const agent = new AbortController()
    const working = workAsAgent({
      tool: join(built, 'tool.cjs'),
      root: agents!,
      data,
      ...(await newJournal()),
      signal: agent.signal,
    })
    await wait(random.below(3000))
    // A file that is made in the last moment may be there and empty.
    const whole = await Promise.all([shared!, agents!].map(wholeFiles))
    // Taken before the wait below: what was noted up to here gets time to reach the disk. Whatever
    // is noted later may or may not survive, and is struck from the journals after the cut.
    const time = Date.now()
    await Promise.all([...running.map(allWrittenBy), syncsEnded(agents!)])
    // The power goes while the processes still run; killing them first would give them no write to
    // be caught in. The agent is told before its promise is awaited, so that its errors from the
    // dead disk are expected.
    disk.cutPower()
    agent.abort()
    for (const child of running) child.kill('SIGKILL')
    // A child that has already exited won't send the event again, and waiting for it would never
    // end.
    await Promise.all([working, ...running.map((child) => child.exitCode ?? once(child, 'exit'))])
    for (const file of journals) forgetSince(file, time)
    disk.stop()
    disk.start()
    cuts++
    plan.onProgress?.(cuts)

    const { present, deleted } = new Outcome(journals)
    saved = present.length
    // Marks start with the journal's number, so those of both folders fit in one map without
    // clashing.
    const there = new Map([...(await marksOf(shared!)), ...(await marksOf(agents!))])
    const after = (what: string) => `${what}, after ${cuts} cuts`
    for (const mark of present) if (!there.has(mark)) lost.add(mark)
    for (const mark of deleted) if (there.has(mark)) back.add(mark)
    for (const [place, root] of [shared!, agents!].entries())
      for (const file of await tornFiles(root))
        if (whole[place]!.includes(file)) torn.add(after(file))
  }
  const found = { lost: [...lost], back: [...back], torn: [...torn] }
  const isFine = Object.values(found).every((each) => each.length === 0)
  if (!isFine) {
    // Copied while the disk is still running, into the home folder, which stays when something was
    // found.
    await cp(disk.folder, join(home, 'left'), { recursive: true })
    console.log(`Left to look at: ${home}`)
  }
  disk.stop()
  if (isFine) await rm(home, { recursive: true, force: true })
  return { cuts, saved, ...found }
}

/** The tool ends at once, and leaves its files to the system's own program. */
async function syncsEnded(root: string): Promise<void> {
  // Arguments in `cmdline` are separated by null characters, so this matches the program `sync`
  // alone and no longer name. A process that has ended reads as empty and counts as done.
  const isUnderWay = async (pid: string) => {
    const command = await readFile(`/proc/${pid}/cmdline`, 'utf8').catch(() => '')
    return command.startsWith('sync\0') && command.includes(root)
  }
  // The list is taken once: a sync that starts later isn't waited for. It needs `/proc`, and so
  // Linux.
  for (const pid of await readdir('/proc')) while (await isUnderWay(pid)) await wait(20)
}

interface Agent {
  tool: string
  root: string
  data: string
  journal: string
  number: number
  signal: AbortSignal
}

/** Its edits know nothing of disks; the tool's hooks around them end at once. */
async function workAsAgent({ tool, root, data, journal, number, signal }: Agent): Promise<void> {
  const note = noteIn(journal)
  const file = join(root, `studies/study-1/plan/${textNames[0]}.md`)
  const hook = (kind: string) => {
    const env = { ...process.env, [DATA_ENV]: data }
    const running = promisify(execFile)(process.execPath, [tool, 'history', '--hook', kind], {
      env,
    })
    // The promise made from `execFile` also carries the child, which is how the input reaches it.
    // It rejects when the tool exits with an error.
    running.child.stdin?.end(JSON.stringify({ session_id: 'a', tool_input: { file_path: file } }))
    return running
  }
  for (let edit = 1; !signal.aborted; edit++) {
    const mark = `${number}.${edit}`
    try {
      await hook('before')
      // Noted before the append, and as written only after the second hook, so a cut in between
      // leaves a mark that was begun but never promised.
      note({ writing: mark })
      await appendFile(file, `${marked(mark, 'as the agent has it')}\n`)
      await hook('after')
      note({ written: mark, entry: `agent-${mark}` })
    } catch (problem) {
      // Once the power is gone, errors are expected and the loop ends. Before that, they stop the
      // whole run.
      if (!signal.aborted) throw problem
    }
  }
}
