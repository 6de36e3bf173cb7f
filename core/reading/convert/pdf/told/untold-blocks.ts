import { BULLET_SIGNS } from '../../../../base/bullet-signs'
import { LONGEST_HEADING } from '../../markdown-text'
import { isLarge } from '../blocks/pdf-block'
import type { PrintedLine } from '../printed-lines'
import { withTrueParts } from './true-parts'

/** Of the body text's size: browsers draw the headings of the third level so little larger. */
const LARGER = 1.12
const THIRD_LEVEL = 3

const isTitle = (lines: readonly PrintedLine[], bodySize: number): boolean => {
  const text = lines.map((line) => line.text).join(' ')
  return (
    lines.every((line) => line.size >= LARGER * bodySize && !isLarge(line, bodySize)) &&
    text.length < LONGEST_HEADING &&
    /^(?=.*\p{L}{2}).*[^.,;:。।]$/u.test(text)
  )
}

const MARK = new RegExp(`^(?:[·${BULLET_SIGNS}]|\\(?(?:\\d{1,3}|[ivx]{1,4}|[a-z])[.)])\\s`)
/** In points: items of one list begin below each other. */
const SAME = 2

/** The items that each one stands in, from itself on: those of a list within another one begin further in. */
function itemsOf(
  blocks: ReadonlyMap<string, readonly PrintedLine[]>,
  isHeading: (id: string) => boolean,
): Map<string, string[]> {
  const items = new Map<string, string[]>()
  let open: { id: string; x: number }[] = []
  for (const [id, [line]] of blocks) {
    const isItem = MARK.test(line!.text) && !isHeading(id)
    open = isItem ? open.filter(({ x }) => x < line!.x - SAME) : []
    if (!isItem) continue
    open.unshift({ id, x: line!.x })
    items.set(
      id,
      open.map((item) => item.id),
    )
  }
  return items
}

/**
 * Many pages of the web say nothing of their texts, but which ones belong together: each is a paragraph. What stands
 * beside others in a line is seen only.
 */
export function withUntoldBlocks(
  lines: readonly PrintedLine[],
  bodySize: number,
): readonly PrintedLine[] {
  const blocks = new Map<string, PrintedLine[]>()
  const beside = new Set<string | undefined>()
  for (const line of lines) {
    const [first, last] = line.parts ?? []
    if (line.told || first === undefined) continue
    const block = blocks.get(first)
    if (first !== last) beside.add(first).add(last)
    else if (block) block.push(line)
    else blocks.set(first, [line])
  }
  for (const part of beside) blocks.delete(part!)
  if (blocks.size === 0) return lines
  const levels = new Map(
    [...blocks].map(([id, block]) => [id, isTitle(block, bodySize) ? THIRD_LEVEL : 0]),
  )
  const items = itemsOf(
    blocks,
    (id) => levels.get(id)! > 0 || isLarge(blocks.get(id)![0]!, bodySize),
  )
  const isTold = ({ told, parts }: PrintedLine) => !told && levels.has(parts?.[0] ?? '')
  const toldLines = lines.map((line) => {
    if (!isTold(line)) return line
    const id = line.parts![0]!
    return { ...line, told: { id, level: levels.get(id)!, items: items.get(id) ?? [], cell: null } }
  })
  return withTrueParts(toldLines, bodySize)
}
