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
      at = end
      const first = xml[open + 1]
      if (first === '?' || first === '!') continue
      const isClose = first === '/'
      const isEmpty = !isClose && xml[end - 2] === '/'
      const bodyEnd = isEmpty ? end - 2 : end - 1
      let nameStart = isClose ? open + 2 : open + 1
      let nameEnd = nameStart
      for (; nameEnd < bodyEnd; nameEnd++) {
        const code = xml.charCodeAt(nameEnd)
        if (code === COLON) nameStart = nameEnd + 1
        else if (code <= SPACE || code === SLASH || code === GREATER) break
      }
      yield {
        kind: isClose ? 'close' : isEmpty ? 'empty' : 'open',
        name: xml.slice(nameStart, nameEnd),
        attributes: isClose ? '' : xml.slice(nameEnd, bodyEnd),
        start: open,
        end,
      }
    }
  }
}

/** Just behind the tag's `>`, which may also stand inside a quoted value. */
function tagEnd(xml: string, open: number): number {
  let quote = 0
  for (let at = open + 1; at < xml.length; at++) {
    const code = xml.charCodeAt(at)
    if (quote) {
      if (code === quote) quote = 0
    } else if (code === DOUBLE_QUOTE || code === SINGLE_QUOTE) quote = code
    else if (code === GREATER) return at + 1
  }
  return xml.length + 1
}

const SPACE = 32
const DOUBLE_QUOTE = 34
const SINGLE_QUOTE = 39
const SLASH = 47
const COLON = 58
const GREATER = 62

/** An attribute's value as written, found by its name without the prefix. */
export function xmlAttribute(attributes: string, name: string): string | undefined {
  for (const attribute of xmlAttributes(attributes))
    if (attribute.name === name) return attribute.value
  return undefined
}

/** Each with its value as written; names are without their prefix. */
export function* xmlAttributes(attributes: string): Generator<{ name: string; value: string }> {
  for (let at = 0; ; ) {
    const equals = attributes.indexOf('=', at)
    if (equals < 0) return
    const start = pastBlanks(attributes, equals + 1)
    const quote = attributes.charCodeAt(start)
    const isQuoted = quote === DOUBLE_QUOTE || quote === SINGLE_QUOTE
    const end = isQuoted ? attributes.indexOf(attributes[start]!, start + 1) : start
    if (end < 0) return
    if (isQuoted)
      yield {
        name: localName(lastWord(attributes, at, equals)),
        value: attributes.slice(start + 1, end),
      }
    at = isQuoted ? end + 1 : start
  }
}

function pastBlanks(text: string, from: number): number {
  let at = from
  while (text.charCodeAt(at) <= SPACE) at++
  return at
}

/** The last run of signs between two places that aren't blank. */
function lastWord(text: string, from: number, to: number): string {
  let end = to
  while (end > from && text.charCodeAt(end - 1) <= SPACE) end--
  let start = end
  while (start > from && text.charCodeAt(start - 1) > SPACE) start--
  return text.slice(start, end)
}
