import { stat } from 'node:fs/promises'
import { join } from 'node:path'
import { downloadFile, type OnDownload } from '../download-file'
import type { Model } from './model-table'

export interface EnsureOptions {
  signal?: AbortSignal
  onProgress?: OnDownload
}

/** A download under way, and everybody who waits for it. */
interface Download {
  path: Promise<string>
  stop: AbortController
  waiters: number
  listeners: Set<OnDownload>
}

/** The models on this machine, and the way to those still missing. */
export class ModelStore {
  private readonly downloads = new Map<string, Download>()

  constructor(
    readonly dir: string,
    private readonly get: typeof fetch = fetch,
  ) {}

  path(model: Model): string {
    return join(this.dir, model.file)
  }

  async has(model: Model): Promise<boolean> {
    const found = await stat(this.path(model)).catch(() => null)
    return found?.isFile() === true && found.size === model.bytes
  }

  async missingBytes(models: readonly Model[]): Promise<number> {
    const missing = await Promise.all(
      models.map(async (model) => ((await this.has(model)) ? 0 : model.bytes)),
    )
    return missing.reduce((sum, bytes) => sum + bytes, 0)
  }

  /** Gives the model's path once it is there. Callers in need of one model share its download. */
  async ensure(model: Model, options: EnsureOptions = {}): Promise<string> {
    const { signal, onProgress } = options
    if (await this.has(model)) return this.path(model)
    signal?.throwIfAborted()
    const download = this.downloads.get(model.file)
    if (download?.stop.signal.aborted) {
      // It is still closing the partial file that the next attempt goes on with, or has it all.
      await download.path.catch(() => undefined)
      return this.ensure(model, options)
    }
    return waitFor(download ?? this.start(model), signal, onProgress)
  }

  private start(model: Model): Download {
    const stop = new AbortController()
    const listeners = new Set<OnDownload>()
    const path = downloadFile(model, this.path(model), this.get, stop.signal, (progress) => {
      for (const listener of listeners) listener(progress)
    }).finally(() => this.downloads.delete(model.file))
    path.catch(() => undefined) // everybody may have left
    const download = { path, stop, listeners, waiters: 0 }
    this.downloads.set(model.file, download)
    return download
  }
}

/** A caller that cancels leaves at once; the last one to leave stops the download. */
async function waitFor(
  download: Download,
  signal: AbortSignal | undefined,
  onProgress: OnDownload | undefined,
): Promise<string> {
  download.waiters++
  if (onProgress) download.listeners.add(onProgress)
  let leave: () => void = () => undefined
  const left = new Promise<never>((_, reject) => {
    leave = () => reject(signal?.reason)
  })
  signal?.addEventListener('abort', leave, { once: true })
  try {
    if (signal?.aborted) leave()
    return await Promise.race([download.path, left])
  } finally {
    signal?.removeEventListener('abort', leave)
    if (onProgress) download.listeners.delete(onProgress)
    if (--download.waiters === 0) download.stop.abort()
  }
}
