/*
 * Lists the Studies, one a line or as JSON, archived ones included and marked in the text.
 */
import { asksForJson, fields, printJson } from '../../kernel/cli-output'
import type { CliCommand } from '../../kernel/model/module'
import { listStudies } from '../../records/studies/list-studies'

export const runStudies: CliCommand['run'] = async (workspace, args, io) => {
  const studies = await listStudies(workspace)
  if (asksForJson(args)) printJson(io, studies)
  else if (studies.length === 0) io.out('No studies yet.')
  else
    for (const { id, copyOf, name, path, archived } of studies) {
      // A Study without an id is shown by the one it copies, if known, else as having none yet.
      const called = id || (copyOf ? `(copy of ${copyOf})` : '(no id yet)')
      io.out(fields(called, name, path, ...(archived ? ['archived'] : [])))
    }
  return 0
}
