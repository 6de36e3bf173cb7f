/*
 * Turns the source that a report gives for an image into a file of its Study, or into a problem
 * that says how to mend it. The place is first worked out from the text alone, then looked up on
 * disk, and the first check that fails ends the work. Problems come back as values instead of
 * being thrown, so a caller must look for the `problem` key before it uses the path.
 */
import { posix } from 'node:path'
import { extensionOf } from '../../base/text'
import { fileInside } from '../../records/files/file-inside'
import { studyOfPath } from '../../records/model/paths'
import type { ImageType } from '../model/report-model'

const IMAGE_TYPES: Readonly<Record<string, ImageType>> = {
  '.png': 'png',
  '.jpg': 'jpg',
  '.jpeg': 'jpg',
  '.gif': 'gif',
  '.svg': 'svg',
  '.webp': 'webp',
}
/**
 * In bytes, 15,728,640; a file of exactly this size still passes.
 */
const IMAGE_MAX_BYTES = 15 * 1024 * 1024

type Problem = { problem: string }

function decoded(src: string): string {
  try {
    return decodeURIComponent(src)
  } catch {
    // A bare percent sign, as in `50%.png`, is no valid encoding and makes the decoder throw, so
    // the name is taken as written.
    return src
  }
}

/** Where an image that a report names lies in the Workspace. */
function imagePath(reportFolder: string, src: string): { path: string; type: ImageType } | Problem {
  const study = studyOfPath(reportFolder)
  const copy = `copy the image into ${study} and give its path from the report's folder`
  const written = decoded(src.trim())
  if (/^(?:[a-z][a-z0-9+.-]*:|\/)/i.test(written))
    return { problem: `${src} is not in the Study: ${copy}, e.g. images/chart.png` }
  const path = posix.join(reportFolder, written)
  // The join has already worked out the `..` steps, so a path that climbs too far no longer begins
  // with the Study. The slash keeps `study-10` from passing for `study-1`.
  if (!path.startsWith(`${study}/`)) return { problem: `${src} is outside the Study: ${copy}` }
  const type = IMAGE_TYPES[extensionOf(path)]
  return type
    ? { path, type }
    : { problem: `${src} is not an image a report shows: use PNG, JPEG, GIF, SVG or WebP` }
}

/** The same, once its file is known to be there and part of the Study. */
export async function studyImage(
  root: string,
  reportFolder: string,
  src: string,
): Promise<{ path: string; type: ImageType; real: string } | Problem> {
  const placed = imagePath(reportFolder, src)
  if ('problem' in placed) return placed
  const study = studyOfPath(reportFolder)
  const found = await fileInside(root, study, placed.path)
  if (found === 'missing')
    return {
      problem: `there is no ${placed.path}. Copy the image there, or correct its path (it is read from the report's folder)`,
    }
  if (found === 'outside')
    return { problem: `${src} leads outside the Study. Copy the image into ${study}` }
  if (found.bytes > IMAGE_MAX_BYTES)
    return { problem: `${src} is larger than 15 MB. Save a smaller copy` }
  return { ...placed, real: found.real }
}
