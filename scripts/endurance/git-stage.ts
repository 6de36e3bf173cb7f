import type { GitMember } from './git-member'
import type { Random } from './random'

export interface Stage {
  ana: GitMember
  ben: GitMember
  random: Random
  /** Somebody else joins the team. */
  join(name: string): Promise<GitMember>
}

/** Something that happens to a team, up to the Syncs at its end; gives which clashes are real. */
export type Scene = (stage: Stage) => Promise<unknown>

export const NAMES = ['First use', 'First days', 'Onboarding again', 'New people']
export const RENAMED = /study\.yaml: name/i
export const DELETED = /: deleted-/
export const EITHER = new RegExp(`${RENAMED.source}|${DELETED.source}`, 'i')
export const NONE = /$^/

/** One member's Syncs until there is nothing left to decide. */
export async function settle(member: GitMember, expected: RegExp): Promise<string | null> {
  for (let tries = 0; tries < 4; tries++) {
    const result = await member.sync()
    if (result.ok) return null
    if (result.kind !== 'merge') return result.message
    await member.decide(expected)
  }
  return 'It never ends'
}
