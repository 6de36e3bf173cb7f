/*
 * Holds scenes in which members of a team change things at awkward moments of a Sync or a waiting
 * pull. Each drives the members of a stage step by step, and some return what the stage should
 * hold the outcome against. The order of the syncs decides who meets whose changes. Random draws
 * choose between ways to go on, such as undoing the pull or leaving it.
 */
import { DELETED, EITHER, NAMES, NONE, RENAMED, type Scene, type Stage, settle } from './git-stage'

/** A pull that waits: both gave the Study a name. */
async function waiting({ ana, ben }: Stage): Promise<void> {
  // Ben has to sync first: Ana renames the same Study before she has his name, so it is her Sync
  // that meets the clash.
  await ben.renameStudy(NAMES[0]!)
  await ben.takeNotes(ben.sessions()[0]!, 4)
  await ben.sync()
  await ana.renameStudy(NAMES[1]!)
  await ana.writePlan(3)
  await ana.sync()
}

/** What happens while a Sync is at work, or a pull waits for picks. */
export const WAITING_SCENES: Record<string, Scene> = {
  async 'a Study is renamed while a pull waits'(stage) {
    const { ana, random } = stage
    await waiting(stage)
    await ana.renameStudy(NAMES[2]!)
    await ana.takeNotes(ana.sessions()[0]!, 3)
    if (random.next() < 0.5) await ana.undoPull()
    return RENAMED
  },
  async 'a Session is moved or deleted while a pull waits'(stage) {
    const { ana, random } = stage
    await waiting(stage)
    const [kim, noor] = ana.sessions()
    // The move and the possible deletion concern different Sessions, so one run can have both.
    await ana.move(kim!, `${kim}-1`)
    if (random.next() < 0.5) await ana.deleteSession(noor!)
    if (random.next() < 0.5) await ana.undoPull()
    return EITHER
  },
  async 'a Session that waits for a pick is renamed'({ ana, ben, random }) {
    const [kim] = ben.sessions()
    await ben.deleteSession(kim!)
    await ben.sync()
    // Ana hasn't synced since Ben deleted this Session, so she still has it to take notes in.
    await ana.takeNotes(kim!, 6)
    await ana.sync()
    await ana.move(kim!, `${kim}-1`)
    if (random.next() < 0.5) await ana.undoPull()
    return DELETED
  },
  async 'Notes are taken while the merge dialog is open'(stage) {
    const { ana } = stage
    await waiting(stage)
    // The notes are handed over as a callback, to be taken within the decision and not before it.
    await ana.decide(RENAMED, () => ana.takeNotes(ana.sessions()[0]!, 4))
    return RENAMED
  },
  async 'an agent corrects the plan in the middle of a Sync'({ ana, ben }) {
    await ben.writePlan(4)
    await ben.sync()
    await ana.writePlan(4)
    // Not awaited here, so that the loop below can change the plan while this is under way.
    const syncing = settle(ana, NONE)
    let isOver = false
    void syncing.finally(() => {
      isOver = true
    })
    while (!isOver) {
      ana.correctPlan()
      // The pause gives the Sync time to go on; without any wait, isOver could never turn true.
      await new Promise((resolve) => setTimeout(resolve, 300))
    }
  },
  async 'two bring a summary up to date'({ ana, ben }) {
    const [kim] = ana.sessions()
    // Both start from this text, since Ana sends it and Ben syncs before either changes it. They
    // are then given words from opposite ends.
    await ana.write(`${kim}/summary.md`, '---\nnotesHash: a\n---\nFirst\n\nMiddle\n\nLast\n')
    await ana.sync()
    await ben.sync()
    await ben.takeNotes(kim!, 4)
    await ben.summarise(kim!, 'First')
    await ben.sync()
    await ana.takeNotes(kim!, 4)
    await ana.summarise(kim!, 'Last')
  },
  async 'three have a recording of one name'({ ana, ben, join }) {
    const cem = await join('Cem')
    // Who sends recordings all along is asked whose counts.
    if (await ana.sendsRecordings()) return
    const [kim] = ana.sessions()
    // Ben and Cem record under the same name as Ana before her recordings are sent.
    for (const member of [ben, cem]) await member.record(`${kim}/sound`)
    await ana.record(`${kim}/sound`)
    await ana.sendRecordings()
    await ana.sync()
    await ben.sync()
  },
}
