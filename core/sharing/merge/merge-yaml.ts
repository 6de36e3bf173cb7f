import { isDeepStrictEqual } from 'node:util'
import { openYaml, printYaml, readYaml, writeYaml, type YamlDocument } from '../../base/yaml'
import { Clashes } from './clashes'
import { mergeLines } from './merge-lines'
import { valueMerger } from './merge-values'
import { ranLast } from './runs'
import { ABSENT, nodeOf, same, type YamlValue } from './yaml-values'

/** Merges by key and, in lists of records with ids, by item. Null when a side doesn't parse. */
export function mergeYaml(
  clashes: Clashes,
  old: string | null,
  first: string,
  second: string,
): string | null {
  const [firstPart, secondPart] = [read(first), read(second)]
  if (!firstPart || !secondPart) return null
  const olds = old === null ? null : read(old)
  const ran = ranLast(olds?.value, firstPart.value, secondPart.value)
  const merge = valueMerger(clashes, olds !== null, ran)
  const merged = merge(olds ?? ABSENT, firstPart, secondPart, '')
  if (merged === ABSENT) return first
  // The lines hold the comments of both, which the values know nothing of.
  const lines = new Clashes({})
  const text = mergeLines(lines, old, first, second)
  if (lines.open === 0 && isDeepStrictEqual(readYaml(text), merged.value)) return text
  if (same(merged, firstPart)) return first
  if (same(merged, secondPart)) return second
  return printLike(first, firstPart.document, merged)
}

function read(text: string): (YamlValue & { document: YamlDocument }) | null {
  const document = openYaml(text)
  if (!document) return null
  try {
    return { value: document.toJS() as unknown, node: document.contents, document }
  } catch {
    return null // an alias without its anchor
  }
}

/** The merged value in our document, with its comments and lines as long as they were. */
function printLike(first: string, document: YamlDocument, merged: YamlValue): string {
  try {
    const width = /^.{81}/m.test(first) ? 0 : 80
    document.contents = nodeOf(merged) as typeof document.contents
    const text = printYaml(document, width)
    if (isDeepStrictEqual(readYaml(text), merged.value)) return text
  } catch {
    // An alias came without its anchor from the other side.
  }
  const comments = /^(?:[ \t]*(?:#.*)?\n)*/.exec(first)![0]
  return comments + writeYaml(merged.value)
}
