import { dirname } from '../../../base/text'
import { NOTES_FILE } from '../../../records/model/paths'
import { mergeWork } from '../../merge/merge-work'
import { readBlobs } from '../read-blobs'
import type { Repository } from '../repository'
import { writeTexts } from './merge-texts'
import { blobOf, type Files } from './record-folders'
import type { Three } from './record-places'

const DOCUMENT = /^studies\/[^/]+\/sources\/[^/]+\/original\.[^/]+$/
const SESSION = /^studies\/[^/]+\/sessions\/[^/]+\/original-transcript\.[^/]+$/

/**
 * The same sides, but where one made a Session of a Document while the other wrote Notes on it, those go
 * along: else a pick would lose them, or keep both with the same Notes. The app then finds their lines.
 */
export async function notesOfConverted(
  repo: Repository,
  [base, our, their]: Three<Files>,
): Promise<Three<Files>> {
  const [ours, theirs] = [new Map(our), new Map(their)]
  for (const [path, original] of base) {
    if (!DOCUMENT.test(path) || ours.has(path) === theirs.has(path)) continue
    const [converting, writing] = ours.has(path) ? [theirs, ours] : [ours, theirs]
    const notes = `${dirname(path)}/${NOTES_FILE}`
    if (!isOnlyChange(notes, base, writing)) continue
    // A copy of the same file tells where it went.
    const session = [...converting].find(
      ([file, version]) => version === original && SESSION.test(file) && !base.has(file),
    )
    if (!session) continue
    const own = `${dirname(session[0])}/${NOTES_FILE}`
    const versions = [base.get(notes), converting.get(own), writing.get(notes)]
    const blobs = await readBlobs(
      repo,
      versions.flatMap((version) => (version ? [blobOf(version)] : [])),
    )
    const [old, moved, written] = versions.map((version) =>
      version ? `${blobs.get(blobOf(version)) ?? ''}` : null,
    )
    const { text, open } = moved
      ? await mergeWork('mergeText', own, old ?? null, moved, written!)
      : { text: written!, open: 0 }
    if (open > 0) continue
    const [[, blob] = []] = await writeTexts(repo, new Map([[own, text]]))
    converting.set(own, `100644 ${blob}`)
    if (base.has(notes)) writing.set(notes, base.get(notes)!)
    else writing.delete(notes)
  }
  return [base, ours, theirs]
}

/** Whether that side wrote in this file, and in no other of its folder. */
function isOnlyChange(path: string, base: Files, side: Files): boolean {
  const folder = `${dirname(path)}/`
  const changed = [...side].filter(
    ([file, version]) => file.startsWith(folder) && base.get(file) !== version,
  )
  return changed.length === 1 && changed[0]![0] === path
}
