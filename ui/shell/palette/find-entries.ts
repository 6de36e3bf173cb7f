import { extensionOf, nameKey } from '../../../core/base/text'
import { MEDIA_EXTENSIONS } from '../../../core/sessions/model/session'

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

/** What no editor shows; a recording opens with its Session. */
const NO_TEXT = new Set(
  [
    ...MEDIA_EXTENSIONS,
    'docx',
    'gif',
    'jpeg',
    'jpg',
    'pdf',
    'png',
    'pptx',
    'sav',
    'webp',
    'xlsx',
    'zip',
  ].map((extension) => `.${extension}`),
)

export function indexFiles(all: readonly string[]): FileIndex {
  const paths = all.filter((path) => !NO_TEXT.has(extensionOf(path)))
  return { paths, folded: paths.map(nameKey) }
}

export const foldQuery = nameKey

/** The first files that match; none for an empty query. */
export function matchFiles({ paths, folded }: FileIndex, query: string): string[] {
  const found: string[] = []
  if (query === '') return found
  for (let at = 0; at < folded.length && found.length < MAX_FILES; at++) {
    if (fuzzy(folded[at]!, query)) found.push(paths[at]!)
  }
  return found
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

/** What the palette lists for a query: commands first, then files. */
export function findEntries(
  query: string,
  { commands, files, onOpenFile }: Findable,
): PaletteEntry[] {
  const folded = foldQuery(query)
  return [
    ...commands.filter(({ label }) => fuzzy(label.toLowerCase(), folded)),
    ...matchFiles(files, folded).map((path) => ({
      id: `file:${path}`,
      label: path,
      file: true as const,
      run: () => onOpenFile(path),
    })),
  ]
}
