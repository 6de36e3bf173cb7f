import { ID_COMMENT } from '../line-id'
import { likenessOf } from './sentences'

/**
 * Joined prose in which a comment that names a line stands once, as it does on either side: where one of them
 * took the words elsewhere, it is beside most of those that it named.
 */
export function withIdsOnce(
  joined: readonly string[],
  ...sides: (readonly string[])[]
): readonly string[] {
  const repeated = [...linesById(joined)].filter(([, places]) => places.length > 1)
  if (repeated.length === 0) return joined
  const known = sides.map(linesById)
  const once = [...joined]
  for (const [id, places] of repeated) {
    const homes = known.map((lines) => lines.get(id) ?? [])
    const side = homes.findIndex(({ length }) => length > 0)
    if (side < 0 || homes.some(({ length }) => length > 1)) continue
    const named = sides[side]![homes[side]![0]!]!
    const likeness = places.map((place) => likenessOf(named, joined[place]!))
    const home = places[likeness.indexOf(Math.max(...likeness))]
    for (const place of places)
      if (place !== home) once[place] = joined[place]!.replace(ID_COMMENT, '').trimEnd()
  }
  return once
}

function linesById(lines: readonly string[]): Map<string, number[]> {
  const places = new Map<string, number[]>()
  for (const [place, line] of lines.entries()) {
    const id = ID_COMMENT.exec(line)?.[1]
    if (id) places.set(id, [...(places.get(id) ?? []), place])
  }
  return places
}
