/*
 * Stacks the bars about people at the same place, sharing, conflicting copies, names and a Git
 * merge. Hooks supply the conflicts and the sync view, and a bar's `onOpen` sets `overlay`, which
 * opens the matching dialog. As `overlay` holds one value, no two of these dialogs are open
 * together.
 */
import { flushSync } from 'react-dom'
import type { Shell } from '../commands/shell'
import { PresenceBar } from '../presence/PresenceTag'
import { type Presence, presentAt } from '../presence/presence'
import { useConflicts } from '../state/use-conflicts'
import type { ShellState } from '../state/use-shell'
import { useSyncView } from '../state/use-sync-view'

/** Between the tabs and the view in front: who else is here, and what needs a decision. */
export function TeamBars({
  shell: { workspace, front, slots, tabs, reveal, imports },
  state: { overlay, setOverlay, editors },
  presence,
  root,
}: {
  shell: Shell
  state: ShellState
  presence: Presence
  root: string | null
}) {
  const conflicts = useConflicts(root)
  // The hook gets `false` unless the Workspace is shared through Git.
  const view = useSyncView(workspace?.shared?.via === 'git' && workspace.shared.git)
  const merge = view?.merge ?? null
  const { ConflictBar, ConflictDialog, GitMergeBar, GitMergeDialog, NamesBar, SharingBar } = slots
  const place = front && (front.view ? { view: front.view } : { file: front.key })
  const close = () => setOverlay(null)
  const openAt = async (path: string, line: number | null) => {
    if (line === null) return reveal(path)
    // Renders before the next line runs, so that a newly opened tab's editor can be in `editors`
    // by then. With an ordinary update the lookup could come too early and the line wouldn't be
    // shown. Where there is no editor for the path, the file is opened and nothing more happens.
    flushSync(() => tabs.openFile(path))
    const editor = editors.get(path)
    await editor?.save() // waits until the text is there
    editor?.showLine(line)
  }
  return (
    <>
      {place && <PresenceBar people={presentAt(presence.others, place)} now={presence.now} />}
      {workspace && <SharingBar workspace={workspace} />}
      <ConflictBar copies={conflicts.copies} onOpen={() => setOverlay('conflicts')} />
      {overlay === 'conflicts' && (
        <ConflictDialog copies={conflicts.copies} onClose={close} onChanged={conflicts.reload} />
      )}
      <NamesBar
        view={view}
        open={overlay === 'names'}
        onOpen={() => setOverlay('names')}
        onClose={close}
        onOpenFile={openAt}
        onImport={imports.takeTable}
      />
      <GitMergeBar merge={merge} onOpen={() => setOverlay('merge')} />
      {overlay === 'merge' && <GitMergeDialog merge={merge} onClose={close} />}
    </>
  )
}
