import { mkdir, stat } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { createChain } from '../core/base/chain'
import { asMapping } from '../core/base/yaml'
import { writeFileAtomic } from '../core/system/atomic-file'
import { readFile } from '../core/system/read-file'
import type { RecentWorkspace, StartChoice } from './bridge/channels'

/** What the app remembers across runs. Every key may be missing; unknown ones are kept. */
export interface StateFile {
  /** Reopened with the window. */
  lastWorkspace?: string
  /** Newest first. */
  recent?: string[]
  onboarded?: boolean
  /** Chosen at the end of set-up, and handed to the page once. */
  start?: StartChoice | null
  /** The preferred agent's id. */
  agent?: string | null
}

export const STATE_FILE = 'state.json'
const MAX_RECENT = 10
const START_CHOICES: unknown[] = ['recording', 'survey', 'plan'] satisfies StartChoice[]

const rootsOf = ({ recent }: StateFile): string[] =>
  Array.isArray(recent) ? recent.filter((root) => typeof root === 'string') : []

export class AppState {
  private readonly file: string
  private readonly saves = createChain()
  /** Decided once at start; opening a Workspace later in the same run doesn't change it. */
  private first: Promise<boolean> = Promise.resolve(false)

  constructor(private readonly folder: string) {
    this.file = join(folder, STATE_FILE)
  }

  /** An empty state when there is none, or none that can be read. */
  async load(): Promise<StateFile> {
    try {
      return asMapping(JSON.parse(await readFile(this.file, 'utf8'))) ?? {}
    } catch {
      return {}
    }
  }

  save(patch: StateFile): Promise<void> {
    return this.change(() => patch)
  }

  /** Reads, merges and writes as one step, so that saves at the same time all last. */
  private change(patchFor: (state: StateFile) => StateFile): Promise<void> {
    return this.saves.run(async () => {
      const state = await this.load()
      await mkdir(this.folder, { recursive: true })
      const next = JSON.stringify({ ...state, ...patchFor(state) }, null, 2)
      await writeFileAtomic(this.file, next, { mode: 0o600 })
    })
  }

  remember(root: string): Promise<void> {
    return this.change((state) => {
      const others = rootsOf(state).filter((other) => other !== root)
      return { lastWorkspace: root, recent: [root, ...others].slice(0, MAX_RECENT) }
    })
  }

  forget(root: string): Promise<void> {
    return this.change((state) => ({ recent: rootsOf(state).filter((other) => other !== root) }))
  }

  /** In turn, so that whoever asks later never hears something older. */
  recentRoots(): Promise<string[]> {
    return this.saves.run(async () => rootsOf(await this.load()))
  }

  async recentWorkspaces(): Promise<RecentWorkspace[]> {
    const roots = await this.recentRoots()
    return Promise.all(
      roots.map(async (root) => {
        const folder = await stat(root).catch(() => null)
        return { root, name: basename(root), missing: !folder?.isDirectory() }
      }),
    )
  }

  decideFirstRun(): void {
    this.first = this.load().then(({ onboarded, lastWorkspace }) => !(onboarded || lastWorkspace))
  }

  firstRun(): Promise<boolean> {
    return this.first
  }

  async finishOnboarding(start: unknown): Promise<void> {
    this.first = Promise.resolve(false)
    const known = START_CHOICES.includes(start) ? (start as StartChoice) : null
    await this.save({ onboarded: true, start: known })
  }

  async takeStart(): Promise<StartChoice | null> {
    const { start } = await this.load()
    if (!start) return null
    await this.save({ start: null })
    return start
  }
}
