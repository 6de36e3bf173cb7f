/*
 * Validates the `dimensions` list of a codebook that is already parsed into a mapping, and reports
 * each problem at the entry or key it concerns. Dimensions are taken in file order, and for each
 * one the id, name, settings and values are checked in turn, going on after a problem. Three sets
 * carry what was seen before: dimension ids, dimension names, and `taken`, which covers the code
 * ids of the whole file and grows as values are read. Code ids from elsewhere come in through
 * `others`.
 */
import { asMapping, type Mapping } from '../base/mapping'
import { nameKey } from '../base/text'
import { textOf } from '../records/files/record-fields'
import { CLIP_TAG, HIGHLIGHTS, TASK_CODES } from '../records/model/built-in-codes'
import { PALETTE } from '../records/model/code-colours'
import { ITEM_TYPES } from '../records/model/general-tag-rules'
import { CODE_ID, CODE_ID_HELP, DIMENSION_ID } from '../records/model/ids'
import { isColour } from '../research/codebook/codebook-entries'
import type { CheckedPlace } from './checked-place'
import type { OtherCode } from './lookups'
import { asJson } from './record'

/** The general tags of the shared Codebook. */
export function checkDimensions(
  codebook: Mapping,
  place: CheckedPlace,
  others: readonly OtherCode[],
): void {
  const { codes, dimensions } = codebook
  // Dimensions are optional: a missing key and a blank `dimensions:`, which reads as null, both
  // pass.
  if (dimensions == null) return
  if (!Array.isArray(dimensions)) {
    place.error(
      'dimensions',
      '`dimensions:` must be a list of general tag dimensions.',
      'Write `dimensions:` followed by one `- id: dim-…` entry per dimension.',
    )
    return
  }
  const ids = new Set<string>()
  const names = new Set<string>()
  // Starts with the ids of the built-in clip tag and task codes, which no value in the file may
  // reuse.
  const taken = new Set<unknown>([CLIP_TAG, ...TASK_CODES.map(({ id }) => id)])
  // The cast checks nothing: the caller must have made sure that `codes` is a list, since looping
  // over a missing one throws. Entries that aren't mappings add undefined, which can't clash
  // because only string ids are looked up.
  for (const code of codes as unknown[]) taken.add(asMapping(code)?.id)

  for (const [index, value] of dimensions.entries()) {
    const dimension = asMapping(value)
    if (!dimension) {
      place.error(
        ['dimensions', index],
        `Dimension ${index + 1} must be a mapping with id, name, select, appliesTo and values.`,
      )
      continue
    }
    const at = place.at('dimensions', index)
    const label = textOf(dimension.name) ?? `Dimension ${index + 1}`
    checkId(dimension, label, at, ids)
    checkName(dimension, label, at, names)
    const { select, appliesTo, values } = dimension
    if (select !== 'one' && select !== 'many')
      at.error(
        'select',
        `${label}: select must be one or many, not ${asJson(select)}.`,
        '`one` if an item takes a single value (like Sentiment), `many` if it can take several.',
      )
    // An empty list passes, since `every` holds when there are no items.
    if (!Array.isArray(appliesTo) || !appliesTo.every((item) => ITEM_TYPES.includes(item)))
      at.error(
        'appliesTo',
        `${label}: appliesTo must be a list of ${ITEM_TYPES.join(', ')}.`,
        'e.g. `appliesTo: [notes, findings]`.',
      )
    // The place is narrowed to `values`, so checkValues can address an entry by its index alone.
    if (Array.isArray(values)) checkValues(values, label, at.at('values'), taken, others)
    else
      place.error(
        ['dimensions', index],
        `${label} needs a \`values:\` list.`,
        'Add `values:` with one `- id: code-…` entry per value.',
      )
  }
}

/**
 * Tests shape, then the built-in id, then repeats, and stops at the first that fails, so an entry
 * gets at most one message about its id.
 */
function checkId({ id }: Mapping, label: string, at: CheckedPlace, seen: Set<string>): void {
  if (typeof id !== 'string' || !DIMENSION_ID.test(id))
    at.error(
      'id',
      `${label}: dimension id ${asJson(id)} must be dim- followed by lowercase letters or digits, e.g. \`dim-k3v9x2m4qa\`.`,
      'Never change an existing id; give a new dimension a new id.',
    )
  else if (id === HIGHLIGHTS.id)
    at.error(
      'id',
      `${id} is the built-in Highlights dimension, so it can't be in the file.`,
      'Remove this entry; Highlights and its Clip tag are always there.',
    )
  else if (seen.has(id))
    at.error('id', `Dimension id ${id} appears twice.`, 'Give the second one its own id.')
  if (typeof id === 'string') seen.add(id)
}

function checkName(
  { id, name }: Mapping,
  label: string,
  at: CheckedPlace,
  seen: Set<string>,
): void {
  const given = textOf(name)
  // Names are compared by their nameKey, while messages quote the name as written.
  const plain = nameKey(given ?? '')
  // An entry that carries the id of Highlights may also carry its name here, because checkId has
  // reported it already. Without that exception one copied entry would get two errors.
  if (!given) at.error('name', `${label} needs a name.`, 'Add `name:`, e.g. Sentiment.')
  else if (plain === nameKey(HIGHLIGHTS.name) && id !== HIGHLIGHTS.id)
    at.error(
      'name',
      'Highlights is the name of the built-in dimension.',
      'Give this dimension another name.',
    )
  else if (seen.has(plain))
    at.error(
      'name',
      `Another dimension is already named ${given}.`,
      'Pick a distinct name, or merge the two dimensions in the app.',
    )
  else seen.add(plain)
}

/** `taken` are the ids of this file's codes and of the values before. */
function checkValues(
  values: readonly unknown[],
  dimension: string,
  place: CheckedPlace,
  taken: Set<unknown>,
  others: readonly OtherCode[],
): void {
  // Made anew for each dimension, so two dimensions may both have a value named Good, while one
  // dimension may not have it twice.
  const names = new Set<string>()
  for (const [index, value] of values.entries()) {
    const entry = asMapping(value)
    if (!entry) {
      place.error(index, `${dimension}: value ${index + 1} must be a mapping with id and name.`)
      continue
    }
    const { id, name, colour, definition } = entry
    const at = place.at(index)
    const given = textOf(name)
    const label = given ?? `value ${index + 1}`
    // A clash inside this file is tested before this one, so an id that is used in both places
    // gets a single message, about this file.
    const other = others.find((each) => each.id === id)
    if (typeof id !== 'string' || !CODE_ID.test(id))
      at.error(
        'id',
        `${dimension}: ${label}: id ${asJson(id)} must be ${CODE_ID_HELP}.`,
        'Never change an existing id (items refer to it); give a new value a new id.',
      )
    else if (taken.has(id))
      at.error(
        'id',
        `${dimension}: id ${id} is already used by another code or value in this file.`,
        `Give this value its own id: ${CODE_ID_HELP}.`,
      )
    else if (other)
      at.error(
        'id',
        `${dimension}: id ${id} is already used in ${other.file}.`,
        `Code ids are unique across the Workspace; use ${CODE_ID_HELP}.`,
      )
    // `taken` outlives this call. If two dimensions both list code-good, the first adds it here
    // and the second is reported.
    taken.add(id)

    if (!given) at.error('name', `${dimension}: ${label} needs a name.`)
    else if (names.has(nameKey(given)))
      at.error(
        'name',
        `${dimension} already has a value named ${given}.`,
        'Pick a distinct name, or merge the two values in the app.',
      )
    else names.add(nameKey(given))

    if (colour !== undefined && !isColour(colour))
      at.error(
        'colour',
        `${dimension}: ${label}: colour ${asJson(colour)} is not one of ${PALETTE.join(', ')}.`,
      )
    // Only a definition that is left out is skipped; a blank `definition:` reads as null and gets
    // the error.
    if (definition !== undefined && typeof definition !== 'string')
      at.error('definition', `${dimension}: ${label}: definition must be text.`)
  }
}
