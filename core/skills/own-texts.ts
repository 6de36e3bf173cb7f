import type { ModuleRegistry } from '../kernel/model/workspace'
import { skillFile } from './install-skills'
import { AGENTS_FILE, agentBlock } from './instruction-block'

/** What the app writes into a Workspace shared through git, by path: as long as nobody changes it. */
export const ownTexts = (registry: ModuleRegistry): Record<string, string> =>
  Object.assign(
    { [AGENTS_FILE]: agentBlock(registry, true) },
    ...registry.modules.flatMap(({ skills = {}, starterFiles = {} }) => [
      starterFiles,
      ...Object.entries(skills).map(([skill, text]) => ({ [skillFile(skill)]: text })),
    ]),
  )
