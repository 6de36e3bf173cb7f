/*
 * Changes single keys of a Document's `source.yaml` and answers with the record read anew. Each
 * exported setter hands `edit` a function from the title and stakeholder on file to the keys to
 * set; `edit` finds the folder, reads the text, applies those keys and writes. Reading, changing
 * and writing run as one step under `serially`. The setters check their values inside that
 * function, so a refused one throws before the write and leaves the file as it was.
 */
import { basename } from '../../base/text'
import { openYaml, printYaml, setKey, topMap, writeYaml } from '../../base/yaml'
import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { textOrEmpty } from '../../records/files/read-text'
import { SourceError } from '../../records/model/errors'
import { joinedText } from '../../records/model/joined-fields'
import { SOURCE_FILE, type SourceRecord } from '../model/source'
import { SOURCE_HEADER } from './import-source'
import { readSource } from './list-sources'
import { checkDate, checkKind, stakeholderOf } from './source-fields'
import { parseSource } from './source-file'

type Written = Pick<SourceRecord, 'title' | 'stakeholder'>

/**
 * Sets keys of a `source.yaml`, whose comments and order stay; undefined removes one. `change` goes by
 * the very text that it is written over: another program may have corrected it a moment ago.
 */
const edit = (
  workspace: Workspace,
  ref: string,
  change: (written: Written) => Record<string, string | undefined>,
): Promise<SourceRecord> =>
  serially(workspace, async () => {
    const { folder } = await readSource(workspace, ref)
    const file = `${folder}/${SOURCE_FILE}`
    const text = await textOrEmpty(workspace, file)
    // The folder's name stands in for a missing title, as it does in the record that `readSource`
    // gives.
    const { title, stakeholder } = parseSource(text)
    const written = { title: title ?? basename(folder), stakeholder }
    // Empty text has no map to set keys in, so it starts from the header and a title: setting a
    // date on an empty file writes the title too.
    const document = openYaml(text || writeYaml({ title: written.title }, SOURCE_HEADER, 0))
    const map = document && topMap(document)
    if (!document || !map)
      throw new SourceError(
        `${file} is not valid YAML. Run \`quillmoor validate ${file}\` to see where.`,
      )
    for (const [key, value] of Object.entries(change(written))) setKey(document, map, key, value)
    await workspace.writeFile(file, printYaml(document, 0), { over: text })
    // By folder, since a `ref` that is an id would have the Documents of all Studies looked
    // through again.
    return readSource(workspace, folder)
  })

/** Its folder keeps its name. */
export const renameSource = (
  workspace: Workspace,
  ref: string,
  title: string,
  from?: string,
): Promise<SourceRecord> =>
  edit(workspace, ref, (written) => {
    // A value that is not a string counts as blank here and is refused below.
    const trimmed = typeof title === 'string' ? title.trim() : ''
    if (!trimmed) throw new SourceError('A Document needs a title.')
    return { title: joinedText(from, trimmed, written.title) }
  })

/** Without a stakeholder given, the Document keeps the one it has; null removes it. */
export const setSourceKind = (
  workspace: Workspace,
  ref: string,
  kind: string,
  stakeholder?: string | null,
  from?: string | null,
): Promise<SourceRecord> =>
  edit(workspace, ref, (written) => {
    const checked = checkKind(kind)
    const now = written.stakeholder ?? ''
    // Undefined takes the name on file; null becomes blank, which `stakeholderOf` turns into null
    // and the next step into a removed key.
    const named =
      stakeholder === undefined ? now : joinedText(from ?? undefined, stakeholder ?? '', now)
    // A kind other than `stakeholder-notes` drops the name on file: changing to `desk-research`
    // removes the `stakeholder` key.
    return { kind: checked, stakeholder: stakeholderOf(checked, named) ?? undefined }
  })

/**
 * Undefined, null or an empty date removes the key. The record then shows the day of `imported`,
 * which `parseSource` falls back to.
 */
export const setSourceDate = (
  workspace: Workspace,
  ref: string,
  date?: string | null,
): Promise<SourceRecord> => edit(workspace, ref, () => ({ date: checkDate(date) ?? undefined }))
