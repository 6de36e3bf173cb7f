import type { ModuleRegistry } from '../kernel/model/workspace'
import { GITATTRIBUTES_LINES, MERGE_HEADER } from '../sharing/git/git-blocks'
import {
  DERIVED_HEADER,
  DERIVED_LINES,
  MEDIA_IGNORE_HEADER,
  MEDIA_PATTERNS,
} from '../sharing/git/keep-out'
import { LFS_HEADER, LFS_LINES } from '../sharing/git/lfs-lines'
import { AGENT_FILES } from './agent-hooks'
import { skillFile } from './install-skills'
import { agentBlock } from './instruction-block'
import { AGENTS_FILE } from './model/agent-block'

const GIT_FILES = {
  '.gitignore': [DERIVED_HEADER, ...DERIVED_LINES, MEDIA_IGNORE_HEADER, ...MEDIA_PATTERNS],
  '.gitattributes': [MERGE_HEADER, ...GITATTRIBUTES_LINES, LFS_HEADER, ...LFS_LINES],
}

/**
 * What the app writes into a Workspace shared through git, by path: as long as nobody changes it.
 * Of the agents' settings only the names count.
 */
export const ownTexts = (registry: ModuleRegistry): Record<string, string> =>
  Object.assign(
    { [AGENTS_FILE]: agentBlock(registry, true), 'CLAUDE.md': '' },
    ...Object.entries(GIT_FILES).map(([path, lines]) => ({ [path]: lines.join('\n') })),
    ...AGENT_FILES.map(({ path }) => ({ [path]: '' })),
    ...registry.modules.flatMap(({ skills = {}, starterFiles = {} }) => [
      starterFiles,
      ...Object.entries(skills).map(([skill, text]) => ({ [skillFile(skill)]: text })),
    ]),
  )

/** What the app begins files with, wherever they lie: its comments there stay the app's own. */
export const fileStarts = (registry: ModuleRegistry): string[] =>
  registry.modules.flatMap(({ starterFiles = {}, fileStarts = [] }) => [
    ...Object.values(starterFiles),
    ...fileStarts,
  ])
