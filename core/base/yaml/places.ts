import {
  isCollection,
  isMap,
  isNode,
  isPair,
  isScalar,
  type Node,
  Pair,
  Scalar,
  YAMLMap,
  YAMLSeq,
} from 'yaml'
import { type PlainScalar, readPlainAs, type Shape } from './plain-yaml'

export type Collection = YAMLMap | YAMLSeq
type Schema = YAMLMap['schema']

/** Where a mapping or list stands in the text that it was read from. */
export interface Origin {
  text: string
  isFlow: boolean
  pieces: YamlPiece[]
}

/** An entry of a mapping or an item of a list, as it was when it was read. */
export interface YamlPiece {
  origin: Origin
  index: number
  item: unknown
  /** Its first sign: that of its key, or its dash. */
  at: number
  /** Behind its colon or dash. */
  after: number
  /** Nodes are changed in place: these are what they were. */
  key: unknown
  value: unknown
  data: unknown
}

/** Kept by the nodes themselves: a map of thousands of them would take longer than reading. */
const ORIGIN = Symbol('origin')
const PIECE = Symbol('piece')
interface Placed {
  [ORIGIN]?: Origin
  [PIECE]?: YamlPiece
}

/** Undefined for a collection that was made since. */
export const originOf = (collection: object): Origin | undefined => (collection as Placed)[ORIGIN]

/** Where an entry or item was read, wherever it stands by now. */
export const pieceOf = (item: unknown): YamlPiece | undefined => (item as Placed | null)?.[PIECE]

function keep(origin: Origin, item: object, at: number, after: number): void {
  const value = isPair(item) ? item.value : item
  const piece: YamlPiece = {
    origin,
    index: origin.pieces.length,
    item,
    at,
    after,
    key: isPair(item) ? item.key : null,
    value,
    data: isScalar(value) ? value.value : undefined,
  }
  origin.pieces.push(piece)
  ;(item as Placed)[PIECE] = piece
}

const STYLES: Record<string, Scalar.Type> = {
  '"': 'QUOTE_DOUBLE',
  "'": 'QUOTE_SINGLE',
  '|': 'BLOCK_LITERAL',
}

/** The library's own nodes, which know no comments here: those stay in the text. */
class NodeShape implements Shape<Node> {
  constructor(
    private readonly text: string,
    private readonly schema: Schema,
  ) {}

  scalar(value: PlainScalar, from: number, to: number): Node {
    const node = new Scalar(value)
    node.range = [from, to, to]
    node.type = STYLES[this.text[from] ?? ''] ?? 'PLAIN'
    if (typeof value === 'number') node.source = this.text.slice(from, to)
    return node
  }

  private begin(collection: Collection, from: number, isFlow: boolean): Node {
    collection.range = [from, from, from]
    if (isFlow) collection.flow = true
    ;(collection as Placed)[ORIGIN] = { text: this.text, isFlow, pieces: [] }
    return collection as Node
  }

  list(from: number, isFlow: boolean): Node {
    return this.begin(new YAMLSeq(this.schema), from, isFlow)
  }

  push(list: Node, item: Node, at: number): void {
    const origin = originOf(list)!
    ;(list as YAMLSeq).items.push(item)
    keep(origin, item, at, origin.isFlow ? at : at + 1)
  }

  mapping(from: number, isFlow: boolean): Node {
    return this.begin(new YAMLMap(this.schema), from, isFlow)
  }

  add(mapping: Node, key: string, at: number, value: Node): boolean {
    const { items } = mapping as YAMLMap
    if (items.some((pair) => (pair.key as Scalar).value === key)) return false
    const node = new Scalar(key)
    const end = at + key.length
    node.range = [at, end, end]
    const pair = new Pair(node, value)
    items.push(pair)
    keep(originOf(mapping)!, pair, at, end + 1)
    return true
  }

  end(collection: Node, to: number): void {
    collection.range![1] = to
    collection.range![2] = to
  }
}

/** The same as the library's, many times faster. Undefined when the text needs the library. */
export const readPlainNodes = (text: string, schema: Schema): Node | undefined =>
  readPlainAs(new NodeShape(text, schema), text)

interface Token {
  type: string
  offset: number
}
interface SourceItem {
  start: Token[]
  key?: Token | null
  sep?: Token[]
  value?: Token
}

const BETWEEN = new Set(['space', 'newline', 'comment', 'comma'])

/** Notes where everything stands in what the library read, its source tokens included. */
export function keepPlaces(node: unknown, text: string): void {
  if (!isNode(node)) return
  // Comments are printed from the text, where they stand.
  node.comment = node.commentBefore = node.spaceBefore = undefined
  if (!isCollection(node)) return
  const source = node.srcToken as unknown as { items: SourceItem[] } | undefined
  if (!source) return
  const origin: Origin = { text, isFlow: node.flow === true, pieces: [] }
  ;(node as Placed)[ORIGIN] = origin
  const items = source.items.filter(({ start, key, sep, value }) =>
    Boolean(key || sep || value || start.some(({ type }) => type === 'seq-item-ind')),
  )
  for (const [index, item] of (node.items as object[]).entries()) {
    const { start, key, sep, value } = items[index]!
    const first = start.find(({ type }) => !BETWEEN.has(type)) ?? key ?? sep?.[0] ?? value
    const sign = [...start, ...(sep ?? [])].find(({ type }) =>
      isMap(node) ? type === 'map-value-ind' : type === 'seq-item-ind',
    )
    const at = first?.offset ?? 0
    keep(origin, item, at, sign ? sign.offset + 1 : at)
    if (isPair(item)) keepPlaces(item.key, text)
    keepPlaces(isPair(item) ? item.value : item, text)
  }
}
