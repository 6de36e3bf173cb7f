import { searchKey } from '../../core/base/text'
import type { QuestionServed } from '../../core/documents/model/plan'

/** The research questions still to choose that a typed text means: `2` and `rq 2` are the one labelled RQ 2. */
export function questionOptions(
  questions: readonly QuestionServed[],
  chosen: readonly string[],
  typed: string,
): QuestionServed[] {
  const text = searchKey(typed.trim())
  const number = /^(?:rq\s*)?(\d+)$/.exec(text)?.[1]
  return questions.filter((question) => {
    if (chosen.includes(question.id)) return false
    if (number) return question.label === `RQ ${Number(number)}`
    const { label, id } = question
    return searchKey(`${label} ${id} ${question.text}`).includes(text)
  })
}

/** The chosen ones as the plan lists them; what isn't in it any more comes last. */
export function inPlanOrder(
  questions: readonly QuestionServed[],
  chosen: readonly string[],
): string[] {
  const place = (id: string) => questions.findIndex((each) => each.id === id)
  return [...chosen].sort((a, b) => (place(a) + 1 || Infinity) - (place(b) + 1 || Infinity) || 0)
}
