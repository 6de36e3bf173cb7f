import { asMapping } from '../../base/yaml'
import { isTime } from './signatures'
import { at, type SideValue, same, type YamlValue } from './yaml-values'

/**
 * Keys that say one thing only together: half one and half the other would be nobody's. Two people
 * who changed some of them are asked, though each changed another key.
 */
const TOGETHER = [
  // Where a Note stands, and the words that stand there.
  ['anchor', 'quote'],
  // How sure somebody is, and why.
  ['rationale', 'confidence'],
  // A line of a transcript.
  ['start', 'end'],
  // A Session's recording, or the file that its transcript came from.
  ['file', 'path', 'original', 'format', 'duration'],
  // A column of a table of answers: what stands in it, and how it is read.
  ['name', 'pii'],
  ['type', 'level', 'values', 'labels', 'missing', 'separator', 'decimal'],
  // What a script saved in one run, and what that run read.
  ['files', 'hash', 'n', 'formats', 'rows', 'columns', 'numbers', 'width', 'height'],
  ['description', 'described'],
  ['script', 'data', 'brand'],
]

/** Each is one value, though it is written as several keys. */
export const WHOLE = /(?:^|\.)(?:anchor|run|brand)$/

/** The keys that two people changed in ways that don't go together. */
export function apart(old: SideValue, first: SideValue, second: SideValue): readonly string[][] {
  return TOGETHER.map((keys) =>
    keys.filter((key) => !same(at(first, key), at(second, key))),
  ).filter((keys) => {
    const isTouched = (side: SideValue) => keys.some((key) => !same(at(old, key), at(side, key)))
    return keys.length > 1 && isTouched(first) && isTouched(second)
  })
}

/** Of two that tell when they were, the later; null when they don't. */
export function later(first: YamlValue, second: YamlValue): YamlValue | null {
  const [one, other] = [first, second].map(({ value }) => asMapping(value)?.at)
  if (!isTime(one) || !isTime(other)) return null
  return other > one ? second : first
}
