import { isCollection, isNode, isPair, isScalar } from 'yaml'
import { type Collection, type Origin, originOf, type YamlPiece } from './places'

/**
 * How a YAML text is laid out around what was read from it: where entries and
 * items end, what stands between them, and which of them have changed since.
 */

export const BLANK_LINES = /^(?:[ \t]*\r?\n)+/

export const lineStart = (text: string, at: number): number => text.lastIndexOf('\n', at - 1) + 1

/** Behind the line break; a place where a line begins has its line behind it. */
export function lineEnd(text: string, at: number): number {
  if (at > 0 && text[at - 1] === '\n') return at
  const end = text.indexOf('\n', at)
  return end < 0 ? text.length : end + 1
}

export const columnOf = ({ origin: { text }, at }: YamlPiece): number =>
  at - lineStart(text, at) - (text.startsWith('\ufeff') && lineStart(text, at) === 0 ? 1 : 0)

/** The mapping or list that stands line by line below a key or dash. */
export function blockOf(value: unknown): Origin | null {
  const origin = isCollection(value) ? originOf(value) : undefined
  return origin && !origin.isFlow && origin.pieces.length > 0 ? origin : null
}

/** Behind a value, without what else stands on its line. */
export function valueEnd({ value, after, origin: { text } }: YamlPiece): number {
  let end = (isNode(value) && value.range?.[1]) || after
  while (end > after && /\s/.test(text[end - 1]!)) end--
  return end
}

/** Between a colon or dash and its value. */
export function gapBeforeValue({ value, after, origin: { text } }: YamlPiece): string {
  const from = (isNode(value) && value.range?.[0]) || after
  return /^(?:\s|#.*\n)*/.exec(text.slice(after, from))![0] || ' '
}

/** Behind the last line of an item, with the comments that are indented as part of it. */
export function pieceEnd(piece: YamlPiece): number {
  const { text } = piece.origin
  const block = blockOf(piece.value)
  const column = columnOf(piece)
  let end = block ? pieceEnd(block.pieces.at(-1)!) : lineEnd(text, valueEnd(piece))
  for (let at = end; at < text.length; ) {
    const next = lineEnd(text, at + 1)
    const line = text.slice(at, next)
    const comment = /^ *(?=#)/.exec(line)
    if (comment ? comment[0].length <= column : line.trim()) break
    if (comment) end = next
    at = next
  }
  return end
}

/** Where the lines of a mapping or list begin, the comments above its first item included. */
export function blockStart({ text, pieces }: Origin): number {
  const first = pieces[0]!.at
  let start = lineStart(text, first)
  if (text.slice(start, first).replace('\ufeff', '').trim()) return first // `- key: value`
  while (start > 0) {
    const above = lineStart(text, start - 1)
    if (/^(?!\ufeff? *(?:#|\r?\n))/.test(text.slice(above, start))) break
    start = above
  }
  return start === 0 && text.startsWith('\ufeff') ? 1 : start
}

export const heldBy = (item: unknown): unknown => (isPair(item) ? item.value : item)

/** Set since it was read: the comments that were there are in the text. */
export function newComment(item: unknown): string | null {
  const node = isPair(item) ? item.key : item
  return (isNode(node) && node.commentBefore) || null
}

export function isTouched({ item, key, value, data }: YamlPiece): boolean {
  const now = heldBy(item)
  if (now !== value || (isPair(item) && item.key !== key) || newComment(item)) return true
  return isScalar(now) ? now.value !== data : isCollection(now) && isChanged(now)
}

export function isChanged(collection: Collection): boolean {
  const origin = originOf(collection)
  const items = collection.items as unknown[]
  return (
    !origin ||
    origin.isFlow !== (collection.flow === true) ||
    origin.pieces.length !== items.length ||
    origin.pieces.some((piece, index) => piece.item !== items[index] || isTouched(piece))
  )
}
