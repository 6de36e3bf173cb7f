import { sizeOf } from '../render/images'
import { drawSvg } from './draw-svg'
import type { OfficeImage } from './office-media'

/** Draws a picture (as a data URL) as PNG, in pixels; null when it can't. */
export type ToPng = (dataUrl: string, width: number, height: number) => Promise<Uint8Array | null>

export interface ImageOptions {
  /** Only the app has one: it needs a browser. */
  toPng?: ToPng
  /** What is left out is told here. */
  problems: string[]
}

/** Enough for a picture across a slide. */
const SHARP_WIDTH = 800
/** On either side: a browser draws nothing much larger. */
const MOST = 4096

/** One clear pixel. */
const BLANK_PNG = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAAC0lEQVR42mNgAAIAAAUAAen63NgAAAAASUVORK5CYII=',
  'base64',
)

/** Null for what Office can't show. `what` names the picture in a problem. */
export async function officeImage(
  url: string,
  what: string,
  { toPng, problems }: ImageOptions,
): Promise<OfficeImage | null> {
  const [, subtype, encoded] = /^data:image\/([a-z+]+);base64,(.*)$/s.exec(url) ?? []
  if (!subtype || encoded === undefined) return null
  const data = Buffer.from(encoded, 'base64')
  const size = sizeOf(data)
  if (subtype === 'png' || subtype === 'jpeg' || subtype === 'gif')
    return size && { type: subtype === 'jpeg' ? 'jpg' : subtype, data, ...size }
  if (subtype !== 'svg+xml' && subtype !== 'webp') return null

  const { width, height } = size?.width && size.height ? size : { width: 600, height: 200 }
  const scale = Math.min(Math.max(1, SHARP_WIDTH / width), MOST / Math.max(width, height))
  const pixels = (length: number) => Math.max(1, Math.round(length * scale))
  const drawn = await toPng?.(url, pixels(width), pixels(height)).catch(() => null)
  if (drawn && sizeOf(drawn)) return { type: 'png', data: drawn, width, height }
  if (subtype === 'svg+xml') {
    const png = await drawSvg(data.toString(), { width, height })
    if (!png)
      problems.push(
        `${what} is an SVG image that not every program shows; where it doesn't, its place stays empty. Save it as PNG.`,
      )
    return { type: 'svg', data, width, height, png: png ?? BLANK_PNG }
  }
  problems.push(
    `${what} is a WebP image, which PowerPoint and Word may not show, so it is left out there; use PNG or SVG.`,
  )
  return null
}
