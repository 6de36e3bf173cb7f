/*
 * Builds the one object through which the kernel gets at research: its record types, starter
 * files, commands, validators, command line and lookups. Nearly all of it is put together once,
 * when the module loads, including the starters that need arguments, which are called here with
 * blank ones. The command tables are spread into a single object, so a key used in two of them
 * would silently keep the later one: command names have to differ across all areas. A new area
 * joins by adding its table here, and a new kind of record by a row in entityTypes.
 */
import { documentCommands } from './documents/commands'
import { GUIDE_STARTER } from './documents/plan/discussion-guide'
import { SURVEY_STARTER } from './documents/plan/survey'
import { SOURCE_HEADER } from './documents/sources/import-source'
import type { EntityType, Module } from './kernel/model/module'
import { analysisCommands } from './quant/analyses/commands'
import { datasetCommands } from './quant/datasets/commands'
import { DATASET_HEADER, SCHEMA_HEADER } from './quant/datasets/dataset-files'
import { consoleCommands } from './quant/r/console/commands'
import { starterScript } from './quant/r/starter-script'
import { CODEBOOK_FILE, RECORD_FILES } from './records/model/paths'
import { PLAN_STARTER } from './records/model/plan-starter'
import { reportCommands } from './reports/commands'
import {
  BRAND_HEADER,
  DEFAULT_BRAND_FILE,
  DEFAULT_BRAND_STARTER,
} from './reports/model/default-brand'
import { BEYOND_STARTER, TAKEAWAY_STARTER } from './reports/start-report'
import { CODEBOOK_HEADER, STUDY_CODES_HEADER } from './research/codebook/codebook-file'
import { codebookStarter } from './research/codebook/starter-dimensions'
import { recordCommands } from './research/commands'
import { evidenceVariants } from './research/evidence/variants'
import { researchSections } from './research/explorer/sections'
import { researchIndexer } from './research/index/research-indexer'
import { BOARD_HEADER } from './research/insights/board-views'
import { insightCommands } from './research/insights/commands'
import { namedOtherwise } from './research/named-otherwise'
import { describeView } from './research/navigation/describe-view'
import { locateRecord } from './research/navigation/locate'
import { NOTES_STARTER } from './research/notes/notes-file'
import { overviewCommands } from './research/overview/commands'
import { synthesisCommands } from './research/synthesis/commands'
import { researchCli } from './research-cli'
import { sessionCommands } from './sessions/commands'
import { SESSION_HEADER } from './sessions/session-file'
import { TIMED_HEADER, UNTIMED_HEADER } from './sessions/transcript/transcript-file'
import { EARLIER_VERSIONS } from './skills/earlier-versions'
import { RESEARCH_INSTRUCTIONS, SKILLS } from './skills/texts'
import { validators } from './validate'

/**
 * The id and the label are separate: `research.source` is shown as "Document" and
 * `research.finding` as "Study Finding", so a label can be reworded without touching the id.
 * Prefixes have to stay distinct, and case counts: a Session's `S` differs from `src-` and
 * `study-` only by its capital. Respondents and Sessions have a bare letter, the others end in a
 * hyphen. Codes and general tag dimensions share the root folder `codebook`, so the folder alone
 * doesn't tell them apart; `code-` and `dim-` do. A type without `format` or `rootFolder` simply
 * leaves it unset.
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
  starterFiles: {
    // Made when a Workspace is set up: every start of the tool would wait for it.
    get [CODEBOOK_FILE]() {
      // A getter runs at each read of this key, not when the module loads. Spreading starterFiles
      // or going through its entries reads the key too and so builds the starter at that moment;
      // code that only needs the file names should ask for the keys. The brand starter next to it
      // is a ready value.
      return codebookStarter()
    },
    [DEFAULT_BRAND_FILE]: DEFAULT_BRAND_STARTER,
  },
  recordFiles: RECORD_FILES,
  namedOtherwise,
  fileStarts: [
    ...[SESSION_HEADER, TIMED_HEADER, UNTIMED_HEADER, NOTES_STARTER, SOURCE_HEADER],
    ...[CODEBOOK_HEADER, STUDY_CODES_HEADER, BOARD_HEADER, DATASET_HEADER, SCHEMA_HEADER],
    ...[PLAN_STARTER, GUIDE_STARTER, SURVEY_STARTER].map((starter) => starter('')),
    starterScript({ title: '', dataset: '', others: [], column: null }),
    ...[BRAND_HEADER, TAKEAWAY_STARTER, BEYOND_STARTER],
  ],
  skills: SKILLS,
  skillVersions: EARLIER_VERSIONS,
  agentInstructions: RESEARCH_INSTRUCTIONS,
  explorerSections: researchSections,
  indexer: researchIndexer,
  commands: {
    ...recordCommands,
    ...synthesisCommands,
    ...insightCommands,
    ...overviewCommands,
    ...documentCommands,
    ...sessionCommands,
    ...reportCommands,
    ...datasetCommands,
    ...analysisCommands,
    ...consoleCommands,
  },
  validators,
  cli: researchCli,
  evidence: evidenceVariants,
  locate: locateRecord,
  describeView,
}
