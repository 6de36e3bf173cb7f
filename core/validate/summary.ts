/*
 * Checks a Session's written summary in two halves. `splitSummary` parts the front matter, which
 * is checked for its origin, from the body, whose bracket tokens are checked against the Notes and
 * the Codebook. The halves don't depend on each other: a summary without front matter still has
 * its citations and tags looked at. Tokens are first judged one by one, and then the general tags
 * of a line are judged together.
 */
import { dirname } from '../base/text'
import { readTextYamlWithLines } from '../base/yaml'
import type { FileCheck, Validator } from '../kernel/model/module'
import { splitSummary } from '../records/files/front-matter'
import { type SummaryToken, summaryTokens } from '../records/model/bracket-tokens'
import { dimensionProblems } from '../records/model/general-tag-rules'
import { SUMMARY_PATH, studyOfPath } from '../records/model/paths'
import { codesFor, knowsCodes, readDimensions } from '../research/codebook/codebook-file'
import { readFront } from './front-matter'
import { noteHome } from './note-homes'
import type { Checked } from './record'
import { checkSkill } from './titled-record'

/** What the researcher reads of a Session, with the Notes it cites. */
export const summaryFile: Validator = {
  id: 'research.summary',
  matches: (path) => SUMMARY_PATH.test(path),
  async check(file) {
    const { front, body, line } = splitSummary(file.text)
    if (front === null)
      file.warning(
        'This summary has no front matter, so where it came from and which Notes it was written from are unknown.',
        {
          line: 1,
          fix: 'Start the file with a `---` block holding `source` (agent or manual), `author` or `skill`, `written` (YYYY-MM-DD) and `notesHash` (from `quillmoor summary <session>`), closed by `---`.',
        },
      )
    else {
      // As texts: a hash of digits alone would read as a number.
      const checked = readFront(file, front, {
        read: readTextYamlWithLines,
        otherwise:
          'The front matter must be a mapping (source, author, skill, written, notesHash).',
      })
      if (checked) checkOrigin(checked)
    }
    const tokens = summaryTokens(body).map((token) => ({ ...token, line: token.line + line - 1 }))
    // Without tokens there is no need to read the dimensions and codes.
    if (tokens.length > 0) await checkTokens(file, tokens)
  },
}

function checkOrigin(front: Checked): void {
  const { record, place } = front
  const { source, written, notesHash } = record
  if (source === undefined)
    place.warning(
      'source',
      'The front matter has no `source`.',
      'Add `source: agent` (with `skill`) or `source: manual` (with `author`).',
    )
  else if (source !== 'agent' && source !== 'manual')
    place.error('source', 'source must be agent or manual.')
  checkSkill(front, 'summary', 'summarise-session')
  // The end of the pattern is open, so a time after the day passes too. A null value becomes the
  // text "null" and fails.
  if (written !== undefined && !/^\d{4}-\d{2}-\d{2}/.test(String(written)))
    place.error('written', 'written must be a day like 2026-09-20.')
  // A missing hash is a warning, since the summary can still be read without it. One that is there
  // has to be exactly 12 lowercase hex digits.
  if (notesHash === undefined)
    place.warning(
      'notesHash',
      "The front matter has no `notesHash`, so the app can't tell when the Notes change after this summary.",
      'Add `notesHash:` with the hash `quillmoor summary <session>` prints.',
    )
  else if (!/^[0-9a-f]{12}$/.test(String(notesHash)))
    place.error(
      'notesHash',
      'notesHash must be the 12-character hash `quillmoor summary <session>` prints.',
    )
}

async function checkTokens(file: FileCheck, tokens: readonly SummaryToken[]): Promise<void> {
  const dimensions = await readDimensions(file.ws)
  // The ids of the values from every dimension in one set: a tag is general when it is in here,
  // whichever dimension it belongs to.
  const general = new Set(dimensions.flatMap(({ values }) => values.map(({ id }) => id)))
  // When the codes aren't known, code tokens are passed over below; otherwise each of them would
  // be reported as not in the Codebook. Citations and unknown references are checked either way.
  const isKnown = await knowsCodes(file.ws)
  // Topic codes are wrong in a summary as well. They are read so that the message can tell a topic
  // code from an id that the Codebook doesn't have.
  const topics = new Set((await codesFor(file.ws, studyOfPath(file.path))).map(({ id }) => id))
  // Line number to the general tags that open the bullet there, in the order they were found. Tags
  // refused in the loop don't get in.
  const tagged = new Map<number, string[]>()
  // The branches depend on their order: once `note` and `other` are dealt with, what is left is
  // treated as a code, first for being known, then for being general, then for its position.
  // `marker` says whether the token opens its bullet.
  for (const { id, kind, marker, line } of tokens) {
    if (kind === 'note') await checkCitation(file, id, marker, line)
    else if (kind === 'other')
      file.error(`[[${id}]] is not a reference the app knows.`, {
        line,
        fix: 'Cite a Note as [[note-…]] and start a bullet with general tags as [[code-…]]; write other links as Markdown links.',
      })
    else if (!isKnown) continue
    else if (!general.has(id))
      file.error(
        topics.has(id)
          ? `${id} is a topic code; only general tags (e.g. Sentiment) mark a summary bullet.`
          : `${id} is not a code in the Codebook.`,
        {
          line,
          fix: 'Use a general tag value for summaries (`quillmoor codes`), or remove the marker.',
        },
      )
    else if (marker) tagged.set(line, [...(tagged.get(line) ?? []), id])
    else
      file.error(`The general tag ${id} must open its bullet.`, {
        line,
        fix: 'Write it right after the bullet, e.g. `- [[code-sentiment-pain-point]] Gave up on SSO [[note-…]]`.',
      })
  }
  for (const [line, tags] of tagged)
    for (const problem of dimensionProblems(dimensions, 'summaries', tags))
      file.error(`${problem}.`, {
        line,
        fix: 'Keep one value per `select: one` dimension, and only general tags that apply to summaries (`quillmoor codes`).',
      })
}

async function checkCitation(
  file: FileCheck,
  id: string,
  opensBullet: boolean,
  line: number,
): Promise<void> {
  // `noteHome` answers with a Session folder, so this is the form to compare it with.
  const session = dirname(file.path)
  // Three kinds of answer: null means no Session has the Note and is an error, a folder other than
  // this one is a warning, and undefined is passed over without a report.
  const home = await noteHome(file.ws, id)
  if (home === null)
    file.error(`${id} is not a Note in the Workspace.`, {
      line,
      fix: `Cite one of this Session's Notes (in ${session}/notes.yaml), or remove the citation.`,
    })
  else if (home !== undefined && home !== session)
    file.warning(`${id} is a Note of ${home}, not of this Session.`, {
      line,
      fix: "A Session summary cites its own Session's Notes; move the point to where it belongs.",
    })
  // Stands apart from the checks above, so a citation that is both unknown and in the wrong
  // position gets two errors.
  if (opensBullet)
    file.error(`${id} opens the bullet, where only general tags go.`, {
      line,
      fix: 'Put the Note citation after the words it supports.',
    })
}
