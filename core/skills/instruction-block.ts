import { linesFor } from '../base/text'
import type { ModuleRegistry } from '../kernel/model/workspace'
import { GIT_INSTRUCTIONS, INSTRUCTIONS } from './texts'
import { readOrNull, writeOwn } from './workspace-writes'

/** What all agents read first. The researcher may write in it, outside the app's block. */
export const AGENTS_FILE = 'AGENTS.md'

export const START_MARKER =
  '<!-- quillmoor:start (kept up to date by the app; add your own text outside this block) -->'
export const END_MARKER = '<!-- quillmoor:end -->'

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
  const start = text?.indexOf(START_MARKER) ?? -1
  const end = text?.indexOf(END_MARKER, start) ?? -1
  if (text === null || start < 0 || end < 0) return false
  const after = text.slice(end + END_MARKER.length).replace(/^\r?\n/, '')
  const renewed = text.slice(0, start) + linesFor(text, block) + after
  return renewed !== text && writeOwn(root, AGENTS_FILE, renewed)
}
