/** One piece of XML, in the order of the text. Names are without their namespace prefix. */
export type XmlPiece =
  | {
      kind: 'open' | 'close' | 'empty'
      name: string
      attributes: string
      start: number
      end: number
    }
  | { kind: 'text'; text: string; start: number; end: number }

const localName = (name: string) => name.slice(name.indexOf(':') + 1)

/**
 * Reads XML from front to back in linear time, whatever it holds. Text is as
 * written (`decode` it); comments, declarations and instructions are left out.
 */
export function* xmlPieces(xml: string): Generator<XmlPiece> {
  let at = 0
  while (at < xml.length) {
    const open = xml.indexOf('<', at)
    const textEnd = open < 0 ? xml.length : open
    if (textEnd > at) yield { kind: 'text', text: xml.slice(at, textEnd), start: at, end: textEnd }
    if (open < 0) return
    if (xml.startsWith('<![CDATA[', open)) {
      const close = xml.indexOf(']]>', open)
      const end = close < 0 ? xml.length : close
      // Written again as references, so that callers decode all text alike.
      const text = xml.slice(open + 9, end).replaceAll('&', '&amp;')
      yield { kind: 'text', text, start: open, end: Math.min(xml.length, end + 3) }
      at = end + 3
    } else if (xml.startsWith('<!--', open)) {
      const close = xml.indexOf('-->', open + 4)
      at = close < 0 ? xml.length : close + 3
    } else {
      const end = tagEnd(xml, open)
      const inside = xml.slice(open + 1, end - 1)
      at = end
      if (inside.startsWith('?') || inside.startsWith('!')) continue
      if (inside.startsWith('/')) {
        yield {
          kind: 'close',
          name: localName(inside.slice(1).trim()),
          attributes: '',
          start: open,
          end,
        }
        continue
      }
      const empty = inside.endsWith('/')
      const body = empty ? inside.slice(0, -1) : inside
      const name = /^[^\s/>]*/.exec(body)?.[0] ?? ''
      yield {
        kind: empty ? 'empty' : 'open',
        name: localName(name),
        attributes: body.slice(name.length),
        start: open,
        end,
      }
    }
  }
}

/** Just behind the tag's `>`, which may also stand inside a quoted value. */
function tagEnd(xml: string, open: number): number {
  let quote = ''
  for (let at = open + 1; at < xml.length; at++) {
    const sign = xml[at]!
    if (quote) {
      if (sign === quote) quote = ''
    } else if (sign === '"' || sign === "'") quote = sign
    else if (sign === '>') return at + 1
  }
  return xml.length + 1
}

/** An attribute's value as written, found by its name without the prefix. */
export function xmlAttribute(attributes: string, name: string): string | undefined {
  for (const [, found, double, single] of attributes.matchAll(
    /([^\s=]+)\s*=\s*(?:"([^"]*)"|'([^']*)')/g,
  )) {
    if (localName(found!) === name) return double ?? single
  }
  return undefined
}
