/*
 * Creates, changes, reorders, merges and deletes whole general tag dimensions, each in its own
 * turn through changeDimensions. A command checks its input and builds the new entries in memory,
 * then saveDimensions writes the full list once, so a refusal leaves the Codebook as it was. Tag
 * lists hold the ids of values, not their names: renaming or moving a dimension needs no change in
 * them, while merging and deleting rewrite them before the Codebook is saved. Rules are only
 * tightened after counting the tags that would break them.
 */
import { asChoice, asList, asProse, type Ways } from '../../base/join/join-fields'
import { nameKey } from '../../base/text'
import type { Workspace } from '../../kernel/model/workspace'
import { trimmed } from '../../records/files/record-fields'
import { forEachTagList, rewriteTags } from '../../records/files/tag-lists'
import type {
  DimensionInput,
  DimensionPatch,
  Rewritten,
} from '../../records/model/codebook-records'
import { StudyError } from '../../records/model/errors'
import { ITEM_TYPES, type ItemType } from '../../records/model/general-tag-rules'
import { joinedFields } from '../../records/model/joined-fields'
import type { Code, Dimension, HowMany } from '../../records/model/records'
import { codeEntry, sameName } from './code-rules'
import type { DimensionEntry } from './codebook-entries'
import {
  changeDimensions,
  checkName,
  findDimension,
  moved,
  newValue,
  readBack,
  saveDimensions,
  setDefinition,
} from './dimension-changes'
import { STARTER_DIMENSIONS } from './starter-dimensions'

function checkSelect(select: unknown): HowMany {
  if (select === 'one' || select === 'many') return select
  throw new StudyError('select must be "one" or "many"')
}

function checkAppliesTo(items: unknown): ItemType[] {
  const all = ITEM_TYPES.join(', ')
  if (!Array.isArray(items)) throw new StudyError(`appliesTo must be a list of: ${all}`)
  // Looks for the position rather than the item, because an unknown item may itself be undefined.
  // An empty list passes.
  const unknown = items.findIndex((item) => !ITEM_TYPES.includes(item))
  if (unknown >= 0) {
    throw new StudyError(`${JSON.stringify(items[unknown])} is not one of ${all}`)
  }
  // Filtering ITEM_TYPES instead of the input gives the list a fixed order and drops duplicates.
  return ITEM_TYPES.filter((item) => items.includes(item))
}

export const createDimension = (workspace: Workspace, input: DimensionInput): Promise<Dimension> =>
  changeDimensions(workspace, async (file) => {
    const name = checkName(input.name, file.dimensions, 'dimension')
    const definition = trimmed(input.definition)
    const values: Code[] = []
    const entry: DimensionEntry = {
      id: workspace.newId('research.dimension'),
      name,
      ...(definition && { definition }),
      select: input.select === undefined ? 'one' : checkSelect(input.select),
      appliesTo: input.appliesTo === undefined ? [...ITEM_TYPES] : checkAppliesTo(input.appliesTo),
      values: [],
    }
    // `values` grows while it is passed as the others, so two equal names in one input are
    // refused, and the next colour is chosen with the earlier new values in view.
    for (const value of input.values ?? [])
      values.push(newValue(workspace, entry.id, values, { name: value }))
    entry.values = values.map(codeEntry)
    await saveDimensions(workspace, file, [...file.dimensionEntries, entry])
    return readBack(workspace, entry.id)
  })

const DIMENSION_WAYS: Ways<DimensionPatch> = {
  name: asProse,
  definition: asProse,
  select: asChoice,
  appliesTo: asList((item) => item),
}

export const updateDimension = (
  workspace: Workspace,
  id: string,
  changes: DimensionPatch,
  from: DimensionPatch = {},
): Promise<Dimension> =>
  changeDimensions(workspace, async (file) => {
    const { position, entry, dimension } = findDimension(file, id)
    const patch = joinedFields(DIMENSION_WAYS, from, changes, dimension)
    // A shallow copy, so the entry that was read stays as it is, and keys that this command
    // doesn't handle are written back with it.
    const next: DimensionEntry = { ...entry }
    if (patch.name !== undefined) {
      next.name = checkName(patch.name, file.dimensions, 'dimension', id)
    }
    if (patch.definition !== undefined) setDefinition(next, patch.definition)
    if (patch.select !== undefined) {
      next.select = checkSelect(patch.select)
      // Only a step from "many" to "one" needs the count. Saving "one" again must not fail over
      // tags that this change has nothing to do with.
      if (next.select === 'one' && dimension.select !== 'one')
        await checkOneEach(workspace, dimension)
    }
    if (patch.appliesTo !== undefined) {
      const appliesTo = checkAppliesTo(patch.appliesTo)
      // Only leaving Notes is held back by use; findings or insights can be taken off the list
      // without a count.
      const leavesNotes = dimension.appliesTo.includes('notes') && !appliesTo.includes('notes')
      if (leavesNotes) await checkNoNotes(workspace, dimension)
      next.appliesTo = appliesTo
    }
    await saveDimensions(workspace, file, file.dimensionEntries.with(position, next))
    return readBack(workspace, id)
  })

/** How many tag lists of some kinds hold at least `least` of a dimension's values. */
async function listsWith(
  workspace: Workspace,
  { values }: Dimension,
  least: number,
  items: readonly ItemType[],
): Promise<number> {
  const ids = new Set(values.map(({ id }) => id))
  let count = 0
  await forEachTagList(workspace, (tags, item) => {
    // With values v1 and v2, a list [v1, v2, x] counts when `least` is 1 or 2, while [v1, x]
    // counts only for 1. Tags of other dimensions play no part.
    if (items.includes(item) && tags.filter((tag) => ids.has(tag)).length >= least) count++
  })
  return count
}

async function checkOneEach(workspace: Workspace, dimension: Dimension): Promise<void> {
  const count = await listsWith(workspace, dimension, 2, ITEM_TYPES)
  if (count === 0) return
  const have = count === 1 ? 'Note has' : 'Notes have'
  throw new StudyError(
    `${count} ${have} more than one ${dimension.name} value. Leave one on each first, or keep "several values".`,
  )
}

async function checkNoNotes(workspace: Workspace, dimension: Dimension): Promise<void> {
  const count = await listsWith(workspace, dimension, 1, ['notes'])
  if (count === 0) return
  const use = count === 1 ? 'Note uses' : 'Notes use'
  throw new StudyError(
    `${count} ${use} ${dimension.name}. Remove it from them first, or keep it for Notes.`,
  )
}

export const moveDimension = (workspace: Workspace, id: string, to: number): Promise<void> =>
  changeDimensions(workspace, (file) => {
    const { position } = findDimension(file, id)
    return saveDimensions(workspace, file, moved(file.dimensionEntries, position, to))
  })

/**
 * What a dimension that gets others' values has to allow for what is tagged with them: else Notes would
 * become errors, and an agent that mends those takes the researcher's tags off.
 */
async function rulesKept(
  workspace: Workspace,
  { select, appliesTo }: Dimension,
  values: readonly string[],
): Promise<Partial<DimensionEntry>> {
  // Rules only ever get wider here. If the target allows one value and some list holds both its v1
  // and the incoming v8, `most` becomes 2 and select turns to "many". If nothing breaks the rules,
  // the result is empty and the target's own stay.
  const items = new Set(appliesTo)
  let most = 0
  await forEachTagList(workspace, (tags, item) => {
    const count = values.filter((id) => tags.includes(id)).length
    if (count > 0) items.add(item)
    most = Math.max(most, count)
  })
  return {
    ...(items.size > appliesTo.length && {
      appliesTo: ITEM_TYPES.filter((item) => items.has(item)),
    }),
    ...(select === 'one' && most > 1 && { select: 'many' }),
  }
}

/** Values of the same name become one; the others move over with their ids. */
export const mergeDimensions = (
  workspace: Workspace,
  from: string,
  into: string,
): Promise<Rewritten> =>
  changeDimensions(workspace, async (file) => {
    if (from === into) throw new StudyError('Choose two different dimensions to merge')
    const source = findDimension(file, from)
    const target = findDimension(file, into)
    // Maps each name to the id that survives. Say the target has Good (v1) and the source Good
    // (v7) and Bad (v8): v7 gets v1 as its partner, while v8 is added to the target under its own
    // id, so tags with v8 need no rewriting.
    const names = new Map(target.dimension.values.map(({ id, name }) => [nameKey(name), id]))
    const partners = new Map<string, string>()
    const values = [...target.entry.values]
    for (const [position, { id, name }] of source.dimension.values.entries()) {
      const partner = names.get(nameKey(name))
      if (partner) partners.set(id, partner)
      else {
        // Recorded at once, so that a second source value of this name joins the first instead of
        // moving over beside it.
        names.set(nameKey(name), id)
        values.push(source.entry.values[position]!)
      }
    }
    // Must come before rulesKept, which looks for surviving ids only: an item tagged with just v7
    // would otherwise be missed, and its type might not be allowed afterwards.
    const rewritten =
      partners.size > 0 ? await rewriteTags(workspace, (tag) => partners.get(tag) ?? tag) : 0
    const rules = await rulesKept(workspace, target.dimension, [...names.values()])
    const merged = file.dimensionEntries.with(target.position, {
      ...target.entry,
      values,
      ...rules,
    })
    // The target is replaced before the source is cut out, since `with` keeps all positions.
    // Cutting first would shift the target whenever the source stands above it: with the source at
    // 0 and the target at 2, the target would have moved to 1.
    await saveDimensions(workspace, file, merged.toSpliced(source.position, 1))
    return { rewritten }
  })

export const deleteDimension = (workspace: Workspace, id: string): Promise<Rewritten> =>
  changeDimensions(workspace, async (file) => {
    const { position, dimension } = findDimension(file, id)
    const gone = new Set(dimension.values.map((value) => value.id))
    // Null takes a tag off its list. This happens while the Codebook still has the values, so
    // saving never leaves tags behind that name a deleted one.
    const rewritten = await rewriteTags(workspace, (tag) => (gone.has(tag) ? null : tag))
    await saveDimensions(workspace, file, file.dimensionEntries.toSpliced(position, 1))
    return { rewritten }
  })

/** Those that a new Workspace has and this one lost. */
export const addStarterDimensions = (workspace: Workspace): Promise<Dimension[]> =>
  changeDimensions(workspace, async (file) => {
    const { dimensions, codes } = file
    // Value ids count too: a starter dimension that was merged into another is gone itself, but
    // the values that moved over kept their ids. Adding it again would put the same ids in two
    // dimensions, and a lookup by id would find just the first.
    const ids = new Set(
      [...codes, ...dimensions, ...dimensions.flatMap(({ values }) => values)].map(({ id }) => id),
    )
    const missing = STARTER_DIMENSIONS.filter(
      ({ id, name, values }) =>
        !ids.has(id) &&
        !dimensions.some((dimension) => sameName(dimension.name, name)) &&
        !values.some((value) => ids.has(value.id)),
    )
    if (missing.length === 0) return []
    await saveDimensions(workspace, file, [...file.dimensionEntries, ...missing])
    return Promise.all(missing.map(({ id }) => readBack(workspace, id)))
  })
