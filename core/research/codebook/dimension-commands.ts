import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { trimmed } from '../files/record-fields'
import { forEachTagList, rewriteTags } from '../files/tag-lists'
import type {
  DimensionInput,
  DimensionPatch,
  Rewritten,
  ValuePatch,
} from '../model/codebook-records'
import { CLIP_TAG, HIGHLIGHTS, ITEM_TYPES } from '../model/constants'
import { StudyError } from '../model/errors'
import type { Code, Dimension, ItemType, Select } from '../model/records'
import { checkColour, codeEntry, nextColour, sameName } from './code-rules'
import type { CodeEntry, DimensionEntry } from './codebook-entries'
import {
  type CodebookFile,
  checkWritable,
  readSharedCodebook,
  writeCodebook,
} from './codebook-file'
import { STARTER_DIMENSIONS } from './starter-dimensions'

/** The shared Codebook while it is changed: nobody else writes it meanwhile. */
const changing = <T>(
  workspace: Workspace,
  change: (file: CodebookFile) => Promise<T>,
): Promise<T> =>
  serially(workspace, async () => {
    const file = await readSharedCodebook(workspace)
    checkWritable(file)
    return change(file)
  })

const save = (workspace: Workspace, file: CodebookFile, dimensions: DimensionEntry[]) =>
  writeCodebook(workspace, file, { dimensions })

const readBack = async (workspace: Workspace, id: string): Promise<Dimension> =>
  (await readSharedCodebook(workspace)).dimensions.find((dimension) => dimension.id === id)!

const builtIn = (name: string) =>
  new StudyError(`${name} is built in: it can’t be changed, merged or deleted.`)

function checkName(
  given: unknown,
  others: readonly { id: string; name: string }[],
  what: 'dimension' | 'value',
  self?: string,
): string {
  const name = trimmed(given)
  if (!name) throw new StudyError(`A ${what} needs a name`)
  const taken = others.find((other) => other.id !== self && sameName(other.name, name))
  if (!taken) return name
  throw new StudyError(
    what === 'dimension'
      ? `There is already a dimension named ${taken.name}`
      : `This dimension already has a value named ${taken.name}`,
  )
}

function checkSelect(select: unknown): Select {
  if (select === 'one' || select === 'many') return select
  throw new StudyError('select must be "one" or "many"')
}

function checkAppliesTo(items: unknown): ItemType[] {
  const all = ITEM_TYPES.join(', ')
  if (!Array.isArray(items)) throw new StudyError(`appliesTo must be a list of: ${all}`)
  const unknown = items.findIndex((item) => !ITEM_TYPES.includes(item))
  if (unknown >= 0) {
    throw new StudyError(`${JSON.stringify(items[unknown])} is not one of ${all}`)
  }
  return ITEM_TYPES.filter((item) => items.includes(item))
}

function findDimension(file: CodebookFile, id: string) {
  if (id === HIGHLIGHTS.id) throw builtIn(HIGHLIGHTS.name)
  const position = file.dimensionEntries.findIndex((entry) => entry.id === id)
  if (position < 0) throw new StudyError(`No general tag dimension ${id}`)
  return {
    position,
    entry: file.dimensionEntries[position]!,
    dimension: file.dimensions[position]!,
  }
}

function findValue(file: CodebookFile, id: string) {
  if (id === CLIP_TAG) throw builtIn('Clip')
  const holds = ({ values }: DimensionEntry) => values.some((value) => value.id === id)
  const position = file.dimensionEntries.findIndex(holds)
  if (position < 0) throw new StudyError(`No general tag ${id}`)
  const entry = file.dimensionEntries[position]!
  const dimension = file.dimensions[position]!
  const at = entry.values.findIndex((value) => value.id === id)
  return { position, entry, dimension, at, value: dimension.values[at]! }
}

/** The list with one item moved; a position past either end means there. */
function moved<Item>(list: readonly Item[], from: number, to: unknown): Item[] {
  const rest = list.toSpliced(from, 1)
  const place = typeof to === 'number' && !Number.isNaN(to) ? Math.round(to) : 0
  return rest.toSpliced(Math.min(Math.max(place, 0), rest.length), 0, list[from]!)
}

export const createDimension = (workspace: Workspace, input: DimensionInput): Promise<Dimension> =>
  changing(workspace, async (file) => {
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
    for (const value of input.values ?? [])
      values.push(newValue(workspace, entry.id, values, { name: value }))
    entry.values = values.map(codeEntry)
    await save(workspace, file, [...file.dimensionEntries, entry])
    return readBack(workspace, entry.id)
  })

export const updateDimension = (
  workspace: Workspace,
  id: string,
  patch: DimensionPatch,
): Promise<Dimension> =>
  changing(workspace, async (file) => {
    const { position, entry, dimension } = findDimension(file, id)
    const next: DimensionEntry = { ...entry }
    if (patch.name !== undefined) {
      next.name = checkName(patch.name, file.dimensions, 'dimension', id)
    }
    if (patch.definition !== undefined) setDefinition(next, patch.definition)
    if (patch.select !== undefined) {
      next.select = checkSelect(patch.select)
      if (next.select === 'one' && dimension.select !== 'one')
        await checkOneEach(workspace, dimension)
    }
    if (patch.appliesTo !== undefined) {
      const appliesTo = checkAppliesTo(patch.appliesTo)
      const leavesNotes = dimension.appliesTo.includes('notes') && !appliesTo.includes('notes')
      if (leavesNotes) await checkNoNotes(workspace, dimension)
      next.appliesTo = appliesTo
    }
    await save(workspace, file, file.dimensionEntries.with(position, next))
    return readBack(workspace, id)
  })

function setDefinition(entry: CodeEntry, definition: unknown): void {
  const text = trimmed(definition)
  if (text) entry.definition = text
  else delete entry.definition
}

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
  changing(workspace, (file) => {
    const { position } = findDimension(file, id)
    return save(workspace, file, moved(file.dimensionEntries, position, to))
  })

/** Values of the same name become one; the others move over with their ids. */
export const mergeDimensions = (
  workspace: Workspace,
  from: string,
  into: string,
): Promise<Rewritten> =>
  changing(workspace, async (file) => {
    if (from === into) throw new StudyError('Choose two different dimensions to merge')
    const source = findDimension(file, from)
    const target = findDimension(file, into)
    const names = new Map(target.dimension.values.map(({ id, name }) => [nameKey(name), id]))
    const partners = new Map<string, string>()
    const values = [...target.entry.values]
    for (const [position, { id, name }] of source.dimension.values.entries()) {
      const partner = names.get(nameKey(name))
      if (partner) partners.set(id, partner)
      else {
        names.set(nameKey(name), id)
        values.push(source.entry.values[position]!)
      }
    }
    const rewritten =
      partners.size > 0 ? await rewriteTags(workspace, (tag) => partners.get(tag) ?? tag) : 0
    const merged = file.dimensionEntries.with(target.position, { ...target.entry, values })
    await save(workspace, file, merged.toSpliced(source.position, 1))
    return { rewritten }
  })

const nameKey = (name: string): string => name.trim().toLowerCase()

export const deleteDimension = (workspace: Workspace, id: string): Promise<Rewritten> =>
  changing(workspace, async (file) => {
    const { position, dimension } = findDimension(file, id)
    const gone = new Set(dimension.values.map((value) => value.id))
    const rewritten = await rewriteTags(workspace, (tag) => (gone.has(tag) ? null : tag))
    await save(workspace, file, file.dimensionEntries.toSpliced(position, 1))
    return { rewritten }
  })

/** Those that a new Workspace has and this one lost. */
export const addStarterDimensions = (workspace: Workspace): Promise<Dimension[]> =>
  changing(workspace, async (file) => {
    const { dimensions, codes } = file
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
    await save(workspace, file, [...file.dimensionEntries, ...missing])
    return Promise.all(missing.map(({ id }) => readBack(workspace, id)))
  })

function newValue(
  workspace: Workspace,
  dimension: string,
  others: readonly Code[],
  input: ValuePatch,
): Code {
  return {
    name: checkName(input.name, others, 'value'),
    definition: trimmed(input.definition),
    colour: input.colour ? checkColour(input.colour) : nextColour(others),
    id: workspace.newId('research.code'),
    parent: null,
    study: null,
    dimension,
  }
}

export const createDimensionValue = (
  workspace: Workspace,
  id: string,
  input: ValuePatch & { name: string },
): Promise<Code> =>
  changing(workspace, async (file) => {
    const { position, entry, dimension } = findDimension(file, id)
    const value = newValue(workspace, id, dimension.values, input)
    const values = [...entry.values, codeEntry(value)]
    await save(workspace, file, file.dimensionEntries.with(position, { ...entry, values }))
    return value
  })

export const updateDimensionValue = (
  workspace: Workspace,
  id: string,
  patch: ValuePatch,
): Promise<Code> =>
  changing(workspace, async (file) => {
    const { position, entry, dimension, at } = findValue(file, id)
    const next: CodeEntry = { ...entry.values[at]! }
    if (patch.name !== undefined) next.name = checkName(patch.name, dimension.values, 'value', id)
    if (patch.definition !== undefined) setDefinition(next, patch.definition)
    if (patch.colour !== undefined) next.colour = checkColour(patch.colour)
    const values = entry.values.with(at, next)
    await save(workspace, file, file.dimensionEntries.with(position, { ...entry, values }))
    return (await readBack(workspace, dimension.id)).values[at]!
  })

export const moveDimensionValue = (workspace: Workspace, id: string, to: number): Promise<void> =>
  changing(workspace, (file) => {
    const { position, entry, at } = findValue(file, id)
    const values = moved(entry.values, at, to)
    return save(workspace, file, file.dimensionEntries.with(position, { ...entry, values }))
  })

export const mergeDimensionValues = (
  workspace: Workspace,
  from: string,
  into: string,
): Promise<Rewritten> =>
  changing(workspace, async (file) => {
    if (from === into) throw new StudyError('Choose two different values to merge')
    const { dimension, value } = findValue(file, from)
    if (findValue(file, into).dimension !== dimension) {
      throw new StudyError(`${value.name} can only be merged into another ${dimension.name} value`)
    }
    return removeValue(workspace, file, from, into)
  })

export const deleteDimensionValue = (workspace: Workspace, id: string): Promise<Rewritten> =>
  changing(workspace, (file) => removeValue(workspace, file, id, null))

async function removeValue(
  workspace: Workspace,
  file: CodebookFile,
  id: string,
  replacement: string | null,
): Promise<Rewritten> {
  const { position, entry, at } = findValue(file, id)
  const rewritten = await rewriteTags(workspace, (tag) => (tag === id ? replacement : tag))
  const values = entry.values.toSpliced(at, 1)
  await save(workspace, file, file.dimensionEntries.with(position, { ...entry, values }))
  return { rewritten }
}
