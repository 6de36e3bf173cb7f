import { clock } from '../../../core/base/time'
import { baseText } from '../../../core/quant/model/number-text'
import type { ResearchEvidence } from '../../../core/records/model/evidence-records'

/** What a chip and its preview say of a piece of evidence. */
export interface EvidenceWords {
  icon: 'play' | 'file' | 'chart' | null
  label: string
  /** After the label: the time, the words or the count. */
  tail: string[]
  /** Read aloud: what shows, and what a look at the preview tells. */
  name: string
  /** `12:23–12:38`; empty without a time. */
  range: string
  /** What a press does, where it isn't plain. */
  hint: string | null
}

const HINTS: Readonly<Record<string, string>> = {
  'source-note': 'Click to open at the passage',
  'study-finding': 'Click to open in the Synthesis view',
  'quant-result': 'Click to open in its Analysis',
}

export function evidenceWords(evidence: ResearchEvidence): EvidenceWords {
  const { ref, label, time, quote, text, playable, respondents, stale } = evidence
  const words = quote || text
  const range = time
    ? [clock(time.start), ...(time.end > time.start ? [clock(time.end)] : [])].join('–')
    : ''
  const shared = { label, range, hint: HINTS[ref.type] ?? null }
  if (ref.type === 'quant-result') {
    const tail = [
      ...(respondents === undefined ? [] : [baseText(respondents)]),
      ...(stale ? ['out of date'] : []),
    ]
    return { ...shared, icon: 'chart', tail, name: [label, ...tail].join(' ') }
  }
  if (ref.type === 'study-finding')
    return { ...shared, icon: null, tail: [words], name: `${label} ${words}` }
  const icon = playable ? 'play' : 'file'
  if (playable && time)
    return { ...shared, icon, tail: [clock(time.start)], name: `${label} ${range}: ${words}` }
  const tail = `“${words}”`
  return { ...shared, icon, tail: [tail], name: `${label} ${tail}${range && `, ${range}`}` }
}
