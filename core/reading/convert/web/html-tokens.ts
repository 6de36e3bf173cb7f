export type HtmlToken =
  { kind: 'text'; text: string } | { kind: 'start' | 'end'; name: string; attributes: string }

/** Left out with everything inside. */
const SKIPPED = new Set(['script', 'style', 'head', 'noscript', 'template', 'svg', 'iframe'])

/** A template that shows: saved pages keep the text of their own elements in such. */
const SHADOW = /\bshadowroot(?:mode)?\s*=/i

/**
 * A web page's text and tags in order, in linear time: what was looked for once
 * and isn't there any more is never looked for again.
 */
export function* htmlTokens(html: string): Generator<HtmlToken> {
  const missing = new Set<string>()
  /** Just behind the next `mark`, or -1. */
  const behind = (mark: RegExp, from: number): number => {
    if (missing.has(mark.source)) return -1
    mark.lastIndex = from
    if (mark.test(html)) return mark.lastIndex
    missing.add(mark.source)
    return -1
  }

  /** Just behind a tag. A `>` in a quoted value doesn't end it, as long as every quote is closed. */
  const tagEnd = (from: number): number => {
    let last = ''
    for (let at = from; !missing.has('quoted') && at < html.length; at++) {
      const sign = html[at]!
      if (sign === '>') return at + 1
      if (last === '=' && (sign === '"' || sign === "'")) {
        const close = html.indexOf(sign, at + 1)
        if (close < 0) break
        at = close
      }
      if (sign > ' ') last = sign
    }
    missing.add('quoted')
    return behind(/>/g, from)
  }

  for (let at = 0; at < html.length; ) {
    const open = html.indexOf('<', at)
    const textEnd = open < 0 ? html.length : open
    if (textEnd > at) yield { kind: 'text', text: html.slice(at, textEnd) }
    if (open < 0) return
    at = open + 1
    if (!/[a-z/!?]/i.test(html[at] ?? '')) {
      yield { kind: 'text', text: '<' }
      continue
    }
    // Unless something is whole here, the sign is dropped and the text goes on.
    if (html.startsWith('!--', at)) at = Math.max(at, behind(/-->/g, open + 4))
    else if (html[at] === '!' || html[at] === '?') at = Math.max(at, behind(/>/g, at))
    else {
      const isEnd = html[at] === '/'
      const name = nameAt(html, isEnd ? at + 1 : at)
      const bodyStart = at + (isEnd ? 1 : 0) + name.length
      const end = name ? tagEnd(bodyStart) : -1
      if (end < 0) continue
      at = end
      const attributes = html.slice(bodyStart, end - 1)
      const tag = name.toLowerCase()
      if (!isEnd && SKIPPED.has(tag) && !SHADOW.test(attributes)) {
        if (!attributes.endsWith('/'))
          at = Math.max(at, behind(new RegExp(`</${tag}\\s*>`, 'gi'), at))
      } else yield { kind: isEnd ? 'end' : 'start', name: tag, attributes }
    }
  }
}

const NAME = /[a-z][\w-]*/iy

function nameAt(html: string, at: number): string {
  NAME.lastIndex = at
  return NAME.exec(html)?.[0] ?? ''
}

const attributePatterns = new Map<string, RegExp>()

/** An attribute's value as written, however it is quoted. */
export function htmlAttribute(attributes: string, name: string): string {
  let pattern = attributePatterns.get(name)
  if (!pattern) {
    const value = `(?:"([^"]*)"|'([^']*)'|([^\\s>"']+))`
    pattern = new RegExp(`(?:^|[\\s"'])${name}\\s*=\\s*${value}`, 'i')
    attributePatterns.set(name, pattern)
  }
  const found = pattern.exec(attributes)
  return found?.[1] ?? found?.[2] ?? found?.[3] ?? ''
}

/** For attributes that say what they do by being there: their names may stand in others' values. */
export const withoutValues = (attributes: string): string =>
  attributes.replace(/=\s*(?:"[^"]*"|'[^']*')/g, '= ')

export const hasClass = (attributes: string, classes: ReadonlySet<string>): boolean =>
  classes.size > 0 &&
  attributes !== '' &&
  htmlAttribute(attributes, 'class')
    .split(/\s+/)
    .some((name) => classes.has(name))

/** They have no end. */
const VOID = new Set(
  'area base br col embed hr img input link meta param source track wbr'.split(' '),
)

/** In some pages any element may end in itself. */
export const isEmptyTag = (name: string, attributes: string): boolean =>
  VOID.has(name) || attributes.endsWith('/')

/** Those by which a page's styles may mean an element. */
export function selectorsOf(name: string, attributes: string): string[] {
  const classes = htmlAttribute(attributes, 'class').split(/\s+/)
  const own = [...classes.map((each) => `.${each}`), `#${htmlAttribute(attributes, 'id')}`]
  return [name, ...own, ...own.map((each) => name + each)]
}
