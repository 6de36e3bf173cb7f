/*
 * Finds the record files of a Workspace by the form of their paths. Notes and summaries are
 * filtered out of a recursive walk that is shared per folder, while Findings and Insights come
 * from listing just the folders that hold them.
 */
import { comparePlain } from '../../base/text'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { sharedInPass } from '../../kernel/parsed-files'
import {
  FINDING_PATH,
  FINDINGS_AREA,
  INSIGHT_PATH,
  INSIGHTS_AREA,
  NOTES_PATH,
  STUDIES,
  SUMMARY_PATH,
} from '../model/paths'
import { studyFolders } from '../studies/list-studies'

/** Every file below a folder, a folder's files where the folder stands in its listing. */
export const recordFilesBelow = (workspace: ReadOnlyWorkspace, folder: string): Promise<string[]> =>
  sharedInPass(workspace, `files-below\0${folder}`, async () => {
    const entries = await workspace.list(folder)
    // `Promise.all` keeps the order of the listing whichever folder is read first: a folder `b`
    // before `c.md` gives `b/x.md`, `c.md`.
    const files = await Promise.all(
      entries.map(({ kind, path }) =>
        kind === 'dir' ? recordFilesBelow(workspace, path) : [path],
      ),
    )
    return files.flat()
  })

/** Notes files under any name, so that a drive's conflict copy keeps its tags right too. */
export const referenceFiles = async (
  workspace: ReadOnlyWorkspace,
  folder = STUDIES,
): Promise<string[]> =>
  (await recordFilesBelow(workspace, folder)).filter((path) => NOTES_PATH.test(path))

/**
 * Walks the same root as `referenceFiles` does by default, so both can use one shared walk.
 */
export const summaryFiles = async (workspace: ReadOnlyWorkspace): Promise<string[]> =>
  (await recordFilesBelow(workspace, STUDIES)).filter((path) => SUMMARY_PATH.test(path))

/**
 * Looks only at what lies directly in each Study's area, not in folders below it.
 */
export async function findingFiles(workspace: ReadOnlyWorkspace): Promise<string[]> {
  const folders = await studyFolders(workspace)
  const listed = await Promise.all(
    folders.map((study) => workspace.list(`${study}/${FINDINGS_AREA}`)),
  )
  return matching(listed.flat(), FINDING_PATH)
}

export const insightFiles = async (workspace: ReadOnlyWorkspace): Promise<string[]> =>
  matching(await workspace.list(INSIGHTS_AREA), INSIGHT_PATH)

/**
 * The kind is checked too, as a folder's name can fit the form. Sorting whole paths makes the
 * order independent of the listings.
 */
const matching = (entries: { kind: string; path: string }[], form: RegExp): string[] =>
  entries
    .filter(({ kind, path }) => kind === 'file' && form.test(path))
    .map(({ path }) => path)
    .sort(comparePlain)
