/*
 * Tells whether a Session has a summary and whether that still matches its Notes. The typed
 * Session is resolved before the read, and both forms of output give the hash of the Notes as they
 * are now next to the one the summary recorded.
 */
import { positional, UsageError } from '../../base/command-line'
import { plural } from '../../base/text'
import { asksForJson, fields, printJson } from '../../kernel/cli-output'
import type { CliCommand } from '../../kernel/model/module'
import { readSummary } from '../summaries/session-summary'
import { sessionTyped } from './records'

export const runSummary: CliCommand['run'] = async (workspace, args, io) => {
  const [session, ...others] = positional(args)
  if (!session || others.length > 0)
    throw new UsageError('Name one Session, by id (e.g. S03) or folder.')
  const summary = await readSummary(workspace, await sessionTyped(workspace, session))
  const { file, exists, notes, currentHash, notesHash, stale, provenance } = summary
  if (asksForJson(args)) {
    // The names shift here: `notesHash` in the JSON is the current hash, while the summary's own
    // goes out as `recorded`.
    const hashes = { notesHash: currentHash, recorded: notesHash }
    printJson(io, { file, exists, notes, ...hashes, stale, provenance })
    return 0
  }
  io.out(fields(file, exists ? 'exists' : 'not written yet'))
  io.out(fields(`notesHash: ${currentHash}`, `(${plural(notes, 'note')} now)`))
  if (exists)
    io.out(
      notesHash === null
        ? 'The summary records no notesHash.'
        : notesHash === currentHash
          ? 'The summary is up to date with the Notes.'
          : `The summary records ${notesHash}: Notes changed since it was written.`,
    )
  return 0
}
