/*
 * Two hooks feed the sidebar: one reads its sections and file rows from the Workspace, the other
 * holds the paths that are lit at the moment. Files are read only while they show, and again when
 * they come back into view. Change events are widened to the folders above each path before they
 * light up, so a change also shows on its parents.
 */
import { useEffect, useMemo, useRef, useState } from 'react'
import type { ExplorerItem, ExplorerSection } from '../../../core/kernel/model/explorer'
import type { ChangeEvent } from '../../../core/kernel/model/files'
import { useWorkspaceData } from '../../kit/use-workspace-data'
import { onWorkspaceChange } from '../../kit/workspace-changes'
import { fileRow } from './rows'

const FLASH_MS = 1600

/**
 * What the sidebar lists. The whole file tree is read only while it shows: with
 * thousands of files it is most of the work.
 */
export function useExplorerData(root: string | undefined, ready: boolean, filesShown: boolean) {
  const sections = useWorkspaceData<ExplorerSection[]>(
    async (quillmoor) => (root === undefined ? [] : quillmoor.workspace.explorer()),
    [root, ready],
  )
  const files = useWorkspaceData<ExplorerItem[] | null>(
    async (quillmoor) => {
      // Null means that the files were not read, unlike the empty list of a Workspace with nothing
      // in it.
      if (root === undefined || !filesShown) return null
      return (await quillmoor.workspace.tree()).children?.map(fileRow) ?? []
    },
    [root, ready],
    { when: () => filesShown },
  )
  const { reload } = files
  const shownBefore = useRef(filesShown)
  // The loader's inputs leave out `filesShown`, so the step from hidden to shown has to ask for a
  // reload here. The ref keeps a mount with files already shown from asking twice.
  useEffect(() => {
    if (filesShown && !shownBefore.current) reload()
    shownBefore.current = filesShown
  }, [filesShown, reload])
  return { sections: sections.data, files: files.data }
}

/** Paths that light up for a moment because something in them changed. */
export function useFlashes(): [ReadonlySet<string>, (paths: Iterable<string>) => void] {
  const [flashing, setFlashing] = useState<ReadonlySet<string>>(new Set())
  const flash = useMemo(
    () => (paths: Iterable<string>) => {
      const lit = new Set(paths)
      if (lit.size === 0) return
      setFlashing((now) => new Set([...now, ...lit]))
      setTimeout(() => {
        // Takes out the paths of this call alone, so other paths lit in the meantime stay.
        setFlashing((now) => new Set([...now].filter((path) => !lit.has(path))))
      }, FLASH_MS)
    },
    [],
  )
  useEffect(() => onWorkspaceChange((changes) => flash(touched(changes))), [flash])
  return [flashing, flash]
}

/** What changed, with each folder above it. */
export function touched(changes: readonly ChangeEvent[]): Set<string> {
  const paths = new Set<string>()
  for (const { kind, path } of changes) {
    if (kind !== 'removed') for (const each of pathAndFolders(path)) paths.add(each)
  }
  return paths
}

/**
 * 'a/b/c.md' gives 'a', 'a/b' and 'a/b/c.md'.
 */
export const pathAndFolders = (path: string): string[] =>
  path.split('/').map((_, index, parts) => parts.slice(0, index + 1).join('/'))
