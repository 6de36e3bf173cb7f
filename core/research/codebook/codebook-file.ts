import { isMapping, readYaml, writeYaml } from '../../base/yaml'
import type { ReadOnlyWorkspace, Workspace } from '../../kernel/model/workspace'
import { parsedFile, sharedInPass } from '../../kernel/parsed-files'
import { textOrEmpty } from '../../records/files/read-text'
import { TASK_CODES, withHighlights } from '../../records/model/built-in-codes'
import { StudyError } from '../../records/model/errors'
import type { ItemType } from '../../records/model/general-tag-rules'
import { CODEBOOK_FILE, STUDY_CODEBOOK } from '../../records/model/paths'
import { type Code, type Dimension, type Study, studyRef } from '../../records/model/records'
import { readStudy, studyFolders } from '../../records/studies/list-studies'
import {
  type CodeEntry,
  codeOf,
  type DimensionEntry,
  dimensionOf,
  parseCodeEntries,
  parseDimensionEntries,
} from './codebook-entries'
import { editedCodebook } from './edited-codebook'

/** One codebook file as read. Entries are what gets written back, records what callers see. */
export interface CodebookFile {
  path: string
  /** Empty without a file. */
  text: string
  /** Null for the shared Codebook. */
  study: Study | null
  entries: CodeEntry[]
  codes: Code[]
  /** Only in the shared Codebook; the record at a position belongs to the entry there. */
  dimensionEntries: DimensionEntry[]
  /** Highlights comes last and has no entry. */
  dimensions: Dimension[]
  /** It holds something that reading left out as a whole, so it mustn't be written anew. */
  broken: boolean
}

export const CODEBOOK_HEADER = `# The shared Codebook. Notes refer to codes by id, so never change an id:
# rename by editing \`name\`. Colours: cat-1 … cat-6. Reserved task codes
# (code-task-start, code-task-end, code-task-success, code-task-fail) are built in.
# \`dimensions\` are general tags: each value is a code too, so it goes in the
# same \`tags:\` list. \`select: one\` allows one value per item; \`appliesTo\` lists
# the items it is for (notes, summaries, findings, insights).`

export const STUDY_CODES_HEADER =
  '# Codes only this Study uses; they extend the shared Codebook in codebook/codebook.yaml.'

export const sharedCodebookText = (codes: CodeEntry[], dimensions: DimensionEntry[]): string =>
  writeYaml({ codes, dimensions }, CODEBOOK_HEADER)

const isListOrNone = (value: unknown) => value == null || Array.isArray(value)

const codebookParser = {
  name: 'codebook',
  parse(text: string) {
    const value = readYaml(text)
    return {
      text,
      broken:
        value !== null &&
        !(isMapping(value) && isListOrNone(value.codes) && isListOrNone(value.dimensions)),
      entries: parseCodeEntries(value),
      dimensionEntries: parseDimensionEntries(value),
    }
  },
}
type ParsedCodebook = ReturnType<typeof codebookParser.parse>

/** What can't be read counts as empty too, but as one that mustn't be replaced. */
async function parsedCodebook(workspace: ReadOnlyWorkspace, path: string): Promise<ParsedCodebook> {
  const parsed = await parsedFile(workspace, path, codebookParser)
  if (parsed) return parsed
  const text = await textOrEmpty(workspace, path).catch(() => null)
  return { text: '', broken: text !== '', entries: [], dimensionEntries: [] }
}

export const readSharedCodebook = (workspace: ReadOnlyWorkspace): Promise<CodebookFile> =>
  sharedInPass(workspace, 'shared-codebook', async () => {
    const file = await parsedCodebook(workspace, CODEBOOK_FILE)
    return {
      ...file,
      path: CODEBOOK_FILE,
      study: null,
      codes: file.entries.map((entry, position) => codeOf(entry, position, null)),
      dimensions: structuredClone(withHighlights(file.dimensionEntries.map(dimensionOf))),
    }
  })

export async function readStudyCodebook(
  workspace: ReadOnlyWorkspace,
  study: Study,
): Promise<CodebookFile> {
  const path = `${study.path}/${STUDY_CODEBOOK}`
  const file = await parsedCodebook(workspace, path)
  const { entries } = file
  return {
    ...file,
    path,
    study,
    codes: entries.map((entry, position) => codeOf(entry, position, studyRef(study))),
    dimensionEntries: [],
    dimensions: [],
  }
}

/** The shared Codebook, then every Study's, in the order of their folders. */
export async function readCodebookFiles(workspace: ReadOnlyWorkspace): Promise<CodebookFile[]> {
  const folders = await studyFolders(workspace)
  return Promise.all([
    readSharedCodebook(workspace),
    ...folders.map(async (folder) =>
      readStudyCodebook(workspace, await readStudy(workspace, folder)),
    ),
  ])
}

/** General tag dimensions, Highlights last; with a kind of item only those made for it. */
export async function readDimensions(
  workspace: ReadOnlyWorkspace,
  item?: ItemType,
): Promise<Dimension[]> {
  const { dimensions } = await readSharedCodebook(workspace)
  return item ? dimensions.filter(({ appliesTo }) => appliesTo.includes(item)) : dimensions
}

/** What a Note of this Study may be tagged with, general tags last. */
export const codesFor = (workspace: ReadOnlyWorkspace, studyFolder: string): Promise<Code[]> =>
  sharedInPass(workspace, `codes-for\0${studyFolder}`, async () => {
    const [shared, own] = await Promise.all([
      readSharedCodebook(workspace),
      readStudy(workspace, studyFolder).then((study) => readStudyCodebook(workspace, study)),
    ])
    const general = shared.dimensions.filter(({ appliesTo }) => appliesTo.includes('notes'))
    const values = general.flatMap((dimension) => dimension.values)
    return [...TASK_CODES, ...shared.codes, ...own.codes, ...values]
  })

/**
 * Whether the codes that a Study can use are known. While somebody mends the Codebook, no tag is a mistake:
 * an agent that is told so takes the researcher's tags off.
 */
export async function knowsCodes(
  workspace: ReadOnlyWorkspace,
  studyFolder?: string,
): Promise<boolean> {
  const shared = await readSharedCodebook(workspace)
  if (shared.broken || studyFolder === undefined) return !shared.broken
  return !(await readStudyCodebook(workspace, await readStudy(workspace, studyFolder))).broken
}

/** Before anything else is changed: a broken file would be replaced by what little was read of it. */
export function checkWritable(file: Pick<CodebookFile, 'path' | 'broken'>): void {
  if (file.broken) {
    throw new StudyError(`${file.path} doesn't parse. Fix it first (quillmoor validate).`)
  }
}

/** The file's lists as given; a new file opens with lines that explain it. */
export async function writeCodebook(
  workspace: Workspace,
  { path, text, study, ...file }: CodebookFile,
  { entries = file.entries, dimensions = file.dimensionEntries } = {},
): Promise<void> {
  checkWritable({ path, ...file })
  const lists = study ? { codes: entries } : { codes: entries, dimensions }
  const header = study ? STUDY_CODES_HEADER : CODEBOOK_HEADER
  const changed = text.trim() ? editedCodebook(text, path, lists) : writeYaml(lists, header)
  await workspace.writeFile(path, changed, { over: text })
}
