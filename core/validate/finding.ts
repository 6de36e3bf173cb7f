/*
 * Checks a Finding's Markdown file in two stages. The headline and typed counts need just the
 * split text, so they are checked even when the front matter can't be used; the id, lists,
 * choices, evidence and provenance need the parsed record and are skipped without it. Problems
 * with the record go through its `place`, which ties a message to a key or list entry. Other files
 * are consulted along the way: Findings for a duplicate id, the Study's codes, questions and
 * Sessions for the lists, and the homes of cited Notes.
 */
import { readResearchQuestions } from '../documents/plan/research-questions'
import type { FileCheck, Validator } from '../kernel/model/module'
import { textsOf } from '../records/files/record-fields'
import { splitFindingBody } from '../records/model/finding-body'
import { SEVERITIES } from '../records/model/finding-severities'
import { FINDING_ID, FINDING_ID_HELP, OLD_PARTICIPANT_ID } from '../records/model/ids'
import { FINDING_PATH, studyOfPath } from '../records/model/paths'
import { codesFor, knowsCodes, readDimensions } from '../research/codebook/codebook-file'
import {
  findingTagProblems,
  isRole,
  notApplicableProblems,
  questionProblems,
  roleMessage,
} from '../research/synthesis/finding-rules'
import { type Citation, checkQuantResult, citationsIn } from './evidence'
import { checkTypedCounts, openText } from './front-matter'
import { findingIds, sessionIds } from './lookups'
import { noteHome } from './note-homes'
import { asJson, type Checked, checkChoice } from './record'
import { checkId, checkProvenance } from './titled-record'

const EXAMPLE = '{ type: transcript-note, v: 1, id: note-…, role: supports }'

export const findingFile: Validator = {
  id: 'research.finding',
  matches: (path) => FINDING_PATH.test(path),
  async check(file) {
    const { split, front } = openText(
      file,
      'This Finding has no front matter.',
      'Start the file with a `---` block holding `id`, `tags`, `questions`, `evidence`, `notApplicable`, `count` and provenance, closed by `---`.',
    )
    if (!splitFindingBody(split.body).headline)
      file.error('This Finding has no headline.', {
        line: split.line,
        fix: 'Write the headline as the first heading after the front matter, e.g. `# New admins abandon SSO setup at the first error`.',
      })
    checkTypedCounts(file, split)
    // openText has already reported why there is no record, so stopping here adds no second
    // message.
    if (!front) return

    await checkId(file, front, {
      noun: 'Finding',
      form: FINDING_ID,
      help: FINDING_ID_HELP,
      prefix: 'f-',
      // The file's own path is left out, or it would clash with itself. One other carrier is
      // enough to report a duplicate, hence the slice.
      others: async (id) =>
        (await findingIds(file.ws))
          .filter((other) => other.id === id && other.file !== file.path)
          .slice(0, 1)
          .map((other) => other.file),
    })
    await checkLists(file, front)
    checkChoice(
      front,
      'count',
      ['on', 'off', true, false],
      'count must be on or off.',
      '`count: off` shows "observed across several sessions" instead of a number.',
    )
    await checkEvidence(file, front)
    checkProvenance(front, 'Finding', 'synthesise-study')
    // The null lets a `severity:` key with no value through beside the named levels.
    checkChoice(
      front,
      'severity',
      [...SEVERITIES, null],
      `severity must be ${SEVERITIES.join(', ')}, not ${asJson(front.record.severity)}.`,
      'A report shows it on the Finding’s badge, “16/20 sessions · Major”; remove the line for a Finding not rated.',
    )
  },
}

async function checkLists({ ws, path }: FileCheck, { record, place }: Checked): Promise<void> {
  const study = studyOfPath(path)
  // These defaults stand in for a missing key only; a key with an empty value reaches the rules as
  // null.
  const { tags = [], questions = [], notApplicable = [] } = record
  const codes = await codesFor(ws, study)
  if (await knowsCodes(ws, study))
    place.errors(findingTagProblems(tags, { dimensions: await readDimensions(ws), codes }))
  const planned = await readResearchQuestions(ws, study)
  place.errors(
    questionProblems(
      questions,
      planned.map(({ id }) => id),
    ),
  )
  // Stakeholder Sessions are left out of the ids that `notApplicable` is compared with.
  const counted = (await sessionIds(ws, study)).filter(({ stakeholder }) => !stakeholder)
  // Ids in the old participant form have no Session to be looked up by, so those found in the list
  // are added to the known ids themselves.
  const former = textsOf(notApplicable).filter((id) => OLD_PARTICIPANT_ID.test(id))
  const known = [...former, ...counted.map(({ id }) => id)]
  place.errors(notApplicableProblems(notApplicable, known, 'this Study'))
}

async function checkEvidence(file: FileCheck, { record, place }: Checked): Promise<void> {
  // A missing key becomes an empty list and earns the warning below, while a null or a single
  // mapping is no array and gets the error.
  const { evidence = [] } = record
  if (!Array.isArray(evidence)) {
    place.error(
      'evidence',
      'evidence must be a list of Evidence References with a role.',
      `Write each as \`- ${EXAMPLE}\`.`,
    )
    return
  }
  if (evidence.length === 0)
    place.warning(
      'evidence',
      'This Finding cites no evidence yet.',
      'Cite the Notes and Quant Results it rests on under `evidence:` (role: supports or contradicts).',
    )
  const entries = place.at('evidence')
  for (const citation of citationsIn(evidence, entries, EXAMPLE)) {
    const { ref, role, index, repeated } = citation
    // A wrong role doesn't end the round: the same entry can still be reported as repeated and
    // have its target checked.
    if (!isRole(role)) entries.error(index, roleMessage(role))
    if (repeated)
      entries.warning(
        index,
        `${ref.id} is cited twice.`,
        'Cite each piece of evidence once, with one role.',
      )
    await checkCited(file, citation, entries)
  }
}

async function checkCited(
  { ws, path }: FileCheck,
  { ref: { type, id }, index }: Citation,
  entries: Checked['place'],
): Promise<void> {
  const study = studyOfPath(path)
  if (type === 'transcript-note' || type === 'source-note') {
    const home = await noteHome(ws, id)
    if (home === null) {
      entries.error(
        index,
        `${id} is not a Note in the Workspace.`,
        'Cite an existing Note by its exact id, or remove the line.',
      )
      return
    }
    // Undefined means the Note's home couldn't be settled, which is no proof of a mistake, so
    // nothing is reported.
    if (home === undefined) return
    // The folder must sit directly in `sources`: `studies/a/sources/b` matches,
    // `studies/a/sessions/b` doesn't.
    const isOnDocument = /\/sources\/[^/]+$/.test(home)
    if (isOnDocument && type !== 'source-note')
      entries.error(index, `${id} is a Note on a Document: its type is source-note.`)
    if (!isOnDocument && type !== 'transcript-note')
      entries.error(index, `${id} is a Note on a Session: its type is transcript-note.`)
    // The slash keeps a Study from matching another whose name merely starts the same:
    // `studies/pay/` is no prefix of `studies/payments/sessions/s1`.
    if (!home.startsWith(`${study}/`))
      entries.warning(index, `${id} is a Note of another Study (${home}); it doesn't count here.`)
  } else if (type === 'quant-result') {
    await checkQuantResult(ws, id, entries, index, {
      study,
      otherStudy: "A Finding rests on its own Study's evidence; an Insight can cite both Studies.",
    })
  } else if (type !== 'study-finding') {
    entries.error(
      index,
      `A Finding cites Notes (transcript-note, source-note) and Quant Results (quant-result), not ${type}.`,
    )
  }
}
