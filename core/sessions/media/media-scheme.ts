import { stat } from 'node:fs/promises'
import { extensionOf } from '../../base/text'
import type { Workspace } from '../../kernel/model/workspace'
import { runResearch } from '../../records/run-research'
import { streamFile } from '../../system/read-file'
import { COPY_KINDS } from '../model/playable'
import { type PlayerCopies, playedOf } from './player-copies'

export interface MediaRequest {
  /** `quillmoor-media://recording/<Session>`, with `copy=` for one of it, or `quillmoor-media://clip/<Note>`. */
  url: string
  /** The request's Range header. */
  range: string | null
}

export interface MediaAnswer {
  status: number
  headers: Record<string, string>
  body: AsyncIterable<Uint8Array> | Uint8Array | string | null
}

/** Clips of quoted Notes, which reports keep. */
export interface ClipSource<Clip = unknown> {
  /** Null for a Note that isn't a clip, or can't play. */
  clipOf(workspace: Workspace, note: string): Promise<Clip | null>
  /** The cut clip's file. */
  file(clip: Clip): Promise<string>
  /** PNG of a video clip's middle, or of an audio clip's waveform in the colour (`#2b4c7e`). */
  picture(clip: Clip, colour: string): Promise<Uint8Array | null>
}

const WAVEFORM_COLOUR = '2b4c7e'
const RETRY_SECONDS = '5'

const TYPES: Record<string, string> = {
  mp4: 'video/mp4',
  m4v: 'video/mp4',
  // Players take the MP4 streams in these when they are called MP4.
  mov: 'video/mp4',
  '3gp': 'video/mp4',
  webm: 'video/webm',
  mkv: 'video/webm',
  m4a: 'audio/mp4',
  aac: 'audio/aac',
  mp3: 'audio/mpeg',
  wav: 'audio/wav',
  ogg: 'audio/ogg',
  oga: 'audio/ogg',
  opus: 'audio/ogg',
  flac: 'audio/flac',
}

const mediaType = (file: string): string =>
  TYPES[extensionOf(file).slice(1)] ?? 'application/octet-stream'

const failure = (status: number, body: string, headers = {}): MediaAnswer => ({
  status,
  headers,
  body,
})
const notFound = (): MediaAnswer => failure(404, 'Not found')

/** Answers the page's player from the open Workspace; whatever fails is a status. */
export async function serveMedia(
  workspace: Workspace | null,
  request: MediaRequest,
  clips: ClipSource | null = null,
  copies: PlayerCopies | null = null,
): Promise<MediaAnswer> {
  const address = parseAddress(request.url)
  if (!workspace || !address) return notFound()
  if (address.host === 'recording') return serveRecording(workspace, copies, address, request.range)
  if (address.host === 'clip' && clips) return serveClip(workspace, clips, address, request.range)
  return notFound()
}

interface Address {
  host: string
  parts: string[]
  query: URLSearchParams
}

function parseAddress(address: string): Address | null {
  try {
    const { hostname, pathname, searchParams } = new URL(address)
    const parts = pathname.slice(1).split('/').map(decodeURIComponent)
    return { host: hostname, parts, query: searchParams }
  } catch {
    return null // no address, or a broken escape in it
  }
}

async function serveRecording(
  workspace: Workspace,
  copies: PlayerCopies | null,
  { parts, query }: Address,
  range: string | null,
): Promise<MediaAnswer> {
  const ref = parts.join('/')
  const session = await runResearch(workspace, 'readSession', ref).catch(() => null)
  const recording = session?.recording
  if (!recording || recording.missing) return notFound()
  if (recording.place !== 'here') {
    void runResearch(workspace, 'downloadRecording', ref).catch(() => undefined)
    return failure(503, 'downloading', { 'retry-after': RETRY_SECONDS })
  }
  // One address is always the same file: the player puts it together from many answers.
  const kind = COPY_KINDS.find((kind) => kind === query.get('copy'))
  if (!kind || !copies) return fileResponse(recording.absolutePath, range)
  const played = await playedOf(workspace, session)
  const copy = await copies.file(played, kind).catch(() => null)
  return copy === null ? notFound() : fileResponse(copy, range)
}

async function serveClip(
  workspace: Workspace,
  clips: ClipSource,
  { parts: [note = '', picture], query }: Address,
  range: string | null,
): Promise<MediaAnswer> {
  const clip = await clips.clipOf(workspace, note).catch(() => null)
  if (clip === null) return notFound()
  try {
    if (picture !== 'waveform') return await fileResponse(await clips.file(clip), range)
    const colour = (query.get('colour') ?? WAVEFORM_COLOUR).replace(/[^0-9a-f]/gi, '').slice(0, 6)
    const body = await clips.picture(clip, `#${colour}`)
    return body ? { status: 200, headers: { 'content-type': 'image/png' }, body } : notFound()
  } catch {
    return failure(500, 'Could not cut the clip')
  }
}

/** One file, or the one range of it that was asked for. */
export async function fileResponse(file: string, range: string | null): Promise<MediaAnswer> {
  const found = await stat(file).catch(() => null)
  if (!found?.isFile()) return notFound()
  const { size } = found
  const headers = { 'content-type': mediaType(file), 'accept-ranges': 'bytes' }
  if (range === null) {
    const body = size > 0 ? bytesOf(file, 0, size - 1) : null
    return { status: 200, headers: { ...headers, 'content-length': `${size}` }, body }
  }
  const asked = rangeOf(range, size)
  if (!asked) return { status: 416, headers: { 'content-range': `bytes */${size}` }, body: null }
  const { start, end } = asked
  return {
    status: 206,
    headers: {
      ...headers,
      'content-length': `${end - start + 1}`,
      'content-range': `bytes ${start}-${end}/${size}`,
    },
    body: bytesOf(file, start, end),
  }
}

/** Opened only once somebody reads, so that an answer nobody takes holds no file. */
async function* bytesOf(file: string, start: number, end: number): AsyncGenerator<Uint8Array> {
  yield* await streamFile(file, { start, end })
}

function rangeOf(range: string, size: number): { start: number; end: number } | null {
  const [whole, from, to] = /^bytes=(\d*)-(\d*)$/.exec(range.trim()) ?? []
  if (whole === undefined) return null
  const start = from ? Number(from) : Math.max(0, size - Number(to))
  const end = from && to ? Math.min(Number(to), size - 1) : size - 1
  return start < size && start <= end ? { start, end } : null
}
