import { basename } from '../../base/text'

/** A file that one commit changed, by the ids of its versions; null where it has none. */
interface ChangedFile {
  path: string
  before: string | null
  after: string | null
}

/** What a commit changed, without files that only went along with a renamed folder. */
export function withoutMoves(files: readonly ChangedFile[]): ChangedFile[] {
  const gone = files.filter(({ after }) => after === null)
  const take = (isIt: (file: ChangedFile) => boolean) => {
    const place = gone.findIndex(isIt)
    return place < 0 ? null : gone.splice(place, 1)[0]!
  }
  const added = files.filter(({ before }) => before === null)
  const moved = new Set(added.filter(({ after }) => take(({ before }) => before === after)))
  const isMoved = moved.size > 0
  // The Study's own file is written anew with its name.
  const left = files.flatMap((file) => {
    if (file.after === null || moved.has(file)) return []
    const from =
      isMoved && file.before === null
        ? take(({ path }) => basename(path) === basename(file.path))
        : null
    return [from ? { ...file, before: from.before } : file]
  })
  return [...left, ...gone]
}
