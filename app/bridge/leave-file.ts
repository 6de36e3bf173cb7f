import type { Choose } from '../../core/base/join/join-prose'
import { isProse, joinText } from '../../core/base/join/join-text'
import { OvertakenError, WorkspaceConflictError } from '../../core/kernel/model/errors'
import type { Workspace } from '../../core/kernel/model/workspace'
import { serially } from '../../core/kernel/serially'
import { nullIfMissing } from '../../core/system/null-if-missing'

/** Nobody can be asked any more. Half of a program's line is worth nothing: there, ours stays. */
const bothOf = (path: string): Choose | undefined =>
  isProse(path) ? ({ ours, theirs }) => [ours, theirs].filter(Boolean).join('\n\n') : undefined

/**
 * An editor's last save, when its page can't hear any more what others wrote meanwhile. `earlier` are
 * the file's text that it began with and what it sent since.
 */
export const leaveFile = (
  workspace: Workspace,
  path: string,
  typed: string,
  stretch: string | null,
  earlier: readonly string[],
): Promise<string | null> =>
  serially(workspace, async () => {
    const now = await workspace.readFile(path).catch(nullIfMissing)
    const isOurs = now === null || earlier.includes(now)
    const text = isOurs ? typed : joinText(path, earlier[0] ?? '', typed, now, bothOf(path)).value
    try {
      return await workspace.editFile(path, text, stretch, now ?? undefined)
    } catch (problem) {
      throw problem instanceof WorkspaceConflictError ? new OvertakenError(path) : problem
    }
  })
