import { inGroups } from '../base/in-groups'
import { asMapping, type Mapping } from '../base/mapping'
import { dirname } from '../base/text'
import { readMapping } from '../base/yaml'
import type { ReadOnlyWorkspace } from '../kernel/model/workspace'
import { type Parser, parsedFile, sharedInPass } from '../kernel/parsed-files'
import { yamlFile } from '../records/files/parsed-text'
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

/**
 * The folder of the Session, Document or Dataset that a Note is on. Undefined while its file may be one that
 * can't be read: an agent that is told of a mistake takes the researcher's evidence off.
 */
export async function noteHome(
  workspace: ReadOnlyWorkspace,
  id: string,
): Promise<string | null | undefined> {
  const files = await filesNaming(workspace, id)
  for (const file of files)
    if ((await parsedFile(workspace, file, listedNotes))?.ids.has(id)) return dirname(file)
  for (const file of files)
    if ((await parsedFile(workspace, file, yamlFile))?.parses === false) return undefined
  return (await hasClosedNotes(workspace)) ? undefined : null
}

/** Whether there are Notes without permission to read them. */
const hasClosedNotes = (workspace: ReadOnlyWorkspace): Promise<boolean> =>
  sharedInPass(workspace, 'closed-notes', async () => {
    const isClosed = await inGroups(await referenceFiles(workspace), (file) =>
      workspace.readFile(file).then(
        () => false,
        ({ code }) => code === 'EACCES' || code === 'EPERM',
      ),
    )
    return isClosed.includes(true)
  })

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
