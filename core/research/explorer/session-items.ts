/*
 * Makes the rows for a Study's Sessions and for loose files lying among them. A Session's row
 * comes from its parsed file, with the folder's name and path standing in for what that lacks. The
 * caller has to know the duplicates beforehand, since one Session can't tell that another carries
 * its id. Whether a recording is still in the cloud is checked last.
 */
import { isAbsolute } from 'node:path'
import { basename } from '../../base/text'
import { whereaboutsOf } from '../../kernel/cloud-files'
import { seenInside } from '../../kernel/inside'
import type { ExplorerItem } from '../../kernel/model/explorer'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { parsedFile } from '../../kernel/parsed-files'
import { isLooseName } from '../../sessions/import/loose-files'
import { sessionFolders } from '../../sessions/list-sessions'
import { SESSION_FILE, SESSIONS } from '../../sessions/model/session'
import { NO_META, type SessionMeta, sessionParser } from '../../sessions/session-file'
import { teamDrive } from '../../sharing/drive/drives'
import { quickStat } from '../../system/quick-stat'
import { byLabel, recordItem } from './items'

/** A Study's Sessions by name; `duplicates` maps a copy's folder to the id it carries. */
export async function sessionItems(
  workspace: ReadOnlyWorkspace,
  study: string,
  duplicates: ReadonlyMap<string, string>,
): Promise<ExplorerItem[]> {
  const folders = await sessionFolders(workspace, study)
  return byLabel(
    await Promise.all(
      folders.map((folder) => sessionItem(workspace, folder, duplicates.get(folder))),
    ),
  )
}

async function sessionItem(
  workspace: ReadOnlyWorkspace,
  folder: string,
  duplicateOf: string | undefined,
): Promise<ExplorerItem> {
  // Without a parsed file the row is built from empty details, so the folder is still listed under
  // its own name.
  const meta = (await parsedFile(workspace, `${folder}/${SESSION_FILE}`, sessionParser)) ?? NO_META
  const { id, name, stakeholder, recording, transcript } = meta
  // An id carried by two folders would not say which one to open, so a copy is opened by its
  // folder.
  const ref = id && !duplicateOf ? id : folder
  // Only a Session with a transcript and no recording gets the file icon. One that has neither
  // keeps the video icon.
  const icon = !recording && transcript ? 'file' : 'video'
  const item = recordItem(folder, name ?? basename(folder), icon, { id: 'research.session', ref })
  item.rename = 'renameSession'
  // Being a duplicate goes before all other details, as the row then also offers the command that
  // resolves it. Otherwise stakeholder goes before the id, and with neither there is no detail.
  if (duplicateOf) {
    item.detail = `Duplicate of ${duplicateOf}`
    item.add = { label: 'Give new id', command: 'session.newId', arg: folder }
  } else if (stakeholder || id) item.detail = stakeholder ? 'Stakeholder' : id
  if (await recordingInCloud(workspace, folder, recording)) item.cloud = true
  return item
}

/** Only a team drive leaves recordings in the cloud, so elsewhere no file is looked at. */
async function recordingInCloud(
  workspace: ReadOnlyWorkspace,
  folder: string,
  recording: SessionMeta['recording'],
): Promise<boolean> {
  if (!recording || !teamDrive(workspace.root)) return false
  const { file, path } = recording
  // A recording is named by a file in the Session's folder or by a path. A path that isn't
  // absolute can't be placed, so it counts as not in the cloud.
  if (!file && (!path || !isAbsolute(path))) return false
  // A file in the folder goes before the path. A failed look gives null, which ends as false
  // below, so the row is still listed.
  const seen = file
    ? await seenInside(workspace.root, `${folder}/${file}`).catch(() => null)
    : { file: path!, found: await quickStat(path!) }
  // What is absent or is no regular file doesn't count as in the cloud.
  return seen?.found?.isFile() === true && whereaboutsOf(seen.file, seen.found) !== 'here'
}

/** Files dropped among the Sessions without belonging to one. */
export async function looseItems(
  workspace: ReadOnlyWorkspace,
  study: string,
): Promise<ExplorerItem[]> {
  const entries = await workspace.list(`${study}/${SESSIONS}`)
  // Folders are left out, since they are listed as Sessions, as are files whose names don't pass
  // as loose ones.
  return entries
    .filter(({ kind, name }) => kind === 'file' && isLooseName(name))
    .map(({ path, name }) => ({
      key: path,
      label: name,
      kind: 'file',
      icon: 'file',
      detail: 'Not in a Session',
      add: { label: 'Make Session…', command: 'session.make', arg: path },
    }))
}
