/** A sign with its accents, or a blank. Its kind is one letter, so that a line's kinds can be searched. */
export interface Piece {
  text: string
  kind: string
  /** When it was drawn. */
  at?: number
}

/**
 * `R`ight-to-left, `A`rabic figures, `N`umbers, `L`etters, `%` beside a number, `-` or `.` within one, `;` behind
 * words, `^` for what is raised, brackets and the Arabic comma for themselves, `_` for a blank, `r` for what is read from
 * the right like letters, or as the file says, and a blank for all others.
 */
const KINDS: [kind: string, signs: RegExp][] = [
  ['^', /^[⁰¹²³⁴-⁹⁺⁻ⁱᵛˣ]/],
  ['A', /^[٠-٩]/],
  ['N', /^\p{N}/u],
  ['%', /^[%‰°٪\p{Sc}]/u],
  ['-', /^[+-]/],
  ['.', /^[.,:/٫٬]/],
  [',', /^،/],
  ['r', /^[؛؟۔]/],
  [';', /^[;!?]/],
  ['R', /^[\p{Script=Hebrew}\p{Script=Arabic}]/u],
  ['L', /^\p{L}/u],
  ['(', /^[([]/],
  [')', /^[)\]]/],
  ['_', /^\s/],
]
export function signPiece(text: string, at?: number, isTurned = false): Piece {
  const kind = KINDS.find(([, signs]) => signs.test(text))?.[0] ?? ' '
  return { text, at, kind: isTurned && !/[RLNA^]/.test(kind) ? 'r' : kind }
}

/** With one half of a pair of brackets only at a line's end or beginning, which has parted it. */
const HALF = String.raw`(?<=^[^Rr]*)\((?![^RAr()]*\))|\)(?=[^Rr]*$)`
/** A stop behind a blank isn't theirs. */
const WITHIN = String.raw`(?:[^RAr_,()]|_(?![.;,])|(?<=[LN)]),(?=\^*[_LN])|\([^RAr()]*\)|${HALF})*`
/** Other words with what stands among them and in brackets behind, or in some that a comma follows. */
const WORDS = String.raw`(?:\([^RAr()]*\)[.,]_)?(?:N+[.,]?_?)?L(?:${WITHIN}\([^RAr()]*[LN]%*\)(?!${WITHIN}[LN])|${WITHIN}[LN](?:[-.;%]*\^+)?%*)?`
/** Of what goes on in the next line: 1, and 200, 2024- and 12-31, Wi- and Fi, Dr. and Smith, or another name behind a comma. */
const PARTED = `(?<=^_*)(?:N{1,3}\\.(?=[-_]R)|(?:N{4}|N+(?:-N+)+)-(?=[-_r]|$)|N+(?:\\.N+)+\\.$|L${WITHIN}(?<=[LN)])(?:-(?=[_r])|[-.,](?=[-_.r]+R)))`
/** They are read from the left, as are numbers with their signs. */
const FROM_LEFT = new RegExp(
  String.raw`${PARTED}|${WORDS}|(?:(?<=^|[_.;(r])-)?%*(?:N+(?:[-.]N+)*|A+(?:\.A+)*)(?:[-.%]*\^+)?%*|\^+`,
  'g',
)
/**
 * Behind Arabic letters, only what parts thousands, hours and the like stands within a number; and no stroke joins them
 * to other words, as in ב-Excel.
 */
const FROM_LEFT_IN_ARABIC = new RegExp(
  String.raw`${PARTED}|(?<=^_*)L${WITHIN}(?<=[LN)])-(?=R)|${WORDS}|[NA]+(?:\.[NA]+)*(?:\.?\^+)?|\^+`,
  'g',
)

const kindsOf = (pieces: readonly Piece[]): string => pieces.map(({ kind }) => kind).join('')
const textOf = (pieces: readonly Piece[]): string => pieces.map(({ text }) => text).join('')

/** In signs. Nobody reads a longer line. */
const LONGEST = 2000

/** The text of a line, or of a table's cell, whose signs are given as they stand from left to right. */
export function textOfPieces(
  written: readonly Piece[],
  isFromRight: boolean,
  isBelowArabic = false,
): string {
  if (written.length > LONGEST) return textOf(written)
  const seen = kindsOf(written)
  // An English sentence ends on the right.
  const isOtherWay =
    !seen.includes('R') &&
    seen.includes('L') &&
    /^[LN(]|[.;]$/.test(seen) &&
    written.at(-1)!.text !== '«'
  const isWritten = isFromRight ? !isOtherWay : seen.includes('R')
  const pieces = isWritten ? asDrawn(written) : written
  const kinds = kindsOf(pieces)
  // The label of a list's item, or a figure alone in its cell.
  if (isFromRight && /^N+[.)]$|^[NA][NA.]*%$/.test(kinds)) return textOf(pieces)
  if (isFromRight && !isOtherWay) {
    const read = fromRight(pieces, isBelowArabic)
    // Only behind Arabic letters is a figure's sign on its left, and they may stand in the line above; TeX has it on the
    // right there, too.
    return kinds.includes('R') && !/\p{Script=Arabic}/u.test(read)
      ? read
      : read.replace(/(?<=^|\s)([%٪])(\p{N}[\p{N}.,٫]*(?<=\p{N}))/gu, '$2$1')
  }
  let text = ''
  let at = 0
  for (const { 0: run, index } of kinds.matchAll(/[Rr](?:[^L]*[Rr])?/g)) {
    const end = index + run.length
    text += textOf(pieces.slice(at, index)) + fromRight(pieces.slice(index, end))
    at = end
  }
  return text + textOf(pieces.slice(at))
}

function fromRight(pieces: readonly Piece[], isBelowArabic = false): string {
  const kinds = kindsOf(pieces)
  const letters = textOf(pieces.filter(({ kind }) => kind === 'R'))
  const isArabic = letters ? /\p{Script=Arabic}/u.test(letters) : isBelowArabic
  const parts: string[] = []
  let at = 0
  const add = (end: number) => {
    for (; at < end; at++) parts.push(otherHalf(pieces[at]!.text))
  }
  for (const { 0: run, index } of kinds.matchAll(isArabic ? FROM_LEFT_IN_ARABIC : FROM_LEFT)) {
    add(index)
    for (const [first, end] of drawnParts(pieces, index, index + run.length)) {
      add(first)
      at = end
      parts.push(textOf(pieces.slice(first, end)))
    }
    add(index + run.length)
  }
  add(pieces.length)
  return parts
    .reverse()
    .join('')
    .replace(/([⁰¹²³⁴-⁹]+)⁻/g, '⁻$1')
}

/**
 * `Android (2.0)` looks the same whichever of both comes first. Where the one on the right was drawn first, it does:
 * gives where each part begins and ends.
 */
function drawnParts(pieces: readonly Piece[], first: number, end: number): [number, number][] {
  const kinds = kindsOf(pieces.slice(first, end))
  const words = Array.from(kinds.matchAll(/[LNA^](?:[^_()]*[LNA^])?/g), ({ 0: word, index }) => ({
    start: first + index,
    end: first + index + word.length,
    at: pieces[first + index]!.at ?? 0,
  }))
  // A line may end in a year's stroke: 2024- and 12-31.
  const isApart = /^-(?:N{4}(?!\.?N)|N+-)/.test(kinds)
  const parts: [number, number][] = [[isApart ? first + 1 : first, end]]
  for (const [place, word] of words.entries()) {
    const before = words[place - 1]
    // Figures of the text's font are drawn before the letters of another one: "Beta 2" stays.
    const hasBracket = before && /[()]/.test(kindsOf(pieces.slice(before.end, word.start)))
    if (!hasBracket || word.at > firstDrawn(pieces.slice(parts.at(-1)![0], before.end))) continue
    parts.at(-1)![1] = before.end
    parts.push([word.start, words.at(-1)!.end])
  }
  return parts
}

/** The text's font may draw the comma of a name and a year before the letters: "Lindqvist, C. (2016)" stays, too. */
const firstDrawn = (pieces: readonly Piece[]): number =>
  pieces.reduce((first, { at = 0 }) => Math.min(first, at), Number.POSITIVE_INFINITY)

/** Each beside its other half. */
const BRACKETS = '()[]{}«»‹›'
const otherHalf = (sign: string): string => BRACKETS[BRACKETS.indexOf(sign) ^ 1] ?? sign

/** Of a footnote: on the left, the sentence ends before it. */
const NOTE_MARK = /(?:^|_)\^{1,2}$/

/**
 * Some programs write the brackets that are drawn and not those that were typed, and some do either. So their
 * places tell which way each one is drawn.
 */
function asDrawn(pieces: readonly Piece[]): Piece[] {
  let open = 0
  const isWord = (piece: Piece | undefined, { text }: Piece) =>
    piece !== undefined && (/[«»]/.test(text) ? /[RLNA%^()-]/ : /[RLNA%^-]/).test(piece.kind)
  return pieces.map((piece, at) => {
    // A stroke as large as the text stands higher, too.
    if (piece.text === '-' && pieces[at + 1]?.kind === '^' && pieces[at - 1]?.kind === 'N')
      return signPiece('⁻', piece.at)
    const pair = BRACKETS.indexOf(piece.text) & ~1
    if (pair < 0) return piece
    const isBehindMark = NOTE_MARK.test(kindsOf(pieces.slice(Math.max(0, at - 3), at)))
    const before = !isBehindMark && isWord(pieces[at - 1], piece)
    const behind = isWord(pieces[at + 1], piece)
    // Alone at a line's end, it belongs to the next one.
    const isLast = at === 0 && pieces[1]?.kind === '_'
    const opens = before === behind ? open === 0 && !isLast : behind
    open = Math.max(0, open + (opens ? 1 : -1))
    const drawn = signPiece(BRACKETS[pair + (opens ? 0 : 1)]!, piece.at)
    // Only among letters that are read from the right is a typed one drawn as the other.
    return piece.kind === 'r' || drawn.text !== piece.text ? { ...drawn, kind: 'r' } : drawn
  })
}
