import { decode } from '../base/character-references'
import { type XmlPiece, xmlPieces } from '../base/xml'

/** Parts drawn again, by `<use>` or as a pattern or mask; a chart draws each of its many points so. */
const MOST_DRAWN = 10_000
const MOST_DRAWN_FOR_EACH = 20
/** Of parts that refer to parts. */
const DEEPEST = 50

/** Text that stands for elements, which then are nowhere to be counted. */
const HIDDEN_ELEMENTS = /<!ENTITY\s[^"'>]*(?:"[^"]*[<&]|'[^']*[<&])|\0/

interface Drawn {
  refersTo: string[]
  /** Behind the last element inside it. */
  end: number
}

/** Whether an SVG of a few lines would keep whoever draws it busy for ever, as parts that repeat parts do. */
export function drawsTooMuch(svg: string): boolean {
  if (HIDDEN_ELEMENTS.test(svg)) return true
  const { elements, places, drawings } = elementsOf(svg)
  if (drawings.some(drawsTooMuch)) return true
  let left = Math.max(MOST_DRAWN, elements.length * MOST_DRAWN_FOR_EACH)
  const draw = (from: number, end: number, depth: number): boolean => {
    if (depth > DEEPEST) return false
    for (let at = from; at < end; at++) {
      if (left-- === 0) return false
      for (const id of elements[at]!.refersTo) {
        const part = places.get(id)
        // What refers to itself isn't drawn.
        const isItself = part !== undefined && part <= at && at < elements[part]!.end
        if (part !== undefined && !isItself && !draw(part, elements[part]!.end, depth + 1))
          return false
      }
    }
    return true
  }
  return !draw(0, elements.length, 0)
}

interface Read {
  elements: Drawn[]
  /** By id. */
  places: Map<string, number>
  /** Whole ones inside it, as pictures. */
  drawings: string[]
}

function elementsOf(svg: string): Read {
  const drawings: string[] = []
  const elements: Drawn[] = []
  const places = new Map<string, number>()
  const open: Drawn[] = []
  const add = ({ kind, attributes }: Extract<XmlPiece, { attributes: string }>) => {
    const written = attributes.includes('&') ? decode(attributes) : attributes
    const [, id] = /\sid\s*=\s*["']([^"']*)/.exec(written) ?? []
    if (id !== undefined && !places.has(id)) places.set(id, elements.length)
    for (const [, form = '', data = ''] of written.matchAll(INNER_DRAWING))
      drawings.push(drawingOf(form, data))
    const references = written.matchAll(/(?:href\s*=\s*|url\(\s*)["']?\s*#([^"')]+)/g)
    const element = { refersTo: Array.from(references, ([, to = '']) => to), end: 0 }
    element.end = elements.push(element)
    if (kind === 'open') open.push(element)
  }
  for (const piece of xmlPieces(svg)) {
    if (piece.kind === 'text' || piece.name === 'stop') continue // a gradient's are drawn at once
    if (piece.kind !== 'close') add(piece)
    else {
      const closed = open.pop()
      if (closed) closed.end = elements.length
    }
  }
  return { elements, places, drawings }
}

const INNER_DRAWING = /data:image\/svg\+xml([^,"']*),([^"']*)/gi

function drawingOf(form: string, data: string): string {
  try {
    const plain = decodeURIComponent(data)
    return /;\s*base64/i.test(form) ? Buffer.from(plain, 'base64').toString() : plain
  } catch {
    return '' // the browser draws nothing either
  }
}
