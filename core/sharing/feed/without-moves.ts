import { basename } from '../../base/text'

/** A file that one commit changed, by the ids of its versions; null where it has none. */
interface ChangedFile {
  path: string
  before: string | null
  after: string | null
}

/**
 * What a commit changed, without files that only went along with a renamed folder; `onMove` hears
 * of each file that has another path.
 */
export function withoutMoves(
  files: readonly ChangedFile[],
  onMove?: (from: string, to: string) => void,
): ChangedFile[] {
  const gone = files.filter(({ after }) => after === null)
  const take = (to: ChangedFile, isIt: (file: ChangedFile) => boolean) => {
    const place = gone.findIndex(isIt)
    if (place < 0) return null
    const from = gone.splice(place, 1)[0]!
    onMove?.(from.path, to.path)
    return from
  }
  const added = files.filter(({ before }) => before === null)
  const moved = new Set(added.filter((file) => take(file, ({ before }) => before === file.after)))
  const isMoved = moved.size > 0
  // The Study's own file is written anew with its name.
  const left = files.flatMap((file) => {
    if (file.after === null || moved.has(file)) return []
    const from =
      isMoved && file.before === null
        ? take(file, ({ path }) => basename(path) === basename(file.path))
        : null
    return [from ? { ...file, before: from.before } : file]
  })
  return [...left, ...gone]
}
