/*
 * Plays scenes in which two people change the same files apart, then checks what each of their
 * folders holds. Both work on one `CloudDrive` and one ledger of marks, against which the folders
 * are measured at the end. A scene gets a `Stage` with a Session and a plan of its own and calls
 * `settle` where both must start from the same state; what it leaves unsynced meets in the
 * `settle` that follows the scene. Several stages of a scene run at once with the same people and
 * drive, so they wait for one another at such steps. The apps are closed before the marks are
 * counted.
 */
import { mkdtemp, realpath, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { CloudDrive, DRIVE_FOLDERS, type DriveName, filesIn } from './cloud-drive'
import { marksOf } from './look'
import { Person, type Taken, type Written } from './person'
import { Random } from './random'
import { setScene, studyIds } from './scene'

export interface ScenePlan {
  drive: DriveName
  seed: number
  /** It ends after the round in which so many were written. */
  texts: number
  /** So many Sessions go through the same scene at once. */
  atOnce: number
  /** Those to play, by their names; else all. */
  only?: readonly string[]
  /**
   * Looked at between scenes and between rounds: a scene under way is played to its end, and the
   * findings cover what was played until then.
   */
  stop?: AbortSignal
  onProgress?(written: number): void
}

/**
 * A good run leaves the lists empty; `written` and `copies` are mere counts. Marks are looked for
 * with each person, so one text can be listed twice, once with Ana's name and once with Ben's.
 */
export interface SceneFindings {
  written: number
  copies: number
  /** What somebody wrote and nobody took away, and isn't with both. */
  lost: string[]
  doubled: string[]
  /** Deleted, and there all the same. */
  returned: string[]
  /** In none of the scenes does anybody disagree. */
  asked: string[]
}

interface Stage {
  ana: Person
  ben: Person
  /** A Session of its own, without Notes. */
  session: string
  notes: string
  /** A text of its own, which isn't there yet. */
  plan: string
  study: string
  /** Everybody online, until nothing moves any more. */
  settle(): Promise<void>
  /** Whoever goes through the same scene has come as far: one does the work for all. */
  ready(work?: () => Promise<unknown>): Promise<void>
  /**
   * The same drive for all stages: a `sync` here carries the files of the other stages too, which
   * is why scenes call `ready` before they sync by hand.
   */
  drive: CloudDrive
}

/** Nobody wants to watch for minutes until a copy is merged. */
const WAKING_WAIT_MS = 1000

/** What teams do every day. `prepare` is what both have had for long, `apart` what they do offline. */
const SCENES: Record<string, (stage: Stage) => Promise<void>> = {
  async 'Notes of a new Session'({ ana, ben, session, notes }) {
    await ana.takeNote(session)
    await ben.takeNote(session)
    for (let n = 0; n < 12; n++) ben.draftNote(notes)
    await ana.takeNote(session)
  },
  // After each `settle` both have the same Notes, so one side's deletion meets the other's
  // addition. The second half swaps the roles.
  async 'a Note deleted while another is taken'({ ana, ben, session, settle }) {
    const [one, other] = [await ana.takeNote(session), await ana.takeNote(session)]
    await settle()
    await ana.deleteNote(one)
    await ben.takeNote(session)
    await settle()
    await ben.deleteNote(other)
    await ana.takeNote(session)
  },
  async 'Notes changed, deleted and taken'({ ana, ben, session, settle }) {
    const taken: Taken[] = []
    for (let n = 0; n < 6; n++) taken.push(await (n % 2 ? ana : ben).takeNote(session))
    await settle()
    // Ben took the even ones and Ana the odd: she changes his (0) and deletes her own (1), he
    // changes his own (2) and deletes hers (3). No Note is touched by both, so nothing here is a
    // disagreement.
    const [a, b, c, d] = taken as [Taken, Taken, Taken, Taken]
    await ana.changeNote(a)
    await ana.deleteNote(b)
    await ana.takeNote(session)
    await ben.changeNote(c)
    await ben.deleteNote(d)
    await ben.takeNote(session)
  },
  async 'an agent at work before the app first opens'({ ana, ben, session, notes, plan, settle }) {
    const first = await ana.takeNote(session)
    await ana.write(plan)
    await settle()
    await ben.startAnew()
    ben.draftNote(notes)
    ben.draft(plan)
    await ana.changeNote(first)
    await ana.takeNote(session)
    await ana.write(plan)
  },
  async 'a Mac away for a week'({ ana, ben, session, notes, plan, drive, settle }) {
    const taken: Taken[] = []
    for (let n = 0; n < 8; n++) taken.push(await (n % 2 ? ana : ben).takeNote(session))
    await ana.write(plan)
    await settle()
    for (const note of taken.slice(0, 3)) {
      await ana.changeNote(note)
      await ana.takeNote(session)
      await ana.write(plan)
      // Ana syncs alone, so the cloud moves on while Ben's machine still remembers the settled
      // state. At his next sync both sides differ from that state, and his version is put aside as
      // a copy.
      drive.sync('Ana')
      await wait(20)
    }
    await ana.deleteNote(taken[3]!)
    drive.sync('Ana')
    await ben.changeNote(taken[4]!)
    await ben.deleteNote(taken[5]!)
    for (let n = 0; n < 3; n++) await ben.takeNote(session)
    await ben.write(plan)
    for (const file of [notes, plan]) await ben.wroteLongAgo(file, 7 * 24)
  },
  async 'a plan that two go on with'({ ana, ben, plan, settle }) {
    await ana.write(plan)
    await settle()
    await ana.write(plan)
    await ben.write(plan)
    await ben.write(plan)
    await ben.wroteLongAgo(plan, 17)
  },
  async 'paragraphs changed, deleted and written'({ ana, ben, plan, settle }) {
    const written: Written[] = []
    for (let n = 0; n < 6; n++) written.push(await (n % 2 ? ana : ben).write(plan))
    await settle()
    const [a, b, c, d] = written as [Written, Written, Written, Written]
    await ana.rewrite(plan, a)
    await ana.cut(plan, b)
    await ana.write(plan)
    await ben.rewrite(plan, c)
    await ben.cut(plan, d)
    await ben.write(plan)
  },
  async 'a paragraph deleted while another is written'({ ana, ben, plan, settle }) {
    const [one, other] = [await ana.write(plan), await ana.write(plan)]
    await settle()
    await ana.cut(plan, one)
    await ben.write(plan)
    await settle()
    await ben.cut(plan, other)
    await ana.write(plan)
  },
  async 'a plan that two begin'({ ana, ben, plan, drive, ready }) {
    await ana.write(plan)
    await ben.write(plan)
    await ready()
    // Ana's plan goes up. Ben's sync then finds two plans and no synced state behind them, so it
    // keeps his as a copy and puts hers in its place.
    drive.sync('Ana')
    drive.sync('Ben')
    // The copy comes first.
    drive.sync('Ana', (path) => path !== plan)
    await wait(50)
  },
  async 'a laptop that wakes to ten files and a copy'({ ana, ben, plan, drive, settle, ready }) {
    await ana.write(plan)
    await settle()
    await ready(() => Promise.all([ben.close(), ana.close()]))
    await ready(() => ana.open(WAKING_WAIT_MS))
    ben.draft(plan)
    ben.draftNew(plan.replace('.md', ''), 10)
    await ana.write(plan)
    // Ben's drafts go up first, so that Ana's sync meets two changed plans. As a slow one it puts
    // her text aside as a copy and leaves her plan as it is; the second sync sees no new change of
    // hers and puts Ben's plan there.
    await ready(async () => {
      drive.sync('Ben')
      await wait(100)
      drive.sync('Ana', undefined, true)
      await wait(20)
      drive.sync('Ana')
      // His app stays closed, so that nobody says what his agent wrote over.
      await wait(5 * WAKING_WAIT_MS)
      await ana.close()
    })
  },
  async 'Notes and a plan that an agent moves into place'({ ana, ben, notes, plan, settle }) {
    const [one, other] = await ben.moveNotesIn(notes)
    const [a, b] = await ben.movePlanIn(plan)
    await settle()
    await ana.changeNote(one)
    await ana.rewrite(plan, a)
    await ben.changeNote(other)
    await ben.rewrite(plan, b)
    await ben.write(plan)
  },
  async 'an agent without hooks that deletes and corrects'({ ana, ben, plan, settle }) {
    const written: Written[] = []
    for (let n = 0; n < 4; n++) written.push(await (n % 2 ? ana : ben).write(plan))
    await settle()
    const [a, b, c] = written as [Written, Written, Written]
    await ben.reworkPast(plan, a, b)
    await ana.rewrite(plan, c)
    await ana.write(plan)
  },
  async 'a sentence corrected before the app is closed'({ ana, ben, plan, settle, ready }) {
    const [one, other] = [await ana.write(plan), await ana.write(plan)]
    await settle()
    await ana.rewrite(plan, one)
    await ben.write(plan)
    await ben.rewrite(plan, other)
    // Closing is for the person and not for one stage, so the other stages must have come to the
    // end of their writing too. The `settle` after the scene opens her app again.
    await ready()
    await ana.close()
  },
  async 'a merge that is taken back and made again'({ ana, ben, session, notes, plan, settle }) {
    await ana.takeNote(session)
    await ana.write(plan)
    await settle()
    for (const person of [ana, ben]) {
      await person.takeNote(session)
      await person.write(plan)
    }
    await settle()
    for (const person of [ana, ben])
      for (const file of [notes, plan]) await person.undoMergeOf(file)
    await ana.takeNote(session)
    await ben.write(plan)
  },
  async 'a merge that is taken back while a teammate goes on from it'({ ana, ben, plan, settle }) {
    await ana.write(plan)
    await settle()
    for (const person of [ana, ben]) await person.write(plan)
    await settle()
    // What Ana's undo gives decides the roles: if it did something, Ben writes on, else Ben undoes
    // and Ana writes on.
    const isAnas = await ana.undoMergeOf(plan)
    if (!isAnas) await ben.undoMergeOf(plan)
    await (isAnas ? ben : ana).write(plan)
  },
  async 'two lines of a transcript'({ ana, ben, session }) {
    // Two different lines, so both corrections can stand.
    await ana.correct(session, 1)
    await ben.correct(session, 4)
  },
  async 'a Finding each'({ ana, ben, study }) {
    await ana.find(study)
    await ben.find(study)
  },
}

/** Does something once, as soon as so many ask for it. */
function meeting(size: number, usual: () => Promise<unknown>): Stage['ready'] {
  // Calls are gathered until there are `size` of them, and the work of the last caller is done for
  // all. With three stages the first two wait and the third sets it going. Each stage must
  // therefore call as often as the others, or those that wait are never let go.
  let waiting: (() => void)[] = []
  return (work = usual) =>
    new Promise((resolve) => {
      waiting.push(resolve)
      if (waiting.length < size) return
      // The list is emptied before the work begins, so that whoever asks again belongs to the next
      // meeting.
      const all = waiting
      waiting = []
      void work().then(() => {
        for (const go of all) go()
      })
    })
}

/** Plays each scene in each round, in any order; whoever is online first is left to chance. */
export async function playDriveScenes(plan: ScenePlan): Promise<SceneFindings> {
  const home = await realpath(await mkdtemp(join(tmpdir(), 'quillmoor-scenes-')))
  const random = new Random(plan.seed)
  const ledger = { written: new Set<string>(), gone: new Set<string>() }
  const drive = new CloudDrive(plan.drive)
  const people: Person[] = []
  for (const name of ['Ana', 'Ben']) {
    const root = join(home, name, DRIVE_FOLDERS[plan.drive], 'Research')
    drive.add(name, root)
    // Ana's folder is filled before her first sync, which sends it to the cloud; Ben's first sync
    // then brings it down, and both begin with the same files.
    if (name === 'Ana') await setScene(root)
    drive.sync(name)
    people.push(new Person(name, root, join(home, name, 'data'), people.length + 1, random, ledger))
  }
  const [ana, ben] = people as [Person, Person]
  const asked: string[] = []

  async function settle(): Promise<void> {
    for (const person of people) await person.open()
    // Where both changed a file, whoever syncs first keeps its name and the other's text becomes
    // the copy, so the order decides whose app has to deal with what.
    const order = random.next() < 0.5 ? [ana, ben] : [ben, ana]
    const root = ana.root
    // Four quiet rounds in a row are needed: any file that moves, or a copy that is still there,
    // starts the count again from 0.
    for (let quiet = 0; quiet < 4; ) {
      const sync = () => order.reduce((moved, { name }) => moved + drive.sync(name), 0)
      let moved = sync()
      let isAsked = false
      const asking = Promise.all(people.map((person) => person.questions())).finally(() => {
        isAsked = true
      })
      // A drive goes on while the apps are busy, and brings what they wait for.
      do {
        await wait(30)
        moved += sync()
      } while (!isAsked)
      const questions = await asking
      // Questions are answered only when no file moved while they were gathered. Otherwise they
      // may be out of date, and the next round asks again.
      if (moved === 0)
        for (const [n, person] of people.entries())
          asked.push(...(await person.answer(questions[n]!)))
      // Ana's folder can stand for both: this counts only when nothing moved, and then both
      // folders match the cloud.
      const isWaiting = filesIn(root).some((path) => drive.copies.has(path))
      quiet = moved === 0 && !isWaiting ? quiet + 1 : 0
    }
  }

  let sessions = 0
  async function play(name: string): Promise<void> {
    await ana.open()
    // The number goes on from scene to scene, so no two stages share a Session or a plan. With
    // `atOnce` 3 the first scene has 1 to 3 and the next 4 to 6; stage 1 gets Session S101.
    const stages = Array.from({ length: plan.atOnce }, () => ++sessions)
    // Whoever waits for the drive waits for all.
    const together = meeting(stages.length, settle)
    const ready = meeting(stages.length, async () => undefined)
    const folderOf = (n: number) => `studies/study-1/sessions/s${n}`
    for (const n of stages) await ana.importSession(`S${n + 100}`, folderOf(n))
    await settle()
    await Promise.all(
      stages.map((n) =>
        SCENES[name]!({
          ana,
          ben,
          session: `S${n + 100}`,
          notes: `${folderOf(n)}/notes.yaml`,
          plan: `studies/study-1/plan/text-${n}.md`,
          study: studyIds[0]!,
          settle: together,
          ready,
          drive,
        }),
      ),
    )
    // Many scenes end with changes that nobody has synced; here they meet, and the next scene
    // starts from a common state.
    await settle()
  }

  const names = plan.only ?? Object.keys(SCENES)
  while (ledger.written.size < plan.texts && !plan.stop?.aborted)
    for (const name of names.toSorted(() => random.next() - 0.5)) {
      if (plan.stop?.aborted) break
      const before = asked.length
      await play(name)
      // Entries from `before` on came up in this scene and get its name; earlier ones have theirs
      // already.
      for (let at = before; at < asked.length; at++) asked[at] = `${name}: ${asked[at]}`
      plan.onProgress?.(ledger.written.size)
    }
  for (const person of people) await person.close()

  const found: SceneFindings = {
    written: ledger.written.size,
    copies: drive.copies.size,
    lost: [],
    doubled: [],
    returned: [],
    asked,
  }
  for (const { name, root } of people) {
    const there = await marksOf(root)
    const called = (mark: string) => `${mark}, ${name}`
    for (const mark of ledger.written) {
      const times = there.get(mark) ?? 0
      // A deleted text may be nowhere, and any other must be there exactly once. One that Ana has
      // once and Ben not at all is lost for Ben alone.
      if (ledger.gone.has(mark)) found.returned.push(...(times > 0 ? [called(mark)] : []))
      else if (times === 0) found.lost.push(called(mark))
      else if (times > 1) found.doubled.push(called(mark))
    }
  }
  // Numbers pass whatever they are; one entry in any list, a question included, keeps the folders
  // for a look.
  const isFine = Object.values(found).every((each) => !Array.isArray(each) || each.length === 0)
  if (isFine) await rm(home, { recursive: true, force: true })
  else console.log(`Left to look at: ${home}`)
  return found
}
