import { type ReactNode, useRef, useState } from 'react'
import { createChain } from '../../../core/base/chain'
import { isKind } from '../../../core/base/errors'
import { isWithin } from '../../../core/base/moved-path'
import { basename } from '../../../core/base/text'
import type { TreeNode } from '../../../core/kernel/model/files'
import type { HistoryEntry, HistoryFile, UndoConflict } from '../../../core/kernel/model/history'
import type { View } from '../../../core/kernel/model/navigation'
import { changeName, onlyCopiesText } from '../../../core/kernel/model/undo-words'
import { NOTES_FILE } from '../../../core/records/model/paths'
import { quillmoor } from '../../bridge/quillmoor'
import { actsDone } from '../../bridge/transport'
import { bringBackSince } from '../../kit/given-up'
import { keptFor } from '../../kit/kept'
import { isEditing, takeBack } from '../../kit/own-undo'
import { useStable } from '../../kit/use-stable'
import { listedRecords, takenBack } from '../navigation/listed-records'
import type { Notices } from '../state/use-notices'
import { latestOwnFirst } from './latest-own'
import { UndoConflictDialog } from './UndoConflictDialog'

export interface Undo {
  /** The key: what was just typed in a text field, else the latest own change. */
  undo(): void
  undoLatest(): void
  undoEntry(id: string, force?: boolean): void
  /** It went to the Trash then: who undoes that means no other change. */
  trashed(path: string, at: number): void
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

const isIn = (node: TreeNode, path: string): boolean =>
  node.path === path ||
  (node.children ?? []).some((child) => isWithin(child.path, path) && isIn(child, path))

/** What was done right before the key may reach the History after it. */
const AT_ONCE_MS = 50
/** A save or a command ends sooner. */
const PATIENCE_MS = 2000

/** Taking back changes to the Workspace. */
export function useUndo({ ready, notices, onGone, onFileGone }: UndoInput): Undo {
  const { showInfo, failed } = notices
  const [asking, ask] = useState<{ entry: HistoryEntry; conflicts: UndoConflict[] } | null>(null)

  const tryUndo = async (id: string, force?: boolean) => {
    try {
      const asked = (await quillmoor.history.list()).find((each) => each.id === id)
      // The window may not have heard yet of what was just made.
      const before = asked?.files.some(makesRecord) ? await records() : null
      const outcome = await quillmoor.history.undo(id, force)
      if (outcome.undone) {
        ask(null)
        const { entry, onlyCopies } = outcome
        const undid = `Undid “${changeName(entry)}”`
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
      throw problem
    }
  }
  const undoEntry = useStable((id: string, force?: boolean) => {
    tryUndo(id, force).catch(failed)
  })
  const trashed = useRef<{ path: string; at: number; workspace: string }[]>([])
  /** Only the system brings it back, and whoever pressed Undo for that would lose another change. */
  const toldOfTrash = async (since: number): Promise<boolean> => {
    const last = trashed.current.at(-1)
    if (!last || last.at < since || last.workspace !== keptFor()) return false
    trashed.current.pop()
    // What else had its name since is a newer change, and undone by now.
    if (isIn(await quillmoor.workspace.tree(), last.path)) return toldOfTrash(since)
    const text = `“${basename(last.path)}” went to the Trash: put it back from there.`
    showInfo(`${text} Undo again takes back the change before.`)
    return true
  }
  /** Entries of which was said that they can't be undone now, as what they changed is gone. */
  const told = useRef<ReadonlySet<string>>(new Set())
  // Pressed again, it takes back the change before: the list has to know of the last one.
  const [steps] = useState(createChain)
  const undoLatest = useStable(() => {
    if (!ready) return
    const pressed = Date.now()
    const step = async () => {
      // Or the change before would go for one that is still being saved.
      const saved = await actsDone(pressed, PATIENCE_MS)
      // What was done while this waited, for that or for the undo before, isn't meant.
      const soon = pressed + AT_ONCE_MS
      const until = Date.now() > soon ? Math.max(saved, soon) : Number.POSITIVE_INFINITY
      const own = latestOwnFirst(await quillmoor.history.list())
      const entries = own.filter(({ at }) => Date.parse(at) <= until)
      const since = entries[0] ? Date.parse(entries[0].at) : 0
      if (bringBackSince(since)) return
      if (await toldOfTrash(since)) {
        told.current = new Set(await quillmoor.history.outOfReach())
        return
      }
      let refusal: unknown
      let outOfReach: readonly string[] = []
      for (const { id } of entries) {
        if (outOfReach.includes(id)) continue
        try {
          return await tryUndo(id)
        } catch (problem) {
          if (!isKind(problem, 'out-of-reach')) throw problem
          if (!refusal) outOfReach = await quillmoor.history.outOfReach()
          refusal ??= problem
          const isNews = !told.current.has(id)
          told.current = new Set([...outOfReach, id])
          // Once it is said, it keeps nobody from what they did before elsewhere.
          if (isNews) throw problem
        }
      }
      if (refusal) throw refusal
      showInfo('Nothing of yours to undo')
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
    trashed(path, at) {
      trashed.current.push({ path, at, workspace: keptFor() })
    },
    dialog: asking && (
      <UndoConflictDialog
        {...asking}
        onClose={() => ask(null)}
        onForce={() => undoEntry(asking.entry.id, true)}
      />
    ),
  }
}
