/*
 * Builds random YAML files, makes one change in each and checks what printYaml gives. An unchanged
 * document has to print as its own text. After a change the printed text has to read back as the
 * changed data, and the lines outside the replaced value have to survive. The generators share one
 * seeded sequence, so the order of the calls to random decides every file.
 */
import { expect, test } from 'vitest'
import { isCollection, isMap, isPair, isSeq, type Node, type YAMLMap, type YAMLSeq } from 'yaml'
import { openYaml, printYaml, readYaml, setKey } from '.'

type Collection = YAMLMap | YAMLSeq

/** As people lay out a file: each line of its own kind, comments and gaps between them. */
const VALUES = [
  'plain text # why',
  '  "in ""quotes"""'.replaceAll('""', '\\"'),
  "'it''s'",
  '0012',
  '[]',
  '[a,b, c ,]',
  '{ a: 1, b: [x] } # one line',
  '|-\n@    lines\n@\n@      # of text',
  'goes on\n@   below',
  '&x named',
  '',
]
/**
 * Each @ becomes the indent of the item that follows.
 */
const BETWEEN = ['', '', '', '\n', '@# about it\n', '\n@# A heading\n\n']
const NEW = ['New', 42, null, 'two\nlines', 'a: b', ['x', 'y'], { a: 1, b: ['c'] }, []]

let seed = 1
const random = (below: number) => {
  // The product stays below 2 ** 53 and is therefore exact. The seed must not be 0, which would
  // stay 0.
  seed = (seed * 48_271) % 2_147_483_647
  return seed % below
}
const pick = <Item>(list: readonly Item[]): Item => list[random(list.length)]!

/**
 * Counts on through all runs, so no two generated keys in a file are the same.
 */
let keys = 0
function block(indent: string, depth: number): string {
  // The outermost call has depth 3 and so makes a mapping; lists come only further in.
  const isList = depth < 3 && random(2) === 0
  const items = Array.from({ length: 1 + random(4) }, (_, index) => {
    const opening = isList ? '-' : `k${keys++}:`
    const inner = `${indent}${pick(['  ', '    '])}`
    // At depth 0 only the ready values are left, which ends the recursion.
    const value =
      depth > 0 && random(3) === 0
        ? `\n${block(inner, depth - 1)}`
        : ` ${pick(VALUES).replaceAll('@', indent)}\n`
    return (index > 0 ? pick(BETWEEN).replaceAll('@', indent) : '') + indent + opening + value
  })
  return items.join('')
}

function collections(node: unknown): Collection[] {
  if (!isCollection(node)) return []
  const items = node.items as unknown[]
  return [node, ...items.flatMap((item) => collections(isPair(item) ? item.value : item))]
}

test('whatever is changed, the lines around it stay as they were written', () => {
  for (let run = 0; run < 800; run++) {
    const text = `${pick(['', '# Mine\n', '# Mine\n\n'])}${block('', 3)}`.replaceAll(
      '&x',
      `&x${run}`,
    )
    const document = openYaml(text)
    if (!document) continue
    expect(printYaml(document)).toBe(text)
    const changed = pick(collections(document.contents).filter(({ flow }) => !flow))
    const place = random(changed.items.length)
    const [from, to] = ((item) => (isPair(item) ? item.value : item) as Node)(changed.items[place])
      .range!
    // The lines of the old value and one more may go: a value on one line allows two.
    let touched = text.slice(from, to).split('\n').length + 1
    if (isMap(changed) && random(2) === 0)
      setKey(document, changed, String(changed.items[place]!.key), pick(NEW))
    else {
      const item = isSeq(changed)
        ? document.createNode(pick(NEW))
        : document.createPair(`new${run}`, pick(NEW))
      changed.items.push(item as never)
      // A pushed item replaces nothing, so not one old line may be lost.
      touched = 0
    }
    const printed = printYaml(document, 0)
    expect({ text, data: readYaml(printed) }).toEqual({ text, data: document.toJS() })
    const [before, after] = [text.split('\n'), printed.split('\n')]
    // Counts the equal lines from the top, and below from the bottom; what lies between them in
    // the old text is lost. Of 10 lines with 4 equal above and 5 below, 1 is lost. A result of -1
    // means that all old lines are still in place from that side.
    const head = before.findIndex((line, at) => line !== after[at])
    const foot = before.toReversed().findIndex((line, at) => line !== after.at(-1 - at))
    const lost = head < 0 || foot < 0 ? 0 : before.length - head - foot
    expect({ text, printed, lost: Math.max(lost - touched, 0) }).toEqual({ text, printed, lost: 0 })
  }
})
