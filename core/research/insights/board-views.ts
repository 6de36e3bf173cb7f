/*
 * Keeps the saved views of the Insight board as YAML files. Reading is lenient and reports what is
 * wrong beside usable settings, while saving refuses wrong settings with a BoardError. Saving
 * checks the input, joins it with what the file says by now, writes it and reads the view back.
 * Changes to files run inside serially, and a write passes the text it started from as over. A
 * view's id is its file name without the extension.
 */
import { isScalar, isSeq } from 'yaml'
import {
  asChoice,
  asChoices,
  asFields,
  asIds,
  asList,
  asProse,
  type Ways,
} from '../../base/join/join-fields'
import { basename, compareNames, compareTitles, freeName, sameText, slugify } from '../../base/text'
import {
  type Mapping,
  printYaml,
  readYamlWithLines,
  setKey,
  topMap,
  writeYaml,
} from '../../base/yaml'
import type { ReadOnlyWorkspace, Workspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile, readPass } from '../../kernel/parsed-files'
import { serially } from '../../kernel/serially'
import { openMapping } from '../../records/files/open-mapping'
import { textOrEmpty } from '../../records/files/read-text'
import { boardViewFile, defaultSpec, parseBoardView } from '../../records/model/board-view'
import { withoutCopies } from '../../records/model/copy-names'
import { BoardError } from '../../records/model/errors'
import type { BoardFilters, BoardSpec, BoardView } from '../../records/model/insight-records'
import { joinedFields } from '../../records/model/joined-fields'
import { BOARD_VIEWS_AREA, VIEW_PATH } from '../../records/model/paths'
import { readDimensions } from '../codebook/codebook-file'

export const BOARD_HEADER = `# A saved Insight board view. groupBy: a general tag dimension (dim-…) or status;
# sort: impact, studies, sessions or latest; filters narrow the Insights shown.`

/**
 * Reports the first YAML error and leaves the settings themselves to parseBoardView.
 */
const viewParser: Parser<{ value: unknown; problems: string[] }> = {
  name: 'board-view',
  parse(text) {
    const { value, problems } = readYamlWithLines(text)
    const [first] = problems
    return { value, problems: first ? [`The file doesn't parse: ${first.message}`] : [] }
  },
}

/**
 * For example, insights/views/pain-points.yaml has the id 'pain-points'.
 */
export const boardViewId = (file: string): string => basename(file).replace(/\.ya?ml$/, '')

export const boardViewFiles = async (workspace: ReadOnlyWorkspace): Promise<string[]> =>
  withoutCopies(
    (await workspace.list(BOARD_VIEWS_AREA))
      .filter(({ kind, path }) => kind === 'file' && VIEW_PATH.test(path))
      .map(({ path }) => path),
  )

/** A view with wrong settings is listed too, with what is wrong. */
export const listBoardViews = (workspace: Workspace): Promise<BoardView[]> =>
  readPass(workspace, async () => {
    // Settings a file leaves out or gets wrong come from this default, which depends on the
    // dimensions in the codebook. It is read once for all the files.
    const fallback = defaultSpec(await readDimensions(workspace, 'insights'))
    const files = await boardViewFiles(workspace)
    const views = await Promise.all(
      files.map(async (file) => {
        const read = await parsedFile(workspace, file, viewParser)
        // A view without a usable name goes by its id, so it can still be listed and picked.
        const { name, spec, problems } = parseBoardView(read?.value, fallback)
        const id = boardViewId(file)
        return {
          id,
          file,
          name: name ?? id,
          ...spec,
          problems: [...(read?.problems ?? []), ...problems.map(({ message }) => message)],
        }
      }),
    )
    // Two views may share a name. The id then decides, which keeps their order steady.
    return views.sort((a, b) => compareTitles(a.name, b.name) || compareNames(a.id, b.id))
  })

const unknownView = (id: string) => new BoardError(`No saved view ${id} in ${BOARD_VIEWS_AREA}.`)

/**
 * Goes through the whole list, so a single view gets the same defaults and problems as a listed
 * one.
 */
export async function readBoardView(workspace: Workspace, id: string): Promise<BoardView> {
  const view = (await listBoardViews(workspace)).find((each) => sameText(each.id, id))
  if (!view) throw unknownView(id)
  return view
}

type NamedSpec = BoardSpec & { name: string }

/**
 * How each setting is joined when two people changed it. Statuses are joined as a list: one person
 * picking 'draft' and the other 'validated' ends with both.
 */
const VIEW_WAYS: Ways<NamedSpec> = {
  name: asProse,
  layout: asChoice,
  groupBy: asChoice,
  sort: asChoice,
  filters: asFields<BoardFilters>({
    tags: asIds,
    studies: asIds,
    statuses: asList((status) => status),
    attributes: asChoices,
  }),
}

/**
 * Without an id this makes a new file, with one it changes that view. The last argument is the
 * view as the caller opened it: comparing against it tells the caller's own changes from settings
 * merely passed along.
 */
export async function saveBoardView(
  workspace: Workspace,
  name: string,
  spec: BoardSpec,
  id?: string,
  from: Partial<NamedSpec> = {},
): Promise<BoardView> {
  // The name and the settings are checked at run time as well, so a wrong type ends in a
  // BoardError or a default rather than a crash.
  const title = typeof name === 'string' ? name.trim() : ''
  if (!title) throw new BoardError('A view needs a name.')
  const { layout, groupBy, sort, filters } = spec ?? {}
  // The settings say statuses where the file says status, and parseBoardView expects the file's
  // form.
  const { statuses, ...others } = filters ?? {}
  const checked = parseBoardView({
    layout,
    groupBy,
    sort,
    filters: { ...others, status: statuses },
  })
  if (checked.problems[0]) throw new BoardError(checked.problems[0].message)
  // Choosing the file, reading it and writing it stay in one turn. Otherwise two saves could pick
  // the same free name, or one could overwrite the other's change.
  const saved = await serially(workspace, async () => {
    const file = id ? await existingFile(workspace, id) : await newFile(workspace, title)
    const old = await textOrEmpty(workspace, file)
    const now = id ? await readBoardView(workspace, id) : {}
    const changes = { name: title, ...checked.spec }
    // Later spreads win: the new settings, then what the file says now, then the joined fields.
    // For a new view the middle part is empty.
    const joined = { ...changes, ...now, ...joinedFields(VIEW_WAYS, from, changes, now) }
    const settings = boardViewFile(joined.name, joined)
    // A file with text is edited in place, while a new or blank one is written whole under the
    // header.
    const text = old.trim() ? changedView(old, file, settings) : writeYaml(settings, BOARD_HEADER)
    await workspace.writeFile(file, text, { over: old })
    return boardViewId(file)
  })
  return readBoardView(workspace, saved)
}

/** Comments and other keys that people keep in the file stay. */
function changedView(text: string, file: string, settings: Mapping): string {
  const document = openMapping(text, file)
  for (const key of ['name', 'layout', 'groupBy', 'sort', 'filters'])
    setKey(document, topMap(document)!, key, settings[key])
  return printYaml(document)
}

/** Saved views name Studies by their folder: they follow one that got another. */
export const followRenamedStudy = (workspace: Workspace, from: string, to: string): Promise<void> =>
  serially(workspace, async () => {
    for (const file of await boardViewFiles(workspace)) {
      const text = await textOrEmpty(workspace, file)
      // A plain text search passes over files that can't name the Study. Files that don't parse
      // are left as they are, so one broken view doesn't stop the rename.
      if (!text.includes(basename(from)) || viewParser.parse(text).problems.length > 0) continue
      const document = openMapping(text, file)
      const studies = document.getIn(['filters', 'studies'])
      const items = isSeq(studies) ? studies.items.filter(isScalar) : []
      // People may write the full path or just the folder name. Each entry keeps its form: for
      // studies/a moved to studies/chats, 'a' becomes 'chats' and 'studies/a' becomes
      // 'studies/chats'.
      const named = items.filter(({ value }) => value === from || value === basename(from))
      for (const item of named) item.value = item.value === from ? to : basename(to)
      // Files that don't name the Study aren't rewritten, which keeps their layout and adds no
      // needless change.
      if (named.length > 0) await workspace.writeFile(file, printYaml(document), { over: text })
    }
  })

async function existingFile(workspace: Workspace, id: string): Promise<string> {
  const file = `${BOARD_VIEWS_AREA}/${id}.yaml`
  // The form is checked first: an id must not lead to another file.
  if (!VIEW_PATH.test(file) || !(await workspace.exists(file))) throw unknownView(id)
  return file
}

async function newFile(workspace: Workspace, title: string): Promise<string> {
  // A title that leaves nothing for a file name becomes 'view'. With pain-points taken, the next
  // 'Pain points' is saved as pain-points-2.
  const taken = (await boardViewFiles(workspace)).map(boardViewId)
  return `${BOARD_VIEWS_AREA}/${freeName(slugify(title) || 'view', taken)}.yaml`
}

/** History keeps the file. */
export const deleteBoardView = (workspace: Workspace, id: string): Promise<void> =>
  serially(workspace, async () => workspace.remove((await readBoardView(workspace, id)).file))
