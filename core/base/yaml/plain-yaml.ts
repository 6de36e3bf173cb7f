import type { Mapping } from '../mapping'

export type PlainScalar = string | number | boolean | null

/** What a text is read into: plain data, or nodes that know where they stand. */
export interface Shape<Value> {
  scalar(value: PlainScalar, from: number, to: number): Value
  list(from: number, isFlow: boolean): Value
  /** `at` is where the item begins, its dash included. */
  push(list: Value, item: Value, at: number): void
  mapping(from: number, isFlow: boolean): Value
  /** False when the key is there already. */
  add(mapping: Value, key: string, at: number, value: Value): boolean
  end(collection: Value, to: number): void
}

/** Thrown at the first thing that is out of the ordinary. */
const unusual = new Error('This YAML needs the library.')

/** What a line of text doesn't hold in a file that somebody typed. */
const CONTROL = /[\0-\x09\x0b\x0c\x0e-\x1f\x7f-\x9f\u2028\u2029]|\r(?!\n)|(?!^)\ufeff/
const KEY = /[A-Za-z_][\w-]*(?=:(?:[ \r\n]|$))/y
const SIMPLE_NUMBER = /^-?(?:0|[1-9]\d{0,14})(?:\.\d{1,15})?$/
/** All that YAML takes for a number, and a little more. */
const ODD_NUMBER = /^[-+]?(?:\.?\d[\d.]*(?:[eE][-+]?\d+)?|\.(?:inf|nan))$|^0[ox][\da-f]+$/i
const WORDS: Record<string, null | boolean> = { null: null, '~': null, true: true, false: false }
const ODD_WORD = /^(?:null|true|false)$/i
/** Signs at which something else than plain text begins. */
const OPENS_OTHER = /^[-?:,[\]{}#&*!|>'"%@`]/
const DOUBLE_QUOTED = /"(?:[^"\\\r\n]|\\["\\/bfnrt]|\\u[\da-fA-F]{4})*"/y
const SINGLE_QUOTED = /'(?:[^'\r\n]|'')*'/y
/** Plain text between the commas of a list on one line. */
const FLOW_TEXT = /[^,[\]{}:#\r\n]+/y
const DEEPEST = 50

const [LF, CR, SPACE, HASH, COMMA, DASH] = [10, 13, 32, 35, 44, 45]

const PLAIN_DATA: Shape<unknown> = {
  scalar: (value) => value,
  list: () => [],
  push: (list, item) => void (list as unknown[]).push(item),
  mapping: () => ({}),
  add(mapping, key, _, value) {
    if (Object.hasOwn(mapping as Mapping, key)) return false
    ;(mapping as Mapping)[key] = value
    return true
  },
  end() {},
}

/**
 * Reads YAML in the plain forms that people and this app write, many times
 * faster than the library: a Workspace of some years holds hundreds of such
 * files, and most pages need them all. Undefined when the text needs the
 * library, be it for a rare form or for a mistake to tell of.
 */
export const readPlainYaml = (text: string): unknown => readPlainAs(PLAIN_DATA, text)

export function readPlainAs<Value>(shape: Shape<Value>, text: string): Value | undefined {
  if (CONTROL.test(text)) return undefined
  try {
    return new PlainReader(shape, text).document()
  } catch (problem) {
    if (problem === unusual) return undefined
    throw problem
  }
}

class PlainReader<Value> {
  /** The next line that holds something: where it begins, and how far it is indented. */
  private at = 0
  /** Below 0 at the end of the text. */
  private indent = -1
  /** Nothing stands between that line and the one before it. */
  private follows = false
  /** Where the last value ended. */
  private last = 0
  private depth = 0

  constructor(
    private readonly shape: Shape<Value>,
    private readonly text: string,
  ) {}

  document(): Value {
    const start = this.text.startsWith('\ufeff') ? 1 : 0
    this.seek(start)
    if (this.indent < 0) return this.shape.scalar(null, this.text.length, this.text.length)
    const value = this.block(this.indent)
    if (this.indent >= 0) throw unusual
    return value
  }

  /** Goes to the first line from here on that holds more than a comment. */
  private seek(lineStart: number): void {
    const { text } = this
    this.follows = true
    for (let start = lineStart; start < text.length; ) {
      const at = this.pastBlanks(start)
      const sign = text.charCodeAt(at)
      if (at < text.length && sign !== HASH && sign !== LF && sign !== CR) {
        this.at = at
        this.indent = at - start
        if (this.indent === 0 && /[-.%]/.test(text[at]!) && this.isDocumentMark()) throw unusual
        return
      }
      this.follows = false
      start = this.lineEnd(at) + 1
    }
    this.at = text.length
    this.indent = -1
  }

  private isDocumentMark(): boolean {
    return ['---', '...', '%'].some((mark) => this.text.startsWith(mark, this.at))
  }

  private pastBlanks(from: number): number {
    let at = from
    while (this.text.charCodeAt(at) === SPACE) at++
    return at
  }

  private lineEnd(from: number): number {
    const end = this.text.indexOf('\n', from)
    return end < 0 ? this.text.length : end
  }

  /** The end of a line without the blanks there. */
  private textEnd(from: number): number {
    let end = this.lineEnd(from)
    if (this.text.charCodeAt(end - 1) === CR) end--
    while (end > from && this.text.charCodeAt(end - 1) === SPACE) end--
    return end
  }

  /** The mapping or list that begins on the next line. */
  private block(indent: number): Value {
    if (++this.depth > DEEPEST) throw unusual
    const value = this.isItem(this.at) ? this.list(indent) : this.mapping(indent)
    this.depth--
    return value
  }

  private isItem(at: number): boolean {
    return this.text.charCodeAt(at) === DASH && this.text.charCodeAt(at + 1) === SPACE
  }

  private list(indent: number): Value {
    const list = this.shape.list(this.at, false)
    while (this.indent === indent && this.isItem(this.at)) {
      const dash = this.at
      const at = this.pastBlanks(dash + 1)
      let item: Value
      if (this.isItem(at) || this.keyEnd(at) > 0) {
        // `- key: value` opens a mapping that goes on below its first key.
        this.at = at
        this.indent = indent + at - dash
        item = this.block(this.indent)
      } else item = this.value(at, indent)
      this.shape.push(list, item, dash)
    }
    return this.closed(list, indent)
  }

  private mapping(indent: number): Value {
    const mapping = this.shape.mapping(this.at, false)
    while (this.indent === indent && !this.isItem(this.at)) {
      const from = this.at
      const colon = this.keyEnd(from)
      if (colon === 0) throw unusual
      const at = this.pastBlanks(colon + 1)
      const sign = this.text.charCodeAt(at)
      const isAlone = at === this.text.length || sign === LF || sign === CR || sign === HASH
      this.last = colon + 1
      this.add(mapping, from, colon, isAlone ? this.below(at, indent) : this.value(at, indent))
    }
    return this.closed(mapping, indent)
  }

  /** A line that is deeper than those of a collection belongs nowhere. */
  private closed(collection: Value, indent: number): Value {
    if (this.indent > indent) throw unusual
    this.shape.end(collection, this.last)
    return collection
  }

  /** Where the colon stands behind a key, or 0 when there is no key. */
  private keyEnd(at: number): number {
    KEY.lastIndex = at
    return KEY.test(this.text) ? KEY.lastIndex : 0
  }

  private add(mapping: Value, from: number, to: number, value: Value): void {
    const key = this.text.slice(from, to)
    if (key === '__proto__' || ODD_WORD.test(key)) throw unusual
    if (!this.shape.add(mapping, key, from, value)) throw unusual
  }

  /** What stands under a key without a value beside it. */
  private below(at: number, indent: number): Value {
    const place = this.last
    this.seek(this.lineEnd(at) + 1)
    if (this.indent > indent) return this.block(this.indent)
    if (this.indent === indent && this.isItem(this.at)) return this.list(indent)
    return this.shape.scalar(null, place, place)
  }

  /** A value that begins beside its key or dash, which stand at the indent. */
  private value(from: number, indent: number): Value {
    switch (this.text[from]) {
      case '[':
      case '{':
        return this.thenNextLine(this.flowCollection(from))
      case '"':
      case "'":
        return this.thenNextLine(this.quoted(from))
      case '|':
        return this.literal(from, indent)
      default:
        return this.plainText(from, indent)
    }
  }

  /** Nothing but a comment may stand behind a value that has an end of its own. */
  private thenNextLine(value: Value): Value {
    const at = this.pastBlanks(this.last)
    const end = this.textEnd(at)
    if (at < end && (at === this.last || this.text.charCodeAt(at) !== HASH)) throw unusual
    this.seek(this.lineEnd(at) + 1)
    return value
  }

  private scalar(value: PlainScalar, from: number, to: number): Value {
    this.last = to
    return this.shape.scalar(value, from, to)
  }

  private plainText(from: number, indent: number): Value {
    let end = this.textEnd(from)
    if (end === from) throw unusual
    let text = this.text.slice(from, end)
    const comment = text.indexOf(' #')
    if (comment >= 0) {
      text = text.slice(0, comment)
      end = from + comment
      if (text.endsWith(' ')) throw unusual // the library keeps all blanks but one
    }
    this.seek(this.lineEnd(end) + 1)
    while (comment < 0 && this.indent > indent) {
      if (!this.follows) throw unusual
      end = this.textEnd(this.at)
      const line = this.text.slice(this.at, end)
      if (line.includes(' #')) throw unusual
      text += ` ${line}`
      this.seek(this.lineEnd(end) + 1)
    }
    return this.scalar(plain(text), from, end)
  }

  private quoted(from: number): Value {
    const isDouble = this.text[from] === '"'
    const form = isDouble ? DOUBLE_QUOTED : SINGLE_QUOTED
    form.lastIndex = from
    if (!form.test(this.text)) throw unusual
    const to = form.lastIndex
    const text = this.text.slice(from + 1, to - 1)
    if (!isDouble) return this.scalar(text.replaceAll("''", "'"), from, to)
    return this.scalar(text.includes('\\') ? JSON.parse(`"${text}"`) : text, from, to)
  }

  /** Text of several lines, as it stands below its `|` or `|-`. */
  private literal(from: number, outer: number): Value {
    const header = this.text.slice(from, this.textEnd(from))
    if (header !== '|' && header !== '|-') throw unusual
    const first = this.lineEnd(from) + 1
    const indent = this.pastBlanks(first) - first
    const lines: string[] = []
    let kept = 0
    let end = 0
    let start = first
    for (; start < this.text.length; start = this.lineEnd(start) + 1) {
      const at = this.pastBlanks(start)
      let to = this.lineEnd(start)
      if (this.text.charCodeAt(to - 1) === CR) to--
      const isEmpty = at >= to
      if (!isEmpty && at - start <= outer) break
      if (isEmpty ? kept === 0 || to - start > indent : at - start < indent) throw unusual
      lines.push(this.text.slice(start + indent, Math.max(to, start + indent)))
      if (isEmpty) continue
      kept = lines.length
      end = to
    }
    if (kept === 0) throw unusual
    this.seek(start)
    return this.scalar(lines.slice(0, kept).join('\n') + (header === '|' ? '\n' : ''), from, end)
  }

  /** `[ a, b ]` or `{ a: 1, b: c }` on one line. */
  private flowCollection(from: number): Value {
    if (++this.depth > DEEPEST) throw unusual
    const { shape, text } = this
    const isList = text[from] === '['
    const closing = isList ? ']' : '}'
    const collection = isList ? shape.list(from, true) : shape.mapping(from, true)
    let at = this.pastBlanks(from + 1)
    while (text[at] !== closing) {
      if (isList) shape.push(collection, this.flowValue(at), at)
      else {
        const colon = this.keyEnd(at)
        if (colon === 0) throw unusual
        this.add(collection, at, colon, this.flowValue(this.pastBlanks(colon + 1)))
      }
      at = this.pastBlanks(this.last)
      if (text.charCodeAt(at) === COMMA) at = this.pastBlanks(at + 1)
      else if (text[at] !== closing) throw unusual
    }
    this.depth--
    this.last = at + 1
    shape.end(collection, this.last)
    return collection
  }

  private flowValue(from: number): Value {
    const sign = this.text[from]
    if (sign === '[' || sign === '{') return this.flowCollection(from)
    if (sign === '"' || sign === "'") return this.quoted(from)
    FLOW_TEXT.lastIndex = from
    if (!FLOW_TEXT.test(this.text)) throw unusual
    const text = this.text.slice(from, FLOW_TEXT.lastIndex).trimEnd()
    return this.scalar(plain(text), from, from + text.length)
  }
}

function plain(text: string): PlainScalar {
  const sign = text.charCodeAt(0) | 0x20
  const opensWithLetter = sign >= 0x61 && sign <= 0x7a
  if (!opensWithLetter) {
    if (SIMPLE_NUMBER.test(text)) return Number(text)
    if (text === '~') return null
    if (OPENS_OTHER.test(text) || ODD_NUMBER.test(text)) throw unusual
  } else if (text.length <= 5 && ODD_WORD.test(text)) {
    if (Object.hasOwn(WORDS, text)) return WORDS[text]!
    throw unusual
  }
  if (text.includes(': ') || text.endsWith(':')) throw unusual
  return text
}
