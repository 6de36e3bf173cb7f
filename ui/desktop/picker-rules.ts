import type { FileFilter, FolderEntry } from '../../app/bridge/channels/desktop'
import { extensionOf } from '../../core/base/text'

const fits = (name: string, { extensions }: FileFilter): boolean =>
  extensions.some((ending) => ending === '*' || `.${ending}` === extensionOf(name))

/** Folders always show: the file may be inside. */
export const shownEntries = (
  entries: readonly FolderEntry[],
  filter: FileFilter | undefined,
  foldersOnly: boolean,
): FolderEntry[] =>
  entries.filter(({ name, folder }) => folder || (!foldersOnly && (!filter || fits(name, filter))))

export const joined = (folder: string, name: string): string =>
  name.startsWith('/') || name.startsWith('~') ? name : `${folder.replace(/\/$/, '')}/${name}`

/** The name to save under, with the filter's ending unless one of them was typed. */
export function nameWithEnding(name: string, filter: FileFilter | undefined): string {
  const trimmed = name.trim()
  const [ending] = filter?.extensions ?? []
  return !trimmed || !filter || fits(trimmed, filter) ? trimmed : `${trimmed}.${ending}`
}
