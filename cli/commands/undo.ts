/*
 * Undoes one entry of the History and reports the outcome. When files stand in the way, it lists
 * them on the error output and returns a failure code, leaving it to the user to repeat the
 * command with `--force`.
 */
import { FAILED, positional, UsageError } from '../../core/base/command-line'
import { withoutBreaks } from '../../core/base/text'
import type { UndoConflict } from '../../core/kernel/model/history'
import { onlyCopiesText, undoQuestions } from '../../core/kernel/model/undo-words'
import type { Workspace } from '../../core/kernel/model/workspace'
import type { TypedInWorkspace } from '../environment'

export async function undoCommand(
  workspace: Workspace,
  { args, out, err }: TypedInWorkspace,
): Promise<number> {
  const [id] = positional(args)
  if (!id)
    throw new UsageError(
      'Usage: quillmoor undo <entry> [--force]; `quillmoor history` lists the entries.',
    )
  const outcome = await workspace.undo(id, { force: args.includes('--force') })
  if (outcome.undone) {
    out(`✓ Undid “${outcome.entry.label}”.`)
    if (outcome.onlyCopies) out(onlyCopiesText(outcome.onlyCopies))
    return 0
  }
  // A conflict with a reason gets no addition here. Otherwise two names give ` (by A, B)`, and an
  // empty list means that the change came from outside the app.
  const changedBy = ({ by, reason }: UndoConflict) =>
    reason ? '' : ` (${by.length > 0 ? `by ${by.join(', ')}` : 'outside the app'})`
  const changed = () => 'Changed since, so undoing would overwrite:'
  // Conflicts come grouped by question, so each text is printed once above the paths it is about.
  for (const { text, about } of undoQuestions(outcome.conflicts, changed)) {
    err(text)
    for (const conflict of about) err(withoutBreaks(`  ${conflict.path}${changedBy(conflict)}`))
  }
  err('Run again with --force to restore anyway.')
  return FAILED
}
