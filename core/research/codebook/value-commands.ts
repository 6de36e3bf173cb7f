/*
 * Creates, changes, reorders, merges and deletes single values of general tag dimensions. A value
 * is known by its id alone, so findValue searches the dimensions for the one that holds it and
 * returns both positions: that of the dimension and that of the value in it. Each command then
 * makes a new values list, puts it into a copy of the dimension's entry and saves the full list of
 * dimensions. Merging and deleting share removeValue, which also rewrites the tags.
 */
import type { Workspace } from '../../kernel/model/workspace'
import { rewriteTags } from '../../records/files/tag-lists'
import { CLIP_TAG } from '../../records/model/built-in-codes'
import type { Rewritten, ValuePatch } from '../../records/model/codebook-records'
import { StudyError } from '../../records/model/errors'
import { joinedFields } from '../../records/model/joined-fields'
import type { Code } from '../../records/model/records'
import { CODE_WAYS, checkColour, codeEntry } from './code-rules'
import type { CodeEntry, DimensionEntry } from './codebook-entries'
import type { CodebookFile } from './codebook-file'
import {
  builtIn,
  changeDimensions,
  checkName,
  findDimension,
  moved,
  newValue,
  readBack,
  saveDimensions,
  setDefinition,
} from './dimension-changes'

function findValue(file: CodebookFile, id: string) {
  // Checked before the search, so that the built-in tag is refused as such and not reported as
  // unknown.
  if (id === CLIP_TAG) throw builtIn('Clip')
  const holds = ({ values }: DimensionEntry) => values.some((value) => value.id === id)
  const position = file.dimensionEntries.findIndex(holds)
  if (position < 0) throw new StudyError(`No general tag ${id}`)
  const entry = file.dimensionEntries[position]!
  const dimension = file.dimensions[position]!
  // Found in the entries but also used for the parsed values, which relies on both lists having
  // the same order.
  const at = entry.values.findIndex((value) => value.id === id)
  return { position, entry, dimension, at, value: dimension.values[at]! }
}

export const createDimensionValue = (
  workspace: Workspace,
  id: string,
  input: ValuePatch & { name: string },
): Promise<Code> =>
  changeDimensions(workspace, async (file) => {
    const { position, entry, dimension } = findDimension(file, id)
    const value = newValue(workspace, id, dimension.values, input)
    // Goes to the end of the list, so the positions of the existing values don't change.
    const values = [...entry.values, codeEntry(value)]
    await saveDimensions(
      workspace,
      file,
      file.dimensionEntries.with(position, { ...entry, values }),
    )
    return value
  })

export const updateDimensionValue = (
  workspace: Workspace,
  id: string,
  changes: ValuePatch,
  from: ValuePatch = {},
): Promise<Code> =>
  changeDimensions(workspace, async (file) => {
    const { position, entry, dimension, at, value } = findValue(file, id)
    const patch = joinedFields(CODE_WAYS, from, changes, value)
    // A copy with the changed fields on top: the id and whatever the patch leaves out are kept.
    const next: CodeEntry = { ...entry.values[at]! }
    if (patch.name !== undefined) next.name = checkName(patch.name, dimension.values, 'value', id)
    if (patch.definition !== undefined) setDefinition(next, patch.definition)
    if (patch.colour !== undefined) next.colour = checkColour(patch.colour)
    const values = entry.values.with(at, next)
    await saveDimensions(
      workspace,
      file,
      file.dimensionEntries.with(position, { ...entry, values }),
    )
    // The position still holds, because `with` replaced the value in place and no other change
    // gets a turn before this one ends.
    return (await readBack(workspace, dimension.id)).values[at]!
  })

export const moveDimensionValue = (workspace: Workspace, id: string, to: number): Promise<void> =>
  changeDimensions(workspace, (file) => {
    const { position, entry, at } = findValue(file, id)
    const values = moved(entry.values, at, to)
    return saveDimensions(
      workspace,
      file,
      file.dimensionEntries.with(position, { ...entry, values }),
    )
  })

export const mergeDimensionValues = (
  workspace: Workspace,
  from: string,
  into: string,
): Promise<Rewritten> =>
  changeDimensions(workspace, async (file) => {
    if (from === into) throw new StudyError('Choose two different values to merge')
    const { dimension, value } = findValue(file, from)
    // Compares objects, not ids: both lookups read the same file, so two values of one dimension
    // give the very same object. An unknown or built-in `into` already throws here, before any tag
    // is touched.
    if (findValue(file, into).dimension !== dimension) {
      throw new StudyError(`${value.name} can only be merged into another ${dimension.name} value`)
    }
    return removeValue(workspace, file, from, into)
  })

export const deleteDimensionValue = (workspace: Workspace, id: string): Promise<Rewritten> =>
  changeDimensions(workspace, (file) => removeValue(workspace, file, id, null))

async function removeValue(
  workspace: Workspace,
  file: CodebookFile,
  id: string,
  replacement: string | null,
): Promise<Rewritten> {
  // Looked up before the tags are rewritten, so an unknown id throws while everything is still
  // unchanged.
  const { position, entry, at } = findValue(file, id)
  // For the tags [v2, x], merging v2 into v1 maps v2 to v1, and deleting v2 maps it to null, which
  // takes it off. The other tags map to themselves.
  const rewritten = await rewriteTags(workspace, (tag) => (tag === id ? replacement : tag))
  const values = entry.values.toSpliced(at, 1)
  await saveDimensions(workspace, file, file.dimensionEntries.with(position, { ...entry, values }))
  return { rewritten }
}
