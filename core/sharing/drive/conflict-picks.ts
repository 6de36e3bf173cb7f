/*
 * Keeps picks in one JSON file in the state folder, keyed by the copy's path. Reading takes one
 * entry out of it; storing reads the whole file, changes one entry and writes everything back, so
 * calls to store must not overlap.
 */
import { mkdir } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { asMapping, isMapping, type Mapping } from '../../base/mapping'
import type { MergePick } from '../../kernel/model/team'
import { writeFileAtomic } from '../../system/atomic-file'
import { readFile } from '../../system/read-file'

type Picks = Record<string, MergePick>

/** What the researcher picked so far for copies that still have other clashes. */
export class ConflictPicks {
  constructor(private readonly stateDir: () => Promise<string | null>) {}

  async of(copy: string): Promise<Picks> {
    const all = await this.read()
    // A copy named `constructor` must not find what plain objects inherit.
    const picks = Object.hasOwn(all, copy) ? all[copy] : null
    return isMapping(picks) ? (picks as Picks) : {}
  }

  /** Null drops them. */
  async store(copy: string, picks: Picks | null): Promise<void> {
    const file = await this.file()
    const { [copy]: before, ...others } = await this.read()
    // Without a state folder nothing is kept, and dropping picks that were never stored leaves the
    // file untouched.
    if (!file || (!picks && before === undefined)) return
    await mkdir(dirname(file), { recursive: true })
    const all = picks ? { ...others, [copy]: picks } : others
    await writeFileAtomic(file, `${JSON.stringify(all)}\n`, { mode: 0o600 })
  }

  private async file(): Promise<string | null> {
    const state = await this.stateDir()
    return state && join(state, 'state', 'conflict-picks.json')
  }

  private async read(): Promise<Mapping> {
    const file = await this.file()
    try {
      return (file && asMapping(JSON.parse(await readFile(file, 'utf8')))) || {}
    } catch {
      // A file that is missing or broken counts as no picks, and the next store replaces it.
      return {}
    }
  }
}
