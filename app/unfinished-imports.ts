import { mkdir, rm } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { createChain } from '../core/base/chain'
import { isActive, type Job } from '../core/kernel/model/jobs'
import type { Workspace } from '../core/kernel/model/workspace'
import { writeFileAtomic } from '../core/system/atomic-file'
import { readFile } from '../core/system/read-file'
import type { Platform } from './platform/platform'

/** The files, by absolute path. */
const FILE = 'unfinished-imports.json'

/** A whole project may have been dropped. */
const MOST_LISTED = 20

/** Copies a recording in, or would have, had its Workspace stayed open. */
const isUnfinished = (job: Job): boolean =>
  job.kind === 'research.import' &&
  job.subject !== null &&
  (job.cutShort || (isActive(job) && !job.cancelling))

/**
 * A copy from a camera's card takes minutes, and its dialog closed long before. Whoever doesn't hear that
 * it was cut short formats the card. It is noted from its start on, as the app may crash.
 */
export class UnfinishedImports {
  private readonly file: string
  private readonly saves = createChain()
  private copying: string[] = []
  /** Of many that were dropped at once, those whose turn is yet to come. */
  private awaited: readonly string[] = []
  /** Until the researcher has read it. */
  private untold: string[] = []
  private stop = () => {}

  constructor(
    private readonly platform: Platform,
    dataFolder: string,
  ) {
    this.file = join(dataFolder, FILE)
  }

  /** Tells what ended with the app. */
  async tellLast(): Promise<void> {
    const last = readFile(this.file, 'utf8').then((text): string[] => JSON.parse(text))
    await this.tell(await last.catch(() => [])) // mostly there is no such file
  }

  follow({ jobs }: Workspace): void {
    this.closed()
    this.stop = jobs.onChange((all) => {
      const copying = all.filter(isUnfinished).map(({ subject }) => subject ?? '')
      if (copying.join('\n') === this.copying.join('\n')) return
      this.copying = copying
      this.save()
    })
  }

  setAwaited(files: readonly string[]): void {
    this.awaited = files
    this.save()
  }

  /** Tells what ended with the Workspace. */
  closed(): void {
    this.stop()
    const files = this.underWay
    this.copying = []
    this.awaited = []
    void this.tell(files)
  }

  private get underWay(): string[] {
    return [...new Set([...this.copying, ...this.awaited])]
  }

  /** Resolves once all is noted. */
  noted(): Promise<void> {
    return this.saves.idle()
  }

  private async tell(files: string[]): Promise<void> {
    if (files.length === 0) return
    this.untold.push(...files)
    this.save()
    const [what, where] =
      files.length === 1
        ? [basename(files[0]!), 'Its file is where it was: import it again.']
        : [`${files.length} files`, 'They are where they were: import them again.']
    const more = files.length - MOST_LISTED
    const list = [...files.slice(0, MOST_LISTED), ...(more > 0 ? [`and ${more} more`] : [])]
    await this.platform.ask({
      kind: 'warning',
      message: `The import of ${what} was cut short`,
      detail: `${where}\n\n${list.join('\n')}`,
    })
    this.untold = this.untold.filter((file) => !files.includes(file))
    this.save()
  }

  private save(): void {
    const write = async () => {
      const files = [...this.untold, ...this.underWay]
      if (files.length === 0) return rm(this.file, { force: true })
      await mkdir(dirname(this.file), { recursive: true })
      // Names of participants are among them.
      await writeFileAtomic(this.file, JSON.stringify(files), { mode: 0o600, onDiskFirst: true })
    }
    // A full disk mustn't stop what goes on.
    this.saves.run(write).catch(() => undefined)
  }
}
