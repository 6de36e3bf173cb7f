import { heldBefore } from '../../base/held-before'
import { isMapping, type Mapping, readYaml, writeYaml } from '../../base/yaml'
import { mergeKind } from './merge-kind'

/**
 * The place of the version that somebody made a text from. A record that the text lacks doesn't tell:
 * it may have been taken out of any, and a long version would seem to be one that nobody had seen.
 */
export function beganWith(path: string, text: string, versions: readonly string[]): number {
  const [now, ...held] = mergeKind(path) === 'yaml' ? [text, ...versions].map(readYaml) : []
  if (now === undefined || held.includes(undefined))
    return versions.lastIndexOf(heldBefore(text, versions))
  const there = namesIn(now)
  const known = held.map((each) => namesIn(each))
  const isTakenOut = (name: unknown) => !there.has(name) && known.every((names) => names.has(name))
  const texts = held.map((each) => writeYaml(without(each, isTakenOut), '', 0))
  let at = texts.lastIndexOf(heldBefore(writeYaml(now, '', 0), texts))
  while (at > 0 && texts[at - 1] === texts[at]) at--
  return at
}

/** A transcript's lines have no ids. */
const nameOf = ({ id, start }: Mapping): unknown => id ?? start

function namesIn(value: unknown, names = new Set<unknown>()): Set<unknown> {
  for (const inside of Object.values(value ?? {})) {
    if (Array.isArray(value) && isMapping(inside)) names.add(nameOf(inside))
    if (typeof inside === 'object') namesIn(inside, names)
  }
  return names
}

function without(value: unknown, isTakenOut: (name: unknown) => boolean): unknown {
  if (Array.isArray(value))
    return value
      .filter((item) => !isMapping(item) || !isTakenOut(nameOf(item)))
      .map((item) => without(item, isTakenOut))
  if (!isMapping(value)) return value
  return Object.fromEntries(
    Object.entries(value).map(([key, inside]) => [key, without(inside, isTakenOut)]),
  )
}
