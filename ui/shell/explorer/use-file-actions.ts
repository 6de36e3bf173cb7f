import { useEffect, useState } from 'react'
import { dirname } from '../../../core/base/text'
import type { View } from '../../../core/kernel/model/navigation'
import { quillmoor } from '../../bridge/quillmoor'
import type { Naming, Renamed } from './tree'
import { enterRow } from './use-tree-keys'

interface FileActionsInput {
  root: string | undefined
  /** Shows the inside of a folder, where a new entry is about to be named. */
  onShowFolder(path: string): void
  onOpenFile(path: string): void
  onRenamed(from: string, to: string): void
  /** What the sidebar lists at a path, and below it. */
  recordsAt(path: string): View[]
  /** A file or folder lies in the Trash since then, with these records. */
  onTrashed(path: string, at: number, records: View[]): void
  onAskAgent(path: string): void
  onRunSkill(path: string): void
  onError(problem: unknown): void
}

const within = (folder: string, name: string) => (folder ? `${folder}/${name}` : name)

/** What a row's menu does to its file or folder, and the name field that some of it opens. */
export function useFileActions(input: FileActionsInput) {
  const { root, onError } = input
  const [naming, setNaming] = useState<Naming | null>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the name was for another Workspace
  useEffect(() => setNaming(null), [root])

  const put = async (naming: Naming, name: string) => {
    if (naming.kind === 'rename' && naming.record) {
      const { command, ref, name: from } = naming.record
      if (name !== from) await quillmoor.run('research', command as 'renameStudy', ref, name, from)
      return
    }
    if (naming.kind === 'rename') {
      if (name.includes('/')) return onError('A name cannot contain "/".')
      const to = within(dirname(naming.path), name)
      if (to === naming.path) return
      await quillmoor.workspace.rename(naming.path, to)
      input.onRenamed(naming.path, to)
      // Among the others its row stands elsewhere now.
      enterRow(to)
      return
    }
    const path = within(naming.parent, name)
    if (naming.kind === 'new-folder') return quillmoor.workspace.createFolder(path)
    await quillmoor.workspace.createFile(path)
    input.onOpenFile(path)
  }
  const trying = async (work: () => unknown) => {
    try {
      await work()
    } catch (problem) {
      onError(problem)
    }
  }

  const rename = (item: Renamed) => setNaming({ kind: 'rename', ...item })
  /** Asks first. */
  const trash = (path: string) =>
    trying(async () => {
      // By then the sidebar may not list them any more.
      const records = input.recordsAt(path)
      const at = await quillmoor.workspace.trash(path)
      if (at !== null) input.onTrashed(path, at, records)
    })

  return {
    naming,
    startNaming: setNaming,
    /** Null: the field was left without a name. */
    endNaming(typed: string | null): void {
      setNaming(null)
      const name = typed?.trim()
      if (name && naming) trying(() => put(naming, name))
    },
    rename,
    trash,
    openMenu: (item: Renamed, kind: 'file' | 'dir') =>
      trying(async () => {
        const { path } = item
        const action = await quillmoor.workspace.itemMenu(path, kind)
        if (action === 'new-file' || action === 'new-folder') {
          input.onShowFolder(path)
          setNaming({ kind: action, parent: path })
        } else if (action === 'rename') rename(item)
        else if (action === 'delete') await trash(path)
        else if (action === 'ask-agent') input.onAskAgent(path)
        else if (action === 'run-skill') input.onRunSkill(path)
      }),
  }
}
