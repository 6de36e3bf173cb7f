import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { isNewer } from '../../core/base/release-number'
import { MediaError } from '../../core/sessions/model/errors'
import { DownloadError, downloadFile, SILENCE_MS } from '../download-file'
import type { Updater, UpdaterEvent } from '../platform/platform'
import { inApplications, moveToApplications } from './applications-folder'
import { KeptUpdates } from './kept-updates'
import { LAUNCHER } from './package-layout'
import { type Release, readRelease, releaseFile } from './release'

/** What a package was told about its updates when it was made. */
export interface UpdateSettings {
  /** Where descriptions of new versions lie. Empty when only `QUILLMOOR_UPDATE_URL` names it. */
  feed: string
  /** Only what was signed with its private half is installed. */
  publicKey: string
}

interface Options extends UpdateSettings {
  /** The running version. */
  version: string
  /** The running app's files. */
  folder: string
  dataFolder: string
  /** What the researcher started. */
  launcher?: string
  quit(): void
}

/** Brings a packaged app its next version. */
export class SelfUpdater implements Updater {
  private feed: string
  private readonly kept: KeptUpdates
  private readonly listeners: ((event: UpdaterEvent) => void)[] = []
  /** Checked, unpacked, and installed when the app ends. */
  private waiting: string | null = null
  /** Starts the app again once this one has ended. */
  private next: (() => void) | null = null
  private isUp = false

  constructor(private readonly options: Options) {
    this.feed = options.feed
    this.kept = new KeptUpdates(options.dataFolder, options.folder, options.version)
  }

  setFeed(url: string): void {
    this.feed = url
  }

  server(): string | null {
    return URL.canParse(this.feed) ? new URL(this.feed).host : null
  }

  onEvent(listener: (event: UpdaterEvent) => void): void {
    this.listeners.push(listener)
  }

  private tell(event: UpdaterEvent): void {
    for (const listener of this.listeners) listener(event)
  }

  async check(): Promise<void> {
    this.tell({ type: 'checking' })
    const release = await this.newest()
    const { version } = release
    const isWanted = isNewer(version, this.options.version) && !(await this.kept.hasFailed(version))
    await this.kept.removeOthers(isWanted ? version : null).catch(() => undefined)
    if (!isWanted) return this.tell({ type: 'not-available' })
    this.tell({ type: 'available', version })
    this.prepare(release).catch((error) =>
      this.tell({ type: 'error', error: this.kept.refusal(error) ?? error }),
    )
  }

  private async newest(): Promise<Release> {
    const file = releaseFile()
    if (!this.feed) throw new Error(`Cannot find channel ${file}: no update server is named`)
    const signal = AbortSignal.timeout(SILENCE_MS)
    const address = this.address(file)
    const text = await fetch(address, { signal })
      .then((answer) => (answer.ok ? shortText(answer) : null))
      .catch((problem) => Promise.reject(unreachable(problem)))
    if (text === null) throw new Error(`Cannot find channel ${file}`)
    return readRelease(text, this.options.publicKey)
  }

  private address(file: string): URL {
    return new URL(file, this.feed.endsWith('/') ? this.feed : `${this.feed}/`)
  }

  private async prepare(release: Release): Promise<void> {
    const { version } = release
    // An app that was ended by force installed nothing.
    if (!(await this.kept.has(version))) {
      await this.download(release)
      await this.kept.unpack(version)
    }
    this.waiting = version
    this.tell({ type: 'downloaded', version })
  }

  private async download({ version, file, size, sha512 }: Release): Promise<void> {
    const url = this.address(file).href
    const wanted = { url, label: `update to ${version}`, bytes: size, sha512 }
    const never = new AbortController().signal
    await downloadFile(wanted, this.kept.archive(version), fetch, never, ({ received, total }) =>
      this.tell({ type: 'progress', percent: (received / total) * 100 }),
    ).catch((problem) => Promise.reject(told(problem)))
  }

  installNow(): void {
    this.next = () => this.startFrom(this.waiting)
    this.options.quit()
  }

  private startFrom(version: string | null): void {
    if (!version) return
    // The one that was downloaded knows what to do if this version doesn't come up.
    const launcher = this.options.launcher ?? join(this.kept.packageOf(version), LAUNCHER)
    spawn(launcher, { detached: true, stdio: 'ignore' }).unref()
  }

  cameUp(): void {
    if (this.isUp) return
    this.isUp = true
    try {
      this.kept.cameUp()
    } catch (problem) {
      // The page waits for its answer, whatever became of the updates folder.
      console.error(problem)
    }
  }

  /** The app's last step before its process ends. */
  atEnd(): void {
    try {
      if (this.waiting) this.kept.install(this.waiting)
    } finally {
      // Somebody who restarts wants their app back, whatever happened.
      this.next?.()
    }
  }

  inApplications = inApplications

  async moveToApplications(): Promise<void> {
    this.next = await moveToApplications()
    // The moved app looks for it again, and installs it when the researcher says so.
    this.waiting = null
    this.options.quit()
  }
}

/** More than any description holds, and little enough for every machine. */
const MAX_DESCRIPTION = 64 * 1024

/** An answer's text, or null when it's too long to be a description. */
async function shortText({ body }: Response): Promise<string | null> {
  const pieces: Uint8Array[] = []
  let size = 0
  for await (const piece of body ?? []) {
    size += piece.length
    if (size > MAX_DESCRIPTION) return null
    pieces.push(piece)
  }
  return Buffer.concat(pieces).toString()
}

const unreachable = (cause: unknown): Error =>
  Object.assign(new Error('The update server can’t be reached', { cause }), { code: 'ERR_NETWORK' })

/** The words that the app tells kinds of failures apart by. */
function told(problem: unknown): unknown {
  if (problem instanceof MediaError && problem.code === 'out-of-disk')
    return new Error('ENOSPC', { cause: problem })
  if (!(problem instanceof DownloadError)) return problem
  if (problem.code === 'unreachable') return unreachable(problem)
  const words = problem.code === 'damaged' ? 'sha512 checksum mismatch' : 'Cannot find channel'
  return new Error(words, { cause: problem })
}
