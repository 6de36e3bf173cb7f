import type { TranscriptSegment } from '../../sessions/model/transcript'
import { asks } from '../questionnaire-lines'
import { isCommonName } from '../transcripts/names/common-names'
import { areLabels } from './note-labels'

/** Of all lines but names that stand alone: there may be a title and a date above. */
const SHARE = 0.4

/** `P3`, `AH`, `SPEAKER_00`, and `Bm` for the second man of a group */
const CODE = /^(?:\p{Lu}{1,3}\d{0,3}|\p{Lu}[fmw]\d?|SPEAKER_\d+)$/u

/** Question and answer, as `Q` and `A`, and who is cut short */
const ASKED_OR_ANSWERED =
  /^(?:int(?:erv)?|[问問答]|질문자?|답변?자?|ถาม|ตอบ|[سج]|hỏi|đáp|soru|cevap|вопрос|ответ|питання|відповідь)$/iu

/** Whether a name alone tells that it is a person's, as "Feedback" and "Store" don't. */
export const isSomebody = (name: string): boolean =>
  isCommonName(name) || CODE.test(name) || ASKED_OR_ANSWERED.test(name)

/**
 * Who tries a program brings two or three lines first: somebody asks, and somebody else answers. So few tell
 * little else: both have to be called as people are, or speak again.
 */
export function isShortTalk(turns: readonly TranscriptSegment[], lines: number): boolean {
  const names = turns.map(({ speaker }) => speaker!)
  const speakers = [...new Set(names)]
  const speaksAgain = (name: string) => names.indexOf(name) < names.lastIndexOf(name)
  return (
    turns.length >= SHARE * lines &&
    speakers.length === 2 &&
    speakers.some(isSomebody) &&
    speakers.every((name) => isSomebody(name) || speaksAgain(name)) &&
    !areLabels(speakers) &&
    turns.some(({ speaker, text }, at) => {
      const next = turns[at + 1]
      return next && next.speaker !== speaker && asks(text) && !asks(next.text)
    })
  )
}
