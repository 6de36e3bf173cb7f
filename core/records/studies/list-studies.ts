import { basename, comparePlain, compareTitles, humanise, sameText } from '../../base/text'
import { type Mapping, readMapping } from '../../base/yaml'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile, sharedInPass } from '../../kernel/parsed-files'
import { copiedFolders } from '../files/copied-folders'
import { subfolders } from '../files/subfolders'
import { StudyError } from '../model/errors'
import { STUDIES, STUDY_FILE } from '../model/paths'
import type { Study } from '../model/records'
import { studySlug } from '../model/study-slug'

const studyParser: Parser<Mapping> = { name: 'study', parse: readMapping, isIdentity: true }

/** As its own file has it, also with an id that another Study keeps. */
export const studyAsWritten = async (
  workspace: ReadOnlyWorkspace,
  folder: string,
): Promise<Study> =>
  studyFrom(folder, (await parsedFile(workspace, `${folder}/${STUDY_FILE}`, studyParser)) ?? {})

/** What a Study's file says. */
export function studyFrom(folder: string, { id, name, archived, created }: Mapping): Study {
  return {
    id: typeof id === 'string' ? id : '',
    name: typeof name === 'string' && name.trim() ? name : humanise(basename(folder)),
    path: folder,
    archived: archived === true,
    ...(typeof created === 'string' && { created }),
  }
}

/** Never fails: a folder without a readable `study.yaml` is a Study named after itself. */
export async function readStudy(workspace: ReadOnlyWorkspace, folder: string): Promise<Study> {
  const study = await studyAsWritten(workspace, folder)
  const copyOf = study.id && (await studyCopies(workspace)).get(folder)
  // By the shared id, everybody would be led to the first.
  return copyOf ? { ...study, id: '', copyOf } : study
}

/** Folders that were copied, or that two people renamed at once, with the name of the first. */
export const studyCopies = (workspace: ReadOnlyWorkspace): Promise<Map<string, string>> =>
  sharedInPass(workspace, 'study-copies', async () => {
    const folders = await studyFolders(workspace)
    const studies = await Promise.all(folders.map((folder) => studyAsWritten(workspace, folder)))
    const byFolder = new Map(studies.map((study) => [study.path, study]))
    // The app names a Study's folder after it; a copy has the old name, or its folder has.
    const isNamed = ({ name, path }: Study) => Number(studySlug(name) === basename(path))
    const ranked = studies.toSorted(
      (a, b) => isNamed(b) - isNamed(a) || comparePlain(a.path, b.path),
    )
    const copies = await copiedFolders(
      workspace,
      ranked.map(({ path, id }, rank) => ({ folder: path, id, rank })),
      async ({ folder }) => byFolder.get(folder)?.created ?? '',
    )
    return new Map(copies.map(({ folder, first }) => [folder, byFolder.get(first)!.name]))
  })

export const studyFolders = (workspace: ReadOnlyWorkspace): Promise<string[]> =>
  subfolders(workspace, STUDIES)

/** Every Study, archived ones too, by name. */
export const listStudies = (workspace: ReadOnlyWorkspace): Promise<Study[]> =>
  sharedInPass(workspace, 'studies', async () => {
    const folders = await studyFolders(workspace)
    const studies = await Promise.all(folders.map((folder) => readStudy(workspace, folder)))
    return studies.sort((a, b) => compareTitles(a.name, b.name))
  })

/** By id or folder, the two ways callers name a Study. */
export async function findStudy(workspace: ReadOnlyWorkspace, ref: string): Promise<Study> {
  const studies = await listStudies(workspace)
  const study = studies.find(({ id, path }) => (id !== '' && id === ref) || sameText(path, ref))
  if (!study) throw new StudyError(`No such Study: ${ref}`)
  return study
}
