/*
 * Says which tags and evidence types an Insight may carry and words the refusals. These functions
 * return problems, a yes or no, or a message, and leave throwing to the caller.
 */
import type { FieldProblem } from '../../records/model/field-problem'
import { STATUSES } from '../../records/model/insight-status'
import type { Dimension } from '../../records/model/records'
import { generalTagProblems } from '../synthesis/general-tags'

/**
 * `had` names the tags the Insight carries already; the key is left out altogether when there are
 * none to pass.
 */
export const insightTagProblems = (
  tags: unknown,
  dimensions: readonly Dimension[],
  had?: readonly string[],
): FieldProblem[] =>
  generalTagProblems(tags, {
    item: 'insights',
    dimensions,
    ...(had && { had }),
    refusal: (tag) =>
      `No general tag ${JSON.stringify(tag)} in the Codebook; an Insight carries general tags (e.g. Insight type).`,
  })

/**
 * As JSON, the text "3" shows its quotes and the number 3 doesn't.
 */
export const statusMessage = (status: unknown): string =>
  `A status is ${STATUSES.join(', ')}, not ${JSON.stringify(status)}.`

/** Evidence types that an Insight may cite. */
const INSIGHT_EVIDENCE: readonly string[] = [
  'study-finding',
  'transcript-note',
  'source-note',
  'response-note',
  'quant-result',
]

export const isCitedByInsights = (type: string): boolean => INSIGHT_EVIDENCE.includes(type)

export const wrongTypeMessage = (type: string): string =>
  `An Insight cites Study Findings, Notes and Quant Results, not ${type}.`
