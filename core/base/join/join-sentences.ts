import { mostAlike } from './lcs'
import {
  areVersions,
  breaksIn,
  hasBreak,
  isAlike,
  isEnded,
  isNote,
  isParagraph,
  markOf,
  originsOf,
  type Sentences,
  sentencesOf,
  withoutMark,
} from './sentences'
import { stretches } from './stretches'

/** What both started from, what we made of it, and what they did. */
export type Sides<T = string> = [old: T, ours: T, theirs: T]

/** A sentence of the joined text. */
interface Piece {
  /** Empty where it is gone, null where both changed it. */
  text: string | null
  sides: Sides
  /** Where it stands on each side. */
  places: Sides<number | undefined>
  /** Where its last one stands, if it is several. */
  ends?: Piece['places']
  /** The comment that names its line on each side. */
  ids: Sides
  /** The one that goes with it, if any does. */
  id?: string
}

/**
 * One text from what two people made of it, sentence by sentence: what one of them changed holds,
 * and what both added at one place stands there one after the other. Where both changed the same
 * sentence, what `ask` gives stands there, below so many lines.
 *
 * `originsOf` finds which old sentence each was, and the three texts are lined up by that; then each
 * is joined by itself, and `gapBetween` puts the lines together again.
 */
export function joinSentences(
  lines: Sides<readonly string[]>,
  ask: (sides: Sides, place: number) => string,
): string[] {
  // What is added above the first line is a line like any other.
  const isLine = lines.every(({ length }) => length === 1)
  const start = isLine ? '' : lines.some(([first = '']) => isParagraph(first)) ? '\n\n' : '\n'
  const sides = lines.map((each) =>
    sentencesOf(start + each.map((line) => `${line}\n`).join('')),
  ) as Sides<Sentences>
  const pieces = joinParts(sides)
  const older = giveIds(sides, pieces)
  let text = ''
  /** Of the line under way: whatever was written behind its words, it stands at the end. */
  let id: string | undefined
  let line: Piece[] = []
  let last: Piece | undefined
  for (const piece of asOneQuestion(sides, pieces)) {
    let gap = last ? gapInLine(sides, line, piece, gapBetween(sides, last, piece)) : ''
    const words = piece.text ?? ask(piece.sides, breaksIn(text + gap) - start.length)
    if (!words && piece.text === null) continue
    if (hasBreak(gap)) {
      // Behind the blank that was typed last, where the next word comes.
      if (id) gap = gap.replace(/\n/, ` ${id}\n`)
      id = undefined
      line = []
    }
    text += gap + (hasBreak(gap) || !text ? words : withoutMark(words))
    if (words) id = older(id, piece.id)
    line.push(piece)
    last = piece
  }
  text = text.replace(RegExp(`^\n{0,${start.length}}`), '')
  return text ? text.replace(/\n$/, '').split('\n') : []
}

/** The sentences of all three in their order. */
function joinParts(sides: Sides<Sentences>): Piece[] {
  const inTheirs = new Set(sides[2].parts)
  const inBoth = new Set(sides[1].parts.filter((part) => inTheirs.has(part)))
  const origins = sides.map((now) => originsOf(sides[0], now, inBoth))
  // Lined up by these, a sentence that somebody changed still counts as the old one.
  const keys = sides.map(({ parts }, side) =>
    parts.map((part, at) => (origins[side]![at] === undefined ? part : `\0${origins[side]![at]}`)),
  )
  const placeOf = origins.map((each) => new Map(each.map((origin, at) => [origin, at])))
  const pieceOf = (...places: Piece['places']): Piece => {
    // Both may have it, each on another side of some other one: then it stands where ours is.
    const found = places.map((at, side) =>
      places[0] === undefined ? at : (at ?? placeOf[side]!.get(places[0])),
    )
    const texts = found.map((at = -1, side) => sides[side]!.parts[at] ?? '') as Sides
    const ids = found.map((at = -1, side) => sides[side]!.ids[at] ?? '') as Sides
    const isElsewhere = places[1] !== found[1]
    return { text: isElsewhere ? '' : joinSentence(...texts), sides: texts, places, ids }
  }
  const pieces = [pieceOf(-1, -1, -1)]
  for (const { ours, theirs, shared } of stretches(...(keys as Sides<string[]>))) {
    const added = inOrder(
      sides,
      origins[1]!.slice(...ours).map((origin, n) => pieceOf(origin, ours[0] + n, undefined)),
      origins[2]!.slice(...theirs).map((origin, n) => pieceOf(origin, undefined, theirs[0] + n)),
      [0, ours[1], theirs[1]],
    )
    for (const piece of added) pieces.push(piece)
    if (shared !== null) pieces.push(pieceOf(origins[1]![shared], shared, theirs[1]))
  }
  return [...pieces, pieceOf(...(sides.map(({ parts }) => parts.length) as Sides<number>))]
}

/** Empty where it is gone, null where both changed it, each in a way of their own. */
function joinSentence(...sides: Sides): string | null {
  const [old, ours, theirs] = sides.map(withoutMark) as Sides
  const [oldMark, ourMark, theirMark] = sides.map(markOf) as Sides
  const mark = ourMark === oldMark ? theirMark : ourMark
  if (ours === theirs || theirs === old) return ours && mark + ours
  if (ours === old) return theirs && mark + theirs
  // Who wrote something else where the other took a sentence out has added that.
  if (!ours || !theirs) return isAlike(old, ours + theirs) ? null : sides[1] + sides[2]
  const words = goOn(old, ours, theirs) ?? goOn(old, theirs, ours)
  return words && mark + words
}

/**
 * A comment stays with the oldest words that it names, wherever they go: it is given to their piece. Gives
 * which of two stays where their lines became one; every machine takes the same.
 */
function giveIds(sides: Sides<Sentences>, pieces: readonly Piece[]) {
  const known = sides.map(({ ids }) => new Set(ids)) as Sides<Set<string>>
  const idBefore = new Map(sides[0].parts.map((part, at) => [withoutMark(part), sides[0].ids[at]]))
  /** By its words' age: named before, there before, new, or named before and left to other words since. */
  const homes = new Map<string, { piece: Piece; age: number }>()
  const takenOut = new Set<string>()
  for (const piece of pieces) {
    const { ids, places, text } = piece
    // Who took out the words, too, says nothing of how they are called.
    if (places.some((place, side) => place !== undefined && !known[side]!.has(ids[0])))
      takenOut.add(ids[0])
    if (text === '') continue
    // Words that somebody moved are old ones, too.
    const was = places[0] === undefined ? idBefore.get(withoutMark(text ?? '')) : ids[0]
    for (const id of ids) {
      const isLeft = id === ids[0] && ids.some((now, side) => now !== id && known[side]!.has(id))
      const age = isLeft ? 3 : id === was ? 0 : was === undefined ? 2 : 1
      if (id && age < (homes.get(id)?.age ?? 4)) homes.set(id, { piece, age })
    }
  }
  for (const id of takenOut) homes.delete(id)
  const inOrder = [...known[0], ...[...known[1], ...known[2]].sort()].filter((id) => homes.has(id))
  const oldest = [...new Set(inOrder)].sort((a, b) => homes.get(a)!.age - homes.get(b)!.age)
  const ranks = new Map(oldest.map((id, rank) => [id, rank]))
  const older = (one?: string, other?: string) =>
    one && (!other || ranks.get(one)! < ranks.get(other)!) ? one : other
  for (const [id, { piece }] of homes) piece.id = older(piece.id, id)
  return older
}

/** Who still writes a sentence goes on in it as the other left it. */
function goOn(old: string, one: string, other: string): string | null {
  if (isEnded(old) || !one.startsWith(old)) return null
  const more = one.slice(old.length)
  if (/^[.!?…]+$/.test(more)) return isEnded(other) ? other : other + more
  return other.endsWith(old.slice(old.lastIndexOf(' ') + 1)) ? other + more : null
}

/**
 * What both added at one place: first what goes on in the line, then the lines of either, and those
 * that stand below a heading of their own. What was put before the words of the next line stays there.
 */
function inOrder(
  sides: Sides<Sentences>,
  ours: Piece[],
  theirs: Piece[],
  next: Sides<number>,
): Piece[] {
  const ranked = (pieces: Piece[], side: 1 | 2) => {
    const isLine = ({ places }: Piece) => hasBreak(sides[side].gaps[places[side]!]!)
    const line = pieces.findIndex(isLine)
    const isInFront = !hasBreak(sides[side].gaps[next[side]]!)
    const front = isInFront ? pieces.findLastIndex(isLine) : -1
    const heading = pieces.findIndex(({ sides }) => /^##+ /.test(sides[side]))
    return pieces
      .map((piece, at) => {
        const words = piece.sides[side]
        const isBelow = (above: number) => above >= 0 && at >= above
        const inLine = isNote(words) ? 2 : isEnded(words) ? 0 : 1
        const rank = isBelow(front) ? 5 : isBelow(heading) ? 4 : isBelow(line) ? 3 : inLine
        return { piece, words, rank: words.startsWith('# ') ? 1 : rank }
      })
      .filter(({ piece }) => piece.text !== '')
  }
  const [added, others] = [ranked(ours, 1), ranked(theirs, 2)]
  // A text has one title, and an empty field takes one answer.
  const isOnly = ({ piece, words, rank }: (typeof added)[number], side: 1 | 2) =>
    rank === 1 && (words.startsWith('# ') || piece.places[side] === 0)
  const areOne = (a: number, b: number): boolean => {
    const [our, their] = [added[a]!, others[b]!]
    const [id, other] = [our.piece.ids[1], their.piece.ids[2]]
    if (id && other && id !== other) return false
    return (isOnly(our, 1) && isOnly(their, 2)) || areVersions(our.words, their.words)
  }
  const rest = new Set(others)
  for (const [a, b] of mostAlike(added.length, others.length, (a, b) => Number(areOne(a, b)))) {
    const [{ piece, words }, their] = [added[a]!, others[b]!]
    const ids: Sides = ['', piece.ids[1], their.piece.ids[2]]
    added[a]!.piece = { ...piece, text: null, sides: ['', words, their.words], ids }
    rest.delete(their)
  }
  return [...added, ...rest].sort((a, b) => a.rank - b.rank).map(({ piece }) => piece)
}

/** Neighbours that both changed are asked about together, but for lines with a name of their own. */
function asOneQuestion(sides: Sides<Sentences>, pieces: readonly Piece[]): Piece[] {
  const joined: Piece[] = []
  for (const piece of pieces) {
    const last = joined.at(-1)
    const gap = last?.text === null && piece.text === null ? gapBetween(sides, last, piece) : null
    if (last && gap !== null && !(hasBreak(gap) && (last.id || piece.id))) {
      const texts = last.sides.map((side, n) =>
        side && piece.sides[n] ? side + gap + piece.sides[n] : side || piece.sides[n],
      )
      const { places: ends, id } = piece
      joined.splice(-1, 1, { ...last, sides: texts as Sides, ends, id: last.id ?? id })
    } else joined.push(piece)
  }
  return joined
}

/** What stands between two pieces: as it was, or as one of them changed it. */
function gapBetween(sides: Sides<Sentences>, one: Piece, other: Piece): string {
  const [was, ours, theirs] = sides.map(({ gaps }, side) => {
    const [left, right] = [(one.ends ?? one.places)[side], other.places[side]]
    if (left === undefined || right === undefined || left >= right) return undefined
    // Where one between them is gone, the line break before or behind it stays.
    const between = gaps.slice(left + 1, right + 1)
    return between.reduce((most, gap) => (breaksIn(gap) > breaksIn(most) ? gap : most))
  })
  // Blanks at a line's end say less than a line break.
  const isBlank = theirs !== was && breaksIn(ours ?? '') === breaksIn(was ?? '')
  const known = (ours === was || isBlank ? theirs : ours) ?? ours ?? theirs
  // Else each was added by somebody else.
  const side = other.places[1] === undefined ? 2 : 1
  const gap = known ?? (sides[side].gaps[other.places[side]!] || ' ')
  const isOpen = one.text && !isEnded(one.text) && !isNote(one.text) && !isNote(other.text ?? '')
  if (!isOpen || hasBreak(gap)) return gap
  const isSoWritten = ([1, 2] as const).some(
    (n) => other.places[n] !== undefined && one.text === one.sides[n],
  )
  return isSoWritten ? gap : lineBelow(sides[side], other.places[side]!)
}

/**
 * The gap before a piece, with the mark of a list if it begins an item now and stood behind other words in one.
 * Where all of those are gone, it does: it goes on in no other line.
 */
function gapInLine(sides: Sides<Sentences>, line: readonly Piece[], piece: Piece, gap: string) {
  const lines = ([1, 2] as const).flatMap((n) => {
    const [side, place] = [sides[n], piece.places[n]]
    if (place === undefined || !side.parts[place]) return []
    const first = firstInLine(side, place)
    const isBegun = line.some(({ places }) => places[n]! >= first && places[n]! < place)
    return [{ side, place, isFirst: first === place, isBegun }]
  })
  const home = lines.find(({ isFirst }) => !isFirst)
  if (!home) return gap
  const below = lineBelow(home.side, home.place)
  if (!hasBreak(gap)) return lines.some(({ isFirst, isBegun }) => isFirst || isBegun) ? gap : below
  const hasMark = (piece.text === null ? piece.sides : [piece.text]).some(markOf)
  const isPlain = lines.some(({ side, place, isFirst }) => isFirst && !markOf(side.parts[place]!))
  return hasMark || isPlain || !below.trim() ? gap : gap.replace(/[^\n]*$/, below.slice(1))
}

function firstInLine({ gaps }: Sentences, place: number): number {
  let first = place
  while (first > 0 && !hasBreak(gaps[first]!)) first--
  return first
}

/** What begins another line like that of a part: two unfinished sentences would run into one. */
function lineBelow(side: Sentences, place: number): string {
  const first = firstInLine(side, place)
  const mark = markOf(side.parts[first]!)
  if (!mark || mark.startsWith('#')) return '\n\n'
  return `\n${side.gaps[first]!.replace(/^\n*/, '')}${first === place ? '' : mark}`
}
