import type { FeedLine } from '../../../core/kernel/model/team'
import type { IncomingSummary } from '../../../core/sharing/model/git-sync'
import { ago, names, type Teammate, where } from '../presence/presence'

/** Before these run, a shared Workspace tells who else is at work in the Study. */
export const STUDY_WIDE_SKILLS: readonly string[] = [
  'synthesise-study',
  'suggest-codebook-from-research-questions',
  'suggest-codebook-from-transcripts',
  'write-report',
  'update-insights',
]

/** A teammate's agent counts as at work in a Study for this long after its last change there. */
const RECENT_AGENT_MS = 30 * 60_000

/** Who else is at work in a Study. */
export interface StudyWarning {
  who: string
  people: number
  lines: string[]
  /** Some of their changes haven't been pulled yet. */
  pull: boolean
}

export interface TeamNow {
  others: readonly Teammate[]
  changes: readonly FeedLine[]
  incoming: readonly IncomingSummary[]
  now: number
}

/** Null when nobody is. */
export function studyWarning(study: string, team: TeamNow): StudyWarning | null {
  const { now } = team
  const others = team.others.filter((each) => each.study === study)
  const agents = team.changes.filter(
    (each) => each.agent && each.study === study && now - each.at <= RECENT_AGENT_MS,
  )
  const incoming = team.incoming.filter(({ studies }) => studies.includes(study))
  const people = new Set([...others, ...agents, ...incoming].map(({ name }) => name))
  if (people.size === 0) return null
  return {
    who: names([...people]),
    people: people.size,
    lines: [
      ...others.map(
        (each) => `${each.name} has ${each.view ? where(each) : 'it'} open · ${ago(each.at, now)}`,
      ),
      ...agents.map(
        ({ name, what, place, at }) =>
          `${name}’s agent changed ${what}${place && ` in ${place}`} · ${ago(at, now)}`,
      ),
      ...incoming.map(
        ({ name, at }) => `${name} has changes in this Study you haven’t pulled · ${ago(at, now)}`,
      ),
    ],
    pull: incoming.length > 0,
  }
}
