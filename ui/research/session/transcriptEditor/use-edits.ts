import { useEffect, useMemo, useRef } from 'react'
import type { SegmentPlace, TranscriptEdit } from '../../../../core/sessions/model/transcript'
import { beforeLeaving, workspaceNow } from '../../../bridge/transport'
import { useLatest } from '../../../shell/kit/use-latest'
import type { EditedLine } from './lines'

type WithoutPlace<Edit> = Edit extends SegmentPlace ? Omit<Edit, keyof SegmentPlace> : never

/** What happens to one line, wherever it stands by then. */
export type LineEdit = WithoutPlace<TranscriptEdit>

export interface Edits {
  /** False: refused, which the window has said. */
  all(edit: TranscriptEdit): Promise<boolean>
  line(key: number, edit: LineEdit): Promise<boolean>
}

/**
 * Sends edits one after the other: each moves the lines that the next one names
 * by their place, and nobody who types quickly should be told to do it again.
 */
export function useEdits(
  lines: readonly EditedLine[],
  onEdit: (edit: TranscriptEdit) => Promise<boolean>,
): Edits {
  const latest = useLatest({ lines, onEdit })
  const last = useRef<Promise<unknown>>(Promise.resolve())
  useEffect(() => beforeLeaving(() => last.current), [])

  return useMemo(() => {
    const workspace = workspaceNow()
    const send = (make: () => TranscriptEdit | null): Promise<boolean> => {
      const sent = last.current.then(async () => {
        const edit = workspace === workspaceNow() && make()
        const saved = edit ? await latest.current.onEdit(edit) : false
        // By the next task React has drawn the answer, and the lines have their new places.
        await new Promise((drawn) => setTimeout(drawn))
        return saved
      })
      last.current = sent.catch(() => {})
      return sent
    }
    return {
      all: (edit) => send(() => edit),
      line: (key, edit) =>
        send(() => {
          const { lines } = latest.current
          const index = lines.findIndex((line) => line.key === key)
          const line = lines[index]
          return line ? { ...edit, index, was: line.segment.start } : null
        }),
    }
  }, [latest])
}
