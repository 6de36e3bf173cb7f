import { hasColon, takingTurns } from '../lines/named-line'
import { AHEAD, type Turn } from '../lines/turn'
import { SMALL } from '../names/name-shapes'
import { isHeadingWord } from '../speakers/names-alike'
import { speakersAmongLines } from '../speakers/speakers-among-lines'
import { asAside, isAside } from './asides'

const MOST_WORDS = 8
const LONGEST = 80
/** "Part 2", and "Shopping" below it. */
const MOST_LINES = 3

/** Behind a comma or a colon, something follows; a dash ends what was interrupted. */
const ENDED = /(?:[^\P{P},،、:：]|\p{S})$/u
/** A page's number, and somebody who says a time, end without a sign. */
const ENDS_IN_NUMBER = /^\P{L}*\p{N}\P{L}*$|\d:\d\d$/u
/** But for "4 november" */
const BEGINS_SMALL = new RegExp(`^[^\\p{L}\\p{N}]*${SMALL}`, 'u')

/** In Arabic, Persian, Urdu and Hebrew, parts are mostly counted in words. */
const ORDINAL =
  'الأول|الثاني|الثالث|الرابع|الأولى|الثانية|الثالثة|اول|دوم|سوم|چهارم|پہلا|دوسرا|تیسرا|ראשון|שני|שלישי|(?<=第)[一二三四五六七八九十]+'
/** Colons that are said have signs of their own here. */
const TOPIC = String.raw`(?:(?:,|\s*[:：\p{Co}]|\s[–—-](?=\s))\s*[^\s\d].*)?`
/** `Part 2`, `Part 2: Shopping`, `Tape 2, Side A`, `2. rész`, `第二部：買い物` */
const COUNTED = new RegExp(
  `^第? ?((?:[\\p{L}\\p{M}]+ )?[\\p{L}\\p{M}]* ?)(?:\\p{N}{1,2}|${ORDINAL})(\\. [\\p{L}\\p{M}]+|\\p{L}{0,2})${TOPIC}$`,
  'u',
)
/** `2. Shopping`: several are a list. */
const ITEM = /^\p{N}{1,2}[.)]\s/u
/** `--- Break ---`, `== Shopping ==` */
const FRAMED = /^([-–—=*_~#+])\1*\s*\p{L}.*\1$/su
/** "(Phone rings)", "（電話が鳴る）", "[약 2분간 중단]". "[laughs]" and "（笑）" are theirs who speak. */
const HAPPENS = new RegExp(
  `^[[(（【](?:${[
    '\\p{Lu}[^\\s\\])）】]*\\s',
    '(?=\\P{L}*\\p{Lo})(?=(?:[^\\p{Lo}\\p{N}]*[\\p{Lo}\\p{N}]){4})[^\\])）】]+\\s',
    '(?=.*\\p{Script=Han}{2})(?:\\P{L}*\\p{Lo}){3}',
    '(?=.*\\p{Script=Han})(?:\\P{L}*\\p{Lo}){6}',
    '(?:\\P{L}*\\p{Script=Thai}){10}',
  ].join('|')})[^\\])）】]*[\\])）】]$`,
  'u',
)
/** What nobody understood was said by somebody, and so was a sigh. */
const UNCLEAR = new RegExp(
  [
    'unclear|inaud|unintell|unverst|nicht verst|onverst|incompr|inintel|ininteli|niezrozum|niewyra|nesrozum|nezrozum',
    'anlaşılm|неразборч|нерозбірл|нечутно|ακατάλ|epäselv|otydl|ohörb|uhørl|utydel|uforst|érthetet|neînțel|nerazum|không rõ|không nghe|tidak jelas',
    'haisik|অস্পষ্ট|अस्पष्ट|听不清|聽不清|聞き取れ|聞き取り不能|聴取不能|안 들림|불분명|들리지|غ[يی]ر واضح|غير مفهوم|غير مسموع|نامفهوم|آه |واضح نہیں|לא ברור|ไม่ชัด|ฟังไม่',
    // In scripts without capital letters, laughter looks as a phone that rings.
    'ہنس|हँस|हंस|হাস|হেসে|ضحك|تنهد|צוחק|נאנח|خند|หัวเราะ|ถอนหาย|웃|한숨|ため息|आह |আহ |آہ |দীর্ঘ|سکوت|خاموش|صمت|שתיקה|מהסס',
  ].join('|'),
  'iu',
)
/** A heading has no comma, and no sentence ends within it. */
const IN_SENTENCE = /[,،、，?!？！؟。।…]|\p{L}{3}\.\s/u
const TIME_AHEAD = new RegExp(`^${AHEAD}`, 'u')

/** Of all turns: nearly everybody ends their sentences where a heading is told by its missing full stop. */
const NEARLY_ALL = 0.8
const FEWEST = 4

/**
 * Lines in which nobody says what stands between two turns: headings such as "Part 2: Shopping", and what happens
 * meanwhile. The same below the last turn: "End of interview", and what was noted afterwards.
 */
export function withHeadingsAside(
  lines: readonly string[],
  known: ReadonlySet<string>,
  inset: ReadonlySet<number>,
): readonly string[] {
  const { turns, speakers, others } = speakersAmongLines(lines, known)
  const isNumbered = numberedHeadings(turns, lines)
  const spoken = turns.filter(
    (turn) => speakers.has(turn.name) && !others.has(turn) && !isNumbered(turn),
  )
  if (spoken.length === 0) return lines
  const headingsUpTo = headingsAmong(spoken, lines)
  // Lines further in than the names go on with what is said.
  const headingAt = (end: number) => (inset.has(end) ? [] : headingsUpTo(end))
  const between = spoken.slice(1).flatMap(({ index }) => headingAt(indexAbove(index, lines)))
  const after = lines.flatMap((line, index) =>
    line && index > spoken.at(-1)!.index && !isAside(line) ? [index] : [],
  )
  const closing = after.slice(-MOST_LINES).flatMap(headingAt)[0] ?? lines.length
  const headings = new Set([...between, ...after.filter((index) => index >= closing)])
  return headings.size === 0
    ? lines
    : lines.map((line, index) =>
        headings.has(index) ? line.replace(wordsOf(line), (words) => asAside(words)) : line,
      )
}

/** Tells which lines up to one are such headings, from the last turn on. */
function headingsAmong(
  spoken: readonly Turn[],
  lines: readonly string[],
): (end: number) => readonly number[] {
  const turnAt = new Map(spoken.map((turn) => [turn.index, turn]))
  const said = spoken
    .slice(1)
    .map(({ index }) => indexAbove(index, lines))
    .filter((index) => turnAt.has(index) || !mayBeHeading(lines[index]!))
  // In Thai, nothing ends a sentence: the page's numbers alone would.
  const areEnded =
    said.length >= FEWEST &&
    said.length * 4 > spoken.length &&
    said.filter((index) => ENDED.test(lines[index]!)).length >= NEARLY_ALL * said.length
  return (end) => {
    const own: number[] = []
    let above = end
    const isNext = () =>
      isCertain(wordsOf(lines[above]!)) ||
      (mayBeHeading(lines[above]!) && (areEnded || own.length === 0))
    // Below a name that stands alone are its words.
    const isSaid = () => turnAt.get(indexAbove(above, lines))?.hasWords === false
    while (!turnAt.has(above) && !isSaid() && isNext()) {
      own.unshift(above)
      above = indexAbove(above, lines)
    }
    const certain = own.filter((index) => isCertain(wordsOf(lines[index]!)))
    const written = own.filter((index) => !certain.includes(index)).map((index) => lines[index]!)
    const items = written.filter((line) => ITEM.test(line)).length
    const isList = items > 1 || (items > 0 && ITEM.test(lines[above]!))
    const areHeadings = areEnded
      ? (ENDED.test(lines[above]!) || ENDS_IN_NUMBER.test(lines[above]!)) &&
        written.length <= MOST_LINES
      : items > 0
    return areHeadings && !isList ? own : certain
  }
}

function indexAbove(index: number, lines: readonly string[]): number {
  let above = index - 1
  while (above > 0 && (!lines[above] || isAside(lines[above]!))) above--
  return above
}

/** `P1` and `P2` speak again, "Part 1: Shopping" and "Part 2: Travel" come once. */
function numberedHeadings(
  turns: readonly Turn[],
  lines: readonly string[],
): (turn: Turn) => boolean {
  const wordOf = (name: string) => {
    const found = COUNTED.exec(name)
    return found && (found[1] || found[2] || '').trim()
  }
  const again = new Set([...takingTurns(turns.map(({ name }) => name))].map(wordOf))
  return ({ index, name }) => {
    const word = wordOf(name)
    return word !== null && !again.has(word) && mayBeHeading(lines[index]!)
  }
}

/** Some programs write a time before these, too. */
const wordsOf = (line: string): string => {
  const words = line.replace(TIME_AHEAD, '')
  return isTitle(words) || isCertain(words) ? words : line
}

/** "Part 2: Shopping", "Topic: everyday life" */
const isTitle = (words: string): boolean =>
  COUNTED.test(words) || isHeadingWord(/^(.{1,40}?)\s*[:：\p{Co}]/u.exec(words)?.[1] ?? '')

const isCertain = (words: string): boolean =>
  FRAMED.test(words) ||
  (HAPPENS.test(words) && !UNCLEAR.test(words)) ||
  (isTitle(words) && !ITEM.test(words) && /\p{L}$/u.test(words))

function mayBeHeading(line: string): boolean {
  const words = wordsOf(line)
  return (
    words.length <= LONGEST &&
    words.split(/\s+/).length <= MOST_WORDS &&
    /\p{L}/u.test(words) &&
    /[\p{L}\p{M}\p{N}]$/u.test(words) &&
    (isTitle(words) || !(BEGINS_SMALL.test(words) || hasColon(words) || IN_SENTENCE.test(words)))
  )
}
