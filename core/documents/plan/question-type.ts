import { IN_OWN_WORDS, SEVERAL_ANSWERS, scaleInWords } from '../../reading/answer-words'
import { scalePoint } from '../../reading/questionnaire-lines'
import type { QuestionType, Scale } from '../model/survey'

/** A question as far as it was read. */
export interface AskedQuestion {
  text: string
  options: string[]
  notes: string[]
  /** A line to write on followed it. */
  answerLine: boolean
}

interface Typed {
  /** Null when nothing tells; the researcher picks one. */
  type: QuestionType | null
  scale: Scale | null
  options: string[]
}

/** Guesses a question's type from its options and its words. */
export function typeOf({ text, options, notes, answerLine }: AskedQuestion): Typed {
  const words = [text, ...notes].join(' ')
  const choice = SEVERAL_ANSWERS.test(words) ? 'multiple' : 'single'
  const typed = (type: QuestionType | null, scale: Scale | null = null, kept = options) => ({
    type,
    scale,
    options: kept,
  })
  const scale = scaleOf(options)
  if (scale) return scale.isChoice ? typed(choice) : typed('scale', scale.scale, scale.options)
  const named = options.length === 0 ? scaleInWords(words) : null
  if (named) return typed('scale', { min: named[0], max: named[1], minLabel: '', maxLabel: '' })
  if (options.length > 1) return typed(choice)
  if (options.length === 0 && (answerLine || IN_OWN_WORDS.test(words))) return typed('open')
  return typed(null)
}

/**
 * Options that count up or down. Labels behind bare numbers, also in the
 * middle, make them numbered choices and no scale.
 */
function scaleOf(options: string[]) {
  const points = options.flatMap((option) => scalePoint(option) ?? [])
  const isRow =
    points.length > 2 &&
    points.length === options.length &&
    points.every(
      ({ number }, index) => index === 0 || Math.abs(number - points[index - 1]!.number) === 1,
    )
  if (!isRow) return null
  const lowest = points.reduce((low, point) => (point.number < low.number ? point : low))
  const highest = points.reduce((high, point) => (point.number > high.number ? point : high))
  const isNamed = points.some((point) => point !== lowest && point !== highest && point.label)
  const scale = {
    min: lowest.number,
    max: highest.number,
    minLabel: lowest.label,
    maxLabel: highest.label,
  }
  return {
    isChoice: isNamed && points.some((point) => point.isLoose),
    scale,
    options: isNamed ? options : [],
  }
}
