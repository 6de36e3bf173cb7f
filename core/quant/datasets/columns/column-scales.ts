import { norm } from '../../model/answers'
import type { ColumnGuess } from '../../model/dataset-import'
import { optionsInOrder, optionsOfLabels } from '../options/option-order'
import { scalesWith } from '../scales/ready-made'
import type { SurveyTable } from '../table/survey-table'
import type { GivenAnswers } from './given-answers'

/** More than these are no points of a scale. */
const MOST_POINTS = 30

/** Nor is a longer answer. */
const LONGEST_POINT = 200

/** Where each point was chosen so often, another would have been too. */
const ENOUGH_A_POINT = 10

/** And where each was so often, probably: three smileys are seldom the middle of five. */
const LIKELY_A_POINT = 4

/** Where each answer was given so often, one respondent's own words are no point. */
const ENOUGH_TO_TELL = 5

/** `Rate these: - Price`, `Rate these: [Price]` */
const PART_OF_QUESTION = /^(.+?)(?: - .+| ?\[[^[\]]+\])$/s
/** `Q5_1`, `Q5[SQ001]` */
const PART_BY_CODE = /^(\w+?)(?:_\d+|\[\w+\])$/

/** What the columns of one question have in common: all have its scale. */
const questionOf = (header: string, question: string): string | undefined =>
  PART_OF_QUESTION.exec(question)?.[1] ?? PART_BY_CODE.exec(header)?.[1]

/**
 * Tells of each column which ready-made scales its answers fit, or that nobody knows their order.
 * Where several fit, the researcher is asked: a point that nobody chose counts too.
 */
export function addScales(
  guesses: readonly ColumnGuess[],
  all: readonly GivenAnswers[],
  { values }: Pick<SurveyTable, 'values'>,
): void {
  const given = all.map((own, column) => (values?.[column]?.length ? own : withoutOwnWords(own)))
  const questions = new Map<string, GivenAnswers>()
  const shared = guesses.map(({ header, question }, column) => {
    const name = questionOf(header, question)
    const own = given[column]!
    if (name === undefined || own.written.size > MOST_POINTS) return undefined
    const others = questions.get(name)
    const written = new Map([...(others?.written ?? []), ...own.written])
    const count = own.count + (others?.count ?? 0)
    const asides = new Map([...(others?.asides ?? []), ...own.asides])
    questions.set(name, { written, once: new Set(), count, asides, remarks: [] })
    return name
  })
  for (const [column, guess] of guesses.entries()) {
    const own = given[column]!
    if (own.written.size === 0) continue
    // The codes of an SPSS file stand in their order.
    const labels = values?.[column]
    const together = questions.get(shared[column] ?? '')
    const scales = labels?.length ? null : ((together && fitting(together)) ?? fitting(own))
    const points = new Set((scales?.flat() ?? optionsOfLabels(labels ?? [])).map(norm))
    const isUnknown =
      !scales && !labels?.length && !optionsInOrder([...own.written.keys()], guess.decimals?.sign)
    // It may be the lowest.
    if (isUnknown) points.add('none')
    const answers = new Map(own.written)
    const others = [...own.remarks]
    for (const [form, aside] of own.asides)
      if (points.has(form)) answers.set(form, aside)
      else others.push(aside)
    if (others.length > 0) guess.noPoints = others
    if (scales) {
      guess.scales = scales.map((scale) => scale.map((point) => answers.get(norm(point)) ?? point))
      if (guess.type === 'single') guess.type = 'ordinal'
    } else if (isUnknown) guess.scales = []
    if (!guess.scales || (guess.scales.length === 1 && !guess.noPoints)) continue
    const isShort = [...answers.values()].every(({ length }) => length <= LONGEST_POINT)
    guess.answers = isShort && answers.size <= MOST_POINTS ? [...answers.values()] : []
  }
}

/** What one respondent wrote that has no place of its own among the others: `Only on my phone` */
function ownWordsIn({ written, once }: GivenAnswers): string | undefined {
  if (written.size > MOST_POINTS) return undefined
  return [...once].find((form) => {
    const answer = written.get(form)
    const others = [...written.values()].filter((each) => each !== answer)
    const [, ...rest] = scalesWith(others)[0]?.filter((point) => others.includes(point)) ?? []
    // Words that aren't known are the middle of a scale where as many points lie on either side.
    return answer !== undefined && rest.length > 1 && scalesWith([...rest, answer]).length === 0
  })
}

/** Where enough people chose the other points, what somebody wrote instead is none of them. */
function withoutOwnWords(own: GivenAnswers): GivenAnswers {
  const { written, count, remarks } = own
  const form = count < ENOUGH_TO_TELL * written.size ? undefined : ownWordsIn(own)
  if (form === undefined) return own
  const others = new Map(written)
  others.delete(form)
  const told = [...remarks, written.get(form)!]
  return withoutOwnWords({ ...own, written: others, count: count - 1, remarks: told })
}

/** The scales that the answers can be of; null for none. */
function fitting({ written, count, asides }: GivenAnswers): string[][] | null {
  let given = [...written.values()]
  let scales = scalesWith(given)
  for (const aside of asides.values()) {
    const withAside = scalesWith([...given, aside])
    if (withAside.length === 0) continue
    given = [...given, aside]
    scales = withAside
  }
  const points = given.length
  if (scales.length === 0) return null
  const whole = scales.find(({ length }) => length === points)
  if (whole && count >= ENOUGH_A_POINT * points) return [whole]
  if (whole && count >= LIKELY_A_POINT * points) return [...new Set([whole, ...scales])]
  if (count < ENOUGH_A_POINT * points) return scales
  const chosen = scales.map((scale) => scale.filter((point) => given.includes(point)))
  const likely = scales.filter(
    (scale, at) => !hasGap(scale, chosen[at]!) || isBalanced(scale, chosen[at]!),
  )
  return likely.length > 0 ? likely : [chosen[0]!, ...scales]
}

/** At its ends people leave a point out; one between others may never have been offered. */
const hasGap = (scale: readonly string[], chosen: readonly string[]): boolean =>
  scale.indexOf(chosen.at(-1)!) - scale.indexOf(chosen[0]!) >= chosen.length

/** Whoever offers `Somewhat dissatisfied` offers `Somewhat satisfied`, too. */
function isBalanced(scale: readonly string[], chosen: readonly string[]): boolean {
  const [left = '', ...others] = scale.filter((point) => !chosen.includes(point))
  const opposite = scale.at(-1 - scale.indexOf(left))!
  return others.length === 0 && scale.length % 2 === 1 && chosen.includes(opposite)
}
