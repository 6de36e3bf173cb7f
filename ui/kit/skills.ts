import type { SkillInfo } from '../../core/kernel/model/skills'
import { studyOf } from '../../core/records/model/paths'

/** The skill that the introduction's "Say hello" types into the agent. */
export const HELLO_SKILL = 'hello'

/** Before these run, a shared Workspace tells who else is at work in the Study. */
export const STUDY_WIDE_SKILLS: readonly string[] = [
  'synthesise-study',
  'suggest-codebook-from-research-questions',
  'suggest-codebook-from-transcripts',
  'write-report',
  'update-insights',
]

/** What starts a skill in an agent's input; the researcher adds to it and presses Return. */
export const skillPrompt = (
  { name, path, linked }: Pick<SkillInfo, 'name' | 'path' | 'linked'>,
  agent: string,
): string => (agent === 'claude' && linked ? `/${name} ` : `Follow the skill in ${path}: `)

/** The Study folder that a skill's context is about, if any. */
export const contextStudy = (context: string): string | null =>
  studyOf(context.replace(/^"(.*)"$/s, '$1'))

/** The data type of a skill dragged onto the terminal. */
export const SKILL_MIME = 'application/x-quillmoor-skill'

/** What such a drag carries, as JSON. */
export interface DraggedSkill {
  /** A skill's name or path. */
  skill: string
  context?: string
}
