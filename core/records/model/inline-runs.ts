/** Text of a Markdown file as readers see it: an exact slice of the file, with its marks. */
export interface InlineRun {
  text: string
  /** Its offset in the file, in UTF-16 code units. */
  start: number
  code?: true
  strong?: true
  em?: true
  /** The address it links to. */
  href?: string
}

type Marks = Omit<InlineRun, 'text' | 'start'>

/** What may open a mark. */
const SPECIAL = /[\\`*_[!<]/g
const LINK_END = /[\s>]/g
const ESCAPABLE = new Set('\\`*_[]()#+-.!|>~')
const WORD = /\w/
const SPACE = /\s/

/**
 * Where something next occurs. Questions come with growing offsets, so an
 * answer that still lies ahead is given again: looking for each opening mark's
 * partner anew would take minutes in a file full of lone asterisks.
 */
class Next {
  private asked = 0
  private found = -1

  constructor(private readonly search: (from: number) => number) {}

  from(offset: number): number {
    if (offset < this.asked || offset > this.found) {
      this.asked = offset
      const found = this.search(offset)
      this.found = found < 0 ? Number.POSITIVE_INFINITY : found
    }
    return this.found
  }
}

/** In `**Name\***` the first asterisk behind the word belongs to the text. */
function isEscaped(md: string, at: number): boolean {
  let start = at
  while (md[start - 1] === '\\') start--
  return (at - start) % 2 === 1
}

/** Reads the inline text of one file, range by range in their order. */
export class InlineReader {
  private readonly next: Record<
    '`' | '**' | '__' | '*' | '_' | '](' | ')' | '\n' | 'special' | 'linkEnd',
    Next
  >

  constructor(private readonly md: string) {
    const text = (sought: string) =>
      new Next((from) => {
        let at = md.indexOf(sought, from)
        while (at > from && isEscaped(md, at)) at = md.indexOf(sought, at + 1)
        return at
      })
    const match = (form: RegExp) =>
      new Next((from) => {
        form.lastIndex = from
        return form.exec(md)?.index ?? -1
      })
    this.next = {
      // Code has no escapes.
      '`': new Next((from) => md.indexOf('`', from)),
      '**': text('**'),
      __: text('__'),
      '](': text(']('),
      ')': text(')'),
      '\n': text('\n'),
      '*': new Next((from) => this.emphasisEnd('*', from)),
      _: new Next((from) => this.emphasisEnd('_', from)),
      special: match(SPECIAL),
      linkEnd: match(LINK_END),
    }
  }

  /** Adds to the runs given, else to none. */
  runs(from: number, to: number, runs: InlineRun[] = []): InlineRun[] {
    this.read(from, to, null, runs)
    return runs
  }

  private read(from: number, to: number, marks: Marks | null, runs: InlineRun[]): void {
    const { md } = this
    /** Where the plain text begins that no run holds yet. */
    let plain = from
    const add = (start: number, end: number, extra: Marks | null = null) => {
      if (end <= start) return
      const run: InlineRun = { text: md.slice(start, end), start }
      if (marks) Object.assign(run, marks)
      if (extra) Object.assign(run, extra)
      runs.push(run)
    }
    const { special } = this.next
    for (let at = special.from(from); at < to; ) {
      if (md[at] === '\\') {
        const escapes = at + 1 < to && ESCAPABLE.has(md[at + 1]!)
        if (escapes) {
          add(plain, at)
          plain = at + 1
        }
        at = special.from(at + (escapes ? 2 : 1))
        continue
      }
      const form = this.formAt(at, to)
      if (form) {
        add(plain, at)
        if (form.verbatim) add(form.start, form.end, form.marks)
        else this.read(form.start, form.end, { ...marks, ...form.marks }, runs)
        plain = form.after
      }
      at = special.from(form?.after ?? at + 1)
    }
    add(plain, to)
  }

  /** The marked-up text that opens here, if its end lies in the range too. */
  private formAt(at: number, to: number): Form | null {
    const { md, next } = this
    const sign = md[at]
    switch (sign) {
      case '`': {
        const end = next['`'].from(at + 1)
        return end < to
          ? { start: at + 1, end, after: end + 1, marks: { code: true }, verbatim: true }
          : null
      }
      case '*':
      case '_':
        return this.strongAt(at, to, sign) ?? this.emphasisAt(at, to, sign)
      case '[':
        return this.linkAt(at, to)
      case '!': {
        const link = md[at + 1] === '[' ? this.linkAt(at + 1, to) : null
        return link && { ...link, marks: { em: true } }
      }
      default: {
        const scheme = ['http://', 'https://'].find((each) => md.startsWith(each, at + 1))
        if (!scheme) return null
        const end = next.linkEnd.from(at + 1)
        if (end >= to || md[end] !== '>' || end === at + 1 + scheme.length) return null
        const href = md.slice(at + 1, end)
        return { start: at + 1, end, after: end + 1, marks: { href }, verbatim: true }
      }
    }
  }

  private strongAt(at: number, to: number, sign: '*' | '_'): Form | null {
    if (this.md[at + 1] !== sign) return null
    const end = this.next[sign === '*' ? '**' : '__'].from(at + 2)
    // `***both***`
    if (this.md[at + 2] === sign && this.md[end + 2] === sign && end > at + 3 && end + 3 <= to)
      return { start: at + 3, end, after: end + 3, marks: { strong: true, em: true } }
    return end > at + 2 && end + 2 <= to
      ? { start: at + 2, end, after: end + 2, marks: { strong: true } }
      : null
  }

  private emphasisAt(at: number, to: number, sign: '*' | '_'): Form | null {
    const { md } = this
    const following = md[at + 1]
    if (!following || following === sign || SPACE.test(following)) return null
    if (sign === '_' && at > 0 && WORD.test(md[at - 1]!)) return null
    const end = this.next[sign].from(at + 1)
    return end < to ? { start: at + 1, end, after: end + 1, marks: { em: true } } : null
  }

  private emphasisEnd(sign: '*' | '_', from: number): number {
    const { md } = this
    for (let at = md.indexOf(sign, from); at >= 0; at = md.indexOf(sign, at + 1)) {
      const following = md[at + 1] ?? ''
      if (following === sign || SPACE.test(md[at - 1] ?? ' ') || isEscaped(md, at)) continue
      if (sign === '*' || !WORD.test(following)) return at
    }
    return -1
  }

  private linkAt(at: number, to: number): Form | null {
    const { md, next } = this
    const end = next[']('].from(at + 1)
    if (end >= to) return null
    const close = next[')'].from(end + 2)
    if (close >= to || next['\n'].from(at + 1) < end) return null
    const href = md
      .slice(end + 2, close)
      .trim()
      .split(/\s/, 1)[0]!
    return { start: at + 1, end, after: close + 1, marks: { href } }
  }
}

/** A line of Markdown as words alone. */
export const plainWords = (markdown: string): string =>
  new InlineReader(markdown)
    .runs(0, markdown.length)
    .map(({ text }) => text)
    .join('')

/** Marked-up text from `start` to `end`; reading goes on at `after`. */
interface Form {
  start: number
  end: number
  after: number
  marks: Marks
  /** What stands inside isn't looked at for more marks. */
  verbatim?: true
}
