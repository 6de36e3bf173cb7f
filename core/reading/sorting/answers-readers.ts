import type { TranscriptSegment } from '../../sessions/model/transcript'
import { asks } from '../questionnaire-lines'

const FEWEST_ANSWERS = 3

const QUESTION =
  /^(?:q|question|f|frage|fråga|v|vraag|s|spørgsmål|spørsmål|[问問]|질문|質問)\P{L}*$/iu
const anyOf = (words: string) => new RegExp(`(?<!\\p{L})(?:${words})(?!\\p{L})`, 'iu')
/** In these languages nobody speaks of themselves without one of the words below, or of what was. */
const KNOWN = new RegExp(
  `${anyOf('the|der|und|wie|ist|les|est|vous|een|het|och|att|og').source}|です|ます|니다|세요|的|是|可以`,
  'iu',
)
const SAYS_I = new RegExp(
  [
    anyOf(
      'i|me|my|mine|ich|mi(?:ch|r)|mein\\p{L}*|je|j|m|moi|mon|ma|mes|ik|mij|mijn|jag|mig|min|mitt|mina|jeg|meg',
    ).source,
    '私|僕|俺|した|った|んです|です[ねよけ]|かな|저[는도]|제가|내가|[았었했갔왔샀봤됐렸셨졌났]|[아어]요|我(?![们們])',
  ].join('|'),
  'iu',
)
const QUOTED = /[“„«"][^”“»"]*[”“»"]/g

/**
 * Frequently asked questions are written like an interview: "Q: … A: …". But each question has one
 * answer, and whoever gives those never says "I".
 */
export function answersReaders(turns: readonly TranscriptSegment[]): boolean {
  const [first, second] = turns
  const answers = turns.filter((_, index) => index % 2 === 1)
  const isPair = ({ speaker, text }: TranscriptSegment, index: number) =>
    speaker === (index % 2 ? second : first)!.speaker && asks(text) === (index % 2 === 0)
  return (
    answers.length >= FEWEST_ANSWERS &&
    QUESTION.test(first!.speaker!) &&
    turns.every(isPair) &&
    turns.some(({ text }) => KNOWN.test(text)) &&
    !answers.some(({ text }) => SAYS_I.test(text.replace(QUOTED, '')))
  )
}
