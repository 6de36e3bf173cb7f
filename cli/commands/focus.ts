/*
 * Looks up the state folder that belongs to a Workspace and reads from it what the app has in
 * front, either for a caller or as a printed line.
 */
import { focusLine, readFocus } from '../../core/kernel/focus'
import type { FocusRecord } from '../../core/kernel/model/navigation'
import { defaultDataRoot, stateDirFor } from '../../core/kernel/state-folder'
import type { Environment, TypedInWorkspace } from '../environment'

/** What the running app has in front in this Workspace. */
export async function focusIn(root: string, { env }: Environment): Promise<FocusRecord | null> {
  // A Workspace without a state folder gives null.
  const state = await stateDirFor(root, defaultDataRoot(env))
  return state ? readFocus(state) : null
}

export async function focusCommand(call: TypedInWorkspace): Promise<number> {
  const focus = await focusIn(call.root, call)
  call.out(
    focus
      ? focusLine(focus)
      : 'Nothing is open in Quillmoor: no tab in front, or the app is closed.',
  )
  // Finding nothing open is an answer, not a failure, so the exit code is still 0.
  return 0
}
