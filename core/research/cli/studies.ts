import { asksForJson, fields, printJson } from '../../kernel/cli-output'
import type { CliCommand } from '../../kernel/model/module'
import { listStudies } from '../../records/studies/study-file'

export const run: CliCommand['run'] = async (workspace, args, io) => {
  const studies = await listStudies(workspace)
  if (asksForJson(args)) printJson(io, studies)
  else if (studies.length === 0) io.out('No studies yet.')
  else
    for (const { id, name, path, archived } of studies)
      io.out(fields(id || '(no id yet)', name, path, ...(archived ? ['archived'] : [])))
  return 0
}
