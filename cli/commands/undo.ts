import { FAILED, positional, UsageError } from '../../core/base/command-line'
import { withoutBreaks } from '../../core/base/text'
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
    return 0
  }
  err('Changed since, so undoing would overwrite:')
  for (const { path, by } of outcome.conflicts)
    err(withoutBreaks(`  ${path} (${by.length > 0 ? `by ${by.join(', ')}` : 'outside the app'})`))
  err('Run again with --force to restore anyway.')
  return FAILED
}
