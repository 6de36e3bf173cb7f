import type { FieldProblem } from '../../records/model/field-problem'
import type { Dimension } from '../../records/model/records'
import { INSIGHT_EVIDENCE, STATUSES } from '../../records/model/vocabularies'
import { generalTagProblems } from '../synthesis/general-tags'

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

export const IMPACT_MESSAGE = 'Impact is a whole number from 1 (suggestion) to 5 (very big impact).'

export const statusMessage = (status: unknown): string =>
  `A status is ${STATUSES.join(', ')}, not ${JSON.stringify(status)}.`

export const isCitedByInsights = (type: string): boolean =>
  (INSIGHT_EVIDENCE as readonly string[]).includes(type)

export const wrongTypeMessage = (type: string): string =>
  `An Insight cites Study Findings, Notes and Quant Results, not ${type}.`
