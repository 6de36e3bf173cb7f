import { heldBefore } from '../../base/held-before'
import { lcs } from '../../base/join/lcs'
import { isMapping, type Mapping, readYaml } from '../../base/yaml'
import { mergeKind } from './merge-kind'

/** The place of the version that somebody made a text from. */
export function beganWith(path: string, text: string, versions: readonly string[]): number {
  const [now, ...held] = mergeKind(path) === 'yaml' ? [text, ...versions].map(readYaml) : []
  if (now === undefined || held.includes(undefined))
    return versions.lastIndexOf(heldBefore(text, versions))
  const texts = held.map((each) => factsIn(each).join('\n'))
  return texts.lastIndexOf(heldBefore(factsIn(now).join('\n'), texts, hasItsWords))
}

/**
 * Who wrote on from a value has most of the words that came with it, in their order. One that both wrote
 * anew is the researcher's.
 */
function hasItsWords(text: string, earlier: string, later: string): boolean {
  const [now, before, after] = [text, earlier, later].map(
    (facts) => new Map(facts.split('\n').map((fact) => fact.split(/: (.*)/, 2) as [string, string])),
  ) as [Map<string, string>, Map<string, string>, Map<string, string>]
  return [...after].some(([place, value]) => {
    const old = wordsOf(before.get(place) ?? '')
    const fresh = wordsOf(value).filter((word) => !old.includes(word))
    return 2 * lcs(fresh, wordsOf(now.get(place) ?? '')).length > fresh.length
  })
}

const wordsOf = (text: string): string[] => text.match(/[\p{L}\p{N}]+/gu) ?? []

/** Each value with where it stands: `speaker: Ana` says nothing without the line that she speaks. */
function factsIn(value: unknown, path = ''): string[] {
  if (Array.isArray(value))
    return value.flatMap((item) =>
      factsIn(item, isMapping(item) ? `${path}[${nameOf(item)}]` : path),
    )
  return isMapping(value)
    ? Object.entries(value).flatMap(([key, inside]) => factsIn(inside, `${path}.${key}`))
    : [`${path}: ${JSON.stringify(value)}`]
}

/** A transcript's lines have no ids. */
const nameOf = ({ id, start }: Mapping): unknown => id ?? start
