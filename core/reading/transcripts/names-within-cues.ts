/** A cue's times and its lines. */
interface SaidCue<Times> {
  times: Times
  said: string[]
}

/** "Dr." ends no sentence. */
const WORD = String.raw`(?:(?:\p{L}{1,4}\.)+|[^\s:：.?!…。？！]+)`
const NAME = new RegExp(`^(${WORD}(?: ${WORD}){0,3})(?::(?=\\s|$)|：)`, 'u')
const COLON = /:(?=\s|$)|：/g
/** Where a line begins, or a sentence has ended. */
const BEHIND = /(?:^|[\n\u2028]|[.?!…。？！]\P{L}?\s*)$/u

/** Of all names: so many stand within cues. "For example: …" may do so anywhere. */
const SHARE = 1 / 4

/** Stands where a cue is cut in two, and between two lines of one. Nobody writes these. */
const CUT = '\ue005'
const LINE = '\u2028'

interface Place {
  name: string
  at: number
  end: number
  /** Neither a cue's first word nor cut by its end. */
  isWithin: boolean
}

/**
 * Some subtitles are a transcript's text, cut wherever a cue was full: names stand within cues, and across two of
 * them, as in "… home? Ana" and "Horvat: By bike." There, each name begins a cue.
 */
export function withNamesAhead<Times>(cues: readonly SaidCue<Times>[]): readonly SaidCue<Times>[] {
  const texts = cues.map(({ said }) => said.join(LINE))
  const flow = texts.join('\n')
  const found = placesIn(flow, namesAhead(texts))
  const within = found.filter(({ isWithin }) => isWithin)
  const areMany = within.length >= SHARE * found.length
  if (!areMany || new Set(within.map(({ name }) => name)).size < 2) return cues
  let text = flow
  for (const { name, at, end, isWithin } of found.reverse()) {
    const border = isWithin ? CUT : at > 0 ? '\n' : ''
    text = `${text.slice(0, at).trimEnd()}${border}${name}: ${text.slice(end + 1).trimStart()}`
  }
  return text
    .split('\n')
    .flatMap((cue, at) => cue.split(CUT).map((said) => ({ ...cues[at]!, said: said.split(LINE) })))
}

/** Those that cues begin with. "Yes. Ana" is nobody, where "Ana" comes more often. */
function namesAhead(texts: readonly string[]): string[] {
  const flow = texts.join(' ')
  const countOf = (name: string) => flow.split(`${name}:`).length
  const names = new Set(texts.flatMap((text) => NAME.exec(text)?.[1] ?? []))
  return [...names].filter((name) => countOf(name.replace(/^.*\. /, '')) <= countOf(name))
}

/** Where one of these names stands before a colon. */
function placesIn(flow: string, names: readonly string[]): Place[] {
  const longest = [...names].sort((a, b) => b.length - a.length)
  return [...flow.matchAll(COLON)].flatMap(({ index: end }) => {
    const before = flow.slice(Math.max(0, end - (longest[0]?.length ?? 0)), end).replace(/\s/g, ' ')
    const name = longest.find((each) => before.endsWith(each))
    const at = end - (name?.length ?? 0)
    if (!name || !BEHIND.test(flow.slice(Math.max(0, at - 4), at))) return []
    const isCut = flow.slice(at, end + 2).includes('\n')
    return { name, at, end, isWithin: !isCut && at > 0 && flow[at - 1] !== '\n' }
  })
}
