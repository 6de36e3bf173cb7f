import { isDay } from '../base/time'
import { asMapping, isMapping, setKey } from '../base/yaml'
import type { Workspace } from '../kernel/model/workspace'
import { serially } from '../kernel/serially'
import { readMappingFile } from '../records/files/parsed-text'
import { SessionError } from '../records/model/errors'
import { attributesOf, SESSION_FILE, type SessionRecord } from './model/session'
import { editMeta } from './session-file'
import { nextSessionId, readSession } from './session-records'

/** Sets one key of a Session's file; undefined removes it. */
const setDetail = (
  workspace: Workspace,
  ref: string,
  key: string,
  newValue: (session: SessionRecord, old: unknown) => unknown,
): Promise<SessionRecord> =>
  // The Session is found in its turn: its Study may have been renamed before.
  serially(workspace, async () => {
    const session = await readSession(workspace, ref)
    const file = `${session.folder}/${SESSION_FILE}`
    const value = await newValue(session, (await readMappingFile(workspace, file))[key])
    await editMeta(workspace, session, (document, meta) => setKey(document, meta, key, value))
    return readSession(workspace, session.folder)
  })

/** For a copied Session folder, which carries the id of the Session it was copied from. */
export const replaceSharedId = (workspace: Workspace, ref: string): Promise<SessionRecord> =>
  setDetail(workspace, ref, 'id', ({ id, name, duplicateOf }) => {
    if (duplicateOf) return nextSessionId(workspace)
    throw new SessionError(
      id
        ? `${id} is ${name}'s own id; only a copy carrying another Session's id gets a new one.`
        : `${name} has no id to replace.`,
    )
  })

export async function setSessionAttributes(
  workspace: Workspace,
  ref: string,
  attributes: Record<string, unknown>,
): Promise<SessionRecord> {
  if (!isMapping(attributes))
    throw new SessionError('Attributes are names with a value each, e.g. { segment: SMB }.')
  const clean = attributesOf(attributes)
  const isEmpty = Object.keys(clean).length === 0
  return setDetail(workspace, ref, 'attributes', (_, old) => {
    // A number that stays the same stays one, and what reading passes over stays too.
    const written = Object.entries(asMapping(old) ?? {}).filter(([label, value]) => {
      const [read] = Object.entries(attributesOf({ [label]: value }))
      return !read || (read[0] === label && read[1] === clean[label])
    })
    return isEmpty ? undefined : { ...clean, ...Object.fromEntries(written) }
  })
}

export async function setSessionStakeholder(
  workspace: Workspace,
  ref: string,
  stakeholder: boolean,
): Promise<SessionRecord> {
  if (typeof stakeholder !== 'boolean')
    throw new SessionError('Say whether it is a stakeholder interview: true or false.')
  return setDetail(workspace, ref, 'kind', () => (stakeholder ? 'stakeholder' : undefined))
}

export const setSessionDate = (
  workspace: Workspace,
  ref: string,
  date: string | null,
): Promise<SessionRecord> =>
  setDetail(workspace, ref, 'date', () => {
    if (date === null || date === '' || isDay(date)) return date || undefined
    throw new SessionError(`${JSON.stringify(date)} is not a date: use YYYY-MM-DD, e.g. 2026-09-12`)
  })
