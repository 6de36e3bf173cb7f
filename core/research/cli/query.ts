/*
 * Runs the `query` command: parses the arguments once and sends them on to Findings, uncited Notes
 * or the Note counts, going by the first positional word. The whole run shares one `readPass`, and
 * Notes that can't be read are told on `err` after the answer. Options that don't fit the subject
 * are refused with a `UsageError` by the function that handles that subject.
 */
import { options, positional, UsageError } from '../../base/command-line'
import { plural, withoutBreaks } from '../../base/text'
import { alignedCount, asksForJson, printJson } from '../../kernel/cli-output'
import type { CliCommand, CliIo } from '../../kernel/model/module'
import type { Workspace } from '../../kernel/model/workspace'
import { readPass } from '../../kernel/parsed-files'
import { plainPath } from '../../kernel/workspace-path'
import {
  NOTE_DIMENSIONS,
  type NoteCounts,
  type NoteDimension,
} from '../../records/model/note-records'
import { queryNotes } from '../notes/count-notes'
import { queryFindings } from './query-findings'
import { FILTERS, OPTIONS, QUESTIONS_ON_FINDINGS, type QueryOptions } from './query-options'
import { queryUncited } from './query-uncited'
import { studyTyped, tellUnreadNotes } from './records'

export const runQuery: CliCommand['run'] = (workspace, args, io) =>
  readPass(workspace, async () => {
    const code = await query(workspace, args, io)
    // Told last and on `err`, which keeps JSON on `out` parseable; a query that throws doesn't get
    // here.
    await tellUnreadNotes(workspace, io)
    return code
  })

async function query(workspace: Workspace, args: string[], io: CliIo): Promise<number> {
  // Sessions were once counted as participants.
  const byParticipant = args.some((arg, at) => arg === 'participant' && args[at - 1] === '--by')
  // Looked for in the raw arguments, since `--participant` isn't among `OPTIONS`.
  if (byParticipant || args.includes('--participant'))
    throw new UsageError(
      'Notes are counted by Session: filter with --session <S… id> or group with --by session.',
    )
  const { values, rest } = options(args, OPTIONS)
  // `query` alone means `query notes`.
  const [subject = 'notes', ...others] = positional(rest)
  const typed: QueryOptions = { values, json: asksForJson(args) }
  if (subject === 'findings' || subject === 'finding')
    return queryFindings(workspace, others, typed, io)
  if (subject === 'uncited') return queryUncited(workspace, typed, io)
  // The subject goes back in front of the other words, so that an unknown one is quoted in full,
  // as in “notes extra”.
  return countNotes(workspace, [subject, ...others], typed, io)
}

const isDimension = (by: string): by is NoteDimension =>
  (NOTE_DIMENSIONS as readonly string[]).includes(by)

async function countNotes(
  workspace: Workspace,
  subjects: string[],
  { values, json }: QueryOptions,
  io: CliIo,
): Promise<number> {
  const { by, split, question, ...filters } = values
  if (split !== undefined)
    throw new UsageError('--split is for findings: quillmoor query findings --split <attribute>.')
  if (subjects.join(' ') !== 'notes')
    throw new UsageError(
      `Nothing to query as “${subjects.join(' ')}”. Try \`quillmoor query notes --by tag\`.`,
    )
  if (by === 'question' || question !== undefined) throw new UsageError(QUESTIONS_ON_FINDINGS)
  if (by !== undefined && !isDimension(by))
    throw new UsageError(`Can't group by “${by}”; use one of ${NOTE_DIMENSIONS.join(', ')}.`)
  // An unset filter stays unset. A typed Study is checked to exist, while a Session is just made a
  // plain path: `./studies/a/sessions/s02/` becomes `studies/a/sessions/s02`.
  const study = filters.study && (await studyTyped(workspace, filters.study))
  const session = filters.session && plainPath(workspace, filters.session)
  const counts = await queryNotes(workspace, { filters: { ...filters, study, session }, by })
  if (json) printJson(io, counts)
  else for (const line of countLines(counts)) io.out(line)
  return 0
}

function countLines({ filters, by, total, matched, sessions, groups }: NoteCounts): string[] {
  const used = FILTERS.flatMap((name) => (filters[name] ? [`${name}=${filters[name]}`] : []))
  const where = used.length > 0 ? ` where ${used.join(' ')}` : ''
  const first = `${matched} of ${total} notes${where}, from ${plural(sessions, 'session')}`
  if (!by) return [first]
  if (groups.length === 0) return [first, 'No notes to group.']
  // This must stay behind the check for no groups, as `Math.max()` of nothing is `-Infinity`. The
  // longest key sets the column: with `S01` and `code-fees` it is 9 wide.
  const width = Math.max(...groups.map(({ key }) => key.length))
  // The empty first cell turns into the two-space indent of a group when the cells are joined.
  return [
    first,
    ...groups.map(({ key, label, notes, sessions }) =>
      [
        '',
        (key || '-').padEnd(width),
        alignedCount(notes, 'note', 4),
        alignedCount(sessions, 'session', 3),
        withoutBreaks(label),
      ].join('  '),
    ),
  ]
}
