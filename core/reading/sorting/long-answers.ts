import type { TranscriptSegment } from '../../sessions/model/transcript'
import { asks } from '../questionnaire-lines'
import { isSomebody } from './short-talk'

/** As much as the other says. */
const MUCH_MORE = 3
/** In signs, of one answer at least. */
const LONG = 150

/** "Please tell me the story of your life." */
const INVITES = new RegExp(
  [
    '\\b(?:tell|talk|walk|take) (?:me|us|to me)|describe|start with|begin',
    'erzähl|schilder|beschreib|fangen sie|beginnen sie|racont|parle[rz]?[- ]|décri|commence',
    'cuént|cont[ae]r|conte|háble|descri|empie[zc]|comien[zc]|fale|comece|raccont|parl[ia]|cominc',
    'vertel|beschrijf|begin|berätt|fort[æe]l+|kerto|kerro|opowi|proszę|vypráv|povězte|rozprá|mesél|povest',
    'anlat|başla|расска|опиши|начните|розка|почніть|διηγ|πείτε|μιλήσ|[اتأ]حك|حدث|بدئ|بدأ|ספר|تعریف|بگو|बताइ|सुनाइ|เล่า',
    '聞かせ|教えて|話しください|お願い|들려|말씀|이야기|讲|講|说说|說說|谈|談|介绍|kể|cerita',
  ].join('|'),
  'iu',
)

/**
 * A life's story, told to somebody who asks little: "Please begin wherever you like." stands above forty
 * paragraphs, and further down "Mhm." Others may come in for a moment.
 */
export function isTold(turns: readonly TranscriptSegment[]): boolean {
  const said = new Map<string, string[]>()
  for (const { speaker, text } of turns)
    if (!said.get(speaker!)?.push(text)) said.set(speaker!, [text])
  const lengthOf = (texts: readonly string[]) => texts.join('').length
  const [[teller, story] = [null, []], ...others] = [...said].sort(
    ([, a], [, b]) => lengthOf(b) - lengthOf(a),
  )
  const asked = others.flatMap(([, texts]) => texts)
  const asking = asked.filter(asks).length
  return (
    lengthOf(story) >= MUCH_MORE * lengthOf(asked) &&
    story.some((text) => text.length >= LONG) &&
    turns.every(({ speaker }, at) => speaker !== teller || turns[at + 1]?.speaker !== teller) &&
    (asking > 0 || asked.some((text) => INVITES.test(text))) &&
    ([...said.keys()].filter(isSomebody).length * 2 >= said.size || asking * 2 >= asked.length)
  )
}
