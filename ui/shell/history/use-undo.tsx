import { type ReactNode, useState } from 'react'
import { createChain } from '../../../core/base/chain'
import { basename } from '../../../core/base/text'
import type { HistoryEntry, HistoryFile, UndoConflict } from '../../../core/kernel/model/history'
import type { View } from '../../../core/kernel/model/navigation'
import { onlyCopiesText } from '../../../core/kernel/model/undo-words'
import { NOTES_FILE } from '../../../core/records/model/paths'
import { quillmoor } from '../../bridge/quillmoor'
import { bringBackSince } from '../../kit/given-up'
import { isEditing, takeBack } from '../../kit/own-undo'
import { useStable } from '../../kit/use-stable'
import { listedRecords, takenBack } from '../navigation/listed-records'
import type { Notices } from '../state/use-notices'
import { latestOwn } from './latest-own'
import { UndoConflictDialog } from './UndoConflictDialog'

export interface Undo {
  /** The key: what was just typed in a text field, else the latest own change. */
  undo(): void
  undoLatest(): void
  undoEntry(id: string, force?: boolean): void
  dialog: ReactNode
}

interface UndoInput {
  /** False until the Workspace is set up. */
  ready: boolean
  notices: Notices
  /** The making of a record was taken back, and where it had been made from another, that is back. */
  onGone(record: View, from?: View): void
  onFileGone(path: string): void
}

/** The first Note makes a file too, but no page. */
const makesRecord = ({ kind, path }: HistoryFile): boolean =>
  kind === 'added' && basename(path) !== NOTES_FILE

/** Null where they can't be told: the undo doesn't depend on it. */
const records = () => quillmoor.workspace.explorer().then(listedRecords, () => null)

/** Taking back changes to the Workspace. */
export function useUndo({ ready, notices, onGone, onFileGone }: UndoInput): Undo {
  const { showInfo, failed } = notices
  const [asking, ask] = useState<{ entry: HistoryEntry; conflicts: UndoConflict[] } | null>(null)

  const undoEntry = useStable(async (id: string, force?: boolean) => {
    try {
      const asked = (await quillmoor.history.list()).find((each) => each.id === id)
      // The window may not have heard yet of what was just made.
      const before = asked?.files.some(makesRecord) ? await records() : null
      const outcome = await quillmoor.history.undo(id, force)
      if (outcome.undone) {
        ask(null)
        const { entry, onlyCopies } = outcome
        const undid = `Undid “${entry.label}”`
        showInfo(onlyCopies ? `${undid}. ${onlyCopiesText(onlyCopies)}` : undid)
        const undo = (await quillmoor.history.list()).find(({ undoes }) => undoes === id)
        for (const { kind, path } of undo?.files ?? []) if (kind === 'deleted') onFileGone(path)
        const after = before && (await records())
        if (!undo || !after) return
        const { gone, from } = takenBack(before, after, undo)
        for (const record of gone) onGone(record, from)
        return
      }
      const entry = (await quillmoor.history.list()).find((each) => each.id === id)
      if (entry) ask({ entry, conflicts: outcome.conflicts })
    } catch (problem) {
      ask(null)
      failed(problem)
    }
  })
  // Pressed again, it takes back the change before: the list has to know of the last one.
  const [steps] = useState(createChain)
  const undoLatest = useStable(() => {
    if (!ready) return
    const step = async () => {
      const entry = latestOwn(await quillmoor.history.list())
      if (bringBackSince(entry ? Date.parse(entry.at) : 0)) return
      if (entry) await undoEntry(entry.id)
      else showInfo('Nothing of yours to undo')
    }
    steps.run(step).catch(failed)
  })
  const undo = useStable(() => {
    if (!isEditing()) undoLatest()
    else if (!takeBack()) quillmoor.history.nativeUndo().catch(failed)
  })

  return {
    undo,
    undoLatest,
    undoEntry,
    dialog: asking && (
      <UndoConflictDialog
        {...asking}
        onClose={() => ask(null)}
        onForce={() => undoEntry(asking.entry.id, true)}
      />
    ),
  }
}
