/*
 * Checks the summary of a Study's synthesis, above all that its `findings` list and the Findings
 * that exist agree. The comparison runs both ways: listed ids have to exist in this Study, and
 * existing ones should be listed. It needs front matter that can be read and a real list, and ends
 * early without them.
 */
import type { Validator } from '../kernel/model/module'
import { splitSummary } from '../records/files/front-matter'
import { SYNTHESIS_PATH, studyOfPath } from '../records/model/paths'
import { SOURCES } from '../records/model/provenance'
import { checkTypedCounts, openText } from './front-matter'
import { findingIds } from './lookups'
import { asJson, checkChoice } from './record'

/** The Key takeaway of a Study and the order of its Findings. */
export const synthesisFile: Validator = {
  id: 'research.synthesis',
  matches: (path) => SYNTHESIS_PATH.test(path),
  async check(file) {
    const split = splitSummary(file.text)
    checkTypedCounts(file, split)
    // A file with neither front matter nor words in its body has nothing to put in order, so it
    // gets no complaint about missing front matter.
    if (split.front === null && !split.body.trim()) return
    const { front } = openText(
      file,
      'The synthesis summary has no front matter, so the Finding order is unknown.',
      'Start the file with a `---` block holding `findings:` (the Finding ids in order) and provenance, closed by `---`.',
    )
    if (!front) return
    const { record, place } = front
    // The default stands in for a missing key alone, so each existing Finding is then warned about
    // as not in the order. A null value stays null and fails the list check.
    const { findings = [] } = record
    if (!Array.isArray(findings)) {
      place.error('findings', 'findings must be a list of Finding ids in order.')
      return
    }
    // The slash at the end keeps `studies/call` from also taking in the Findings of
    // `studies/calls`.
    const study = `${studyOfPath(file.path)}/`
    const existing = (await findingIds(file.ws))
      .filter((finding) => finding.file.startsWith(study))
      .map(({ id }) => id)
    for (const [index, id] of findings.entries()) {
      // `indexOf` finds the first place of an id. In [a, b, a] the last one has index 2 but is
      // found at 0, so the repeat gets the warning and the first one doesn't.
      if (findings.indexOf(id) < index) place.warning(['findings', index], `${id} is listed twice.`)
      if (!existing.includes(id))
        place.error(
          ['findings', index],
          `${asJson(id)} is not a Finding of this Study.`,
          'List the ids of the files in synthesis/findings/, or remove it.',
        )
    }
    for (const id of existing)
      if (!findings.includes(id))
        place.warning(
          'findings',
          `${id} is not in the order; it shows after the listed Findings.`,
          `Add ${id} to \`findings:\` where it belongs.`,
        )
    checkChoice(front, 'source', SOURCES, `source must be ${SOURCES.join(', ')}.`)
  },
}
