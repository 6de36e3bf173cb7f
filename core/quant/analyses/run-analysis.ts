/*
 * Runs an Analysis's script in R inside a temporary run folder, then writes the result into the
 * Analysis's record. The script and record are read first, the data is stamped before R starts,
 * and afterwards the order is: missing packages, exit code, saved outputs. Both success and
 * failure are saved through `keep`, which checks again that the Analysis is still there, since it
 * may have changed while R worked. `runAnalysisJob` wraps this as a job: it throws to mark the job
 * as failed, yet still answers with the outcome.
 */
import { rm } from 'node:fs/promises'
import { basename, plural } from '../../base/text'
import { now } from '../../base/time'
import type { Workspace } from '../../kernel/model/workspace'
import { AnalysisError } from '../../records/model/errors'
import { shortHash } from '../../system/hash'
import { nullIfMissing } from '../../system/null-if-missing'
import { readFile } from '../../system/read-file'
import {
  ANALYSIS_ID,
  type AnalysisRecord,
  type LastRun,
  type RunOutcome,
  SCRIPT_FILE,
} from '../model/analysis-records'
import { findRscript, NO_R, rscriptRun } from '../r/rscript'
import { fillRunFolder, makeRunFolder, type RunFolder } from '../r/run-folder'
import { drawsCharts, packagesOf, withoutComments } from '../r/script'
import { analysisFolder } from './analysis-folder'
import { recordOf } from './analysis-record'
import { changeRecord, textToChange } from './change-record'
import { chartBrand, lookOf } from './chart-brand'
import { dataRead, stampsOf } from './data-read'
import { replaceOutputs, resultsOf } from './replace-outputs'
import { savedIn } from './saved-outputs'

export interface AnalysisRunOptions {
  /**
   * Used to find Rscript as well as to run it; the run folder's own variables are laid over it.
   */
  env?: NodeJS.ProcessEnv
  /** Told each line that R prints, as it comes. */
  onOutput?(line: string): void
  /**
   * Stops R, and is looked at once more before anything is saved.
   */
  signal?: AbortSignal
}

type Ended = Omit<LastRun, 'at'>

/**
 * Runs an Analysis's script in R and saves what it saves. What goes wrong in R
 * is an answer, not a failure; the outputs of the run before are kept then.
 */
export async function runAnalysis(
  workspace: Workspace,
  ref: string,
  { env = process.env, onOutput, signal }: AnalysisRunOptions = {},
): Promise<RunOutcome> {
  const folder = analysisFolder(workspace, ref)
  const script = await workspace.readFile(`${folder}/${SCRIPT_FILE}`).catch(nullIfMissing)
  if (script === null)
    throw new AnalysisError(`${folder} has no ${SCRIPT_FILE}: write the script there first.`)
  const old = await textToChange(workspace, folder) // now, not after R has worked for an hour
  // Empty for an Analysis that has no id yet.
  const { id: ran } = recordOf(folder, old)
  const at = now()
  // Works on the record as it is at the time of saving, not on `old`: another run or an edit may
  // have changed it meanwhile.
  const keep = (change: (record: AnalysisRecord) => AnalysisRecord | Promise<AnalysisRecord>) =>
    changeRecord(workspace, folder, async (record) => {
      if (signal?.aborted) throw new AnalysisError('The run was stopped: nothing was saved.')
      // Needs both ids to differ: a first run has none at the start, and a run alongside may have
      // given one by now.
      const isAnother = ran && record.id && record.id !== ran // under its old name
      if (isAnother || !(await workspace.exists(`${folder}/${SCRIPT_FILE}`)))
        throw new AnalysisError(
          `${basename(folder)} was renamed or deleted while R worked. Run it again where it is now.`,
        )
      // A missing or malformed id is replaced here, so even a failed run leaves the Analysis with
      // a proper one.
      const id = ANALYSIS_ID.test(record.id) ? record.id : workspace.newId('research.analysis')
      return change({ ...record, id })
    })
  // Changes `run` alone, so the outputs still go with the script and data hashes of the run that
  // made them.
  const failed = async (run: Ended & { error: string }, console = ''): Promise<RunOutcome> => {
    const analysis = await keep((record) => ({ ...record, run: { at, ...run } }))
    return { analysis, ok: false, error: run.error, console, added: [], removed: [] }
  }

  const rscript = findRscript(env)
  if (!rscript) return failed({ outcome: 'no-r', error: NO_R })

  const brand = await chartBrand(workspace, folder)
  const runs = withoutComments(script)
  const charts = drawsCharts(runs)
  // A script that draws charts needs ggplot2 even if it never names it. The set keeps a package
  // from being listed twice.
  const named = new Set([...packagesOf(script), ...(charts ? ['ggplot2'] : [])])
  named.delete('quillmoor') // the helper's own name

  const run = await makeRunFolder('analysis')
  try {
    const datasets = await fillRunFolder(workspace, folder, run, {
      brand,
      charts,
      needs: [...named],
    })
    // Has to come before R starts: a stamp taken afterwards would hide an edit made while R
    // worked.
    const stamps = await stampsOf(workspace, datasets)
    // R works in the Analysis's folder, so relative paths in the script start there.
    const { code, stdout, stderr } = await rscriptRun(rscript, [run.runner], {
      cwd: await workspace.absolutePath(folder),
      env: { ...env, ...run.env },
      onOutput,
      signal,
    })
    // To a tenth of a second, counted from `at` and so including the preparation: 12,345 ms gives
    // 123, then 12.3.
    const seconds = Math.round((Date.now() - Date.parse(at)) / 100) / 10
    // Looked at before the exit code, because a package that won't load may also make R fail, and
    // its name helps more than R's own error.
    const missing = await missingPackages(run)
    if (missing.length > 0) {
      const error = missingText(missing)
      return await failed({ outcome: 'missing-packages', seconds, missing, error }, stdout)
    }
    if (code !== 0) {
      const error = rError(stderr) || `R stopped with exit code ${code}.`
      return await failed({ outcome: 'failed', seconds, error }, stdout)
    }
    const { data, outputs } = await savedIn(run)
    let before: AnalysisRecord['outputs'] = []
    // Awaited inside the `try`: the outputs are taken from the run folder, which `finally`
    // deletes.
    const analysis = await keep(async (record) => {
      // Taken from the current record, so that added and removed are counted against what this run
      // really replaces.
      before = record.outputs
      await replaceOutputs(workspace, `${folder}/outputs`, run.outputs)
      return {
        ...record,
        script: shortHash(script),
        data: (await Promise.all(data.map((each) => dataRead(workspace, each, stamps)))).flat(),
        run: { at, seconds, outcome: 'ok' },
        brand: outputs.some(({ kind }) => kind === 'chart')
          ? { id: brand.id, look: lookOf(brand) }
          : null,
        outputs: resultsOf(outputs, before, () => workspace.newId('research.quant-result')),
      }
    })
    // With a, b before and b, c now, `added` is [c] and `removed` holds the result a.
    const known = new Set(before.map(({ id }) => id))
    const saved = new Set(analysis.outputs.map(({ id }) => id))
    return {
      analysis,
      ok: true,
      console: stdout,
      added: [...saved].filter((id) => !known.has(id)),
      removed: before.filter(({ id }) => !saved.has(id)),
    }
  } finally {
    // Also reached when R is stopped or saving is refused. The retries help where a file is still
    // busy for a moment.
    await rm(run.path, { recursive: true, force: true, maxRetries: 3 })
  }
}

async function missingPackages({ missing }: RunFolder): Promise<string[]> {
  const text = (await readFile(missing, 'utf8').catch(nullIfMissing)) ?? ''
  // Blank lines turn into an empty array, which `flatMap` drops.
  return text.split('\n').flatMap((line) => line.trim() || [])
}

/** Also tells how to install them. */
function missingText(names: readonly string[]): string {
  // JSON's double quotes also serve as R's, so the command can be pasted: two names give `c("a",
  // "b")`.
  const quoted = names.map((name) => JSON.stringify(name)).join(', ')
  const [what, install] =
    names.length === 1
      ? ["an R package that isn't installed", quoted]
      : ["R packages that aren't installed", `c(${quoted})`]
  return `This Analysis needs ${what}: ${names.join(', ')}. In R: install.packages(${install})`
}

/** What R said went wrong, or else the last that it said. */
function rError(stderr: string): string {
  const lines = stderr.trimEnd().split('\n')
  // What try() caught before was no reason to stop.
  const last = lines.findLastIndex((line) => /^Error at line \d/.test(line))
  // Without an "Error at line", the first line that starts with "Error" is taken, and without that
  // the last six lines. Empty input stays empty, and the caller then names the exit code.
  const first = last < 0 ? lines.findIndex((line) => /^Error\b/.test(line)) : last
  return lines
    .slice(first < 0 ? -6 : first)
    .join('\n')
    .trim()
}

/**
 * A run as a job, which the researcher can watch and stop. What R printed may be many
 * megabytes: it stays out of the answer, which goes to the window.
 */
export async function runAnalysisJob(
  workspace: Workspace,
  ref: string,
): Promise<Omit<RunOutcome, 'console'>> {
  const folder = analysisFolder(workspace, ref)
  // Kept outside the job, as the throw below would otherwise lose it.
  let outcome: Omit<RunOutcome, 'console'> | undefined
  const job = workspace.jobs.start(
    { kind: 'research.analysis', title: `Running ${basename(folder)}`, subject: folder },
    async (context) => {
      context.progress(null, 'Running analysis.R in R')
      const { console, ...ended } = await runAnalysis(workspace, ref, {
        signal: context.signal as AbortSignal,
        onOutput: context.log,
      })
      outcome = ended
      if (!outcome.ok) throw new AnalysisError(outcome.error || 'The run failed.')
      context.log(`Saved ${plural(outcome.analysis.outputs.length, 'output')}.`)
      return outcome
    },
  )
  // Only a job that failed with an outcome is answered. A cancelled one, or a refusal before there
  // was an outcome, is thrown on.
  return job.result.catch((problem) => {
    // What went wrong in R is the researcher's answer.
    if (outcome && workspace.jobs.get(job.id)?.state === 'failed') return outcome
    throw problem
  })
}
