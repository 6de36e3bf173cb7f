/*
 * Shows, runs or describes one Analysis from the command line. The first argument picks the path:
 * `describe` saves a text for one output, `run` runs the Analysis, and anything else is taken as
 * the folder to show. Showing and running each end in one record, printed whole as JSON or turned
 * into lines by the functions below, which share `outputLines`. Wrong arguments throw a
 * `UsageError` before any work starts.
 */
import { FAILED, positional, UsageError } from '../base/command-line'
import { plural } from '../base/text'
import { asksForJson, fields, printJson } from '../kernel/cli-output'
import type { CliCommand, CliIo } from '../kernel/model/module'
import type { Workspace } from '../kernel/model/workspace'
import { analysisShown } from './analyses/analysis-page'
import { describeOutput } from './analyses/describe-output'
import { runAnalysis } from './analyses/run-analysis'
import type { AnalysisRecord, QuantResult, RunOutcome } from './model/analysis-records'
import { DATA_FILE } from './model/dataset-records'
import { baseText } from './model/number-text'

export const runQuantCommand: CliCommand['run'] = async (workspace, args, io) => {
  // Looked for in the raw arguments, so it counts only in first place and its words arrive as
  // typed.
  if (args[0] === 'describe') return describe(workspace, args.slice(1), io)
  const [first, ...others] = positional(args)
  const runs = first === 'run'
  // `run a/b` leaves `a/b` as the folder, and so does `a/b` alone. A lone `run` names no folder
  // and is refused.
  const [ref, ...more] = runs ? others : positional(args)
  if (!ref || more.length > 0)
    throw new UsageError(
      'Name one Analysis folder: quillmoor analysis run studies/<study>/analyses/<name>.',
    )
  const json = asksForJson(args)
  if (!runs) {
    const analysis = await analysisShown(workspace, ref)
    if (json) printJson(io, analysis)
    else for (const line of analysisLines(analysis)) io.out(line)
    return 0
  }
  // With JSON no `onOutput` is passed, so nothing but the record goes to `io.out` from here.
  const outcome = await stoppable((signal) =>
    runAnalysis(workspace, ref, { signal, ...(!json && { onOutput: io.out }) }),
  )
  // A failed run is printed as JSON too; only the exit code then sets it apart for a shell.
  if (json) printJson(io, outcome)
  else if (outcome.ok) for (const line of outcomeLines(outcome)) io.out(line)
  else {
    io.err(outcome.error || 'The Analysis failed.')
    const kept = outcome.analysis.outputs.length > 0
    io.err(kept ? 'The outputs of the run before are kept.' : 'Nothing was saved.')
  }
  return outcome.ok ? 0 : FAILED
}

/** Whoever stops the tool stops R too, and what it wrote so far goes. */
async function stoppable<T>(work: (signal: AbortSignal) => Promise<T>): Promise<T> {
  const stopping = new AbortController()
  const stop = () => stopping.abort()
  const signals = ['SIGINT', 'SIGTERM', 'SIGHUP'] as const
  // With a listener in place Node no longer ends the process on these signals, so `work` has to
  // settle once it is aborted.
  for (const each of signals) process.on(each, stop)
  try {
    // Without `await` the listeners would be gone as soon as the work had begun.
    return await work(stopping.signal)
  } finally {
    for (const each of signals) process.off(each, stop)
  }
}

async function describe(workspace: Workspace, args: string[], { out }: CliIo): Promise<number> {
  const [ref, id, ...words] = args
  // The words need no quotes: `Mean price` arrives as two and is joined again. Blanks alone are
  // refused.
  const description = words.join(' ').trim()
  if (!ref || !id || !description)
    throw new UsageError(
      'Name the Analysis, the output and what it shows: quillmoor analysis describe <analysis folder> <qr- id> "<description>".',
    )
  const { folder, outputs } = await describeOutput(workspace, ref, id, description)
  const title = outputs.find((output) => output.id === id)?.title
  out(`Described ${id} (${title}) in ${folder}/analysis.yaml`)
  return 0
}

export function analysisLines(analysis: AnalysisRecord): string[] {
  const { folder, id, run, stale } = analysis
  const last = run
    ? `last run ${run.at.slice(0, 16).replace('T', ' ')}, ${run.outcome}`
    : 'not run yet'
  return [
    fields(folder, id || '(no id yet)', last),
    ...stale.map((reason) => `  Out of date: ${reason}`),
    ...(run?.error && run.outcome !== 'ok' ? [`  ${run.error}`] : []),
    ...outputLines(analysis, descriptionState),
  ]
}

export function outcomeLines({ analysis, added, removed }: RunOutcome): string[] {
  const { folder, run, outputs } = analysis
  const data = analysis.data.flatMap(({ file }) => (file.endsWith(DATA_FILE) ? [file] : []))
  const fresh = added.length > 0 ? `, ${added.length} new` : ''
  return [
    `Ran ${folder} in ${run?.seconds ?? 0} s: ${plural(outputs.length, 'output')}${fresh}`,
    ...outputLines(analysis),
    ...removed.map(
      ({ id, title }) =>
        `  Gone: ${id} (${title}) is no longer saved; anything citing it shows it as unavailable.`,
    ),
    ...(data.length > 0 ? [`  Read ${data.join(', ')}`] : []),
  ]
}

/**
 * `described` is compared with the output's present `hash`, so a description goes out of date once
 * the two differ.
 */
const descriptionState = ({ description, described, hash }: QuantResult): string[] =>
  !description ? ['no description'] : described === hash ? [] : ['description out of date']

function outputLines(
  { run, outputs }: AnalysisRecord,
  more: (output: QuantResult) => string[] = () => [],
): string[] {
  if (outputs.length === 0)
    return run?.outcome === 'ok'
      ? ['  The script saved no outputs: save them with qm_table(), qm_chart() and qm_value().']
      : ['  No outputs yet.']
  return outputs.flatMap((output) => {
    const { id, kind, title, base, n, files, note } = output
    // A `base` in words wins over the number; `n` of 0 is still shown, null is not.
    const basis = base ? [base] : n === null ? [] : [baseText(n)]
    const line = fields(`  ${id}`, kind, title, ...basis, files.join(', '), ...more(output))
    return note ? [line, `    ${note}`] : [line]
  })
}
