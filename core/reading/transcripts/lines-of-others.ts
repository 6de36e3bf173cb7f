import { BEGINS_WITH_TIME, type Turn } from './turn'
import { countNames, looksLikeName, takeTurns } from './turn-names'

type Counts = ReadonlyMap<string, number>

/** "Zum Beispiel: …" comes once or twice in an interview; a partner who adds something comes more often. */
const MOST_WITHIN = 2
/** Of the turns of the two who say nearly everything. */
const WITHIN_SHARE = 1 / 4

/** Nobody is called that, however often it comes. */
const NOBODY = new RegExp(
  `^(?:${[
    'for (?:example|instance)|first(?:ly| of all)?|second(?:ly)?|third(?:ly)?|to be honest',
    'zum beispiel|beispielsweise|erstens|zweitens|drittens|ganz ehrlich',
    'par exemple|premièrement|deuxièmement|troisièmement|por e(?:jemplo|xemplo)|primero|segundo|tercero|primeiro',
    '(?:per|ad) esempio|primo|secondo|terzo|bijvoorbeeld|ten (?:eerste|tweede|derde)',
    'na przykład|po (?:pierwsze|drugie|trzecie)|örneğin|mesela|birincisi|[iİ]kincisi',
    'for eksempel|till exempel|for det (?:første|andet|andre|tredje)|например|во-первых|во-вторых|в-третьих',
    'على سبيل المثال|أولا|ثانيا|例えば|たとえば|まず|次に|比如|例如|第一|第二|第三|예를 들어|첫째|둘째|셋째',
  ].join('|')})$`,
  'iu',
)

/** In brackets: "[laughs] 7:15". */
const SOUND = /^\p{Ll}\P{N}*$/u

/** "and then he said: …", "One thing: …". "Maria, designer" doesn't. */
const beginsSentence = (name: string): boolean =>
  !looksLikeName(name) && (/^\p{Ll}/u.test(name) || name.replace(/, /, '').includes(' '))

/** Among the lines that look as if somebody began to speak, those whose colon stands in what is said or told. */
export function linesOfOthers(turns: readonly Turn[], lines: readonly string[]): Set<Turn> {
  const counts = countNames(turns)
  const said = withoutSpeakers(turns, counts, lines)
  if (said.length > 0) return new Set(said)
  const nobody = turns.filter(
    ({ name, signAt }) => (signAt >= 0 && NOBODY.test(name)) || (signAt === 0 && SOUND.test(name)),
  )
  if (!takeTurns(counts)) return new Set(nobody)
  const others = new Set([
    ...nobody,
    ...factsAbove(turns, counts, lines),
    ...belowNames(turns, counts, lines),
    ...turns.filter(
      ({ name, signAt }) => signAt >= 0 && counts.get(name)! <= MOST_WITHIN && beginsSentence(name),
    ),
  ])
  const left = turns.filter((turn) => !others.has(turn))
  return new Set([...others, ...betweenTwo(left, lines)])
}

/**
 * Speech recognition may write times and words alone: "0:09 One thing: the price". Where most passages begin
 * so, and hardly any name comes again, nobody speaks there, unless the first one has a name.
 */
function withoutSpeakers(turns: readonly Turn[], counts: Counts, lines: readonly string[]): Turn[] {
  const begun = lines.flatMap((line, index) =>
    line && (!lines[index - 1] || BEGINS_WITH_TIME.test(line)) ? [index] : [],
  )
  const again = turns.filter(({ name }) => counts.get(name)! > (looksLikeName(name) ? 1 : 2))
  const areTurns = countNames(again).size > 1 && again.length * 2 > turns.length
  const [first] = turns
  const isNamed = first?.index === begun[0] && looksLikeName(first?.name ?? '')
  const isSaid = turns.length * 2 < begun.length && !areTurns && !isNamed
  return isSaid ? turns.filter(({ signAt }) => signAt >= 0) : []
}

const MOST_IN_FACT = 5

/** "Datum: 3. Mai", "Dauer: 45 Min.": no sentence. */
const isFact = ({ index, signAt }: Turn, lines: readonly string[]): boolean => {
  const words = lines[index]!.slice(signAt + 1).trim()
  return /(?:[^.?!…;。？！؟।#]|\d.*\.)$/.test(words) && words.split(/\s+/).length <= MOST_IN_FACT
}

/**
 * Above it all may stand who was there, and when. Those lines begin with a name of their own each, up to the
 * last that nobody is called: "Interviewer: Max" may be one of them. Some tell a date or a number, or
 * those below are sentences.
 */
function factsAbove(turns: readonly Turn[], counts: Counts, lines: readonly string[]): Turn[] {
  const above = new Map<string, Turn>()
  for (const turn of turns) {
    const { name, signAt, isTimed } = turn
    const isOne = signAt >= 0 && !isTimed && isFact(turn, lines)
    if (!isOne || above.has(name)) break
    above.set(name, turn)
  }
  const isOnce = ({ name }: Turn) => counts.get(name) === 1
  const found = [...above.values()]
  const facts = found.slice(0, found.findLastIndex(isOnce) + 1)
  const once = facts.filter(isOnce)
  const hasNumber = once.some(({ index, signAt }) => /\p{N}/u.test(lines[index]!.slice(signAt)))
  const below = turns.filter(({ hasWords }) => hasWords).slice(facts.length)
  const areOthers = below.filter((turn) => isFact(turn, lines)).length * 4 < below.length
  return hasNumber || areOthers ? facts : []
}

/** Right below a name that stands alone are that person's words, also where those hold a colon. */
function belowNames(turns: readonly Turn[], counts: Counts, lines: readonly string[]): Turn[] {
  const isBelow = (turn: Turn, place: number) => {
    const above = turns[place - 1]
    const isAbove = above && !above.hasWords && counts.get(above.name)! > 1
    const between = () => lines.slice(above!.index + 1, turn.index)
    // "[laughs] 7:15" is said, too.
    const isSaid = turn.signAt === 0 || (turn.signAt > 0 && turn.hasWords)
    return isAbove && isSaid && between().every((line) => !line)
  }
  const below = countNames(turns.filter(isBelow))
  return turns.filter(({ name }) => 2 * (below.get(name) ?? 0) >= counts.get(name)!)
}

const ASKS = /[?？؟]$/

/** Right below a question, which is none itself. */
function answers({ index }: Turn, lines: readonly string[]): boolean {
  let above = index - 1
  while (above > 0 && !lines[above]) above--
  return ASKS.test(lines[above] ?? '') && !ASKS.test(lines[index]!)
}

/**
 * Where two say nearly everything, words before a colon that come once or twice, and only between one's
 * turn and the other's, are no third person, unless they answer a question.
 */
function betweenTwo(turns: readonly Turn[], lines: readonly string[]): Turn[] {
  const counts = countNames(turns)
  const [first, second] = [...counts].sort(([, a], [, b]) => b - a)
  if (!first || !second) return []
  const main = new Set([first[0], second[0]])
  const rare = Math.min(MOST_WITHIN, second[1] - 1)
  const isRare = (turn?: Turn) => turn !== undefined && counts.get(turn.name)! <= rare
  const after: (string | undefined)[] = []
  for (const [index, { name }] of [...turns.entries()].reverse())
    after[index] = main.has(name) ? name : after[index + 1]
  const outside = new Set<string>()
  const within: Turn[] = []
  let before: string | undefined
  let runs = 0
  for (const [index, turn] of turns.entries()) {
    if (main.has(turn.name)) before = turn.name
    if (!isRare(turn)) continue
    if (!isRare(turns[index - 1])) runs++
    const isWithin = before && after[index] && before !== after[index]
    if (isWithin && !turn.isTimed && !answers(turn, lines)) within.push(turn)
    else outside.add(turn.name)
  }
  const said = first[1] + second[1]
  const more = turns.filter((turn) => !main.has(turn.name) && !isRare(turn))
  const areTwo = runs <= said * WITHIN_SHARE && countNames(more).size < 2
  return within.filter(({ name }) => areTwo && !outside.has(name))
}
