import { nameKey } from '../../../core/base/text'
import { isNoText } from '../../kit/file-kinds'

/** The most files that the palette lists. */
const MAX_FILES = 50

/**
 * Whether the query's characters stand in the text in that order, not
 * necessarily side by side. A loop over both is several times faster than
 * searching each character, and it runs over every path on every key.
 */
export function fuzzy(text: string, query: string): boolean {
  let next = 0
  for (let at = 0; at < text.length && next < query.length; at++) {
    if (text.charCodeAt(at) === query.charCodeAt(next)) next++
  }
  return next === query.length
}

/** A Workspace's paths, folded once: they are searched on every key. */
export interface FileIndex {
  paths: readonly string[]
  folded: readonly string[]
}

/** A recording opens with its Session. */
export function indexFiles(all: readonly string[]): FileIndex {
  const paths = all.filter((path) => !isNoText(path))
  return { paths, folded: paths.map(nameKey) }
}

const isNamed = (path: string, name: string): boolean =>
  path.endsWith(name) && (path.length === name.length || path.at(-1 - name.length) === '/')

/** Files of that very name, and the first others that match; none for an empty query. */
function matchFiles(
  { paths, folded }: FileIndex,
  query: string,
): [named: string[], rest: string[]] {
  const [named, rest]: [string[], string[]] = [[], []]
  if (query === '') return [named, rest]
  for (let at = 0; at < folded.length && named.length < MAX_FILES; at++) {
    if (isNamed(folded[at]!, query)) named.push(paths[at]!)
    else if (rest.length < MAX_FILES && fuzzy(folded[at]!, query)) rest.push(paths[at]!)
  }
  return [named, rest.slice(0, MAX_FILES - named.length)]
}

export interface PaletteEntry {
  id: string
  label: string
  /** Does the same; written as in `Cmd+Shift+N`. */
  key?: string
  detail?: string
  file?: true
  run(): void
}

interface Findable {
  commands: readonly PaletteEntry[]
  files: FileIndex
  onOpenFile(path: string): void
}

/** What the palette lists for a query: a file of that very name, then commands, then other files. */
export function findEntries(
  query: string,
  { commands, files, onOpenFile }: Findable,
): PaletteEntry[] {
  const folded = nameKey(query)
  const [named, others] = matchFiles(files, folded).map((paths) =>
    paths.map((path) => ({
      id: `file:${path}`,
      label: path,
      file: true as const,
      run: () => onOpenFile(path),
    })),
  ) as [PaletteEntry[], PaletteEntry[]]
  const found = commands.filter(({ label }) => fuzzy(label.toLowerCase(), folded))
  return [...named, ...found, ...others]
}
