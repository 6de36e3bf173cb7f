/*
 * Runs a change of general tag dimensions as one read, check and write of the shared Codebook.
 * changeDimensions takes a turn in the Workspace's queue, reads the file there and hands it to a
 * callback, which finds its place by id, builds new entries and gives them to saveDimensions. The
 * file carries two lists, dimensionEntries to write and dimensions to read from, and one index
 * serves both, so they must stay in step.
 */
import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { trimmed } from '../../records/files/record-fields'
import { HIGHLIGHTS } from '../../records/model/built-in-codes'
import type { ValuePatch } from '../../records/model/codebook-records'
import { StudyError } from '../../records/model/errors'
import type { Code, Dimension } from '../../records/model/records'
import { checkColour, nextColour, sameName } from './code-rules'
import type { CodeEntry, DimensionEntry } from './codebook-entries'
import {
  type CodebookFile,
  checkWritable,
  readSharedCodebook,
  writeCodebook,
} from './codebook-file'

/** What changes of general tag dimensions and of their values have in common. */

/** The shared Codebook while it is changed: nobody else writes it meanwhile. */
export const changeDimensions = <T>(
  workspace: Workspace,
  change: (file: CodebookFile) => Promise<T>,
): Promise<T> =>
  serially(workspace, async () => {
    // Read only once this change has its turn: a file read earlier could lack what the change
    // before it wrote, and saving would undo that.
    const file = await readSharedCodebook(workspace)
    checkWritable(file)
    return change(file)
  })

export const saveDimensions = (
  workspace: Workspace,
  file: CodebookFile,
  dimensions: DimensionEntry[],
) => writeCodebook(workspace, file, { dimensions })

/**
 * Only for an id that was just saved, as nothing handles a dimension that isn't found.
 */
export const readBack = async (workspace: Workspace, id: string): Promise<Dimension> =>
  (await readSharedCodebook(workspace)).dimensions.find((dimension) => dimension.id === id)!

export const builtIn = (name: string) =>
  new StudyError(`${name} is built in: it can’t be changed, merged or deleted.`)

export function checkName(
  given: unknown,
  others: readonly { id: string; name: string }[],
  what: 'dimension' | 'value',
  self?: string,
): string {
  const name = trimmed(given)
  if (!name) throw new StudyError(`A ${what} needs a name`)
  // Leaving out `self` lets a dimension or value keep its own name, or respell it.
  const taken = others.find((other) => other.id !== self && sameName(other.name, name))
  if (!taken) return name
  throw new StudyError(
    what === 'dimension'
      ? `There is already a dimension named ${taken.name}`
      : `This dimension already has a value named ${taken.name}`,
  )
}

export function findDimension(file: CodebookFile, id: string) {
  if (id === HIGHLIGHTS.id) throw builtIn(HIGHLIGHTS.name)
  const position = file.dimensionEntries.findIndex((entry) => entry.id === id)
  if (position < 0) throw new StudyError(`No general tag dimension ${id}`)
  return {
    position,
    entry: file.dimensionEntries[position]!,
    dimension: file.dimensions[position]!,
  }
}

/** The list with one item moved; a position past either end means there. */
export function moved<Item>(list: readonly Item[], from: number, to: unknown): Item[] {
  const rest = list.toSpliced(from, 1)
  // The place counts in the list without the item: moving a in [a, b, c] to 9 leaves [b, c], 9
  // becomes 2, and a ends up last. What isn't a number means the front.
  const place = typeof to === 'number' && !Number.isNaN(to) ? Math.round(to) : 0
  return rest.toSpliced(Math.min(Math.max(place, 0), rest.length), 0, list[from]!)
}

export function setDefinition(entry: CodeEntry, definition: unknown): void {
  const text = trimmed(definition)
  if (text) entry.definition = text
  else delete entry.definition
}

export function newValue(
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
