/** `[[note-…]]` cites a Note; `[[code-…]]` at the head of a bullet tags it. */
export interface SummaryToken {
  id: string
  kind: 'note' | 'code' | 'other'
  /** It opens a bullet, alone or among other tokens. */
  marker: boolean
  /** Offsets in the text, the brackets included. */
  start: number
  end: number
  /** From 1. */
  line: number
}

/** `[[…]]`; what stands between is an id with blanks around it. */
export const TOKEN = /\[\[([^[\]\n]*)\]\]/g
const FENCE = /^\s{0,3}(?:```|~~~)/
/** What begins an item of a list. */
export const BULLET = /^[ \t]*(?:[-*+]|\d{1,9}[.)])[ \t]+/
/** The tokens that open a bullet, and the blanks between and after them. */
const MARKERS = /(?:\[\[[^[\]\n]*\]\][ \t]*)*/y

export const tokenKind = (id: string): SummaryToken['kind'] =>
  /^note-[a-z0-9]+$/.test(id)
    ? 'note'
    : /^code-[a-z0-9]+(?:-[a-z0-9]+)*$/.test(id)
      ? 'code'
      : 'other'

interface Line {
  text: string
  start: number
  /** From 1. */
  number: number
}

/** Lines outside fenced code. The line that closes a fence is read like any other. */
function* openLines(text: string): Generator<Line> {
  let fenced = false
  let start = 0
  for (const [index, line] of text.split('\n').entries()) {
    if (FENCE.test(line)) fenced = !fenced
    if (!fenced) yield { text: line, start, number: index + 1 }
    start += line.length + 1
  }
}

/** Where a line's markers begin and end; the same place when it has none. */
function markerRun(line: string): { from: number; to: number } {
  const from = BULLET.exec(line)?.[0].length ?? 0
  if (from === 0) return { from, to: from }
  MARKERS.lastIndex = from
  return { from, to: from + (MARKERS.exec(line)?.[0].length ?? 0) }
}

export function summaryTokens(text: string): SummaryToken[] {
  const tokens: SummaryToken[] = []
  for (const line of openLines(text)) {
    if (!line.text.includes('[[')) continue
    const { to } = markerRun(line.text)
    for (const { 0: token, 1: inner, index } of line.text.matchAll(TOKEN)) {
      const id = inner!.trim()
      const start = line.start + index
      const end = start + token.length
      tokens.push({ id, kind: tokenKind(id), marker: index < to, start, end, line: line.number })
    }
  }
  return tokens
}

/** The general tags of each bullet that opens with some. */
export function bulletMarkers(text: string): { line: number; ids: string[] }[] {
  const bullets = new Map<number, string[]>()
  for (const { id, kind, marker, line } of summaryTokens(text)) {
    if (marker && kind === 'code') bullets.set(line, [...(bullets.get(line) ?? []), id])
  }
  return [...bullets].map(([line, ids]) => ({ line, ids }))
}

/** For each code id the one that takes its place; null takes it away. */
export type TagMap = (id: string) => string | null

/**
 * Puts the markers of every bullet through the map and drops repeated ones. A
 * text in which nothing changes comes back as it was, odd spacing included.
 */
export function rewriteMarkers(text: string, map: TagMap): { text: string; changed: boolean } {
  const pieces: string[] = []
  let copied = 0
  let changed = false
  for (const line of openLines(text)) {
    const { from, to } = markerRun(line.text)
    if (from === to) continue
    const kept = new Set<string>()
    for (const [, inner] of line.text.slice(from, to).matchAll(TOKEN)) {
      const id = inner!.trim()
      const next = tokenKind(id) === 'code' ? map(id) : id
      if (next !== id || kept.has(next)) changed = true
      if (next !== null) kept.add(next)
    }
    pieces.push(text.slice(copied, line.start + from), ...[...kept].map((id) => `[[${id}]] `))
    copied = line.start + to
  }
  return changed ? { text: pieces.join('') + text.slice(copied), changed } : { text, changed }
}
