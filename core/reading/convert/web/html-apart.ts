import { htmlAttribute, isEmptyTag, selectorsOf } from './html-tokens'
import { ENDED_BY } from './omitted-tags'

/** Stand for what parts words until the text around them is whole: no other text has these blanks. */
export const OWN_LINE = '\v'
const GAP = '\f'

/** How an element has its place among the words. */
export interface Display {
  /** What parts it from those around it. */
  sign: string
  /** What stands within stands apart, too. */
  isRow: boolean
  /** Lines of the file are lines of the text, as in a mail's; undefined where that is as around it. */
  keepsLines: boolean | undefined
}

const DISPLAY = /(?:^|[;\s])display\s*:\s*([\w-]+)/i
const WHITE_SPACE = /(?:^|[;\s])white-space\s*:\s*([\w-]+)/i
const SPACED =
  /(?:^|[;\s])(?:(?:min-)?width|(?:padding|margin)(?:-left|-right)?)\s*:[^;]{0,40}?[1-9]/i
/** A large first letter belongs to its word. */
const FLOATS = /(?:^|[;\s])float\s*:\s*(?:left|right)/i

/** What a style says of that; nothing for words among others. */
export function displayIn(style: string): Display | undefined {
  const blanks = WHITE_SPACE.exec(style)?.[1]
  const keepsLines = blanks === undefined ? undefined : /^(?:pre|break-spaces)/i.test(blanks)
  const display = DISPLAY.exec(style)?.[1]?.toLowerCase()
  if (!display || FLOATS.test(style))
    return blanks === undefined ? undefined : { sign: '', isRow: false, keepsLines }
  const isRow = /^(?:inline-)?(?:flex|grid)$/.test(display)
  if (/^(?:block|flex|grid|list-item|table|table-row)$/.test(display))
    return { sign: OWN_LINE, isRow, keepsLines }
  const isSpaced = display === 'table-cell' || (display.startsWith('inline-') && SPACED.test(style))
  return isSpaced || isRow || blanks ? { sign: isSpaced ? GAP : '', isRow, keepsLines } : undefined
}

interface Element extends Display {
  name: string
}

/** An end tag without its start is looked for among so many. */
const MOST_LEFT_OPEN = 20
const MOST_KNOWN = 1000

/**
 * Words that no blank parts in the file may still stand apart: a scale's `<span>1</span><span>2</span>` is no 12
 * where the page gives each its own width, line, or place in a row.
 */
export class StandingApart {
  /** Open elements, from the first on that has a say in this. */
  private readonly open: Element[] = []
  /** Pages repeat their attributes. */
  private readonly known = new Map<string, Display | undefined>()

  get keepsLines(): boolean {
    return this.open.at(-1)?.keepsLines ?? false
  }

  constructor(private readonly displays: ReadonlyMap<string, Display>) {}

  /** Takes each tag; gives what to write in its place. */
  tag(name: string, isStart: boolean, attributes: string): string {
    if (!isStart) return this.open.length > 0 ? this.end(name) : ''
    while (ENDED_BY[this.open.at(-1)?.name ?? '']?.test(name)) this.open.pop()
    const around = this.open.at(-1)
    const display =
      attributes || this.displays.size > 0 ? this.displayOf(name, attributes) : undefined
    if ((!around && !display) || isEmptyTag(name, attributes)) return ''
    const sign = display?.sign || (around?.isRow ? GAP : '')
    const keepsLines = display?.keepsLines ?? around?.keepsLines
    this.open.push({ name, sign, isRow: display?.isRow ?? false, keepsLines })
    return sign
  }

  private end(name: string): string {
    const from = Math.max(0, this.open.length - MOST_LEFT_OPEN)
    for (let at = this.open.length - 1; at >= from; at--)
      if (this.open[at]!.name === name) return this.open.splice(at)[0]!.sign
    return ''
  }

  private displayOf(name: string, attributes: string): Display | undefined {
    const tag = `${name} ${attributes}`
    if (this.known.has(tag)) return this.known.get(tag)
    const display =
      displayIn(htmlAttribute(attributes, 'style')) ??
      (this.displays.size > 0 ? this.styled(name, attributes) : undefined)
    if (this.known.size < MOST_KNOWN) this.known.set(tag, display)
    return display
  }

  /** The last selector says most. */
  private styled(name: string, attributes: string): Display | undefined {
    const selector = selectorsOf(name, attributes).findLast((each) => this.displays.has(each))
    return selector === undefined ? undefined : this.displays.get(selector)
  }
}

/** The text with its lines, and with a blank where words stand apart; a full stop belongs to the word before. */
export const partedText = (text: string): string =>
  /[\v\f]/.test(text)
    ? text
        .split(OWN_LINE)
        .map((line) => line.trim())
        .filter((line) => line)
        .join('\n')
        .replace(/[ \f]+(.?)/g, (blanks, next) =>
          blanks.includes(' ') || !/[.,;:!?…)\]»”’%]/.test(next) ? ` ${next}` : next,
        )
    : text
