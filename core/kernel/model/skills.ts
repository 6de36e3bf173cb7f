/** Where Claude Code looks for skills: a link to the folder that holds them, made by the app. */
export const CLAUDE_SKILLS = '.claude/skills'
export const SKILLS_LINK = '../skills'

/** A skill installed in the Workspace. */
export interface SkillInfo {
  name: string
  title: string
  description: string
  path: string
  builtIn: boolean
  /** Whether Claude Code knows it by its name: not on a disk without links, such as a USB stick's. */
  linked: boolean
  /** `update`: changed by hand, and the app has a newer text than the one installed. */
  edited?: 'edited' | 'update'
}
