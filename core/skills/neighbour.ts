/*
 * Bundles the set-up functions into one object typed by the kernel, so the compiler checks them
 * against `SetUpNeighbour`.
 */
import type { SetUpNeighbour } from '../kernel/neighbours'
import { migrateLegacyWorkspace } from './legacy-migration'
import { builtInSkillText, listSkills, resetSkill } from './list-skills'
import { scaffold } from './scaffold'

export const setUp: SetUpNeighbour = {
  migrateLegacyWorkspace,
  scaffold,
  listSkills,
  builtInSkillText,
  resetSkill,
}
