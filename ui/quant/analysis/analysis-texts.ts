/*
 * Turns the records of an Analysis into short texts for its view. The functions keep no state, and
 * staleLine works on the plain text of a reason, so its results depend on how reasons begin and
 * end.
 */
import { capitalise, plural } from '../../../core/base/text'
import type { AnalysisRecord, LastRun } from '../../../core/quant/model/analysis-records'
import { when } from '../../kit/when'

/** Why outputs are out of date, for who reads them. */
export function staleLine(reason: string): string {
  const isGone = reason.endsWith('gone')
  if (reason.startsWith('analysis.R'))
    return isGone ? 'The script is gone' : 'Script changed since the last run'
  if (!reason.startsWith('studies/')) return capitalise(reason)
  // The second part from the end is the folder: `studies/s/surveys/prices/data.csv is gone` gives
  // `prices`.
  const dataset = reason.split('/').at(-2) || 'a Dataset'
  return `${isGone ? 'Data gone' : 'Data changed since the last run'}: ${dataset}`
}

export function lastRun({ run }: Pick<AnalysisRecord, 'run'>): string {
  if (!run) return 'Not run yet'
  const at = run.at ? when(run.at) : ''
  if (run.outcome !== 'ok') return `Last run ${at} didn’t finish`
  // Only undefined leaves the time out, so 0 seconds is still written.
  return `Ran ${at}${run.seconds === undefined ? '' : ` in ${run.seconds} s`}`
}

/** What became of a run that isn't `ok`. */
export function failedTitle({ outcome, missing }: LastRun): string {
  if (outcome === 'no-r') return 'The last run found no R'
  if (outcome !== 'missing-packages') return 'The last run didn’t finish'
  // An absent list reads as the plural, like two or more.
  return missing?.length === 1
    ? 'The last run needs an R package that isn’t installed'
    : 'The last run needs R packages that aren’t installed'
}

/** How many of each kind an Analysis saved. */
export function outputsLine({ outputs }: Pick<AnalysisRecord, 'outputs'>): string {
  const kinds = [
    ['table', 'table'],
    ['chart', 'chart'],
    ['value', 'figure'],
  ] as const
  // The order of `kinds` sets the order of the text, and a kind with no outputs adds nothing.
  const counts = kinds.flatMap(([kind, noun]) => {
    const count = outputs.filter((output) => output.kind === kind).length
    return count > 0 ? [plural(count, noun)] : []
  })
  return counts.join(', ') || 'No outputs'
}

/** An error in one line, as an instruction holds it. */
export const shortLine = (text: string, most = 200): string => {
  const line = text.replace(/\s+/g, ' ').trim()
  // The ellipsis comes on top of `most`, so a cut line has one character more.
  return line.length > most ? `${line.slice(0, most)}…` : line
}
