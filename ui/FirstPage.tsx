/*
 * Shows the open Workspace's name, its topmost entries and the text of the file last clicked. The
 * Workspace in state drives the tree, which loads once there is one and again on each change;
 * folders are listed but can't be clicked.
 */
import { useEffect, useState } from 'react'
import type { WorkspaceInfo } from '../app/bridge/channels'
import type { TreeNode } from '../core/kernel/model/files'
import { errorText } from './bridge/error-text'
import { quillmoor } from './bridge/quillmoor'

/** A folder's files and the text of one of them: the road from a click to a file and back. */
export function FirstPage() {
  const [workspace, setWorkspace] = useState<WorkspaceInfo | null>(null)
  const [tree, setTree] = useState<TreeNode | null>(null)
  const [text, setText] = useState('')

  // Asks for the Workspace that is already open and also listens for later ones. What the
  // subscription returns is handed to React as the cleanup.
  useEffect(() => {
    void quillmoor.workspace.current().then(setWorkspace)
    return quillmoor.workspace.onOpened(setWorkspace)
  }, [])
  useEffect(() => {
    if (!workspace) return
    const load = () => void quillmoor.workspace.tree().then(setTree)
    load()
    return quillmoor.workspace.onChanged(load)
  }, [workspace])

  // A failed read ends in the same place as the text, so the message replaces the former file.
  const show = (path: string) =>
    quillmoor.workspace.readFile(path).then(setText, (problem) => setText(errorText(problem)))
  return (
    <main>
      <h1>{workspace?.name ?? 'No Workspace is open'}</h1>
      <button type="button" onClick={() => void quillmoor.workspace.openDialog()}>
        Open a folder…
      </button>
      <ul>
        {tree?.children?.map(({ path, kind }) => (
          <li key={path}>
            <button type="button" disabled={kind === 'dir'} onClick={() => void show(path)}>
              {path}
            </button>
          </li>
        ))}
      </ul>
      <pre>{text}</pre>
    </main>
  )
}
