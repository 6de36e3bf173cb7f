import { heldBefore } from '../../base/held-before'
import { isMapping, type Mapping, readYaml } from '../../base/yaml'
import { mergeKind } from './merge-kind'

/** The place of the version that somebody made a text from. */
export function beganWith(path: string, text: string, versions: readonly string[]): number {
  const [now, ...held] = mergeKind(path) === 'yaml' ? [text, ...versions].map(readYaml) : []
  if (now === undefined || held.includes(undefined))
    return versions.lastIndexOf(heldBefore(text, versions))
  const texts = held.map((each) => factsIn(each).join('\n'))
  const valueIn = (fact: string) => fact.slice(fact.indexOf(': '))
  return texts.lastIndexOf(heldBefore(factsIn(now).join('\n'), texts, valueIn))
}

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
