import { isMapping, readMapping } from '../../base/yaml'
import { readInside } from '../../kernel/inside'
import { CODEBOOK_FILE } from '../../records/model/paths'
import { idOf } from './lists'

/** The values of each general tag of which a record carries one at most: their names, by id. */
export type OneOf = readonly Readonly<Record<string, string>>[]

/** What Codebooks say of that; a value that only one of them has counts as well. */
export function oneOf(...codebooks: readonly string[]): OneOf {
  const found = new Map<string, Record<string, string>>()
  for (const { dimensions } of codebooks.map(readMapping))
    for (const dimension of Array.isArray(dimensions) ? dimensions : []) {
      const id = idOf(dimension)
      if (id === null || dimension.select !== 'one' || !Array.isArray(dimension.values)) continue
      const values = dimension.values.flatMap((value: unknown): [string, string][] => {
        const tag = idOf(value)
        return tag === null ? [] : [[tag, String((isMapping(value) && value.name) || tag)]]
      })
      found.set(id, { ...found.get(id), ...Object.fromEntries(values) })
    }
  return [...found.values()]
}

/** What the Codebook in a Workspace says of it. */
export const readOneOf = async (root: string, codebook = CODEBOOK_FILE): Promise<OneOf> =>
  oneOf(await readInside(root, codebook, 'utf8').catch(() => ''))

/** Those tags of a merged list that can't stand together, though neither side had them so: their names. */
export const atOdds = (
  onlyOne: OneOf,
  merged: readonly string[],
  ...sides: (readonly string[])[]
): ReadonlyMap<string, string> =>
  new Map(
    onlyOne.flatMap((values) => {
      const carried = merged.filter((tag) => Object.hasOwn(values, tag))
      const isOld = sides.some((side) => carried.every((tag) => side.includes(tag)))
      return isOld ? [] : carried.map((tag): [string, string] => [tag, values[tag]!])
    }),
  )
