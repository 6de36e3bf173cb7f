import { mkdir, readdir, rm, rmdir } from 'node:fs/promises'
import { basename, dirname, extname, join } from 'node:path'
import { messageOf } from '../../base/errors'
import { copyFileAtomic, replaceWith } from '../../system/atomic-file'
import { nullIfMissing } from '../../system/null-if-missing'
import { quoteWho } from '../model/part-texts'
import { clipQuotes } from '../model/report-clips'
import type { QuotePart, ReportModel } from '../model/report-model'
import type { ClipCache } from './clip-cache'
import { clipExtension, clipPicture, cutTo } from './make-clip'

/** A clip beside the exported report. */
export interface CutClip {
  file: string
  /** PNG. */
  picture: Uint8Array | null
}

export interface ClipsTarget {
  /** Where the clips go, see `clipsFolder`. */
  dir: string
  /** Only the app has one. */
  cache?: ClipCache
}

/** `readout.pptx` has its clips in `readout clips`. */
export const clipsFolder = (exported: string): string =>
  join(dirname(exported), `${basename(exported, extname(exported))} clips`)

/**
 * Cuts a report's clips into a folder, by their number. One that can't be cut is
 * told, and its quotes show without it.
 */
export async function exportClips(
  model: ReportModel,
  { dir, cache }: ClipsTarget,
): Promise<Map<number, CutClip>> {
  const clips = new Map<number, CutClip>()
  const quotes = clipQuotes(model)
  // Also when none is left: somebody may have withdrawn their consent.
  await removeFormerClips(dir)
  if (quotes.length > 0) await mkdir(dir, { recursive: true })
  const failed = new Set<number>()
  for (const quote of quotes) {
    const clip = quote.clip!
    if (clips.has(clip.n) || failed.has(clip.n)) continue
    const file = join(dir, clipName(quote))
    try {
      if (cache) await copyFileAtomic(await cache.file(clip), file)
      else await replaceWith(file, {}, (temporary) => cutTo(clip, temporary))
    } catch (problem) {
      failed.add(clip.n)
      model.problems.push(
        `Clip ${clip.n} (${quoteWho(quote)}) couldn't be cut, so it shows as a quote: ${messageOf(problem)}`,
      )
      continue
    }
    const { accent } = model.look.colours
    const picture = cache ? cache.picture(clip, accent) : clipPicture(clip, accent)
    clips.set(clip.n, { file, picture: await picture.catch(() => null) })
  }
  keepClips(model, clips)
  if (clips.size === 0) await rmdir(dir).catch(() => undefined)
  return clips
}

/** A quote whose clip isn't among these shows as any other. */
export function keepClips(model: ReportModel, clips: ReadonlyMap<number, unknown>): void {
  for (const quote of clipQuotes(model)) if (!clips.has(quote.clip!.n)) delete quote.clip
}

/** Only what `clipName` gives: somebody may keep `Clip 2 - S03 12.21 blurred.mp4` beside them. */
const CLIP_FILE = /^Clip \d+ - (?:S\d+|Stakeholder|Unattributed) (?:\d+\.)?\d{1,2}\.\d\d\.mp[34]$/

async function removeFormerClips(dir: string): Promise<void> {
  for (const name of (await readdir(dir).catch(nullIfMissing)) ?? [])
    if (CLIP_FILE.test(name)) await rm(join(dir, name))
}

/** `Clip 1 - S03 12.21.mp4` */
function clipName(quote: QuotePart): string {
  const clip = quote.clip!
  const said = [quote.who || 'Unattributed', quote.at].filter(Boolean).join(' ')
  return `Clip ${clip.n} - ${said}`.replace(/[\\/:*?"<>|]+/g, '.').concat(`.${clipExtension(clip)}`)
}
