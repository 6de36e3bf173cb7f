import { type HtmlToken, htmlAttribute } from './html-tokens'

/** They have no end. */
const VOID = new Set(
  'area base br col embed hr img input link meta param source track wbr'.split(' '),
)

const ROW = 'tr|tbody|tfoot'
const BLOCK =
  'p|div|ul|ol|dl|table|h[1-6]|section|article|header|footer|main|aside|nav|figure|form|blockquote|pre|hr'

/** Their end tags may be left out: then one of these begins behind them. */
const ENDED_BY: Record<string, RegExp> = {
  p: RegExp(`^(?:${BLOCK}|li|d[td]|t[dh]|${ROW})$`),
  li: /^li$/,
  dt: /^d[td]$/,
  dd: /^d[td]$/,
  tr: RegExp(`^(?:${ROW})$`),
  td: RegExp(`^(?:t[dh]|${ROW})$`),
  th: RegExp(`^(?:t[dh]|${ROW})$`),
}

/** Or what they stand in ends. */
const AROUND = RegExp(`^(?:${BLOCK}|li|dd|dt|t[dh]|thead|${ROW}|body)$`)

/** A page may hide its whole text until its scripts have run. */
const PAGE = /^(?:html|body)$/

const HIDDEN_STYLE = /(?:^|[;\s])(?:display\s*:\s*none|visibility\s*:\s*hidden)\b/i

/** In some pages any element may end in itself. */
const isEmpty = (name: string, attributes: string): boolean =>
  VOID.has(name) || attributes.endsWith('/')

const isHidden = (name: string, attributes: string): boolean =>
  !isEmpty(name, attributes) &&
  !PAGE.test(name) &&
  (/(?:^|[\s"'])hidden(?=[\s=/]|$)/i.test(attributes.replace(/=\s*(?:"[^"]*"|'[^']*')/g, '= ')) ||
    HIDDEN_STYLE.test(htmlAttribute(attributes, 'style')))

/** A web page without what it says not to show: menus, notes for its makers, answers of others. */
export function* shownTokens(tokens: Iterable<HtmlToken>): Generator<HtmlToken> {
  /** What is open from the hidden element on, itself first, and how often each name is among them. */
  const open: string[] = []
  const counts = new Map<string, number>()
  /** Where the blocks stand among those: the marks of words end with them. */
  const blocks: number[] = []
  const begin = (name: string) => {
    if (AROUND.test(name)) blocks.push(open.length)
    open.push(name)
    counts.set(name, (counts.get(name) ?? 0) + 1)
  }
  const closeFrom = (at: number) => {
    while (open.length > at) {
      const name = open.pop()!
      counts.set(name, counts.get(name)! - 1)
      if (blocks.at(-1) === open.length) blocks.pop()
    }
  }
  for (const token of tokens) {
    if (open.length === 0) {
      if (token.kind === 'start' && isHidden(token.name, token.attributes)) begin(token.name)
      else yield token
    } else if (token.kind === 'text') continue
    else if (token.kind === 'start') {
      if (isEmpty(token.name, token.attributes)) continue
      while (ENDED_BY[open[blocks.at(-1) ?? -1] ?? '']?.test(token.name)) closeFrom(blocks.at(-1)!)
      if (open.length > 0 || isHidden(token.name, token.attributes)) begin(token.name)
      else yield token
    } else if (counts.get(token.name)) {
      closeFrom(open.lastIndexOf(token.name))
    } else if (ENDED_BY[open[0]!] && AROUND.test(token.name)) {
      closeFrom(0)
      yield token
    }
  }
}
