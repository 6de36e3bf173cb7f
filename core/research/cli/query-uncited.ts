/*
 * Answers `query uncited`: checks the options, gets the Notes of one Study that no Finding cites,
 * and prints them by tag. The refusals come before the read and in a fixed order, so a missing
 * Study is told ahead of a wrong option.
 */
import { UsageError } from '../../base/command-line'
import { fields, printJson } from '../../kernel/cli-output'
import type { CliIo } from '../../kernel/model/module'
import type { Workspace } from '../../kernel/model/workspace'
import { studyRef } from '../../records/model/records'
import { uncitedEvidence } from '../synthesis/uncited-notes'
import { QUESTIONS_ON_FINDINGS, type QueryOptions } from './query-options'
import { studyTyped } from './records'

export async function queryUncited(
  workspace: Workspace,
  { values: { study: ref, by = 'tag', ...others }, json }: QueryOptions,
  io: CliIo,
): Promise<number> {
  const [other] = Object.keys(others)
  if (!ref) throw new UsageError('Name the Study: quillmoor query uncited --study <study>.')
  if (other) throw new UsageError(`Uncited Notes filter by --study only, not --${other}.`)
  // `question` is caught before the general refusal below, because its message names the command
  // that does filter by research question.
  if (by === 'question') throw new UsageError(QUESTIONS_ON_FINDINGS)
  if (by !== 'tag') throw new UsageError(`Uncited Notes group by tag, not “${by}”.`)
  const found = await uncitedEvidence(workspace, await studyTyped(workspace, ref))
  const { study, total, uncited, groups } = found
  if (json) {
    printJson(io, { ...found, study: studyRef(study) })
    return 0
  }
  io.out(`${uncited} of ${total} notes not cited by any Finding`)
  for (const { key, label, notes } of groups) {
    // An empty key, as untagged Notes have, is shown as `-` so that its column isn't blank.
    io.out(fields(key || '-', notes.length, label))
    for (const { ref, note, sessions } of notes)
      io.out(fields(`  ${ref.type}:${ref.id}`, sessions.join(', ') || '-', note.text || note.quote))
  }
  return 0
}
