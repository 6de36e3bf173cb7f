import { existsSync } from 'node:fs'
import { rename } from 'node:fs/promises'
import { join } from 'node:path'
import { isKind, messageOf, ReadableError } from '../../../core/base/errors'
import { isWithin } from '../../../core/base/moved-path'
import { dirname } from '../../../core/base/text'
import { type HistoryEntry, isListed } from '../../../core/kernel/model/history'
import { Random } from '../random'
import { differences } from './facts'
import { STUDY } from './files'
import { actions } from './plays'
import { Stage } from './stage'

interface RowPlan {
  seed: number
  rows: number
  /** Changes in each row. */
  length?: number
  stop?: AbortSignal
  onProgress?(rows: number): void
}

const RENAMED = ' 2026'

/** Something that somebody did, and may have taken back since. */
interface Change {
  name: string
  /** What takes it back, or does it again: another entry each time. */
  entry: string
}

/** People and agents do whatever comes next and take some of it back; then all is undone, and all done again. */
export async function playUndoRows(plan: RowPlan): Promise<{ rows: number; faults: string[] }> {
  const { seed, rows, length = 12, stop, onProgress } = plan
  const faults: string[] = []
  let played = 0
  for (; played < rows && !stop?.aborted; played++) {
    const row = new Row(await Stage.open(false), new Random(seed + played))
    const found = await row.play(length).catch((problem) => [messageOf(problem)])
    await row.close()
    if (found.length > 0)
      faults.push(`${seed + played}: ${row.names.join(', ')}: ${found.slice(0, 5).join('; ')}`)
    onProgress?.(played + 1)
  }
  return { rows: played, faults }
}

class Row {
  /** In order; one that was taken back is there again. */
  private steps: Change[] = []
  readonly names: string[] = []
  /** Who says "Undo anyway" once is asked again when that is taken back. */
  private hasForced = false
  /** Undone after others had taken it out, it counts as undone when that is back. */
  private hasUndoneNothing = false
  /** In the Finder, the Study. */
  private isRenamed = false

  constructor(
    private readonly stage: Stage,
    private readonly random: Random,
  ) {}

  close = () => this.stage.close()

  async play(length: number): Promise<string[]> {
    const before = await this.stage.files()
    const all = actions()
    for (let changes = 0; changes < length; changes++) {
      const what = this.random.below(16)
      if (what === 0) await this.renameOutside()
      else if (what === 1) await this.takeBackWhileAway()
      else if (what < 5) await this.takeBackAny()
      else {
        const action = this.random.pick(all)
        const folder = join(this.stage.workspace.root, STUDY)
        const isThere = existsSync(folder)
        // Where an undo left only a text of a Study, nobody works on: they bring the Study back.
        if (isThere && !existsSync(join(folder, 'study.yaml'))) continue
        // The window writes none into a Study that is gone, or has another name.
        if (isThere || !action.name.endsWith('a text')) await this.act(action)
      }
    }
    if (this.hasUndoneNothing) return []
    const after = await this.stage.files()

    for (const change of this.steps.toReversed()) await this.turn(change, 'back')
    const undone = differences(this.byNewName(before), this.byNewName(await this.stage.files()))
    if (undone.length > 0) return undone.map((each) => `once all is undone, ${each}`)
    for (const change of this.steps) await this.turn(change, 'again')
    return differences(after, await this.stage.files()).map((each) => `once redone, ${each}`)
  }

  private async act(action: ReturnType<typeof actions>[number]): Promise<void> {
    const isAgent = this.random.below(3) === 0
    this.names.push(isAgent ? `agent: ${action.name}` : action.name)
    const act = () => (isAgent ? this.stage.actAsAgent(action) : this.stage.act(action))
    const entries = await this.entriesOf(() =>
      act().catch((problem) => {
        // What it would change may be gone by now.
        if (!(problem instanceof ReadableError || problem.code === 'ENOENT')) throw problem
      }),
    )
    for (const entry of entries) this.steps.push({ name: action.name, entry })
  }

  /** Not always the last: then the researcher may be asked, and leaves it. */
  private async takeBackAny(canForce = true): Promise<void> {
    if (this.steps.length === 0) return
    const change = this.random.pick(this.steps)
    const force = canForce && this.random.below(3) === 0
    const before = halvesIn(await this.stage.files())
    const { workspace } = this.stage
    const stays: string[] = []
    const undo = async () => {
      const asked = await workspace.undo(change.entry)
      if (asked.undone || !force) return
      stays.push(...asked.conflicts.map(({ path }) => path))
      await workspace.undo(change.entry, { force })
    }
    const [entry] = await this.entriesOf(() =>
      undo().catch((problem) => {
        if (!isKind(problem, 'out-of-reach')) throw problem
      }),
    )
    if (!entry) {
      const left = await workspace.history.entry(change.entry)
      if (left?.undoneBy === undefined) return
      this.hasUndoneNothing = true
      this.steps = this.steps.filter((each) => each !== change)
      return
    }
    this.hasForced ||= force
    this.names.push(`turn ${change.name}${force ? ' by force' : ''}`)
    // What somebody wrote there since stays, as the question said.
    const isToldOf = (record: string) => stays.some((path) => isWithin(dirname(record), path))
    const halves = halvesIn(await this.stage.files()).filter(
      (each) => !before.includes(each) && !isToldOf(each),
    )
    if (halves.length > 0) throw new Error(`half of ${halves.join(', ')}`)
    change.entry = entry
    this.steps.push(change)
  }

  /**
   * With the app open or not: nobody tells the History. After a renaming in the app, taking that back would
   * take this name away, and rightly asks.
   */
  private async renameOutside(): Promise<void> {
    const folder = join(this.stage.workspace.root, STUDY)
    const hasOwnName = this.steps.some(({ name }) => name === 'renameStudy')
    if (this.isRenamed || hasOwnName || !existsSync(folder)) return
    this.names.push('rename the Study in the Finder')
    this.isRenamed = true
    await rename(folder, folder + RENAMED)
  }

  /**
   * A drive or `git checkout` brings it back, or the researcher from the Trash. Nobody says yes to what
   * would be undone without it.
   */
  private async takeBackWhileAway(): Promise<void> {
    const folder = join(this.stage.workspace.root, STUDY)
    if (!existsSync(folder)) return
    this.names.push('delete the Study in the Finder')
    const aside = join(this.stage.workspace.root, '..', 'aside')
    await rename(folder, aside)
    for (let times = 0; times < 3; times++) await this.takeBackAny(false)
    this.names.push('put it back')
    await rename(aside, folder)
  }

  private byNewName(files: ReadonlyMap<string, string>): ReadonlyMap<string, string> {
    if (!this.isRenamed) return files
    return new Map(
      [...files].map(([path, text]) => [path.replace(`${STUDY}/`, `${STUDY}${RENAMED}/`), text]),
    )
  }

  private async turn(change: Change, way: string): Promise<void> {
    this.names.push(`${change.name} ${way}`)
    const undo = () =>
      this.hasForced
        ? this.stage.workspace.undo(change.entry, { force: true })
        : this.stage.redo(change.entry)
    const [entry] = await this.entriesOf(undo)
    if (entry) change.entry = entry
  }

  private async entriesOf(work: () => Promise<unknown>): Promise<string[]> {
    const known = await this.stage.known()
    await work()
    const entries = await this.stage.workspace.history.list()
    const isNew = (each: HistoryEntry) => !known.has(each.id) && isListed(each)
    const made = entries.filter((each) => isNew(each) && each.files.length + each.moves.length > 0)
    return made.map(({ id }) => id).reverse()
  }
}

const RECORD = /^(studies\/[^/]+)\/(?:(sessions|sources)\/[^/]+\/)?/

/** Folders of Studies, Sessions and Documents without the file that makes them one. */
function halvesIn(files: ReadonlyMap<string, string>): string[] {
  const folders = [...files.keys()].flatMap((path) => {
    const [folder = '', study, kind] = RECORD.exec(path) ?? []
    if (!study) return []
    const own = kind === 'sessions' ? ['session.yaml'] : kind ? ['source.yaml'] : []
    return [`${study}/study.yaml`, ...own.map((name) => folder + name)]
  })
  return [...new Set(folders)].filter((record) => !files.has(record))
}
