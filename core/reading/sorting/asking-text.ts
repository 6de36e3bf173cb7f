import { headingOf } from '../../documents/model/markdown-lines'
import { SEVERAL_ANSWERS } from '../answer-words'
import {
  asks,
  boxText,
  isAnswerLine,
  isBoxed,
  isLettered,
  listText,
  textOfLine,
  withBullets,
} from '../questionnaire-lines'

const FEWEST_ASKED = 3
/** Of a guide that nothing but its questions tells. */
const FEWEST_GUIDING = 5
/** Of all lines below headings: guides also say how to welcome people and what to show. */
const SHARE_GUIDING = 0.4
const SHARE_FORM = 0.6

const isQuestion = (line: string): boolean => asks(textOfLine(line))
const isTicked = (line: string): boolean =>
  boxText(line) !== null || isBoxed(line) || isLettered(line)

export const asksSeveral = (lines: readonly string[]): boolean =>
  lines.filter(isQuestion).length >= FEWEST_ASKED

/** What a text is that does little else than ask, whatever it is called; null for any other. */
export function askingKind(text: string): 'guide' | 'questions' | null {
  const lines = withBullets(text)
    .split('\n')
    .filter((line) => line.trim() && (!headingOf(line) || isQuestion(line)))
  const asked = lines.filter(isQuestion).length
  const others = lines.filter((line) => !isQuestion(line))
  // Guides have lists below their questions, too: of what to show, and what to ask for.
  const isForm = others.some(isTicked) || SEVERAL_ANSWERS.test(text)
  const answers = others.filter((line) => listText(line) ?? boxText(line) ?? isAnswerLine(line))
  if (isForm && asked >= FEWEST_ASKED && answers.length >= asked)
    return asked + answers.length >= SHARE_FORM * lines.length ? 'questions' : null
  // What readers ask stands above its answer.
  const inARow = lines.filter((line, at) => isQuestion(line) && isQuestion(lines[at + 1] ?? ''))
  const isGuide = asked >= SHARE_GUIDING * lines.length && inARow.length * 2 >= asked
  return asked >= FEWEST_GUIDING && isGuide ? 'guide' : null
}
