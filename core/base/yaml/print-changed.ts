/*
 * Copies the stretches of the source that are unchanged and has the library print only what is
 * new. The document's root decides whether the text is spliced, returned as it is or given up with
 * null. Block collections go from their lines to each item, its piece and the parts of its value,
 * and from there back to the lines of nested collections; flow collections recurse on their own.
 * New nodes are printed through one shared blank document, whose contents are replaced each time.
 */
import { type Document, isCollection, isPair, isScalar, Pair, visit, YAMLMap, YAMLSeq } from 'yaml'
import { lineBreakOf } from '../text'
import {
  BLANK_LINES,
  blockOf,
  blockStart,
  columnOf,
  gapBeforeValue,
  heldBy,
  isChanged,
  isTouched,
  lineEnd,
  lineStart,
  newComment,
  pieceEnd,
  valueEnd,
} from './layout'
import { type Collection, type Origin, originOf, pieceOf, type YamlPiece } from './places'

/**
 * Prints a document that was changed so that nothing else changes: people lay
 * out their files as they like, and a file in git or on a drive shows every
 * line that somebody touched.
 */

const ENDS_BLANK = /(?:^|\n)[ \t]*\r?\n$/

/** Two stretches that an item between them kept apart, without two gaps in a row. */
const joined = (a: string, b: string): string =>
  a + (ENDS_BLANK.test(a) ? b.replace(BLANK_LINES, '') : b)

/** What stands above an item: a heading stays when the item goes, its own comment doesn't. */
function above({ origin, index, at }: YamlPiece, isTop: boolean): { heading: string; own: string } {
  const { text, pieces } = origin
  const from = index === 0 ? blockStart(origin) : pieceEnd(pieces[index - 1]!)
  // The first item of a nested block can stand beside its dash, where the line starts before the
  // block does; the maximum makes this stretch empty.
  const between = text.slice(from, Math.max(from, lineStart(text, at)))
  if (index === 0 && isTop) return { heading: between, own: '' }
  const lines = between.split(/(?<=\n)/)
  // The last blank line divides the two: of "# A\n\n# b\n" the heading is "# A\n\n" and the item's
  // own comment "# b\n". Without a blank line all of it is the item's own.
  const gap = lines.findLastIndex((line) => !line.trim())
  return { heading: lines.slice(0, gap + 1).join(''), own: lines.slice(gap + 1).join('') }
}

/** Whether empty lines keep the items of a list apart. */
const isSpaced = ({ pieces }: Origin, isTop: boolean): boolean =>
  pieces.length > 1 &&
  pieces.slice(1).every((piece) => BLANK_LINES.test(above(piece, isTop).heading))

/** Lines further in, or further out. */
const shifted = (lines: string, by: number): string =>
  by > 0
    ? lines.replace(/^(?=[^\r\n])/gm, ' '.repeat(by))
    : by < 0
      ? lines.replace(new RegExp(`^ {1,${-by}}`, 'gm'), '')
      : lines

/** A value as it follows its colon or dash: beside it, and on the lines below. */
interface Parts {
  /**
   * Goes on the line of the colon or dash, ahead of a comment there, while the other part begins
   * on a new line.
   */
  beside: string
  below: string
}

class Printer {
  private readonly eol: string

  constructor(
    private readonly text: string,
    private readonly root: unknown,
    private readonly width: number,
    private readonly blank: Document,
  ) {
    this.eol = lineBreakOf(text)
  }

  document(): string | null {
    const { text, root } = this
    if (!isCollection(root)) return null
    const origin = originOf(root)
    if (!origin) {
      // A root that wasn't read from a text can only be added to one that holds nothing but
      // comments and blanks.
      const isBare = text.split('\n').every((line) => /^\ufeff?\s*(?:#|$)/.test(line))
      if (!isBare) return null
      const start = text && !text.endsWith('\n') ? text + this.eol : text
      return start + this.lines(root, 0)
    }
    // The places in the origin are offsets into its own text and would cut any other text wrongly.
    if (origin.text !== text) return null
    if (!isChanged(root)) return text
    if (origin.isFlow) {
      const [from, to] = root.range!
      // A root that was on one line may have been switched to block form since.
      const changed = root.flow ? this.flow(root) : this.lines(root, 0).trimEnd()
      return text.slice(0, from) + changed + text.slice(to)
    }
    const end = pieceEnd(origin.pieces.at(-1)!)
    const column = columnOf(origin.pieces[0]!)
    return text.slice(0, blockStart(origin)) + this.lines(root, column) + text.slice(end)
  }

  /** What the library makes of something new. */
  private fresh(item: unknown, { isFlow = false } = {}): string {
    const { blank, width } = this
    const collection = isPair(item) ? new YAMLMap(blank.schema) : new YAMLSeq(blank.schema)
    // The library prints whole documents, so the item is wrapped in a collection of one: a pair
    // comes out as `key: value`, anything else behind a dash.
    collection.items = [item as never]
    blank.contents = collection
    if (!isFlow) return blank.toString({ lineWidth: width }).replaceAll('\n', this.eol)
    collection.flow = true
    visit(collection, {
      Scalar(_, text) {
        // A block scalar can't stand inside brackets; in double quotes the line break becomes an
        // escape. The widths below keep the library from folding the result.
        if (String(text.value).includes('\n')) text.type = 'QUOTE_DOUBLE'
      },
    })
    const text = blank.toString({ lineWidth: 0, doubleQuotedMinMultiLineLength: 1e9 })
    // Takes off the brackets of the wrapping collection: `{ a: 1 }` leaves `a: 1`.
    return text.trim().slice(1, -1).trim()
  }

  /** The lines of a mapping or list whose items stand at a column. */
  private lines(collection: Collection, column: number): string {
    const origin = originOf(collection)
    // Places inside brackets say nothing about lines, so such a collection has no headings to
    // keep.
    const own = origin && !origin.isFlow ? origin : null
    const items = collection.items as unknown[]
    const left = new Set(items)
    const headings = new Map<unknown, string>()
    const isTop = collection === this.root
    let heading = ''
    for (const piece of own?.pieces ?? []) {
      // The heading of a removed item is carried on to the next item that is still there, joined
      // with that one's own.
      heading = joined(heading, above(piece, isTop).heading)
      if (!left.has(piece.item)) continue
      headings.set(piece.item, heading)
      heading = ''
    }
    const apart = own !== null && isSpaced(own, isTop)
    const lines: string[] = []
    for (const [index, item] of items.entries()) {
      const last = lines.at(-1)
      // The last line of a text may lack its line break, which it needs once another item follows.
      if (last && !last.endsWith('\n')) lines.push(this.eol)
      // Only an item at its old index keeps its gap as it was; a new or moved one has it adapted
      // to its neighbours.
      const wasThere = own?.pieces[index]?.item === item
      let gap = headings.get(item) ?? ''
      if (!wasThere && !last) gap = gap.replace(BLANK_LINES, '')
      // In a list spaced by empty lines such an item gets one too, unless the lines before it or
      // its own gap bring one already.
      if (!wasThere && last && apart && !ENDS_BLANK.test(last) && !BLANK_LINES.test(gap))
        gap = this.eol + gap
      lines.push(gap + this.item(item, column, isTop))
    }
    // Headings of items removed from the end have no item left to stand above; they are kept if
    // they hold more than blanks.
    return heading.trim() ? joined(lines.join(''), heading) : lines.join('')
  }

  private item(item: unknown, column: number, isTop: boolean): string {
    // Something new has no piece and is printed at column 0, then moved in. An item out of a flow
    // collection gets a line of its own. One out of a block brings its source lines, moved from
    // their old column to this one.
    const piece = pieceOf(item)
    if (!piece) return shifted(this.fresh(item), column)
    if (piece.origin.isFlow) {
      const key = isPair(item) ? `${this.key(piece)}:` : '-'
      const { beside, below } = this.parts(heldBy(item), column, !isPair(item))
      return `${' '.repeat(column)}${key}${beside && ` ${beside}`}${this.eol}${below}`
    }
    const was = columnOf(piece)
    const indent = ' '.repeat(was)
    const comment = newComment(item)?.replace(/^/gm, `${indent}#`).concat(this.eol) ?? ''
    const lines = above(piece, isTop).own + comment + indent + this.piece(piece)
    const moved = shifted(lines, column - was)
    // An item may come from another text with other line breaks.
    return piece.origin.text === this.text ? moved : moved.replace(/\r?\n/g, this.eol)
  }

  private key({ item, key, at, after, origin: { text } }: YamlPiece): string {
    // The callers add the colon, so it is cut off here together with blanks before it. An
    // unchanged key keeps its quotes.
    if (!isPair(item) || item.key === key) return text.slice(at, after).replace(/\s*:$/, '')
    return this.fresh(new Pair(item.key, null), { isFlow: true })
  }

  /** An item with its lines, from its first sign on. */
  private piece(piece: YamlPiece): string {
    const { item, at, after, value: old } = piece
    const { text } = piece.origin
    const end = pieceEnd(piece)
    // The end takes in what follows the value within the piece, such as a comment beside it.
    if (!isTouched(piece)) return text.slice(at, end)
    const opening = isPair(item) ? `${this.key(piece)}:` : '-'
    const value = heldBy(item)
    const column = columnOf(piece)
    const block = blockOf(old)
    if (block) {
      const start = blockStart(block)
      // In `- a: 1` the nested mapping begins on the line of its dash.
      const isCompact = start === block.pieces[0]!.at
      const rest = text.slice(pieceEnd(block.pieces.at(-1)!), end)
      // For a collection that was emptied this still gives the headings that stood in it, which go
      // below the new value.
      const lines = value === old ? this.lines(old as Collection, columnOf(block.pieces[0]!)) : ''
      if (value === old && (old as Collection).items.length > 0) {
        // The blanks between dash and first key are copied from the source, so the first line must
        // not bring its indent as well.
        const below = isCompact ? lines.replace(/^ +/, '') : lines
        return opening + text.slice(after, start) + below + rest
      }
      const { beside, below } = this.parts(value, column, !isPair(item))
      // The source between the colon and the old block holds the line break and any comment there.
      // A compact block has none, so a break is added.
      const line = isCompact ? this.eol : text.slice(after, start)
      return opening + (beside && ` ${beside}`) + line + below + lines + rest
    }
    const to = valueEnd(piece)
    const gap = gapBeforeValue(piece)
    const { beside, below } =
      value === old && isCollection(old) && old.flow
        ? { beside: this.flow(old), below: '' }
        : this.parts(value, column, !isPair(item))
    // A value that fits beside its key is exchanged in place, with the blanks before it and all
    // that follows it kept.
    if (!below) return opening + gap + beside + text.slice(to, end)
    // A value with lines below has to leave the comment on the first line: `a: 1 # why` set to a
    // mapping gives `a: # why` and then its keys.
    const line = lineEnd(text, to)
    const comment = text.slice(to, line).trimEnd()
    let heading = text.slice(line, end)
    // Keeps lines that stood under the old value apart from the new ones, if a gap followed them.
    if (heading && BLANK_LINES.test(text.slice(end))) heading += this.eol
    return `${opening}${beside && ` ${beside}`}${comment}${this.eol}${heading}${below}`
  }

  private parts(value: unknown, column: number, isItem: boolean): Parts {
    // A collection that was read from a text keeps its layout also when it has moved to another
    // place.
    if (isCollection(value) && value.items.length > 0 && originOf(value)) {
      if (!value.flow) return { beside: '', below: this.lines(value, column + 2) }
      return { beside: under(this.flow(value), column + 2), below: '' }
    }
    const printed = this.fresh(isItem ? value : new Pair('k', value))
    const [first = ''] = printed.split(this.eol, 1)
    const below = shifted(printed.slice(first.length + this.eol.length), column)
    // Cuts off the dash, or the made-up key and its colon: `k: 42` leaves `42`.
    const beside = first.slice(isItem ? 1 : 2).trim()
    // Only a block scalar's header, such as `|-`, or a collection can be followed by a comment
    // before the lines below. Other scalars of several lines stay whole, so that a comment comes
    // after their end.
    if (!isScalar(value) || /^(?:[&!]\S+ )*[|>][-+\d]*$/.test(beside)) return { beside, below }
    return { beside: (beside + this.eol + below).trimEnd(), below: '' }
  }

  /** `[ a, b ]` or `{ a: 1 }`, with the blanks, quotes and line breaks that it has. */
  private flow(collection: Collection): string {
    const origin = originOf(collection)
    const items = collection.items as unknown[]
    if (!origin?.isFlow || origin.pieces.length === 0 || items.length === 0)
      return this.fresh(collection, { isFlow: true })
    const { text, pieces } = origin
    const [from, to] = collection.range!
    if (!isChanged(collection)) return text.slice(from, to)
    // New items copy the separator between the first two: `[a,b, c ,]` with d added becomes `[a,b,
    // c,d ,]`.
    const comma = pieces[1] ? text.slice(valueEnd(pieces[0]!), pieces[1].at) : ', '
    let changed = text.slice(from, pieces[0]!.at)
    for (const [index, item] of items.entries()) {
      const piece = pieceOf(item)
      const own = piece?.origin === origin ? piece : null
      const before = own && pieces[own.index - 1]
      // An item from here brings the separator that stood before it in the source. The one that
      // was first has none and takes the common one when it now stands later.
      if (index > 0) changed += before ? text.slice(valueEnd(before), own.at) : comma
      changed += own ? this.flowPiece(own) : this.fresh(item, { isFlow: true })
    }
    // The end of the source after its last item, with a trailing comma or line break if there was
    // one.
    return changed + text.slice(valueEnd(pieces.at(-1)!), to)
  }

  private flowPiece(piece: YamlPiece): string {
    const { item, at, origin } = piece
    // Stops at the end of the value, since the separator is added by the caller.
    if (!isTouched(piece)) return origin.text.slice(at, valueEnd(piece))
    const value = heldBy(item)
    const changed = isCollection(value) ? this.flow(value) : this.fresh(value, { isFlow: true })
    return isPair(item) ? `${this.key(piece)}:${gapBeforeValue(piece)}${changed}` : changed
  }
}

/** What goes on below its first line, no further out than a column. */
function under(text: string, column: number): string {
  const [first = '', ...rest] = text.split('\n')
  if (rest.length === 0) return text
  // The line furthest out decides for all, which keeps their indents relative to each other: lines
  // at 2 and 4 with column 4 move to 4 and 6.
  const least = Math.min(...rest.map((line) => line.search(/\S|$/)))
  return [first, shifted(rest.join('\n'), column - least)].join('\n')
}

/** Null when it can only be printed anew. `text` is what the document was read from. */
export const printChanged = (
  text: string,
  document: Document,
  width: number,
  blank: Document,
): string | null => new Printer(text, document.contents, width, blank).document()
