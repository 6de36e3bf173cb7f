/*
 * Reads Studies from the folders under `studies/`. The list is built from the folders, not from an
 * index: each one is read into a Study, and the result is sorted by name. Looking up a single
 * Study goes through that same list, so it sees the same fallbacks for missing fields.
 */
import { basename, compareTitles, humanise, sameText } from '../../base/text'
import { type Mapping, readMapping } from '../../base/yaml'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile, sharedInPass } from '../../kernel/parsed-files'
import { subfolders } from '../files/subfolders'
import { StudyError } from '../model/errors'
import { STUDIES, STUDY_FILE } from '../model/paths'
import type { Study } from '../model/records'

const studyParser: Parser<Mapping> = { name: 'study', parse: readMapping, isIdentity: true }

/** Never fails: a folder without a readable `study.yaml` is a Study named after itself. */
export async function readStudy(workspace: ReadOnlyWorkspace, folder: string): Promise<Study> {
  // With nothing read, the empty object sends each field to its fallback: a folder
  // `pilot_interviews` gets a name made from that, an empty id, and `archived: false`.
  const read = await parsedFile(workspace, `${folder}/${STUDY_FILE}`, studyParser)
  const { id, name, archived, created } = read ?? {}
  return {
    id: typeof id === 'string' ? id : '',
    name: typeof name === 'string' && name.trim() ? name : humanise(basename(folder)),
    path: folder,
    archived: archived === true,
    ...(typeof created === 'string' && { created }),
  }
}

export const studyFolders = (workspace: ReadOnlyWorkspace): Promise<string[]> =>
  subfolders(workspace, STUDIES)

/** Every Study, archived ones too, by name. */
export const listStudies = (workspace: ReadOnlyWorkspace): Promise<Study[]> =>
  sharedInPass(workspace, 'studies', async () => {
    const folders = await studyFolders(workspace)
    // One rejected read would fail the whole list, so this relies on `readStudy` coping with bad
    // files.
    const studies = await Promise.all(folders.map((folder) => readStudy(workspace, folder)))
    return studies.sort((a, b) => compareTitles(a.name, b.name))
  })

/** By id or folder, the two ways callers name a Study. */
export async function findStudy(workspace: ReadOnlyWorkspace, ref: string): Promise<Study> {
  const studies = await listStudies(workspace)
  // Studies without an id all hold `''`, so an empty `ref` must not match the first of them.
  const study = studies.find(({ id, path }) => (id !== '' && id === ref) || sameText(path, ref))
  if (!study) throw new StudyError(`No such Study: ${ref}`)
  return study
}
