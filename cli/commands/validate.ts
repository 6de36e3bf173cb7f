/*
 * Checks the given paths, or passes no selection when none are given, then prints each issue and a
 * closing count. Errors decide the exit code; warnings alone leave it at 0.
 */
import { existsSync } from 'node:fs'
import { resolve } from 'node:path'
import { FAILED, positional, UsageError } from '../../core/base/command-line'
import { plural, withoutBreaks } from '../../core/base/text'
import type { Issue } from '../../core/kernel/model/issues'
import type { Workspace } from '../../core/kernel/model/workspace'
import type { TypedInWorkspace } from '../environment'
import { placeIn } from '../workspace-place'

export async function validateCommand(
  workspace: Workspace,
  { args, root, cwd, out }: TypedInWorkspace,
): Promise<number> {
  // One bad path rejects the whole list, so nothing is validated until every argument has been
  // accepted.
  const paths = await Promise.all(
    positional(args).map(async (target) => {
      const file = resolve(cwd, target)
      const path = await placeIn(root, file)
      // Tested before existence, so a missing path outside the Workspace is reported as outside.
      if (path === null) throw new UsageError(`Outside the Workspace: ${target}`)
      if (!existsSync(file)) throw new UsageError(`No such file or folder: ${target}`)
      return path
    }),
  )
  const { checked, issues } = await workspace.validate(paths.length > 0 ? paths : undefined)
  const files = plural(checked.length, 'file')
  if (issues.length === 0) {
    out(checked.length > 0 ? `✓ ${files} checked, no problems.` : 'Nothing here is checked.')
    return 0
  }
  for (const issue of issues) out(issueText(issue))
  // Whatever isn't an error is counted as a warning: 5 issues with 2 errors give 3 warnings.
  const errors = issues.filter(({ severity }) => severity === 'error').length
  const counts = `${plural(errors, 'error')}, ${plural(issues.length - errors, 'warning')}`
  out(`\n${errors > 0 ? '✗' : '!'} ${counts} in ${files} checked.`)
  return errors > 0 ? FAILED : 0
}

/**
 * Line breaks are removed from each part before joining, so an issue takes one line, or two with a
 * fix. The line number is left out when there is none.
 */
export const issueText = ({ path, line, severity, message, fix }: Issue): string =>
  [`${path}${line ? `:${line}` : ''}  ${severity}  ${message}`, ...(fix ? [`    fix: ${fix}`] : [])]
    .map(withoutBreaks)
    .join('\n')
