import { asMapping, type Mapping } from '../base/mapping'
import { dirname } from '../base/text'
import { readMapping } from '../base/yaml'
import type { ReadOnlyWorkspace } from '../kernel/model/workspace'
import { type Parser, parsedFile } from '../kernel/parsed-files'
import { referenceFiles } from '../records/files/record-files'
import { copyRanks, filesMentioning, mentionsReadOnce } from '../research/notes/note-lookup'

interface ListedNotes {
  ids: ReadonlySet<unknown>
  /** Under `highlights:`, what Notes were called once. */
  former: boolean
}

const listedNotes: Parser<ListedNotes> = {
  name: 'listed-notes',
  parse(text) {
    const { notes, highlights }: Mapping = readMapping(text)
    const former = notes == null
    const list = former ? highlights : notes
    const entries = Array.isArray(list) ? list : []
    return { ids: new Set(entries.map((entry) => asMapping(entry)?.id)), former }
  },
}

/**
 * Notes files whose text holds an id, in the order of the Files pane. Only
 * those are parsed: after an agent's edit there is no time for hundreds.
 */
async function filesNaming(workspace: ReadOnlyWorkspace, id: string): Promise<readonly string[]> {
  if (/^note-[0-9a-z]+$/.test(id)) return filesMentioning(workspace, id, mentionsReadOnce)
  const files = await referenceFiles(workspace)
  const texts = await Promise.all(files.map((file) => workspace.readFile(file).catch(() => '')))
  return files.filter((_, index) => texts[index]!.includes(id))
}

/** The folder of the Session, Document or Dataset that a Note is on. */
export async function noteHome(workspace: ReadOnlyWorkspace, id: string): Promise<string | null> {
  for (const file of await filesNaming(workspace, id))
    if ((await parsedFile(workspace, file, listedNotes))?.ids.has(id)) return dirname(file)
  return null
}

/** Another notes file that keeps a Note's id: the original of a copy, but not its copies. */
export async function noteElsewhere(
  workspace: ReadOnlyWorkspace,
  id: string,
  except: string,
): Promise<string | null> {
  const files = await filesNaming(workspace, id)
  if (files.length < 2) return null
  const rankOf = await copyRanks(workspace)
  for (const file of files) {
    if (file === except || rankOf(file) > rankOf(except)) continue
    const listed = await parsedFile(workspace, file, listedNotes)
    if (listed?.ids.has(id) && !listed.former) return file
  }
  return null
}
