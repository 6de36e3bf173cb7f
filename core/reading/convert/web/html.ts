import { inSignFont, signFontOf, withFontSigns } from '../../symbol-font'
import { cellOnOneLine, markdownTable } from '../../tables/markdown-table'
import { Formula } from '../formula'
import {
  asParagraph,
  eachLine,
  emphasised,
  escapeMarkdown,
  listItem,
  raised,
  strong,
  withEmphasis,
  wrapIn,
} from '../markdown-text'
import { withChosenOptions } from './chosen-options'
import { hiddenSkipper } from './hidden-html'
import { OWN_LINE, partedText, StandingApart } from './html-apart'
import { HtmlLists } from './html-lists'
import { decodeHtml, speechSigns } from './html-references'
import { HtmlTable } from './html-table'
import {
  type HtmlToken,
  hasClass,
  htmlAttribute,
  htmlTokens,
  isEmptyTag,
  withoutValues,
} from './html-tokens'
import { LayoutTables } from './layout-tables'
import { fromOffice, isBehindSign, isTitle, listSign } from './office-pages'
import { type PageStyles, pageStyles, RAISES } from './page-styles'

const BLOCK_TAGS = new Set(
  'p div section article header footer main aside nav figure figcaption dl dt dd address details summary form fieldset legend center hgroup dialog menu body'.split(
    ' ',
  ),
)

/** Those that Markdown has its own signs for. */
const OTHER_BLOCK = /^(?:h[1-6]|[uo]l|li|blockquote|pre|hr)$/

/** An encyclopedia's, beside the formula itself. */
const FORMULA_PICTURE = /\bmwe-math-fallback-image\b/

const TABLE_TAG = /^(?:table|t[rdh])$/

/** They stand apart by their frames: `<label>Daily</label><label>Never</label>` are two words. */
const FRAMED_TAGS = new Set(['button', 'label', 'optgroup', 'option', 'select', 'textarea'])

const INLINE_TAGS = new Set(['strong', 'b', 'em', 'i', 'code', 'a'])

const TICKED = /\baria-checked\s*=\s*["']?(?:true|false)|\bcheckbox-(?:on|off)\b/i
const TYPED = /^(?:text|email|tel|url|number|date|time|month|week|datetime-local)$/
const FONT_STYLE = /\bfont-family\s*:([^;]*)/i

/** Text being built: its pieces are joined when it is whole. */
type Pieces = string[]

/** An inline tag that is still open. */
interface Mark {
  pieces: Pieces
  /** Where its text begins, as long as the same text is being built. */
  at: number
  href: string
}

/** The Markdown of a web page. Markup it doesn't know is dropped and its text kept. */
export function htmlMarkdown(page: string): string {
  const html = withChosenOptions(fromOffice(page))
  const styles = pageStyles(html)
  // A page may also hide all of it until its scripts have run.
  return readPage(html, styles) || readPage(html, { ...styles, visibility: new Map() })
}

function readPage(html: string, styles: PageStyles): string {
  const reader = new HtmlReader(styles)
  const isHidden = hiddenSkipper(styles.visibility)
  const inTables = new LayoutTables()
  const read = (token: HtmlToken) => {
    if (token.kind === 'text') reader.text(token.text)
    else reader.tag(token.name, token.kind === 'start', token.attributes)
  }
  for (const token of htmlTokens(html))
    if (!isHidden(token) && !inTables.keeps(token, read)) read(token)
  inTables.release(read)
  return reader.finish()
}

class HtmlReader {
  /** `list` numbers the top-level list that an item belongs to; 0 for other text. */
  private readonly blocks: { text: string; list: number }[] = []
  private pieces: Pieces = []
  private prefix = ''
  private isListItem = false
  private readonly lists = new HtmlLists()
  /** The attributes of the last one begun. */
  private paragraph = ''
  private quotes = 0
  /** The signs around what somebody said, which browsers add in the page's language. */
  private speech = speechSigns('')
  /** The tag that raises the text; empty on the line. */
  private raisedBy = ''
  /** The font that draws signs for letters, and the tag that chose it. */
  private signs: { font: string; by: string } | null = null
  /** One that a page draws itself, for the words behind it. */
  private box = ''
  private isAmongBoxes = false
  /** Open forms and labels. */
  private forms = 0
  private readonly formula = new Formula()
  private readonly marks = new Map<string, Mark[]>()
  private preformatted: string | null = null
  private table: HtmlTable | null = null

  private readonly apart: StandingApart

  constructor(private readonly styles: PageStyles) {
    this.apart = new StandingApart(styles.displays)
  }

  /** What text is added to now. */
  private get target(): Pieces {
    return this.table?.cell ?? this.pieces
  }

  text(written: string): void {
    const decoded = decodeHtml(written)
    const plain = this.signs ? inSignFont(decoded, this.signs.font) : withFontSigns(decoded)
    // An encyclopedia writes the brackets of a note's [1] apart.
    if (plain.includes('[')) this.raisedBy = ''
    const text = this.raisedBy ? raised(plain) : plain
    if (this.formula.isOpen) this.formula.text(text.trim())
    else if (this.preformatted !== null) this.preformatted += text
    else {
      const blanks = this.apart.keepsLines ? /[^\S\u3000\n]+/g : /[^\S\u3000]+/g
      const words = escapeMarkdown(text.replace(blanks, ' '))
      if (this.isAmongBoxes && text.trim()) this.isAmongBoxes = false
      if (!this.box || !text.trim()) this.target.push(words)
      else {
        this.target.push(this.box, words.trimStart())
        this.box = ''
      }
    }
  }

  tag(name: string, isStart: boolean, attributes: string): void {
    if (name === 'math' || this.formula.isOpen) this.formulaTag(name, isStart, attributes)
    const sign = this.apart.tag(name, isStart, attributes)
    if (sign && this.preformatted === null) this.target.push(sign)
    else if (sign === OWN_LINE && !/^$|\n$/.test(this.preformatted!)) this.preformatted += '\n'
    if (isStart && attributes) this.look(name, attributes)
    if (name === 'form' || name === 'label') this.forms += isStart ? 1 : -1
    if (name === 'font' || name === 'span') this.chooseFont(name, isStart, attributes)
    if (name === 'sup' || name === 'span') this.raise(name, isStart, attributes)
    else if (this.preformatted !== null) {
      if (name === 'pre' && !isStart) this.endPreformatted()
      else if (name === 'br') this.preformatted += '\n'
      else if (FRAMED_TAGS.has(name)) this.preformatted += ' '
      // Some pages draw each line of it in a block.
      else if (BLOCK_TAGS.has(name)) this.endPreformattedLine()
    } else if (INLINE_TAGS.has(name)) {
      if (isStart) this.startMark(name, attributes)
      else this.endMark(name)
    } else if (name === 'br') this.target.push('\n')
    else if (FRAMED_TAGS.has(name)) this.target.push(' ')
    else if (name === 'q') this.target.push(this.speech[isStart ? 0 : 1]!)
    else if (name === 'cite') {
      // Forums give it a line of its own: "Ana wrote:".
      if (!isStart && this.target.at(-1)?.trimEnd().endsWith(':')) this.target.push(' ')
    } else if (name === 'rt') this.target.push(isStart ? '(' : ')')
    else if (name === 'input') this.target.push(this.answer(attributes))
    else if (name === 'img') {
      const alt = decodeHtml(htmlAttribute(attributes, 'alt'))
      if (alt && !FORMULA_PICTURE.test(attributes))
        this.target.push(this.target.at(-1)?.endsWith('_') ? ' ' : '', `_${escapeMarkdown(alt)}_`)
    } else if (TABLE_TAG.test(name)) this.tableTag(name, isStart, attributes)
    // A cell is one line: its blocks are only kept apart.
    else if (this.table?.cell) {
      if (BLOCK_TAGS.has(name) || OTHER_BLOCK.test(name)) this.target.push(' ')
    } else if (isStart) this.startBlock(name, attributes)
    else this.endBlock(name)
  }

  finish(): string {
    this.text(this.formula.endAll())
    if (this.preformatted !== null) this.endPreformatted()
    this.endTable()
    this.flush()
    let markdown = ''
    let last = 0
    for (const { text, list } of this.blocks) {
      if (markdown) markdown += list > 0 && list === last ? '\n' : '\n\n'
      markdown += text
      last = list
    }
    return withEmphasis(markdown)
  }

  private formulaTag(name: string, isStart: boolean, attributes: string): void {
    const kind = isStart ? (isEmptyTag(name, attributes) ? 'empty' : 'open') : 'close'
    const isOver =
      (name === 'math' && !isStart) ||
      BLOCK_TAGS.has(name) ||
      OTHER_BLOCK.test(name) ||
      TABLE_TAG.test(name)
    const text = isOver ? this.formula.endAll() : this.formula.tag(kind, name)
    if (text) this.text(text)
  }

  private raise(name: string, isStart: boolean, attributes: string): void {
    if (!isStart) {
      if (name === this.raisedBy) this.raisedBy = ''
    } else if (
      name === 'sup' ||
      RAISES.test(attributes) ||
      hasClass(attributes, this.styles.raised)
    )
      this.raisedBy ||= name
  }

  /** Attributes tell the language, an answer drawn as a picture, and where the sign of Word's list ends. */
  private look(name: string, attributes: string): void {
    if (name === 'html') this.speech = speechSigns(htmlAttribute(attributes, 'lang'))
    const ticked = name === 'input' ? null : TICKED.exec(attributes)
    if (ticked) this.addBox(/true|on$/i.test(ticked[0]) ? '☒ ' : '☐ ')
    if (name !== 'span' || !isBehindSign(attributes) || this.prefix || this.table?.cell) return
    this.prefix = listSign(this.pieces.join('').trim(), this.paragraph)
    if (!this.prefix) return
    this.pieces = []
    this.isListItem = true
    if (!this.blocks.at(-1)?.list) this.lists.top++
  }

  /** Boxes in a row belong to the words before them, and none to the next row. */
  private addBox(sign: string): void {
    if (this.box || this.isAmongBoxes) {
      this.target.push(this.box, sign)
      this.box = ''
      this.isAmongBoxes = true
    } else this.box = sign
  }

  /** What was ticked or typed. Outside of forms, boxes open menus; only those of lists can't be changed. */
  private answer(attributes: string): string {
    const type = htmlAttribute(attributes, 'type').toLowerCase()
    if (type === '' || TYPED.test(type))
      return escapeMarkdown(decodeHtml(htmlAttribute(attributes, 'value')))
    if (type !== 'checkbox' && type !== 'radio') return ''
    const names = withoutValues(attributes)
    if (this.forms <= 0 && !/\bdisabled\b/i.test(names)) return ''
    return /\bchecked\b/i.test(names) ? '☒ ' : '☐ '
  }

  private chooseFont(name: string, isStart: boolean, attributes: string): void {
    if (!isStart) {
      if (name === this.signs?.by) this.signs = null
    } else if (attributes) {
      const said = htmlAttribute(attributes, name === 'font' ? 'face' : 'style')
      const font = name === 'font' ? signFontOf(said) : signFontOf(FONT_STYLE.exec(said)?.[1] ?? '')
      if (font) this.signs ??= { font, by: name }
    }
  }

  private startMark(name: string, attributes: string): void {
    const pieces = this.target
    const href = name === 'a' ? decodeHtml(htmlAttribute(attributes, 'href')) : ''
    const open = this.marks.get(name) ?? []
    open.push({ pieces, at: pieces.length, href })
    this.marks.set(name, open)
  }

  private endMark(name: string): void {
    const mark = this.marks.get(name)?.pop()
    if (!mark) return
    const pieces = this.target
    const text = pieces.splice(mark.pieces === pieces ? mark.at : 0).join('')
    // Marks within code would be read as letters of it.
    const isInCode = this.marks.get('code')?.at(-1)?.pieces === pieces
    // And in a cell, code can't have the sign that ends it.
    const endsCell = name === 'code' && this.table?.cell && text.includes('|')
    pieces.push(text.trim() && !isInCode && !endsCell ? marked(name, text, mark.href) : text)
  }

  private startBlock(name: string, attributes: string): void {
    if (name === 'li') this.startItem()
    else if (name === 'ul' || name === 'ol') {
      this.flush()
      this.lists.begin(name === 'ol', attributes)
    } else if (/^h[1-6]$/.test(name)) {
      this.flush()
      // Readers show the signs of a heading in a quote.
      this.prefix = this.quotes > 0 ? '' : `${'#'.repeat(Number(name[1]))} `
      this.paragraph = ''
      this.isListItem = false
    } else if (name === 'blockquote') {
      this.flush()
      this.quotes++
    } else if (name === 'pre') {
      this.flush()
      this.preformatted = ''
    } else if (name === 'p') {
      this.eitherParagraph()
      this.paragraph = attributes
      if (isTitle(attributes) && this.quotes === 0) this.prefix = '# '
    } else this.eitherBlock(name)
  }

  private endBlock(name: string): void {
    if (name === 'li' || name === 'ul' || name === 'ol') {
      this.flush()
      this.dropPrefix()
      if (name !== 'li') this.lists.end()
    } else if (/^h[1-6]$/.test(name)) this.flush()
    else if (name === 'blockquote') {
      this.flush()
      this.quotes = Math.max(0, this.quotes - 1)
    } else if (name === 'p') this.eitherParagraph()
    else this.eitherBlock(name)
  }

  /** One within a heading is part of it, unless words stand before it: an end tag was left out. */
  private eitherParagraph(): void {
    const isInHeading = this.prefix.startsWith('#') && !isTitle(this.paragraph)
    if (!isInHeading || this.pieces.some((piece) => piece.trim())) this.flush()
  }

  private eitherBlock(name: string): void {
    if (name !== 'hr' && !BLOCK_TAGS.has(name)) return
    // Page builders put blocks into headings.
    if (this.prefix.startsWith('#') && name !== 'hr') this.pieces.push(' ')
    else this.flush()
    if (name === 'hr') this.blocks.push({ text: '---', list: 0 })
  }

  private startItem(): void {
    this.flush()
    this.prefix = this.lists.nextSign()
    this.isListItem = true
  }

  /** Ends the block being built. */
  private flush(): void {
    this.raisedBy = ''
    this.signs = null
    const lines = partedText(this.pieces.join('')).split('\n')
    const text = lines
      .map((line) => line.replace(/ {2,}/g, ' ').trim())
      .join('\n')
      .trim()
    this.pieces = []
    if (text) {
      const quote = '> '.repeat(this.quotes)
      this.blocks.push({
        text: quote + withPrefix(this.prefix, text).replaceAll('\n', `\n${quote}`),
        list: this.isListItem ? this.lists.top : 0,
      })
    }
    // In `<li><p>` the bullet waits for the first text.
    if (text || !this.isListItem) this.dropPrefix()
  }

  private dropPrefix(): void {
    this.prefix = ''
    this.isListItem = false
  }

  private endPreformattedLine(): void {
    if (this.preformatted && !this.preformatted.endsWith('\n')) this.preformatted += '\n'
  }

  private endPreformatted(): void {
    const text = (this.preformatted ?? '').replace(/^\n/, '').replace(/\n$/, '')
    const fence = /^\s*```/m.test(text) ? '~~~' : '```'
    this.blocks.push({ text: `${fence}\n${text}\n${fence}`, list: 0 })
    this.preformatted = null
  }

  private tableTag(name: string, isStart: boolean, attributes: string): void {
    if (this.table) {
      this.raisedBy = ''
      if (this.table.tag(name, isStart, attributes)) this.endTable()
    } else if (name === 'table' && isStart) {
      this.flush()
      this.table = new HtmlTable()
    }
  }

  private endTable(): void {
    const rows = this.table?.rows() ?? []
    this.table = null
    this.flush()
    if (rows.length > 0) this.blocks.push({ text: markdownTable(rows), list: 0 })
  }
}

function withPrefix(prefix: string, text: string): string {
  if (!prefix) return asParagraph(text)
  return prefix.startsWith('#') ? prefix + cellOnOneLine(text) : listItem(prefix, text)
}

/** Text that isn't blank, with the marks of its tag. */
function marked(name: string, text: string, href: string): string {
  if (name === 'a') return /^(?:https?|mailto):/i.test(href) ? linked(text, href) : text
  // A backtick would end the code.
  if (name === 'code') return text.includes('`') ? text : eachLine(text, asCode)
  return name === 'strong' || name === 'b' ? strong(text) : emphasised(text)
}

const asCode = (line: string) => `\`${line.replace(/\\([\\*_[\]])/g, '$1')}\``

/** A link goes on one line, and its address up to the first bracket or blank. */
function linked(text: string, href: string): string {
  const address = href.trim().replace(/[()\s]/g, (sign) => `%${sign.charCodeAt(0).toString(16)}`)
  return wrapIn(text.replaceAll('\n', ' '), '[', `](${address})`)
}
