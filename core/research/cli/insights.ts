/*
 * Lists Insights in one of three ways: all of them, the columns of a saved board view, or the
 * Findings that none cites yet. runInsights picks the way from the flags, and each printer reads
 * its own records, writes JSON or tab-separated text and returns the exit code.
 */
import { FAILED, options } from '../../base/command-line'
import { withoutBreaks } from '../../base/text'
import { asksForJson, fields, printJson } from '../../kernel/cli-output'
import type { CliCommand, CliIo } from '../../kernel/model/module'
import type { Workspace } from '../../kernel/model/workspace'
import { readPass } from '../../kernel/parsed-files'
import { strengthParts } from '../../records/model/evidence-strength-text'
import { SORT_LABELS } from '../../records/model/insight-board'
import { IMPACT_LABELS } from '../../records/model/insight-impact'
import type { InsightRecord } from '../../records/model/insight-records'
import { STATUS_LABELS } from '../../records/model/insight-status'
import { listStudies } from '../../records/studies/list-studies'
import { listBoardViews } from '../insights/board-views'
import { insightBoard } from '../insights/insight-board'
import { citedFindings, listInsights } from '../insights/insight-file'
import { readSynthesis } from '../synthesis/synthesis-file'

export const runInsights: CliCommand['run'] = (workspace, args, io) => {
  const { view } = options(args, ['view']).values
  const json = asksForJson(args)
  // A view goes first: with both --view and --unlinked, the latter is ignored.
  if (view !== undefined) return printBoard(workspace, view, json, io)
  if (args.includes('--unlinked')) return printUnlinked(workspace, json, io)
  return printInsights(workspace, json, io)
}

async function printBoard(
  workspace: Workspace,
  view: string,
  json: boolean,
  io: CliIo,
): Promise<number> {
  // The view may be typed as a name or as its file: `insights/views/themes.yaml` and `themes` both
  // give `themes`.
  const id = view.replace(/^insights\/views\//, '').replace(/\.ya?ml$/, '')
  const ids = (await listBoardViews(workspace)).map((each) => each.id)
  // Checked before the board is built, so that a mistyped name is answered with the names that
  // exist. This goes to err even with --json, which leaves the output empty.
  if (!ids.includes(id)) {
    io.err(
      `No saved view ${id}. ${ids.length > 0 ? `Saved views: ${ids.join(', ')}.` : 'There are none yet, in insights/views/.'}`,
    )
    return FAILED
  }
  const board = await insightBoard(workspace, id)
  if (json) {
    printJson(io, board)
    return 0
  }
  const { insights, total, spec, columns } = board
  // Columns hold only IDs, so the records are looked up here. The `!` below relies on each ID in a
  // column also being among the board's insights.
  const byId = new Map(insights.map((insight) => [insight.id, insight]))
  io.out(
    `${insights.length} of ${total} insights, sorted by ${SORT_LABELS[spec.sort].toLowerCase()}`,
  )
  for (const { label, insights: listed } of columns) {
    io.out(`\n${withoutBreaks(label)} (${listed.length})`)
    for (const { id, status, impact, statement, strength } of listed.map((id) => byId.get(id)!)) {
      const worth = impact ? `impact ${impact}` : 'impact not set'
      io.out(fields(`  ${id}`, STATUS_LABELS[status], worth, statement))
      io.out(`    ${strengthParts(strength).join(' · ')}`)
    }
  }
  return 0
}

async function printUnlinked(workspace: Workspace, json: boolean, io: CliIo): Promise<number> {
  const unlinked = await readPass(workspace, async () => {
    const cited = await citedFindings(workspace)
    // Archived Studies drop out before their syntheses are read, so their Findings are never
    // listed as unlinked.
    const studies = (await listStudies(workspace)).filter(({ archived }) => !archived)
    const syntheses = await Promise.all(studies.map(({ path }) => readSynthesis(workspace, path)))
    // The Study's name is set after the spread, so it wins over a `study` the Finding may carry;
    // the JSON shows the name as well.
    return syntheses.flatMap(({ study, findings }) =>
      findings
        .filter(({ id }) => !cited.has(id))
        .map((finding) => ({ ...finding, study: study.name })),
    )
  })
  // JSON comes before the check for none, so a script gets an empty list instead of a sentence.
  if (json) printJson(io, unlinked)
  else if (unlinked.length === 0) io.out('Every Study Finding is cited by an Insight.')
  else
    for (const { id, study, count, headline } of unlinked)
      io.out(fields(id, study, count.label, headline))
  return 0
}

async function printInsights(workspace: Workspace, json: boolean, io: CliIo): Promise<number> {
  const insights = await listInsights(workspace)
  if (json) printJson(io, insights)
  else if (insights.length === 0) io.out('No insights yet.')
  else for (const insight of insights) for (const line of insightLines(insight)) io.out(line)
  return 0
}

/**
 * Two lines for each Insight: what it states, then, indented, what it rests on.
 */
function insightLines({ id, status, impact, statement, strength, evidence }: InsightRecord) {
  const worth = impact ? `impact ${impact} (${IMPACT_LABELS[impact]})` : 'impact not set'
  const parts = strengthParts(strength)
  // Evidence that can't be reached is only mentioned when there is some.
  if (strength.unavailable > 0) parts.push(`${strength.unavailable} unavailable`)
  // Without evidence the whole field is left out, so the line doesn't end in a bare "cites".
  const cited = evidence.map((ref) => ref.id).join(', ')
  return [
    fields(id, STATUS_LABELS[status], worth, statement),
    fields(`  ${parts.join(' · ')}`, ...(cited ? [`cites ${cited}`] : [])),
  ]
}
