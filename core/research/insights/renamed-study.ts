/*
 * Renames a Study and, if that moved its folder, hands the old and new paths on to the boards.
 */
import type { Workspace } from '../../kernel/model/workspace'
import type { Study } from '../../records/model/records'
import { findStudy } from '../../records/studies/list-studies'
import { renameStudy } from '../../records/studies/study-commands'
import { followRenamedStudy } from './board-views'

/** Boards that show this Study alone go on showing it. */
export async function renameStudyAndFilters(
  workspace: Workspace,
  ref: string,
  name: string,
  from?: string,
): Promise<Study> {
  // Read before the rename, since the old path is needed for the comparison below.
  const { path } = await findStudy(workspace, ref)
  const study = await renameStudy(workspace, ref, name, from)
  if (study.path !== path) await followRenamedStudy(workspace, path, study.path)
  return study
}
