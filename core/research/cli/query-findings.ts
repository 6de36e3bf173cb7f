/*
 * Answers `query findings`: reads Findings by id or by Study, narrows them by research question,
 * adds a split by Session attribute if asked, and prints them as JSON or lines. Each Finding
 * travels in an `Asked`, which gathers its Study and split on the way. Reading and splitting share
 * one `readPass`; printing starts after it, so a failed read prints nothing.
 */
import { UsageError } from '../../base/command-line'
import { plural } from '../../base/text'
import { fields, printJson } from '../../kernel/cli-output'
import type { CliIo } from '../../kernel/model/module'
import type { Workspace } from '../../kernel/model/workspace'
import { readPass } from '../../kernel/parsed-files'
import { type SplitRow, splitCount } from '../../records/model/finding-counts'
import { studyOfPath } from '../../records/model/paths'
import { studyRef } from '../../records/model/records'
import type { FindingRecord } from '../../records/model/synthesis-records'
import { listStudies } from '../../records/studies/list-studies'
import { countedSessions } from '../synthesis/counted-sessions'
import { readFinding } from '../synthesis/finding-file'
import { readSynthesis } from '../synthesis/synthesis-file'
import type { QueryOptions } from './query-options'
import { studyTyped } from './records'

/** Without a Study when it was asked for by its id. */
interface Asked {
  study?: string
  finding: FindingRecord
  split?: SplitRow[]
}

export async function queryFindings(
  workspace: Workspace,
  ids: string[],
  { values: { study, split, question, ...others }, json }: QueryOptions,
  io: CliIo,
): Promise<number> {
  // What isn't destructured above lands in `others`, so an option that Findings don't take is
  // refused instead of ignored; with several, the first is named.
  const [other] = Object.keys(others)
  if (other) throw new UsageError(`Findings filter by --study and --question only, not --${other}.`)
  const found = await readPass(workspace, async () => {
    // Typed ids decide alone which Findings are read; `study` is used when there are none.
    const all = ids.length > 0 ? await named(workspace, ids) : await ofStudies(workspace, study)
    const asked = question ? all.filter(({ finding }) => finding.questions.includes(question)) : all
    // The split comes after the question filter, so Sessions are counted just for the Findings
    // that will be shown.
    return split ? Promise.all(asked.map((each) => withSplit(workspace, each, split))) : asked
  })
  // JSON comes before the check for none: an empty result is printed as an empty array, not as a
  // sentence.
  if (json) printJson(io, found.map(jsonOf))
  else if (found.length === 0)
    io.out(
      question
        ? `No Finding answers ${question} yet.`
        : study
          ? 'No Findings in this Study yet.'
          : 'No Findings yet.',
    )
  else
    for (const { finding, split: rows = [] } of found) {
      io.out(findingLine(finding))
      // There are rows only when `split` was typed, which is why it can be asserted here.
      for (const row of rows) io.out(splitLine(row, split!))
    }
  return 0
}

const named = (workspace: Workspace, ids: readonly string[]): Promise<Asked[]> =>
  Promise.all(ids.map(async (id) => ({ finding: await readFinding(workspace, id) })))

async function ofStudies(workspace: Workspace, only: string | undefined): Promise<Asked[]> {
  // A typed Study has to exist, or `studyTyped` throws; without one, whatever `listStudies` gives
  // is read.
  const refs = only
    ? [await studyTyped(workspace, only)]
    : (await listStudies(workspace)).map(({ path }) => path)
  const syntheses = await Promise.all(refs.map((ref) => readSynthesis(workspace, ref)))
  return syntheses.flatMap(({ study, findings }) =>
    findings.map((finding) => ({ study: studyRef(study), finding })),
  )
}

async function withSplit(workspace: Workspace, asked: Asked, attribute: string): Promise<Asked> {
  const { count, file } = asked.finding
  const sessions = await countedSessions(workspace, studyOfPath(file))
  // `splitCount` takes the attributes keyed by Session id, beside the plain list of ids.
  const attributes = Object.fromEntries(sessions.map(({ id, attributes }) => [id, attributes]))
  const ids = sessions.map(({ id }) => id)
  return { ...asked, split: splitCount(count, ids, attributes, attribute) }
}

const jsonOf = ({ study, finding, split }: Asked) => {
  const { id, file, headline, tags, questions, count, respondents, outOfDate, latest } = finding
  return {
    id,
    study,
    file,
    headline,
    tags,
    questions,
    count,
    respondents,
    outOfDate,
    evidence: finding.evidence.length,
    latest,
    split,
  }
}

function findingLine({ id, headline, count, respondents, outOfDate }: FindingRecord): string {
  const listed = (label: string, ids: readonly string[]) =>
    ids.length > 0 ? [`${label} ${ids.join(', ')}`] : []
  // A part with nothing to tell is spread as an empty array and takes no column: 1 of 2 Sessions
  // with S02 as the exception gives the id, `1/2 sessions`, `except S02` and the headline.
  return fields(
    id,
    count.counted ? count.label : `(${count.n}/${count.of}, count off)`,
    ...(respondents === null ? [] : [plural(respondents, 'respondent')]),
    ...listed('except', count.exceptions),
    ...listed('n/a', count.notApplicable),
    ...listed('not counted here:', count.outside),
    ...listed('out of date:', outOfDate),
    headline,
  )
}

/**
 * Sessions without the attribute come under an empty value: split by `segment`, their row reads
 * `0/1 no segment`.
 */
const splitLine = ({ value, n, of, exceptions }: SplitRow, attribute: string): string =>
  fields(
    `  ${n}/${of} ${value || `no ${attribute}`}`,
    ...(exceptions.length > 0 ? [`except ${exceptions.join(', ')}`] : []),
  )
