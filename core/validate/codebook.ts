/*
 * Checks the shared Codebook and those of Studies with the same code rules. The codes of the other
 * files are read first, since ids must be unique across the Workspace. Names are compared more
 * narrowly: a Study's against the shared Codebook, the shared ones against every file. One pass
 * over the entries then fills the sets of ids and names seen so far, so the order of entries
 * decides which of two duplicates is reported. Only the shared file may have dimensions.
 */
import { asMapping, type Mapping } from '../base/mapping'
import { nameKey } from '../base/text'
import type { Validator } from '../kernel/model/module'
import { textOf } from '../records/files/record-fields'
import { CLIP_TAG, TASK_CODES } from '../records/model/built-in-codes'
import { PALETTE } from '../records/model/code-colours'
import { CODE_ID, CODE_ID_HELP } from '../records/model/ids'
import { CODEBOOK_FILE, STUDY_CODEBOOK_PATH } from '../records/model/paths'
import { isColour } from '../research/codebook/codebook-entries'
import { CheckedPlace } from './checked-place'
import { checkDimensions } from './dimensions'
import { codesElsewhere, type OtherCode } from './lookups'
import { asJson } from './record'

const COLOURS = PALETTE.join(', ')

export const codebookFile: Validator = {
  id: 'research.codebook',
  matches: (path) => path === CODEBOOK_FILE || STUDY_CODEBOOK_PATH.test(path),
  async check(file) {
    const yaml = file.yaml()
    if (yaml?.value == null) return // broken, which is told, or empty
    const codebook = asMapping(yaml.value)
    // A value that isn't a mapping ends here too, with the same message, because `codebook?.codes`
    // is then undefined.
    if (!Array.isArray(codebook?.codes)) {
      file.error('A codebook must have a `codes:` list.', {
        line: 1,
        fix: 'Write `codes:` followed by one `- id: code-…` entry per code.',
      })
      return
    }
    const place = new CheckedPlace(file, yaml.lineOf)
    // The path is passed so that this file's own codes can be left out; otherwise each id would
    // clash with itself.
    const others = await codesElsewhere(file.ws, file.path)
    const isShared = file.path === CODEBOOK_FILE
    if (isShared) checkDimensions(codebook, place, others)
    else if (codebook.dimensions !== undefined)
      place.error(
        'dimensions',
        'General tags live in the shared Codebook only, so this Study codebook cannot have `dimensions:`.',
        'Move the dimension to codebook/codebook.yaml (or add its values to one there), then remove `dimensions:` here.',
      )
    checkCodes(codebook.codes, place.at('codes'), others, isShared)
  },
}

function checkCodes(
  codes: readonly unknown[],
  place: CheckedPlace,
  others: readonly OtherCode[],
  isShared: boolean,
): void {
  // Collected before the loop, because a parent may be listed after its child.
  const entries = codes.map(asMapping).filter((entry) => entry !== null)
  // A code without a parent is still a key here, so `has` tells whether a code exists and `get`
  // leads to the one above it.
  const parents = new Map(entries.map(({ id, parent }) => [id, parent]))
  // Left empty for the shared Codebook, whose codes can only stand under one another.
  const shared = isShared ? [] : others.filter(({ file }) => file === CODEBOOK_FILE)
  const nesting = { parents, shared: new Set<unknown>(shared.map(({ id }) => id)), isShared }
  const seen = new Set<string>()
  // A Study's codes may be named like another Study's, which nobody sees beside them.
  const names = new Map(
    (isShared ? others : shared)
      .filter(({ name }) => name !== '')
      .map(({ name, file }) => [nameKey(name), file]),
  )
  // Set last, so that a reserved name is told as reserved even if another codebook has it too.
  for (const { name } of TASK_CODES) names.set(nameKey(name), 'the reserved task codes')

  for (const [index, code] of codes.entries()) {
    const entry = asMapping(code)
    if (!entry) {
      place.error(
        index,
        `Entry ${index + 1} must be a mapping with id and name.`,
        'Write it as `- id: code-…` with `name:` and `colour:` indented below.',
      )
      continue
    }
    const at = place.at(index)
    const label = textOf(entry.name) ? String(entry.name) : `Entry ${index + 1}`
    checkId(entry, label, at, seen, others)
    checkName(entry, label, at, names)
    // A missing colour is only a warning, shown on the entry. `colour: null` is a value that was
    // written and fails as an error.
    if (entry.colour === undefined)
      place.warning(index, `${label} has no colour.`, `Add \`colour:\` with one of: ${COLOURS}.`)
    else if (!isColour(entry.colour))
      at.error(
        'colour',
        `${label}: colour ${asJson(entry.colour)} is not one of ${COLOURS}.`,
        'Use a palette slot; the app pairs every colour with its label.',
      )
    if (entry.definition !== undefined && typeof entry.definition !== 'string')
      at.error('definition', `${label}: definition must be text.`)
    checkParent(entry, label, at, nesting)
  }
}

/**
 * One issue at most per id, in this order: form, built-in, repeated here, used in another file. An
 * id that is both repeated and used elsewhere is told as repeated.
 */
function checkId(
  { id }: Mapping,
  label: string,
  at: CheckedPlace,
  seen: Set<string>,
  others: readonly OtherCode[],
): void {
  const other = others.find((each) => each.id === id)
  if (typeof id !== 'string' || !CODE_ID.test(id))
    at.error(
      'id',
      `${label}: code id ${asJson(id)} must be ${CODE_ID_HELP}.`,
      'Never change an existing id (Notes refer to it); give a new code a new id.',
    )
  else if (id === CLIP_TAG || TASK_CODES.some((code) => code.id === id))
    at.error(
      'id',
      id === CLIP_TAG
        ? `${id} is the built-in Clip tag.`
        : `${id} is a reserved task code and is built in.`,
      'Remove this entry; use a different id for your own code.',
    )
  else if (seen.has(id))
    at.error(
      'id',
      `Code id ${id} appears twice in this file.`,
      `Give the new code its own id: ${CODE_ID_HELP}.`,
    )
  else if (other)
    at.error(
      'id',
      `Code id ${id} is already used in ${other.file}.`,
      `Code ids are unique across the Workspace; use ${CODE_ID_HELP}.`,
    )
  // Added after the tests, or each id would count as its own repeat.
  if (typeof id === 'string') seen.add(id)
}

/** `names` are the taken ones in lower case, each with where it is taken. */
function checkName(
  { id, name }: Mapping,
  label: string,
  at: CheckedPlace,
  names: Map<string, string>,
) {
  const given = textOf(name)
  if (!given) {
    at.error(
      'name',
      `${typeof id === 'string' ? id : label} needs a name.`,
      'Add `name:` with the label researchers see.',
    )
    return
  }
  // The first holder of a name stays on record: after Price, both price and PRICE are told as
  // taken in this file.
  const takenIn = names.get(nameKey(given))
  if (takenIn)
    at.error(
      'name',
      `Another code is already named ${given} (${takenIn}).`,
      'Pick a distinct name, or merge the two codes in the app.',
    )
  else names.set(nameKey(given), 'in this file')
}

interface Nesting {
  /** Of the codes in this file. */
  parents: ReadonlyMap<unknown, unknown>
  /** Codes that a Study's own may stand under. */
  shared: ReadonlySet<unknown>
  /**
   * Only changes the wording of the error; what counts as a parent rests on the two collections.
   */
  isShared: boolean
}

function checkParent(
  { id, parent }: Mapping,
  label: string,
  at: CheckedPlace,
  { parents, shared, isShared }: Nesting,
): void {
  // Both a missing parent and `parent: null` mean a code at the top level.
  if (parent == null) return
  if (typeof parent !== 'string' || !(parents.has(parent) || shared.has(parent)))
    at.error(
      'parent',
      `${label}: parent ${asJson(parent)} is not a code in this file${isShared ? '' : ' or the shared Codebook'}.`,
      'Use the id of an existing code, or remove `parent:`.',
    )
  else if (isUnderItself(id, parents))
    at.error(
      'parent',
      `${label} is nested under itself.`,
      'Point `parent:` at a code that is not one of its children.',
    )
}

/** A code above a loop that it isn't part of is no mistake of its own. */
function isUnderItself(id: unknown, parents: ReadonlyMap<unknown, unknown>): boolean {
  // Starting with `id` in the set stops the climb on returning to it. With a under e and e under
  // a, a climbs to e, meets a again and is in the loop. With c under a, the climb stops at a,
  // which isn't c, so c is not reported.
  const seen = new Set([id])
  let parent = parents.get(id)
  while (parent != null && !seen.has(parent)) {
    seen.add(parent)
    // A parent in the shared Codebook isn't a key of `parents`, so the climb ends there with
    // undefined.
    parent = parents.get(parent)
  }
  return parent != null && parent === id
}
