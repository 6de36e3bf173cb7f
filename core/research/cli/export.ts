/*
 * Prints one Study's synthesis as Markdown or HTML, after checking what was typed.
 */
import { options, positional, UsageError } from '../../base/command-line'
import type { CliCommand } from '../../kernel/model/module'
import { exportSynthesis } from '../synthesis/export-synthesis'
import { studyTyped } from './records'

export const runExport: CliCommand['run'] = async (workspace, args, { out }) => {
  const { values, rest } = options(args, ['format'])
  const { format = 'md' } = values
  const [study, ...others] = positional(rest)
  if (!study || others.length > 0)
    throw new UsageError(
      'Name one Study, by id or folder: quillmoor export <study> [--format md|html].',
    )
  // Checked before the Study is looked up, so a wrong format fails without reading the Workspace.
  if (format !== 'md' && format !== 'html')
    throw new UsageError(`Export as md or html, not “${format}”.`)
  const ref = await studyTyped(workspace, study)
  const { markdown, html } = await exportSynthesis(workspace, ref)
  // Takes off one final line break at most; blank lines before it stay.
  out((format === 'md' ? markdown : html).replace(/\n$/, ''))
  return 0
}
