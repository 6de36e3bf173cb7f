/*
 * Prints the research questions of one Study, named by its id or folder. The typed name is
 * resolved first; the path found for it then serves both pinning and reading.
 */
import { positional, UsageError } from '../../base/command-line'
import {
  pinResearchQuestions,
  readResearchQuestions,
} from '../../documents/plan/research-questions'
import { asksForJson, fields, printJson } from '../../kernel/cli-output'
import type { CliCommand } from '../../kernel/model/module'
import { findStudy } from '../../records/studies/list-studies'
import { studyTyped } from './records'

export const runQuestions: CliCommand['run'] = async (workspace, args, io) => {
  const [ref] = positional(args)
  if (!ref)
    throw new UsageError(
      'Which Study? Pass its id or folder, e.g. `quillmoor questions studies/onboarding` (see `quillmoor studies`).',
    )
  const { path } = await findStudy(workspace, await studyTyped(workspace, ref))
  // Pinning is awaited before the read, so what gets printed is the plan as pinning leaves it.
  await pinResearchQuestions(workspace, path)
  const questions = await readResearchQuestions(workspace, path)
  // No questions is an empty array in JSON and a hint in text.
  if (asksForJson(args)) printJson(io, questions)
  else if (questions.length === 0)
    io.out(
      `No research questions yet: write them as list items under "Research questions" in ${path}/plan/plan.md.`,
    )
  else for (const { label, id, text } of questions) io.out(fields(label, id, text))
  return 0
}
