import type { SkillInfo } from '../../core/kernel/model/skills'
import { studyOf } from '../../core/records/model/paths'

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
