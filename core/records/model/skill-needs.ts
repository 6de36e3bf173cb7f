/*
 * Decides whether a skill has the input it needs, from facts that the caller has gathered. Each
 * skill has an ordered list of needs, and `missingInput` answers with the reason of the first one
 * that is missing, so the order of a list decides which message is shown. A need's `stop` text is
 * only carried along here, not read.
 */
import type { SkillFacts } from './journey'

/** An input that a skill can't do without. */
export interface SkillNeed {
  /**
   * Compare with `=== 0` or `=== false`, since an unknown fact is undefined and must not block the
   * skill.
   */
  isMissing(facts: SkillFacts): boolean
  /** Shown on the step that can't be taken yet. */
  reason(facts: SkillFacts): string
  /** What the agent says first when it is asked all the same. */
  stop: string
}

/**
 * A fixed reason is wrapped in a function, so callers can call `reason(facts)` without asking
 * which kind it is.
 */
const need = (
  isMissing: SkillNeed['isMissing'],
  reason: string | SkillNeed['reason'],
  stop: string,
): SkillNeed => ({
  isMissing,
  reason: typeof reason === 'string' ? () => reason : reason,
  stop,
})

/** `S01, S02 and 5 more`. */
function someOf(names: readonly string[]): string {
  // Four names give `S01, S02 and 2 more`; up to three are written out, so "and 1 more" can't
  // occur.
  if (names.length > 3) return `${names.slice(0, 2).join(', ')} and ${names.length - 2} more`
  // The filter drops the empty first half that a single name leaves: `S01`, not ` and S01`. Three
  // names give `S01, S02 and S03`, none an empty text.
  return [names.slice(0, -1).join(', '), ...names.slice(-1)].filter(Boolean).join(' and ')
}

const questions = need(
  (facts) => facts.questions === 0,
  'Needs research questions — write the plan first',
  'The plan has no research questions yet.',
)
/**
 * With no Session in the facts the optional chain gives undefined, which isn't false, so the need
 * counts as met.
 */
const transcript = need(
  (facts) => facts.session?.transcript === false,
  'Needs a transcript — transcribe the recording first',
  'This Session has no transcript yet.',
)
/**
 * True for 0 and for undefined alike. The needs that use it also ask for a known 0 of Notes or
 * Findings, so unknown outputs alone block nothing.
 */
const noOutputs = ({ outputs }: SkillFacts) => !outputs

/** Each skill's checks in order. A fact that isn't known never counts as missing, Quant Results apart. */
export const SKILL_NEEDS: Readonly<Record<string, readonly SkillNeed[]>> = {
  'write-plan': [],
  'write-discussion-guide': [questions],
  'write-survey': [questions],
  'take-session-notes': [transcript],
  'summarise-session': [
    transcript,
    need(
      (facts) => facts.session?.notes === 0,
      'Needs Notes — take notes first',
      'This Session has no Notes yet.',
    ),
  ],
  'synthesise-study': [
    need(
      (facts) => facts.notes === 0 && noOutputs(facts),
      'Needs Notes or Quant Results — take notes on a Session or analyse a Dataset first',
      'This Study has no Notes or Quant Results yet.',
    ),
    need(
      ({ unsummarised = [] }) => unsummarised.length > 0,
      ({ unsummarised = [] }) =>
        `Needs Session summaries — summarise ${someOf(unsummarised)} first`,
      'These Sessions have Notes but no summary yet: ',
    ),
  ],
  'suggest-codebook-from-research-questions': [questions],
  'suggest-codebook-from-transcripts': [
    need(
      (facts) => facts.transcripts === 0,
      'Needs a transcript — import a Session first',
      'This Study has no transcripts yet.',
    ),
  ],
  'write-report': [
    need(
      (facts) => facts.findings === 0 && noOutputs(facts),
      'Needs Findings or Quant Results — synthesise or analyse a Dataset first',
      'This Study has no Findings or Quant Results yet.',
    ),
  ],
  'update-insights': [
    need(
      (facts) => facts.findings === 0,
      'Needs Findings — run synthesis first',
      'There are no Study Findings yet.',
    ),
    need(
      (facts) => facts.unlinked === 0,
      'Every Finding is already in an Insight',
      'Every Study Finding is already cited by an Insight.',
    ),
  ],
  'import-past-research': [],
  hello: [],
  'analyse-dataset': [
    need(
      (facts) => facts.datasets === 0,
      'Needs a Dataset — import one first',
      'This Study has no Dataset yet.',
    ),
  ],
}

/** Why a skill can't run on these facts; null when it can. */
export function missingInput(skill: string, facts: SkillFacts): string | null {
  // A plain lookup would also find inherited keys such as `constructor`, whose value has no
  // `find`. A skill that isn't listed has no needs and gives null.
  const needs = Object.hasOwn(SKILL_NEEDS, skill) ? SKILL_NEEDS[skill] : undefined
  return needs?.find(({ isMissing }) => isMissing(facts))?.reason(facts) ?? null
}
