import { raised } from './markdown-text'

interface Element {
  name: string
  /** What stands in it, each already on one line. */
  parts: string[]
  /** What its properties say, such as the brackets that are drawn around it. */
  signs: Record<string, string | undefined>
}

/** Until the formula is whole, these stand around a fraction, behind raised letters, and behind a function's name. */
const [APART, ENDED, APPLIED] = ['\u0001', '\u0002', '\u2061']
const UNFINISHED = /[\u0001\u0002]/g

/** Signs that tell programs of a product, or of a list. */
const UNSEEN = /[\u2062-\u2064]/g

/** Longer ones get their brackets unseen. */
const MOST_LOOKED_AT = 1000

/** What stands outside of brackets; an opening one stands for each pair. */
function outsideBrackets(text: string): string {
  let depth = 0
  let outside = ''
  for (const sign of text.replace(UNFINISHED, '')) {
    if (/[([{]/.test(sign)) outside += depth++ === 0 ? '(' : ''
    else if (/[)\]}]/.test(sign)) depth = Math.max(0, depth - 1)
    else if (depth === 0) outside += sign
  }
  return outside
}

const inBrackets = (text: string, mayStand: RegExp): string =>
  text.length < MOST_LOOKED_AT && mayStand.test(outsideBrackets(text)) ? text : `(${text})`

/** A number, a name, or what has brackets of its own; `2b` is none, as a/2b is half of ab for many. */
const ONE = /^√?(?:\(|[\d.,]+|\p{L}[\p{L}\p{M}]*(?:[\d₀-₉]*|_[\p{L}\d]+))?[⁰¹²³⁴-⁹′%]*$/u
const PRODUCT = /^[+−-]?[^+−±=<>≤≥/\s-]*$/

const fraction = (over = '', under = ''): string =>
  `${APART}${inBrackets(over, PRODUCT)}/${inBrackets(under, ONE)}${APART}`

function power(base = '', exponent = ''): string {
  const whole = inBrackets(base, /^[^/]*$/)
  if (/^[\d+−-]*$/.test(exponent)) return whole + raised(exponent)
  if (exponent === '∘') return `${whole}°`
  return /[\p{L}\p{N}]/u.test(exponent)
    ? `${whole}^${inBrackets(exponent, ONE)}${ENDED}`
    : whole + exponent
}

/** What stands below the line: the x of the first is no x1, nor that of person i an xi. */
function lowered(text = ''): string {
  if (!/^\d*$/.test(text)) return `_${inBrackets(text, ONE)}${ENDED}`
  return text.replace(/\d/g, (digit) => String.fromCodePoint(0x2080 + Number(digit)))
}

const root = (text = '', degree = ''): string =>
  `${degree === '2' ? '' : raised(degree)}√${inBrackets(text, ONE)}`

/** Of a sum, or what x goes to. */
const limits = (...texts: string[]): string => {
  const said = texts.filter((text) => text)
  return said.length > 0 ? `(${said.join('…')})` : ''
}

/** Signs above a letter stand on it: a mean's x̅. */
const ACCENTS: Record<string, string> = { '^': '\u0302', ˆ: '\u0302', '~': '\u0303', '→': '\u20d7' }
for (const line of '¯‾ˉ_―') ACCENTS[line] = '\u0305'

const BIG = /^[∏∐∑∫-∳⋀-⋃]$/

function withBounds(base = '', low = '', high = ''): string {
  return BIG.test(base) ? base + limits(low, high) : power(base + lowered(low), high)
}

/** How an element looks on one line: those of Word, then those of web pages. All others are their parts. */
const ON_ONE_LINE: Record<string, (parts: string[], signs: Element['signs']) => string> = {
  f: ([over = '', under = ''], { type }) =>
    type === 'noBar' ? `${over} ${under}` : fraction(over, under),
  sSup: ([base = '', exponent]) => power(base, exponent),
  sSub: ([base = '', low]) => base + lowered(low),
  sSubSup: ([base = '', low, high]) => withBounds(base, low, high),
  rad: (parts) => root(parts.pop(), parts[0]),
  nary: (parts, { chr = '∫' }) => {
    const text = parts.pop() ?? ''
    return chr + limits(...parts) + text
  },
  d: (parts, { begChr = '(', sepChr = '|', endChr = ')' }) => begChr + parts.join(sepChr) + endChr,
  acc: (parts, { chr = '\u0302' }) => parts.join('') + chr,
  bar: (parts) => `${parts.join('')}\u0305`,
  func: (parts) => parts.join(APPLIED),
  limLow: ([base = '', under = '']) => base + limits(under),
  mr: (parts) => parts.join(' '),
  m: (parts) => parts.join('; '),
  eqArr: (parts) => parts.join('; '),
  mfrac: ([over = '', under = '']) => fraction(over, under),
  msup: ([base = '', exponent]) => power(base, exponent),
  msub: ([base = '', low]) => withBounds(base, low),
  msubsup: ([base = '', low, high]) => withBounds(base, low, high),
  msqrt: (parts) => root(parts.join('')),
  mroot: ([text, degree]) => root(text, degree),
  mover: ([base = '', over = '']) => base + (ACCENTS[over] ?? over),
  munder: ([base = '', under = '']) => base + limits(under),
  munderover: ([base = '', low = '', high = '']) => base + limits(low, high),
  mfenced: (parts) => `(${parts.join(',')})`,
  mtr: (parts) => parts.join(' '),
  mtable: (parts) => parts.join('; '),
}

/**
 * Formulas are drawn in two dimensions, which a line of text hasn't: without signs for them, 10⁶ would be 106, a
 * half 12, and the mean of a and b would be a+b/2.
 */
export class Formula {
  private readonly open: Element[] = []

  get isOpen(): boolean {
    return this.open.length > 0
  }

  text(text: string): void {
    if (text) this.open.at(-1)?.parts.push(text.replace(UNSEEN, ''))
  }

  /** Takes each tag, that of the formula itself first; gives the whole formula where it ends. */
  tag(kind: 'open' | 'close' | 'empty', name: string): string {
    if (kind !== 'close') this.open.push({ name, parts: [], signs: {} })
    return kind === 'open' ? '' : this.end(name)
  }

  /** What a property says of the element around it; to be told before its tag. */
  property(name: string, value: string): void {
    const owner = this.open.at(-2)
    if (owner) owner.signs[name] = value
  }

  /** One whose end is missing. */
  endAll(): string {
    let text = ''
    while (this.isOpen) text = this.end(this.open.at(-1)!.name)
    return text
  }

  private end(name: string): string {
    const element = this.open.at(-1)
    if (element?.name !== name) return ''
    this.open.pop()
    const { parts, signs } = element
    const text = ON_ONE_LINE[name]?.(parts, signs) ?? parts.join('')
    // Properties are no parts, but an empty part has its place.
    if (!name.endsWith('Pr')) this.open.at(-1)?.parts.push(text)
    return this.isOpen ? '' : finished(text)
  }
}

/** 2½ is no 21/2, half of x no 1/2x, and x^k times a no x^ka. */
const finished = (text: string): string =>
  text
    .replace(/(?<=[\p{L}\p{N})])\u0001+(?=[\p{L}\p{N}(√])/gu, ' ')
    .replace(/\u0002(?=\u0001*[\p{L}\p{N}√])/gu, ' ')
    .replace(UNFINISHED, '')
    .replace(/\u2061(?!\(|$)/g, ' ')
    .replaceAll(APPLIED, '')
