import { comparePlain, dirname } from '../../base/text'
import type { ReadOnlyWorkspace, Workspace } from '../../kernel/model/workspace'
import { readPass } from '../../kernel/parsed-files'
import { serially } from '../../kernel/serially'
import { insightFiles, recordFilesBelow } from '../../records/files/record-files'
import type { RenumberedSession } from '../../records/model/note-records'
import { pathForm, STUDIES, studyOfPath } from '../../records/model/paths'
import { studyFolders } from '../../records/studies/list-studies'
import { duplicateSessions, sessionFolders, sessionMeta } from '../../sessions/list-sessions'
import type { SessionRecord } from '../../sessions/model/session'
import { replaceSharedId } from '../../sessions/session-details'
import { giveNewId } from './copied-session'
import { filesMentioning } from './note-lookup'

/** Texts that people write; what a Document or a transcript says was said by others. */
const WRITTEN = [
  'studies/*/plan/*.md',
  'studies/*/reports/*/report.md',
  'studies/*/sessions/*/summary.md',
  'studies/*/synthesis/summary.md',
  'studies/*/synthesis/findings/*.md',
].map(pathForm)

/** With the lines that it goes on in. */
const NOT_APPLICABLE = /^notApplicable:.*(?:\n(?:[ \t]|-[ \t]).*)*/m

/**
 * Two people who each import a Session give both the same number. The later one gets another where it
 * was imported: there `own` has the moment. Sentences that cite only that Session follow;
 * where it isn't certain which of the two they mean, they are handed back.
 */
export async function renumberSessions(
  workspace: Workspace,
  own: readonly string[],
): Promise<RenumberedSession[]> {
  const renumbered: RenumberedSession[] = []
  const duplicates = await duplicateSessions(workspace)
  const imports = duplicates.size > 0 ? await foldersByImport(workspace) : []
  for (const [imported, folders] of imports) {
    const from = duplicates.get(folders[0]!)
    // Beside the Session that it was made of, a copy is the researcher's to tell apart.
    if (!from || !own.includes(imported) || folders.some((each) => duplicates.get(each) !== from))
      continue
    const { name, id } = await giveNumber(workspace, folders)
    const unclear = await followNumber(workspace, folders, from, id)
    renumbered.push({ name, from, to: id, unclear })
  }
  return renumbered
}

/** Folders of Sessions by the moment of their import, the first first; a copy shares its original's. */
async function foldersByImport(workspace: Workspace): Promise<[string, string[]][]> {
  const studies = await studyFolders(workspace)
  const folders = await Promise.all(studies.map((study) => sessionFolders(workspace, study)))
  const found = new Map<string, string[]>()
  for (const folder of folders.flat()) {
    const { imported } = await sessionMeta(workspace, folder)
    if (imported) found.set(imported, [...(found.get(imported) ?? []), folder])
  }
  return [...found].sort(([one], [other]) => comparePlain(one, other))
}

/** Copies of it go on as such, with the same Notes: it is still up to the researcher what becomes of them. */
async function giveNumber(
  workspace: Workspace,
  [folder, ...copies]: readonly string[],
): Promise<SessionRecord> {
  if (copies.length === 0) return giveNewId(workspace, folder!)
  const session = await replaceSharedId(workspace, folder!)
  for (const copy of copies) await replaceSharedId(workspace, copy, session.id)
  return session
}

async function followNumber(
  workspace: Workspace,
  folders: readonly string[],
  from: string,
  to: string,
): Promise<RenumberedSession['unclear']> {
  const unclear: RenumberedSession['unclear'] = []
  const isRenumbered = (folder: string) => folders.includes(folder)
  const named = new RegExp(`(?<![\\p{L}\\p{N}])${from}(?![\\p{L}\\p{N}])`, 'gu')
  const studies = (await recordFilesBelow(workspace, STUDIES)).filter((path) =>
    WRITTEN.some((form) => form.test(path)),
  )
  const study = studyOfPath(folders[0]!)
  const beside = await Promise.all(
    (await sessionFolders(workspace, study)).map((each) => sessionMeta(workspace, each)),
  )
  const isOtherBeside = beside.some(({ id }) => id === from)
  for (const file of [...studies, ...(await insightFiles(workspace))])
    await serially(workspace, async () => {
      const text = await workspace.readFile(file)
      if (text.search(named) < 0) return
      const front = /^---\n[\s\S]*?\n---\n/.exec(text)?.[0] ?? ''
      const whole = await sessionsCited(workspace, front)
      const lines: string[] = []
      const open: string[] = []
      for (const line of text.slice(front.length).split('\n')) {
        const own = await sessionsCited(workspace, line)
        const cited = own.size > 0 ? own : whole
        const isOwn = cited.size > 0 ? [...cited].every(isRenumbered) : isRenumbered(dirname(file))
        const isOther = cited.size > 0 && ![...cited].some(isRenumbered)
        if (line.search(named) >= 0 && !isOwn && !isOther) open.push(line.trim())
        lines.push(isOwn ? line.replace(named, to) : line)
      }
      // A Finding marks Sessions of its own Study only.
      const marked = front.replace(NOT_APPLICABLE, (mark) => {
        if (studyOfPath(file) !== study || mark.search(named) < 0) return mark
        if (!isOtherBeside) return mark.replace(named, to)
        open.push(mark.replace(/\s+/g, ' '))
        return mark
      })
      unclear.push(...open.map((line) => ({ file, line })))
      const next = marked + lines.join('\n')
      if (next !== text) await workspace.writeFile(file, next, { over: text })
    })
  return unclear
}

/** Folders of the Sessions whose Notes a text cites. */
const sessionsCited = (workspace: ReadOnlyWorkspace, text: string): Promise<Set<string>> =>
  readPass(workspace, async () => {
    const ids = text.match(/note-[0-9a-z]+/g) ?? []
    const files = await Promise.all(ids.map((id) => filesMentioning(workspace, id)))
    return new Set(files.flatMap(([first]) => first ?? []).map(dirname))
  })
