import { imageSize } from 'image-size'
import { isWholeImage } from '../../base/whole-image'
import { drawsTooMuch } from '../../system/heavy-drawing'
import { readFile } from '../../system/read-file'
import type { ParsedPart } from '../file/parse-report'
import { studyImage } from '../file/study-images'
import type { ImagePart, ImageType } from '../model/report-model'

/** For an image that doesn't say how large it is. */
const USUAL_SIZE = { width: 1600, height: 900 }

/** As it shows: phones store photos as the camera was held, and say so. Null for what is no image. */
export function sizeOf(data: Uint8Array): { width: number; height: number } | null {
  try {
    const { width, height } = imageSize(data)
    return heldAs(data) > 4 ? { width: height, height: width } : { width, height }
  } catch {
    return null
  }
}

/** A JPEG's EXIF orientation, 1 being upright; from 5 on it lies on its side. */
export const heldAs = (image: Uint8Array): number => imageSize(image).orientation ?? 1

/** The report's images by their path as written; tells which are left out. */
export async function placeImages(
  root: string,
  folder: string,
  parts: readonly ParsedPart[],
  problems: string[],
): Promise<Map<string, ImagePart>> {
  const images = new Map<string, ImagePart>()
  const seen = new Set<string>()
  for (const part of parts) {
    if (part.kind !== 'image' || seen.has(part.src)) continue
    const { src, caption } = part
    seen.add(src)
    const image = await placeImage(root, folder, src)
    if ('problem' in image)
      problems.push(`The image “${caption || src}” is left out: ${image.problem}.`)
    else images.set(src, { kind: 'image', caption, ...image })
  }
  return images
}

async function placeImage(
  root: string,
  folder: string,
  src: string,
): Promise<Omit<ImagePart, 'kind' | 'caption'> | { problem: string }> {
  const placed = await studyImage(root, folder, src)
  if ('problem' in placed) return placed
  const { path, type, real } = placed
  const data = await readFile(real).catch(() => null)
  const size = data && sizeOf(data)
  const shown = size ? typeOf(data) : type === 'svg' ? type : null
  if (!data || !shown)
    return { problem: `${path} is not a ${type.toUpperCase()} image the app can read` }
  if (!isWholeImage(data))
    return {
      problem: `${path} is damaged, as after a sync that didn't finish. Copy the image there again`,
    }
  if (shown === 'svg' && drawsTooMuch(data.toString()))
    return { problem: `${path} repeats its parts too often to be drawn. Save it as PNG` }
  const { width, height } = size?.width && size.height ? size : USUAL_SIZE
  return { path, type: shown, data, width, height }
}

const TYPES: readonly ImageType[] = ['png', 'jpg', 'gif', 'svg', 'webp']

/** What it is: pictures from the web and from phones are often named as something else. */
const typeOf = (image: Uint8Array): ImageType | null =>
  TYPES.find((type) => type === imageSize(image).type) ?? null
