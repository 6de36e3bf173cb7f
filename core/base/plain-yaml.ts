type Mapping = Record<string, unknown>

interface Line {
  /** Of the text, from 0. */
  row: number
  indent: number
  /** Without blanks around it. */
  text: string
  /** It follows the line before it directly, without comments or empty lines between. */
  follows: boolean
}

/** Thrown at the first thing that is out of the ordinary. */
const unusual = new Error('This YAML needs the library.')

/** What a line of text doesn't hold in a file that somebody typed. */
const CONTROL = /[\0-\x09\x0b-\x1f\x7f-\x9f\u2028\u2029\ufeff]/
const DOCUMENT_MARK = /^(?:---|\.\.\.|%)/
const ENTRY = /^([A-Za-z_][\w-]*):(?: +(.*))?$/
const SIMPLE_NUMBER = /^-?(?:0|[1-9]\d{0,14})(?:\.\d{1,15})?$/
/** All that YAML takes for a number, and a little more. */
const ODD_NUMBER = /^[-+]?(?:\.?\d[\d.]*(?:[eE][-+]?\d+)?|\.(?:inf|nan))$|^0[ox][\da-f]+$/i
const WORDS: Record<string, null | boolean> = { null: null, '~': null, true: true, false: false }
const ODD_WORD = /^(?:null|true|false)$/i
/** Signs at which something else than plain text begins. */
const OPENS_OTHER = /^[-?:,[\]{}#&*!|>'"%@`]/
const DOUBLE_QUOTED = /^"(?:[^"\\]|\\["\\/bfnrt]|\\u[\da-fA-F]{4})*"$/
const SINGLE_QUOTED = /^'(?:[^']|'')*'$/
const DEEPEST = 50

/**
 * Reads YAML in the plain forms that people and this app write, many times
 * faster than the library: a Workspace of some years holds hundreds of such
 * files, and most pages need them all. Undefined when the text needs the
 * library, be it for a rare form or for a mistake to tell of.
 */
export function readPlainYaml(text: string): unknown {
  if (CONTROL.test(text)) return undefined
  try {
    return new PlainReader(text.split('\n')).document()
  } catch (problem) {
    if (problem === unusual) return undefined
    throw problem
  }
}

function indentOf(line: string): number {
  let indent = 0
  while (line[indent] === ' ') indent++
  return indent
}

/** Without comments and empty lines. */
function linesOf(written: readonly string[]): Line[] {
  const lines: Line[] = []
  let follows = false
  for (const [row, line] of written.entries()) {
    const indent = indentOf(line)
    let end = line.length
    while (end > indent && line[end - 1] === ' ') end--
    const kept = end > indent && line[indent] !== '#'
    if (kept) {
      const text = line.slice(indent, end)
      if (indent === 0 && DOCUMENT_MARK.test(text)) throw unusual
      lines.push({ row, indent, text, follows })
    }
    follows = kept
  }
  return lines
}

class PlainReader {
  private at = 0
  private depth = 0

  private readonly lines: Line[]

  constructor(private readonly written: readonly string[]) {
    this.lines = linesOf(written)
  }

  document(): unknown {
    const first = this.lines[0]
    if (!first) return null
    const value = this.block(first.indent)
    if (this.at < this.lines.length) throw unusual
    return value
  }

  /** The mapping or list that begins on the next line. */
  private block(indent: number): unknown {
    if (++this.depth > DEEPEST) throw unusual
    const value = this.isItem() ? this.list(indent) : this.mapping(indent)
    this.depth--
    return value
  }

  private isItem(): boolean {
    return this.lines[this.at]?.text.startsWith('- ') === true
  }

  /** The next line if it stands at this indent; one that is deeper belongs nowhere. */
  private lineAt(indent: number): Line | null {
    const line = this.lines[this.at]
    if (!line || line.indent < indent) return null
    if (line.indent > indent) throw unusual
    return line
  }

  private list(indent: number): unknown[] {
    const items: unknown[] = []
    for (let line = this.lineAt(indent); line && this.isItem(); line = this.lineAt(indent)) {
      let offset = 1
      while (line.text[offset] === ' ') offset++
      const text = line.text.slice(offset)
      if (ENTRY.test(text) || text.startsWith('- ')) {
        // `- key: value` opens a mapping that goes on below its first key.
        this.lines[this.at] = { ...line, indent: indent + offset, text }
        items.push(this.block(indent + offset))
      } else {
        this.at++
        items.push(this.value(text, indent))
      }
    }
    return items
  }

  private mapping(indent: number): Mapping {
    const mapping: Mapping = {}
    for (let line = this.lineAt(indent); line && !this.isItem(); line = this.lineAt(indent)) {
      const [, key, text] = ENTRY.exec(line.text) ?? []
      if (!key) throw unusual
      this.at++
      addEntry(mapping, key, text ? this.value(text, indent) : this.below(indent))
    }
    return mapping
  }

  /** What stands under a key without a value beside it. */
  private below(indent: number): unknown {
    const next = this.lines[this.at]
    if (!next || next.indent < indent) return null
    if (next.indent > indent) return this.block(next.indent)
    return this.isItem() ? this.list(indent) : null
  }

  /** A value that begins beside its key or dash, which stand at the indent. */
  private value(text: string, indent: number): unknown {
    if (text.startsWith('[') || text.startsWith('{')) return oneLineCollection(text)
    if (text.startsWith('"') || text.startsWith("'")) return quoted(text)
    if (text === '|-') return this.literal(indent)
    const lines = [text]
    for (let line = this.lines[this.at]; line && line.indent > indent; line = this.lines[this.at]) {
      if (!line.follows) throw unusual
      lines.push(line.text)
      this.at++
    }
    return plain(lines.join(' '))
  }

  /** Text of several lines, as it stands below its `|-`. */
  private literal(outer: number): string {
    const from = this.lines[this.at - 1]!.row + 1
    const indent = indentOf(this.written[from] ?? '')
    const lines: string[] = []
    let last = 0
    for (let row = from; row < this.written.length; row++) {
      const line = this.written[row]!
      const isEmpty = indentOf(line) === line.length
      if (!isEmpty && indentOf(line) <= outer) break
      if (!isEmpty && indentOf(line) < indent) throw unusual
      lines.push(line.slice(indent))
      if (!isEmpty) last = lines.length
      else if (last === 0 || line.length > indent) throw unusual
    }
    while ((this.lines[this.at]?.row ?? Number.POSITIVE_INFINITY) < from + lines.length) this.at++
    return lines.slice(0, last).join('\n')
  }
}

function addEntry(mapping: Mapping, key: string, value: unknown): void {
  if (key === '__proto__' || ODD_WORD.test(key) || Object.hasOwn(mapping, key)) throw unusual
  mapping[key] = value
}

function plain(text: string): unknown {
  if (SIMPLE_NUMBER.test(text)) return Number(text)
  if (Object.hasOwn(WORDS, text)) return WORDS[text]
  const isText =
    !OPENS_OTHER.test(text) &&
    !text.includes(': ') &&
    !text.includes(' #') &&
    !text.endsWith(':') &&
    !ODD_NUMBER.test(text) &&
    !ODD_WORD.test(text)
  if (!isText) throw unusual
  return text
}

function quoted(text: string): string {
  if (DOUBLE_QUOTED.test(text)) return JSON.parse(text)
  if (SINGLE_QUOTED.test(text)) return text.slice(1, -1).replaceAll("''", "'")
  throw unusual
}

/** `[ a, b ]` or `{ a: 1, b: c }`, without others inside. */
function oneLineCollection(text: string): unknown {
  const isList = text.startsWith('[')
  if (!text.endsWith(isList ? ']' : '}')) throw unusual
  const inside = text.slice(1, -1).trim()
  const parts = inside ? inside.split(',').map((part) => part.trim()) : []
  if (isList) return parts.map(flowScalar)
  const mapping: Mapping = {}
  for (const part of parts) {
    const [, key, value] = ENTRY.exec(part) ?? []
    if (!key || !value) throw unusual
    addEntry(mapping, key, flowScalar(value))
  }
  return mapping
}

function flowScalar(text: string): unknown {
  if (text.startsWith('"') || text.startsWith("'")) return quoted(text)
  if (/[[\]{}:#]/.test(text)) throw unusual
  return plain(text)
}
