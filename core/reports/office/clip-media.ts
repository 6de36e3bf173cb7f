/*
 * Turns the cut clips into what an office file can hold, keyed by the clip's number. For a Word
 * file it passes on just the still picture; for any other format it also needs the bytes of a
 * video, which it reads from an .mp4 or makes from the sound and its picture in a temporary
 * folder. A clip whose video can't be made is left out of the map and adds a line to the caller's
 * problems.
 */
import { rm } from 'node:fs/promises'
import { extname, join } from 'node:path'
import { pictureVideo } from '../../sessions/media/cut-clip'
import { readFile } from '../../system/read-file'
import { temporaryFolderFor } from '../../system/temporary-folders'
import type { CutClip } from '../clips/export-clips'
import type { OfficeFormat } from '../model/report-summary'
import { sizeOf } from '../render/images'
import type { ClipMedia, Clips, OfficeImage } from './office-media'

/** What of the cut clips goes into the file; what can't is told and stays in their folder. */
export async function clipMedia(
  clips: ReadonlyMap<number, CutClip>,
  format: OfficeFormat,
  problems: string[],
): Promise<Clips> {
  const media = new Map<number, ClipMedia>()
  for (const [n, { file, picture }] of clips) {
    const data = format === 'docx' ? null : await slideVideo(file, picture)
    // In a Word file null data is expected, so the clip is kept; elsewhere null means that no
    // video could be made.
    if (data || format === 'docx') media.set(n, { data, picture: picture && pngImage(picture) })
    else
      problems.push(
        `Clip ${n} couldn't go into the deck, so it shows as a quote there; it is still in the clips folder.`,
      )
  }
  return media
}

function pngImage(data: Uint8Array): OfficeImage | null {
  // Without a size from sizeOf the picture is dropped and the clip goes on without one.
  const size = sizeOf(data)
  return size && { type: 'png', data, ...size }
}

/** PowerPoint plays sound as a video of its picture. Null when that can't be made. */
const slideVideo = (file: string, picture: Uint8Array | null): Promise<Uint8Array | null> =>
  extname(file) === '.mp4' ? readFile(file) : waveformVideo(picture, file).catch(() => null)

async function waveformVideo(picture: Uint8Array | null, audio: string): Promise<Uint8Array> {
  const folder = await temporaryFolderFor('clip')
  try {
    const video = join(folder, 'clip.mp4')
    await pictureVideo(picture, audio, video)
    // The await matters: without it the finally below would remove the folder while the video is
    // still being read.
    return await readFile(video)
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}
