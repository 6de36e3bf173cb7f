import type { Stats } from 'node:fs'
import { Writable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { streamFile } from '../system/read-file'
import { runProgram } from '../system/run-program'
import { createListeners } from './listeners'

/** Work that needs a recording to stay on this machine. */
export type FileUse = 'transcribing' | 'playing' | 'clipping'
export type FilePlace = 'here' | 'cloud' | 'downloading'

type Sizes = Pick<Stats, 'size' | 'blocks'>

const BLOCK_BYTES = 512
const EVICT_TIMEOUT_MS = 30_000
const FREE_UP_DRIVES = ['Google Drive', 'iCloud Drive']

// Of this process, by absolute path: a file is downloaded or in use whichever
// Workspace it was opened through.
const downloads = new Map<string, Promise<void>>()
const uses = new Map<string, FileUse[]>()
const placeChanged = createListeners<[path: string]>()

/** A synced drive's file whose content is still in the cloud. */
const isPlaceholder = ({ size, blocks }: Sizes): boolean => size > 0 && blocks === 0

export const whereaboutsOf = (path: string, sizes: Sizes): FilePlace =>
  downloads.has(path) ? 'downloading' : isPlaceholder(sizes) ? 'cloud' : 'here'

/** How much of a file has arrived; null when all of it or nothing has. */
export function downloadedShare({ size, blocks }: Sizes): number | null {
  const share = size > 0 ? (blocks * BLOCK_BYTES) / size : 0
  return share > 0 && share < 1 ? share : null
}

/** Reading a placeholder through makes its drive fetch it. Callers share one read. */
export function download(path: string): Promise<void> {
  const running = downloads.get(path)
  if (running) return running
  const nowhere = new Writable({ write: (_chunk, _encoding, done) => done() })
  const reading = streamFile(path)
    .then((content) => pipeline(content, nowhere))
    .finally(() => {
      downloads.delete(path)
      placeChanged.tell(path)
    })
  downloads.set(path, reading)
  return reading
}

const EVICT_SCRIPT = `
ObjC.import('Foundation')
function run(args) {
  const file = $.NSURL.fileURLWithPath(args[0])
  return $.NSFileManager.defaultManager.evictUbiquitousItemAtURLError(file, null) ? 'ok' : 'fail'
}`

/** Asks the drive to keep a file in the cloud only. Gives whether it did; never fails. */
export async function evict(path: string): Promise<boolean> {
  if (process.platform !== 'darwin') return false
  const { code, out } = await runProgram(
    '/usr/bin/osascript',
    ['-l', 'JavaScript', '-e', EVICT_SCRIPT, path],
    { timeoutMs: EVICT_TIMEOUT_MS },
  )
  const freed = code === 0 && out.toString().trim() === 'ok'
  if (freed) placeChanged.tell(path)
  return freed
}

/** Why the app can't free up files of a drive, or null when it can. */
export const freeUpUnsupported = (drive: string): string | null =>
  FREE_UP_DRIVES.includes(drive) ? null : `Use Finder → Remove Download for this drive (${drive}).`

export const onPlaceChanged = (listener: (path: string) => void): (() => void) =>
  placeChanged.add(listener)

/** Gives the function that ends the use. */
export function markInUse(path: string, use: FileUse): () => void {
  uses.set(path, [...(uses.get(path) ?? []), use])
  let released = false
  return () => {
    if (released) return
    released = true
    const left = [...(uses.get(path) ?? [])]
    left.splice(left.indexOf(use), 1)
    if (left.length > 0) uses.set(path, left)
    else uses.delete(path)
  }
}

export async function whileInUse<T>(
  path: string,
  use: FileUse,
  step: () => T | Promise<T>,
): Promise<T> {
  const release = markInUse(path, use)
  try {
    return await step()
  } finally {
    release()
  }
}

/** What a file is needed for, the longest use first; null when it can be freed up. */
export const useOf = (path: string): FileUse | null => uses.get(path)?.[0] ?? null
