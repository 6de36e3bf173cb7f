import { messageOf } from '../../base/errors'
import { basename } from '../../base/text'
import type { CliIo } from '../../kernel/model/module'
import type { Workspace } from '../../kernel/model/workspace'
import { plainPath } from '../../kernel/workspace-path'
import { referenceFiles } from '../../records/files/record-files'
import { SessionError, StudyError } from '../../records/model/errors'
import { NOTES_FILE, STUDIES } from '../../records/model/paths'
import { findStudy } from '../../records/studies/list-studies'
import { readSession } from '../../sessions/list-sessions'
import { notesInFile } from '../notes/notes-file'

/**
 * A Study's id or folder as it was typed, be it by the folder's name alone; an unknown one is
 * answered with the way to find it.
 */
export async function studyTyped(workspace: Workspace, typed: string): Promise<string> {
  const ref = plainPath(workspace, typed)
  for (const name of [ref, `${STUDIES}/${ref}`])
    if (await findStudy(workspace, name).catch(() => null)) return name
  throw new StudyError(`No such Study: ${typed}\n\`quillmoor studies\` lists them.`)
}

export async function sessionTyped(workspace: Workspace, typed: string): Promise<string> {
  const ref = plainPath(workspace, typed)
  await readSession(workspace, ref).catch((problem) => {
    throw new SessionError(
      `${messageOf(problem)}\nName it by its id (S03) or its folder (studies/<study>/sessions/<name>).`,
    )
  })
  return ref
}

/** Notes that can't be read are missing from the counts: whoever quotes one should know. */
export async function tellUnreadNotes(workspace: Workspace, { err }: CliIo): Promise<void> {
  for (const file of await referenceFiles(workspace))
    if (basename(file) === NOTES_FILE)
      await notesInFile(workspace, file).catch((problem) => err(messageOf(problem)))
}
