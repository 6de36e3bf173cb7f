import { isMap, isSeq, type YAMLMap, type YAMLSeq } from 'yaml'
import { isMapping, openYaml, printYaml, setKey, topMap, type YamlDocument } from '../../base/yaml'
import type { ReadOnlyWorkspace, Workspace } from '../../kernel/model/workspace'
import { parsedFile } from '../../kernel/parsed-files'
import { type YamlText, yamlFile } from '../../records/files/parsed-text'
import { textOrEmpty } from '../../records/files/read-text'
import { StudyError } from '../../records/model/errors'
import { NOTES_FILE } from '../../records/model/paths'
import type { Note } from '../../records/model/records'
import { toNote } from './anchors'

export const NOTES_STARTER = `# Notes. Each \`id\` is stable: never change it. \`text\` is the note itself, \`quote\`
# the exact words said. \`tags\` are code ids from the Codebook
# (\`quillmoor codes\`).
notes: []
`

/** Of a Session, Document or Dataset folder. */
export const notesFileOf = (folder: string): string => `${folder}/${NOTES_FILE}`

const notYaml = (file: string, so: string) =>
  new StudyError(
    `${file} is not valid YAML, so ${so}. Run \`quillmoor validate ${file}\` to see where.`,
  )

const noList = (file: string) => new StudyError(`${file} must have a \`notes:\` list.`)

/** Notes files are read again and again, and rarely change. */
const notesOfText = new WeakMap<YamlText, readonly Note[]>()

/** The Notes of a file as they stand; entries that are none are passed over. */
export async function notesInFile(
  workspace: ReadOnlyWorkspace,
  file: string,
): Promise<readonly Note[]> {
  const text = await parsedFile(workspace, file, yamlFile)
  if (!text) {
    await textOrEmpty(workspace, file) // a file that is there fails with the reason
    return []
  }
  const known = notesOfText.get(text)
  if (known) return known
  if (!text.parses) throw notYaml(file, "its Notes can't be shown")
  const notes = entriesOf(text.value, file).flatMap((entry) => toNote(entry) ?? [])
  notesOfText.set(text, notes)
  return notes
}

function entriesOf(value: unknown, file: string): unknown[] {
  if (value === null) return []
  const entries = isMapping(value) ? (value.notes ?? []) : null
  if (!Array.isArray(entries)) throw noList(file)
  return entries
}

/** A notes file to change in place: what people wrote around the Notes stays. */
export class NotesDocument {
  private constructor(
    private readonly workspace: Workspace,
    readonly file: string,
    private readonly text: string,
    readonly yaml: YamlDocument,
    readonly list: YAMLSeq,
  ) {}

  static async open(workspace: Workspace, file: string): Promise<NotesDocument> {
    const text = await textOrEmpty(workspace, file)
    const yaml = openYaml(text.trim() ? text : NOTES_STARTER)
    if (!yaml) throw notYaml(file, "it can't be changed")
    const map = topMap(yaml)
    if (!map) throw noList(file)
    if ((map.get('notes') ?? null) === null) setKey(yaml, map, 'notes', yaml.createNode([]))
    const list = map.get('notes', true)
    if (!isSeq(list)) throw noList(file)
    return new NotesDocument(workspace, file, text, yaml, list)
  }

  /** Line by line, however the others are written: a merge compares Note by Note. */
  add(entry: YAMLMap): void {
    topMap(this.yaml)!.flow = false
    this.list.flow = false
    this.list.add(entry)
  }

  /** The first entry with an id, whether or not it reads as a Note. */
  entry(id: string): YAMLMap | null {
    const found = this.list.items.find((item) => isMap(item) && item.get('id') === id)
    return isMap(found) ? found : null
  }

  noteOf(entry: YAMLMap): Note | null {
    return toNote(entry.toJS(this.yaml))
  }

  /** A long quote stays on one line. */
  write(): Promise<void> {
    return this.workspace.writeFile(this.file, printYaml(this.yaml, 0), { over: this.text })
  }
}
