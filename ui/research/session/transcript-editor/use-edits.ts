import { useEffect, useLayoutEffect, useMemo, useReducer, useRef } from 'react'
import type { SegmentPlace, TranscriptEdit } from '../../../../core/sessions/model/transcript'
import { beforeLeaving, workspaceNow } from '../../../bridge/transport'
import { useLatest } from '../../../kit/use-latest'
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
  const [drawn, draw] = useReducer((times: number) => times + 1, 0)
  const onDrawn = useRef(() => {})
  const gone = useRef(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: it tells that it was drawn
  useLayoutEffect(() => onDrawn.current(), [drawn])
  useEffect(() => {
    gone.current = false
    return () => {
      gone.current = true
      onDrawn.current()
    }
  }, [])
  const last = useRef<Promise<unknown>>(Promise.resolve())
  useEffect(() => beforeLeaving(() => last.current), [])

  return useMemo(() => {
    const workspace = workspaceNow()
    const send = (make: () => TranscriptEdit | null): Promise<boolean> => {
      const sent = last.current.then(async () => {
        const edit = workspace === workspaceNow() && make()
        if (!edit) return false
        const saved = await latest.current.onEdit(edit)
        // The next edit needs the lines in their new places, which are drawn along with this.
        if (saved && !gone.current)
          await new Promise<void>((drawn) => {
            onDrawn.current = drawn
            draw()
          })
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
