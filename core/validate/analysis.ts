/*
 * Checks an analysis folder's record and its R scripts. The record's check goes from id to script,
 * outputs, last run and staleness, and carries on after most failures, so one pass can report
 * several issues. Problems with an entry go through a CheckedPlace, which finds the entry's line.
 * The output checks share two sets, of ids and of names, that grow as the list is walked, so the
 * later of two duplicates is the one reported. The script check works line by line on the text
 * alone and needs no Workspace access.
 */
import { asMapping } from '../base/mapping'
import { dirname } from '../base/text'
import type { FileCheck, Validator } from '../kernel/model/module'
import { readAnalysis } from '../quant/analyses/analysis-folder'
import {
  ANALYSIS_FILE,
  ANALYSIS_ID,
  OUTPUT_KINDS,
  RESULT_ID,
  SCRIPT_FILE,
} from '../quant/model/analysis-records'
import { textOf } from '../records/files/record-fields'
import type { CheckedPlace } from './checked-place'
import { analysisWithId } from './lookups'
import { asJson, type Checked, checkedRecord, liesAt } from './record'

const runCommand = (folder: string): string => `quillmoor analysis run ${folder}`

const analysisRecord: Validator = {
  id: 'research.analysis',
  matches: liesAt(`studies/*/analyses/*/${ANALYSIS_FILE}`),
  async check(file) {
    const analysis = checkedRecord(file, 'analysis.yaml must be a mapping with id and outputs.')
    // The message was handed to checkedRecord, so nothing more is reported here when it returns no
    // record.
    if (!analysis) return
    const { record, place } = analysis
    const folder = dirname(file.path)
    await checkId(file, analysis, folder)
    if (!(await file.ws.exists(`${folder}/${SCRIPT_FILE}`)))
      file.error(`This Analysis has no ${SCRIPT_FILE}.`, {
        line: 1,
        fix: `Write the script in ${folder}/${SCRIPT_FILE}.`,
      })
    const { outputs, run } = record
    // A record without `outputs` passes. Any other value that isn't a list is an error, and that
    // includes an explicit null.
    if (Array.isArray(outputs)) await checkOutputs(file, outputs, place.at('outputs'), folder)
    else if (outputs !== undefined) place.error('outputs', 'outputs must be a list.')

    // A `run` that is missing or not a mapping leaves `outcome` undefined, and so gives no
    // warning.
    const { outcome, error } = asMapping(run) ?? {}
    if (typeof outcome === 'string' && outcome !== 'ok') {
      // Only the first line of the error is quoted: "no column q9\nCalls: f" becomes "no column
      // q9". Without an error text, the outcome itself is the reason.
      const why = typeof error === 'string' ? error.split('\n', 1)[0] : outcome
      const kept = Array.isArray(outputs) && outputs.length > 0
      place.warning(
        'run',
        `The last run didn't finish: ${why}${kept ? ' The outputs are those of the run before.' : ''}`,
        `Fix it and run it again: ${runCommand(folder)}.`,
      )
    }
    // A failed read becomes null and adds no warning, so it can't abort the check after other
    // issues were already found.
    const read = await readAnalysis(file.ws, folder).catch(() => null)
    for (const reason of read?.stale ?? [])
      place.warning(
        'script',
        `The outputs are out of date: ${reason}.`,
        `Run it again: ${runCommand(folder)}.`,
      )
  },
}

/**
 * The Workspace is searched only for a well-formed id. `folder` tells the lookup who is asking; if
 * that Analysis counted, its id would clash with itself.
 */
async function checkId({ ws }: FileCheck, { record, place }: Checked, folder: string) {
  const { id } = record
  if (typeof id !== 'string' || !ANALYSIS_ID.test(id)) {
    place.error(
      'id',
      `Analysis id ${asJson(id)} must be an- followed by 10 lowercase letters or digits.`,
      'Never change an existing id; a run gives a new Analysis one.',
    )
    return
  }
  const other = await analysisWithId(ws, id, folder)
  if (other)
    place.error(
      'id',
      `Analysis id ${id} is also used by ${other}.`,
      'Analysis ids are unique across the Workspace: a copied folder needs its analysis.yaml removed, then a run.',
    )
}

async function checkOutputs(
  file: FileCheck,
  outputs: readonly unknown[],
  place: CheckedPlace,
  folder: string,
): Promise<void> {
  const ids = new Set<unknown>()
  const names = new Set<unknown>()
  for (const [index, entry] of outputs.entries()) {
    const record = asMapping(entry)
    // Paths count from 0 and messages from 1: the entry at index 0 is "Output 1".
    const number = index + 1
    if (!record) {
      place.error(index, `Output ${number} must be a mapping.`)
      continue
    }
    const { id, name, title } = record
    const at = place.at(index)
    const label = typeof title === 'string' ? `“${title}”` : `Output ${number}`
    // The id is checked before it is added to `ids`. The other way round, each output would be a
    // duplicate of itself.
    await checkResultId(file, id, label, at, { ids, folder })
    if (typeof id === 'string') ids.add(id)
    if (typeof name === 'string' && names.has(name))
      at.error('name', `${label}: two outputs are named ${name}.`)
    names.add(name)
    if (!OUTPUT_KINDS.some((kind) => kind === record.kind))
      at.error('kind', `${label}: kind must be table, chart or value.`)
    // A missing title has no line of its own, so the issue goes to the whole entry.
    if (!textOf(title)) place.error(index, `Output ${number} needs a title.`)
    for (const key of ['caption', 'description', 'base', 'note'])
      if (record[key] !== undefined && typeof record[key] !== 'string')
        at.error(key, `${label}: ${key} must be text.`)
    await checkFiles(file, record.files, label, { place, index, folder })
    // `described` holds the `hash` the description was written for. With described a1 and hash b2
    // the output has changed since, and a description whose `described` is missing warns too once
    // there is a hash.
    if (textOf(record.description) && record.described !== record.hash)
      at.warning(
        'description',
        `${label}: its description was written for an earlier version of the output.`,
        'Check the description still says what the output shows, then set `described` to the output’s `hash`.',
      )
  }
}

/**
 * Tests the form, then this file, then the other Analyses, and stops at the first failure, so an
 * id gets one issue at most. `ids` is read-only here; the caller adds to it.
 */
async function checkResultId(
  { ws }: FileCheck,
  id: unknown,
  label: string,
  at: CheckedPlace,
  { ids, folder }: { ids: ReadonlySet<unknown>; folder: string },
): Promise<void> {
  if (typeof id !== 'string' || !RESULT_ID.test(id)) {
    at.error(
      'id',
      `${label}: id must be qr- followed by 10 lowercase letters or digits.`,
      'Never change an existing id: reports and Findings cite it.',
    )
    return
  }
  if (ids.has(id)) {
    at.error('id', `${label}: id ${id} is used twice.`)
    return
  }
  const other = await analysisWithId(ws, id, folder)
  if (other)
    at.error(
      'id',
      `${label}: id ${id} is also used by ${other}.`,
      'Quant Result ids are unique across the Workspace.',
    )
}

async function checkFiles(
  { ws }: FileCheck,
  files: unknown,
  label: string,
  { place, index, folder }: { place: CheckedPlace; index: number; folder: string },
): Promise<void> {
  // Entries that aren't text are passed over: [a.csv, 7] checks a.csv alone, and [7] counts as
  // listing no files.
  const named = Array.isArray(files) ? files.filter((file) => typeof file === 'string') : []
  if (named.length === 0) place.error(index, `${label} lists no files.`)
  for (const file of named) {
    // A path that leads out of the Workspace names no file of it.
    const isThere = await ws.exists(`${folder}/${file}`).catch(() => false)
    if (!isThere)
      place.error(
        [index, 'files'],
        `${label}: ${file} is missing.`,
        `Run the Analysis again: ${runCommand(folder)}.`,
      )
  }
}

/**
 * Takes either slash, once or more, so a path with R's doubled backslashes matches as well.
 * Without the g flag, `test` keeps no position between calls and the pattern can be reused for
 * each line.
 */
const PRIVATE_STORE =
  /(?:Application Support|AppData[\\/]+Roaming|\.config)[\\/]+(?:Quillmoor|tolvane)\b|\bresearch\.dataset\.ds-[0-9a-z]{10}\b/i
const DATASET_FILES = /\b(?:data\.csv|schema\.yaml)\b|\bsurveys\//

const analysisScript: Validator = {
  id: 'research.analysis-script',
  // Scripts in subfolders count too, with either case of the ending: studies/a/analyses/b/lib/x.R
  // matches.
  matches: (path) => /^studies\/[^/]+\/analyses\/[^/]+\/.+\.r$/i.test(path),
  check({ text, error, warning }) {
    for (const [index, written] of text.split('\n').entries()) {
      // The rest of a line from its first # is ignored, so a comment that mentions data.csv raises
      // nothing. `split` gives at least one part, which is why the `!` holds.
      const code = written.split('#', 1)[0]!
      const line = index + 1
      // The private store is tested first and a line gets one issue at most. A `qm_data(` call on
      // the line lifts the warning, not the error.
      if (PRIVATE_STORE.test(code))
        error(
          'This script names the private store, where personal data is kept outside the Workspace. Analyses never read it.',
          {
            line,
            fix: 'Read the working data with qm_data("<dataset>"); personal data stays out of analyses.',
          },
        )
      else if (DATASET_FILES.test(code) && !/\bqm_data\s*\(/.test(code))
        warning('This script reads a Dataset’s files directly.', {
          line,
          fix: 'Read Datasets with qm_data("<dataset>"): it types the columns from schema.yaml and records the data the outputs rest on.',
        })
    }
  },
}

export const analysisValidators: Validator[] = [analysisRecord, analysisScript]
