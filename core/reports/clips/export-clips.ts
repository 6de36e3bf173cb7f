import { mkdir, readdir, rm, rmdir } from 'node:fs/promises'
import { basename, dirname, extname, join } from 'node:path'
import { messageOf } from '../../base/errors'
import { readAllTexts } from '../../reading/all-texts/read-all-texts'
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
  /** The exported report. */
  file?: string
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
  { dir, file: exported, cache }: ClipsTarget,
): Promise<Map<number, CutClip>> {
  const clips = new Map<number, CutClip>()
  const quotes = clipQuotes(model)
  // Also when none is left: somebody may have withdrawn their consent.
  await removeFormerClips(dir, exported)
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

/** All go but those that another report still names: `fees.docx` and `fees.pptx` share a folder. */
async function removeFormerClips(dir: string, exported = ''): Promise<void> {
  const inside = (await readdir(dir).catch(nullIfMissing)) ?? []
  const former = inside.filter((name) => CLIP_FILE.test(name))
  if (former.length === 0) return
  const others = (await readdir(dirname(dir))).filter(
    (name) =>
      /\.(?:pdf|pptx|docx)$/i.test(name) &&
      name !== basename(exported) &&
      basename(clipsFolder(name)) === basename(dir),
  )
  const said = await Promise.all(others.map((name) => wordsIn(join(dirname(dir), name))))
  for (const name of former) {
    const label = lettersOf(basename(name, extname(name)))
    // One that can't be read may name any.
    if (!said.some((words) => !words || words.includes(label))) await rm(join(dir, name))
  }
}

const wordsIn = async (report: string): Promise<string> =>
  lettersOf((await readAllTexts(report)).flatMap(({ lines }) => lines).join(' '))

/** A clip is `Clip 1 · S03, 12:21` in a report, and `Clip 1 - S03 12.21` in its folder. */
const lettersOf = (text: string): string => text.replace(/[^\p{L}\p{N}]+/gu, '')

/** `Clip 1 - S03 12.21.mp4` */
function clipName(quote: QuotePart): string {
  const clip = quote.clip!
  const said = [quote.who || 'Unattributed', quote.at].filter(Boolean).join(' ')
  return `Clip ${clip.n} - ${said}`.replace(/[\\/:*?"<>|]+/g, '.').concat(`.${clipExtension(clip)}`)
}
