/*
 * Puts the strength of an Insight's evidence into separate short phrases in a fixed order, leaving
 * out those with nothing to tell.
 */
import { plural } from '../../base/text'
import type { EvidenceStrength } from './insight-records'

/** An Insight's evidence in a few words each. */
export function strengthParts(
  strength: Pick<
    EvidenceStrength,
    'sessions' | 'respondents' | 'studies' | 'latest' | 'ageing' | 'quant'
  >,
): string[] {
  // Respondents are left out at null, not at 0, and `ageing` shows only beside a `latest` date.
  const { sessions, respondents, studies, latest, ageing, quant } = strength
  return [
    plural(sessions, 'session'),
    ...(respondents === null ? [] : [plural(respondents, 'respondent')]),
    plural(studies, 'study', 'studies'),
    ...(latest ? [`latest ${latest}${ageing ? ' (ageing)' : ''}`] : []),
    ...(quant ? ['backed by quant'] : []),
  ]
}
