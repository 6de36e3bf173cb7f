/*
 * Finds what is wrong in the values given for a Finding, going by known ids that the caller has
 * read. The list checks return problems rather than throw: one for an entry that isn't known, with
 * its index, and an empty list when there is nothing to object to, so a caller can show several at
 * once. A role is a single value, so it has a guard and a message instead.
 */
import { ROLES, type Role } from '../../records/model/evidence-groups'
import type { FieldProblem } from '../../records/model/field-problem'
import type { Code, Dimension } from '../../records/model/records'
import { generalTagProblems } from './general-tags'

/**
 * JSON.stringify gives undefined for undefined itself, hence the fallback; the quotes keep the
 * string "1" apart from the number 1.
 */
const asJson = (value: unknown): string => JSON.stringify(value) ?? 'undefined'

interface Tagging {
  dimensions: readonly Dimension[]
  /** Those that a Note in its Study may carry. */
  codes: readonly Pick<Code, 'id'>[]
  had?: readonly string[]
}

export const findingTagProblems = (
  tags: unknown,
  { dimensions, codes, had }: Tagging,
): FieldProblem[] =>
  generalTagProblems(tags, {
    item: 'findings',
    dimensions,
    ...(had && { had }),
    // A topic code exists but is of the wrong kind, so code-task-end gets another message than
    // code-x, which isn't in the Codebook.
    refusal: (tag) =>
      codes.some(({ id }) => id === tag)
        ? `${tag} is a topic code; a Finding carries general tags (e.g. Insight type).`
        : `No general tag ${asJson(tag)} in the Codebook.`,
  })

/** `known` are those of the Study's plan. */
export const questionProblems = (questions: unknown, known: readonly string[]): FieldProblem[] =>
  Array.isArray(questions)
    ? questions.flatMap((id, index) =>
        known.includes(id)
          ? []
          : {
              at: ['questions', index],
              message: `No research question ${asJson(id)} in the Study's plan.`,
              fix: 'Use an `rq-` id listed under `## Research questions` in the plan.',
            },
      )
    : [{ at: ['questions'], message: 'Research questions must be a list of rq- ids.' }]

/** `counted` are the Study's Sessions that count. */
export const notApplicableProblems = (
  sessions: unknown,
  counted: readonly string[],
  study: string,
): FieldProblem[] =>
  Array.isArray(sessions)
    ? sessions.flatMap((id, index) =>
        counted.includes(id)
          ? []
          : {
              at: ['notApplicable', index],
              message: `${asJson(id)} is not a counted Session of ${study}.`,
              fix: 'List Session ids (S…) from session.yaml in the Study’s sessions/ folders; stakeholder interviews never count.',
            },
      )
    : [{ at: ['notApplicable'], message: 'Not applicable Sessions must be a list of S… ids.' }]

export const isRole = (role: unknown): role is Role => (ROLES as readonly unknown[]).includes(role)

/**
 * A null counts as a given value here, and reads as "not null".
 */
export const roleMessage = (role: unknown): string =>
  role === undefined
    ? 'An evidence role is supports or contradicts, and this one has none.'
    : `An evidence role is supports or contradicts, not ${asJson(role)}.`
