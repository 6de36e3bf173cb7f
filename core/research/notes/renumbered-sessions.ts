import { dirname } from '../../base/text'
import type { ReadOnlyWorkspace, Workspace } from '../../kernel/model/workspace'
import { readPass } from '../../kernel/parsed-files'
import { serially } from '../../kernel/serially'
import { insightFiles, recordFilesBelow } from '../../records/files/record-files'
import type { RenumberedSession } from '../../records/model/note-records'
import { pathForm, STUDIES, studyOfPath } from '../../records/model/paths'
import { studyFolders } from '../../records/studies/list-studies'
import { duplicateSessions, sessionFolders, sessionMeta } from '../../sessions/list-sessions'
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
  const duplicates = [...(await duplicateSessions(workspace))]
  const moments = duplicates.length > 0 ? await importMoments(workspace) : []
  for (const [folder, from] of duplicates) {
    const { imported } = await sessionMeta(workspace, folder)
    // A copy has the moment of its original, and is the researcher's to tell apart.
    const isCopy = moments.filter((moment) => moment === imported).length > 1
    if (!imported || isCopy || !own.includes(imported)) continue
    const { name, id } = await giveNewId(workspace, folder)
    const unclear = await followNumber(workspace, folder, from, id)
    renumbered.push({ name, from, to: id, unclear })
  }
  return renumbered
}

async function importMoments(workspace: Workspace): Promise<(string | undefined)[]> {
  const studies = await studyFolders(workspace)
  const folders = await Promise.all(studies.map((study) => sessionFolders(workspace, study)))
  const metas = await Promise.all(folders.flat().map((folder) => sessionMeta(workspace, folder)))
  return metas.map(({ imported }) => imported)
}

async function followNumber(
  workspace: Workspace,
  folder: string,
  from: string,
  to: string,
): Promise<RenumberedSession['unclear']> {
  const unclear: RenumberedSession['unclear'] = []
  const named = new RegExp(`(?<![\\p{L}\\p{N}])${from}(?![\\p{L}\\p{N}])`, 'gu')
  const studies = (await recordFilesBelow(workspace, STUDIES)).filter((path) =>
    WRITTEN.some((form) => form.test(path)),
  )
  const study = studyOfPath(folder)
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
        const isOwn =
          cited.size > 0 ? [...cited].every((each) => each === folder) : dirname(file) === folder
        const isOther = cited.size > 0 && !cited.has(folder)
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
