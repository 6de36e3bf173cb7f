/*
 * Declares research to the kernel as plain data: its entity types, folders, starter file and
 * commands. Nothing runs here apart from importing the tables; the kernel reads the object to tell
 * IDs apart and to find commands by name.
 */
import type { EntityType, Module } from '../kernel/model/module'
import { CODEBOOK_STARTER } from './codebook/starter-dimensions'
import { recordCommands } from './commands'
import { CODEBOOK_FILE } from './model/paths'

/**
 * An ID's type is told from its `idPrefix`, so prefixes must stay distinct, and case matters:
 * `S12` is a Session while `src-` starts a Document. Changing a prefix would cut existing IDs off
 * from their type. Only types with a folder of their own at the top of the Workspace name a
 * `rootFolder`.
 */
const entityTypes: EntityType[] = [
  { id: 'research.study', label: 'Study', idPrefix: 'study-', rootFolder: 'studies' },
  { id: 'research.respondent', label: 'Respondent', idPrefix: 'R', format: 'csv' },
  { id: 'research.session', label: 'Session', idPrefix: 'S' },
  { id: 'research.source', label: 'Document', idPrefix: 'src-', format: 'md' },
  { id: 'research.note', label: 'Note', idPrefix: 'note-', format: 'yaml' },
  {
    id: 'research.code',
    label: 'Code',
    idPrefix: 'code-',
    rootFolder: 'codebook',
    format: 'yaml',
  },
  {
    id: 'research.dimension',
    label: 'General tag dimension',
    idPrefix: 'dim-',
    rootFolder: 'codebook',
    format: 'yaml',
  },
  { id: 'research.dataset', label: 'Dataset', idPrefix: 'ds-' },
  { id: 'research.variable', label: 'Variable', idPrefix: 'var-', format: 'yaml' },
  { id: 'research.analysis', label: 'Analysis', idPrefix: 'an-', format: 'yaml' },
  { id: 'research.quant-result', label: 'Quant Result', idPrefix: 'qr-', format: 'yaml' },
  { id: 'research.finding', label: 'Study Finding', idPrefix: 'f-', format: 'md' },
  {
    id: 'research.insight',
    label: 'Insight',
    idPrefix: 'ins-',
    rootFolder: 'insights',
    format: 'md',
  },
]

/**
 * Everything research adds to a Workspace. Each area keeps its own table of
 * commands, validators and so on; this only joins them.
 */
export const researchModule: Module = {
  id: 'research',
  label: 'Research',
  entityTypes,
  folders: ['codebook', 'studies'],
  starterFiles: { [CODEBOOK_FILE]: CODEBOOK_STARTER },
  commands: { ...recordCommands },
}
