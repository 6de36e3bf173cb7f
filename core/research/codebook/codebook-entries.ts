/*
 * Turns the parsed YAML of a codebook file into entries, and entries into the records that callers
 * see. Parsing drops items without a usable id but keeps unknown keys on the rest. The record
 * functions then replace a missing or mistyped field with a default instead of throwing, so a file
 * edited by hand still reads.
 */
import { isMapping, type Mapping } from '../../base/yaml'
import { CLIP_TAG, HIGHLIGHTS, TASK_CODES } from '../../records/model/built-in-codes'
import { type Colour, PALETTE } from '../../records/model/code-colours'
import { ITEM_TYPES } from '../../records/model/general-tag-rules'
import { CODE_ID, DIMENSION_ID } from '../../records/model/ids'
import type { Code, Dimension } from '../../records/model/records'

/** An entry as it stands in a codebook file, with whatever keys people gave it. */
export type CodeEntry = Mapping & { id: string }
export type DimensionEntry = CodeEntry & { values: CodeEntry[] }

/**
 * An entry with one of these ids is skipped on reading, so a file can't redefine a built-in code.
 */
const BUILT_IN = new Set([CLIP_TAG, ...TASK_CODES.map(({ id }) => id)])

const isCodeEntry = (entry: unknown): entry is CodeEntry =>
  isMapping(entry) &&
  typeof entry.id === 'string' &&
  CODE_ID.test(entry.id) &&
  !BUILT_IN.has(entry.id)

/**
 * A missing key, or a value that isn't a list, reads as an empty list.
 */
const entriesIn = (document: unknown, key: string): unknown[] => {
  const list = isMapping(document) ? document[key] : null
  return Array.isArray(list) ? list : []
}

export const parseCodeEntries = (document: unknown): CodeEntry[] =>
  entriesIn(document, 'codes').filter(isCodeEntry)

/**
 * Values pass the same filter as codes. The spread makes a new entry, so the parsed document keeps
 * its full list of values.
 */
export const parseDimensionEntries = (document: unknown): DimensionEntry[] =>
  entriesIn(document, 'dimensions')
    .filter(
      (entry): entry is CodeEntry =>
        isMapping(entry) &&
        typeof entry.id === 'string' &&
        DIMENSION_ID.test(entry.id) &&
        entry.id !== HIGHLIGHTS.id,
    )
    .map((entry) => ({ ...entry, values: entriesIn(entry, 'values').filter(isCodeEntry) }))

const nameOf = ({ id, name }: CodeEntry): string =>
  typeof name === 'string' && name.trim() ? name : id

const textOf = (value: unknown): string => (typeof value === 'string' ? value : '')

export const isColour = (value: unknown): value is Colour =>
  PALETTE.some((colour) => colour === value)

/** `position` among its list's entries gives a code without a colour one that stays. */
export const codeOf = (entry: CodeEntry, position: number, study: string | null): Code => ({
  id: entry.id,
  name: nameOf(entry),
  definition: textOf(entry.definition),
  colour: isColour(entry.colour) ? entry.colour : PALETTE[position % PALETTE.length]!,
  parent: typeof entry.parent === 'string' ? entry.parent : null,
  study,
})

/**
 * Anything but `one` reads as `many`. `appliesTo` comes out in the order of ITEM_TYPES without
 * unknown names; a missing one means all types, an empty list none. A `parent` written on a value
 * is ignored.
 */
export const dimensionOf = (entry: DimensionEntry): Dimension => ({
  id: entry.id,
  name: nameOf(entry),
  definition: textOf(entry.definition),
  select: entry.select === 'one' ? 'one' : 'many',
  appliesTo: Array.isArray(entry.appliesTo)
    ? ITEM_TYPES.filter((type) => (entry.appliesTo as unknown[]).includes(type))
    : [...ITEM_TYPES],
  values: entry.values.map((value, position) => ({
    ...codeOf(value, position, null),
    parent: null,
    dimension: entry.id,
  })),
})
