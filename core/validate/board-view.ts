/*
 * Checks a saved board view in two stages. Parse problems and a missing name are told from the
 * file alone. Then, if the Workspace's codes can be known, the grouping and filters are compared
 * with the Codebook's dimensions and the Study folders. A grouping by an unknown dimension is an
 * error, while a filter entry that matches nothing is only a warning.
 */
import { asMapping, type Mapping } from '../base/mapping'
import type { FileCheck, Validator } from '../kernel/model/module'
import { textOf, textsOf } from '../records/files/record-fields'
import { parseBoardView } from '../records/model/board-view'
import { BY_STATUS } from '../records/model/insight-board'
import { VIEW_PATH } from '../records/model/paths'
import type { Dimension } from '../records/model/records'
import { studyFolders } from '../records/studies/list-studies'
import { knowsCodes, readDimensions } from '../research/codebook/codebook-file'
import { CheckedPlace } from './checked-place'

/** A saved view of the Insight board. */
export const boardViewValidator: Validator = {
  id: 'research.insight-view',
  matches: (path) => VIEW_PATH.test(path),
  async check(file) {
    const yaml = file.yaml()
    if (!yaml) return
    // A value that isn't a mapping is read as a view without keys from here on; parseBoardView
    // still gets it as written.
    const view = asMapping(yaml.value) ?? {}
    const place = new CheckedPlace(file, yaml.lineOf)
    for (const { at, message } of parseBoardView(yaml.value).problems) {
      file.error(message, {
        line: yaml.lineOf(at),
        fix: 'Write e.g. `layout: board`, `groupBy: dim-insight-type`, `sort: impact` and `filters:` with `tags`, `studies`, `status` or `attributes`.',
      })
    }
    if (!textOf(view.name))
      file.warning('This view has no name; it shows by its file name.', {
        line: 1,
        fix: 'Add `name: …`, e.g. `name: Pain points for admins`.',
      })
    // Everything below waits on this, the `studies` filter included.
    if (!(await knowsCodes(file.ws))) return
    const dimensions = await readDimensions(file.ws)
    checkGrouping(view, place, dimensions)
    await checkFilters(file, asMapping(view.filters) ?? {}, place.at('filters'), dimensions)
  },
}

function checkGrouping(
  { groupBy }: Mapping,
  place: CheckedPlace,
  dimensions: readonly Dimension[],
): void {
  // Status is no dimension, so it needs no lookup in the Codebook.
  if (typeof groupBy !== 'string' || groupBy === BY_STATUS) return
  const dimension = dimensions.find(({ id }) => id === groupBy)
  if (!dimension)
    place.error(
      'groupBy',
      `${groupBy} is not a general tag dimension in the Codebook.`,
      'Group by a dimension id for insights (`quillmoor codes`), e.g. `dim-insight-type`, or by `status`.',
    )
  else if (!dimension.appliesTo.includes('insights'))
    place.warning(
      'groupBy',
      `${dimension.name} doesn't apply to insights, so every Insight lands in one column.`,
      'Group by a dimension that applies to insights, or let it apply to insights in the Codebook.',
    )
}

async function checkFilters(
  { ws }: FileCheck,
  { tags, studies }: Mapping,
  place: CheckedPlace,
  dimensions: readonly Dimension[],
): Promise<void> {
  // Values of every dimension count as known, whether or not the dimension applies to insights.
  const known = dimensions.flatMap(({ values }) => values.map(({ id }) => id))
  // The position is looked up in the list as written, not counted in the loop, so the line stays
  // right if textsOf leaves entries out: in [7, code-x], code-x is at 1.
  for (const tag of textsOf(tags))
    if (!known.includes(tag))
      place.warning(
        ['tags', (tags as unknown[]).indexOf(tag)],
        `${tag} is not a general tag in the Codebook, so no Insight matches it.`,
        'Use general tag ids from `quillmoor codes`.',
      )
  const folders = await studyFolders(ws)
  // The prefix is optional: `checkout-2024` and `studies/checkout-2024` both become
  // `studies/checkout-2024`.
  for (const study of textsOf(studies))
    if (!folders.includes(`studies/${study.replace(/^studies\//, '')}`))
      place.warning(
        ['studies', (studies as unknown[]).indexOf(study)],
        `There is no Study folder ${study}.`,
        'Name Studies by their folder, e.g. `checkout-2024` (`quillmoor studies`).',
      )
}
