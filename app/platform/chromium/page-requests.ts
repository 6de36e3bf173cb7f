import { extname, join, normalize, sep } from 'node:path'
import type { MediaAnswer } from '../../../core/sessions/media/media-scheme'
import { readFile } from '../../../core/system/read-file'
import type { MediaHandler } from '../platform'
import type { Browser } from './browser'

/** Never resolves anywhere, yet gives the page a secure origin and a preference store of its own. */
export const APP_ORIGIN = 'https://quillmoor.invalid'
export const APP_PAGE = `${APP_ORIGIN}/`

const MEDIA = 'quillmoor-media:'
/** Recordings seek only on an https origin, so the media scheme is sent on to this folder of ours. */
const MEDIA_FOLDER = '/media/'
/** A long recording is never read whole: the player asks again for what follows. */
const PIECE_BYTES = 1024 * 1024

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.woff2': 'font/woff2',
  '.woff': 'font/woff',
  '.json': 'application/json',
  '.map': 'application/json',
  '.wasm': 'application/wasm',
}

/** A second wall: whatever tag a text of the researcher's may bring into the page, no script of it runs. */
const ONLY_OWN_SCRIPTS = "script-src 'self'; object-src 'none'; base-uri 'none'"

interface Paused {
  requestId: string
  frameId: string
  resourceType: string
  request: { url: string; method: string; headers: Record<string, string> }
}

export interface RequestRules {
  /** The folder of the built page. */
  pageFolder: string
  /** The only address the window itself may go to; frames inside it follow `allows`. */
  page: string
  isWindow(frameId: string): boolean
  allows(url: string): boolean
  media(): MediaHandler | null
}

/**
 * Answers every request of every page, frame and worker: the app's own files and recordings from
 * here, all else only where the rules allow it.
 */
export async function answerPageRequests(browser: Browser, rules: RequestRules): Promise<void> {
  const answer = (requestId: string, { status, headers, body }: Answered) =>
    browser.send('Fetch.fulfillRequest', {
      requestId,
      responseCode: status,
      responseHeaders: Object.entries(headers).map(([name, value]) => ({ name, value })),
      body: body?.toString('base64') ?? '',
    })
  // "Blocked" would replace the app by an error page.
  const refuse = (requestId: string) =>
    browser.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' })

  browser.on('Fetch.requestPaused', async (paused: Paused) => {
    const { requestId, request } = paused
    try {
      const own = request.url.startsWith(APP_PAGE) ? new URL(request.url).pathname : null
      const leaves = paused.resourceType === 'Document' && rules.isWindow(paused.frameId)
      if (leaves && request.url !== rules.page) await refuse(requestId)
      else if (own?.startsWith(MEDIA_FOLDER))
        await answer(requestId, await mediaPiece(own, paused, rules.media()))
      else if (own !== null) await answer(requestId, await pageFile(rules.pageFolder, own))
      else if (request.url.startsWith(MEDIA)) await answer(requestId, toMediaFolder(request.url))
      else if (rules.allows(request.url)) await browser.send('Fetch.continueRequest', { requestId })
      else await refuse(requestId)
    } catch {
      // The page may have gone meanwhile, and its request with it.
      await refuse(requestId).catch(() => undefined)
    }
  })
  await browser.send('Fetch.enable', { patterns: [{ urlPattern: '*' }] })
}

interface Answered {
  status: number
  headers: Record<string, string>
  body?: Buffer
}

async function pageFile(folder: string, path: string): Promise<Answered> {
  const inside = normalize(decodeURIComponent(path)).replaceAll(sep, '/')
  const file = join(folder, inside === '/' ? 'index.html' : inside)
  const body = await readFile(file).catch(() => null)
  if (!body) return { status: 404, headers: {} }
  return {
    status: 200,
    headers: {
      'content-type': TYPES[extname(file)] ?? 'application/octet-stream',
      'content-security-policy': ONLY_OWN_SCRIPTS,
      // Names of built files change with their content.
      'cache-control': inside.startsWith('/assets/') ? 'max-age=31536000, immutable' : 'no-store',
    },
    body,
  }
}

const toMediaFolder = (url: string): Answered => ({
  status: 302,
  headers: { location: `${APP_ORIGIN}${MEDIA_FOLDER}${url.slice(MEDIA.length + 2)}` },
})

async function mediaPiece(
  path: string,
  { request }: Paused,
  handler: MediaHandler | null,
): Promise<Answered> {
  if (!handler || request.method !== 'GET') return { status: 404, headers: {} }
  const { search } = new URL(request.url)
  const range = Object.entries(request.headers).find(([name]) => name.toLowerCase() === 'range')
  const answer = await handler({
    url: `${MEDIA}//${path.slice(MEDIA_FOLDER.length)}${search}`,
    range: range ? onePiece(range[1]) : null,
  })
  return { status: answer.status, headers: answer.headers, body: await bytesOf(answer.body) }
}

/** The part of a range that goes out at once. */
function onePiece(range: string): string {
  const asked = /^bytes=(\d+)-(\d*)$/.exec(range.trim())
  if (!asked) return range
  const start = Number(asked[1])
  const end = asked[2] ? Number(asked[2]) : Number.POSITIVE_INFINITY
  return `bytes=${start}-${Math.min(end, start + PIECE_BYTES - 1)}`
}

async function bytesOf(body: MediaAnswer['body']): Promise<Buffer | undefined> {
  if (body === null) return undefined
  if (typeof body === 'string' || body instanceof Uint8Array) return Buffer.from(body)
  const pieces: Uint8Array[] = []
  for await (const piece of body) pieces.push(piece)
  return Buffer.concat(pieces)
}
