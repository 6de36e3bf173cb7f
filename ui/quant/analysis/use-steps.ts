import { type RefObject, useRef } from 'react'
import type { ConsoleRequest, RSessionReply } from '../../../core/quant/model/r-console'
import type { EditorHandle } from '../../kit/view'

type Cursor = Extract<ConsoleRequest, { doc: string }>

/**
 * Runs the script from the cursor on, an expression a press. A press that comes while R still
 * works on the one before runs what follows it. The cursor moves along until somebody puts it
 * elsewhere or types.
 */
export function useSteps(
  run: (request: Cursor) => Promise<RSessionReply | null>,
  editor: RefObject<EditorHandle | null>,
): (cursor: Cursor) => Promise<void> {
  const walking = useRef<{ cursor: Cursor | null; presses: number } | null>(null)
  return async (cursor) => {
    if (walking.current && isSame(walking.current.cursor, cursor)) {
      walking.current.presses++
      return
    }
    const walk = { cursor: cursor as Cursor | null, presses: 1 }
    walking.current = walk
    for (let { line } = cursor; walk.presses > 0; walk.presses--) {
      const reply = await run({ doc: cursor.doc, line })
      if (!reply?.range) break
      line = reply.range.last + 1
      const follows = isSame(walk.cursor, editor.current?.cursor())
      if (follows) editor.current?.moveToLine(line)
      walk.cursor = (follows && editor.current?.cursor()) || null
    }
    if (walking.current === walk) walking.current = null
  }
}

const isSame = (a: Cursor | null, b: Cursor | null | undefined): boolean =>
  !!a && a.line === b?.line && a.doc === b.doc
