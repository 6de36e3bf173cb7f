import type { Colour } from '../../../core/records/model/code-colours'
import type { Code, Dimension, Note } from '../../../core/records/model/records'

export type CodesById = ReadonlyMap<string, Code>

export const codesById = (codes: readonly Code[]): CodesById =>
  new Map(codes.map((code) => [code.id, code]))

/** A code of the Codebook, as opposed to a general tag's value. */
export const isTopic = (code: Code): boolean => code.dimension === undefined

/** Puts a tag on or takes it off; the only value of a dimension makes room for the next. */
export function withTag(
  tags: readonly string[],
  id: string,
  dimensions: readonly Dimension[],
): string[] {
  if (tags.includes(id)) return tags.filter((tag) => tag !== id)
  const rivals = dimensions.find(
    ({ select, values }) => select === 'one' && values.some((value) => value.id === id),
  )
  return [...tags.filter((tag) => !rivals?.values.some((value) => value.id === tag)), id]
}

/** The code that gives a Note its colour: its first topic, else its first general tag. */
function leadCode(tags: readonly string[], codes: CodesById): Code | undefined {
  const known = tags.flatMap((tag) => codes.get(tag) ?? [])
  return known.find(isTopic) ?? known[0]
}

export const colourOf = (note: Pick<Note, 'tags'>, codes: CodesById): Colour | undefined =>
  leadCode(note.tags, codes)?.colour

/** Unknown tags count as topics, so that they show and can be removed. */
export function splitTags(
  tags: readonly string[],
  codes: CodesById,
): { topic: string[]; general: string[] } {
  const isGeneral = (tag: string) => codes.get(tag)?.dimension !== undefined
  return { topic: tags.filter((tag) => !isGeneral(tag)), general: tags.filter(isGeneral) }
}

export const dimensionName = (
  dimensions: readonly Dimension[],
  code: Code | undefined,
): string | undefined => dimensions.find(({ id }) => id === code?.dimension)?.name
