import { type ReactNode, useState } from 'react'
import { createChain } from '../../../core/base/chain'
import { basename } from '../../../core/base/text'
import type { HistoryEntry, HistoryFile, UndoConflict } from '../../../core/kernel/model/history'
import { onlyCopiesText } from '../../../core/kernel/model/undo-words'
import { STUDY_FILE } from '../../../core/records/model/paths'
import { type Study, studyRef } from '../../../core/records/model/records'
import { quillmoor } from '../../bridge/quillmoor'
import { bringBackSince } from '../../kit/given-up'
import { isEditing, takeBack } from '../../kit/own-undo'
import { useStable } from '../../kit/use-stable'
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
  studies: readonly Study[]
  /** Gets the reference of a Study whose making was taken back. */
  onGone(study: string): void
}

const makesStudy = ({ kind, path }: HistoryFile): boolean =>
  kind === 'added' && basename(path) === STUDY_FILE

/** Taking back changes to the Workspace. */
export function useUndo({ ready, notices, studies, onGone }: UndoInput): Undo {
  const { showInfo, failed } = notices
  const [asking, ask] = useState<{ entry: HistoryEntry; conflicts: UndoConflict[] } | null>(null)

  const undoEntry = useStable(async (id: string, force?: boolean) => {
    const studyRefs = async () =>
      (await quillmoor.run('research', 'listStudies').catch(() => studies)).map(studyRef)
    try {
      // The window may not have heard yet of a Study that was just made.
      const before = await studyRefs()
      const outcome = await quillmoor.history.undo(id, force)
      if (outcome.undone) {
        ask(null)
        if (outcome.entry.files.some(makesStudy)) {
          // By now the Study may have another name, and another folder.
          const left = await studyRefs()
          for (const ref of before) if (!left.includes(ref)) onGone(ref)
        }
        const { entry, onlyCopies } = outcome
        const undid = `Undid “${entry.label}”`
        showInfo(onlyCopies ? `${undid}. ${onlyCopiesText(onlyCopies)}` : undid)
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
