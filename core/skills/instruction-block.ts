import type { ModuleRegistry } from '../kernel/model/workspace'
import { AGENTS_FILE, END_MARKER, START_MARKER, withBlock } from './model/agent-block'
import { GIT_INSTRUCTIONS, INSTRUCTIONS } from './texts'
import { readOrNull, writeOwn } from './workspace-writes'

/** The line of the instructions in whose place each module's folders are listed. */
const FOLDERS = '<!-- module folders -->'

export function agentInstructions(registry: ModuleRegistry, git: boolean): string {
  const folders = registry.modules.flatMap(({ label, folders }) =>
    folders.map((folder) => `- \`${folder}/\`: ${label}`),
  )
  const sections = [
    INSTRUCTIONS.replace(`${FOLDERS}\n`, () => folders.map((line) => `${line}\n`).join('')),
    git ? GIT_INSTRUCTIONS : '',
    ...registry.modules.map((module) => module.agentInstructions ?? ''),
  ]
  return sections
    .map((section) => section.trim())
    .filter(Boolean)
    .join('\n\n')
}

export const agentBlock = (registry: ModuleRegistry, git: boolean): string =>
  `${START_MARKER}\n${agentInstructions(registry, git)}\n${END_MARKER}\n`

/** Renews the block where it stands; without both markers the file is the researcher's. */
export async function refreshAgentBlock(root: string, block: string): Promise<boolean> {
  const text = await readOrNull(root, AGENTS_FILE)
  const renewed = text && withBlock(text, block)
  return Boolean(renewed) && renewed !== text && writeOwn(root, AGENTS_FILE, renewed!)
}
