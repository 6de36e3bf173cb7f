import { isDay } from '../base/time'
import { isMapping, setKey } from '../base/yaml'
import type { Workspace } from '../kernel/model/workspace'
import { SessionError } from '../research/model/errors'
import { attributesOf, type SessionRecord } from './model/session'
import { editMeta } from './session-file'
import { duplicateSessions, nextSessionId, readSession } from './session-records'

/** Sets one key of a Session's file; undefined removes it. */
async function setDetail(
  workspace: Workspace,
  session: SessionRecord,
  key: string,
  value: unknown,
): Promise<SessionRecord> {
  await editMeta(workspace, session, (document, meta) => setKey(document, meta, key, value))
  return readSession(workspace, session.folder)
}

/** For a copied Session folder, which carries the id of the Session it was copied from. */
export async function giveNewId(workspace: Workspace, ref: string): Promise<SessionRecord> {
  const session = await readSession(workspace, ref)
  const { id, name, folder, duplicateOf } = session
  if (!duplicateOf)
    throw new SessionError(
      id
        ? `${id} is ${name}'s own id; only a copy carrying another Session's id gets a new one.`
        : `${name} has no id to replace.`,
    )
  await editMeta(workspace, session, async (document, meta) => {
    if ((await duplicateSessions(workspace)).get(folder) !== duplicateOf)
      throw new SessionError(`${name} isn't a duplicate any more.`)
    setKey(document, meta, 'id', await nextSessionId(workspace))
  })
  return readSession(workspace, folder)
}

export async function setSessionAttributes(
  workspace: Workspace,
  ref: string,
  attributes: Record<string, unknown>,
): Promise<SessionRecord> {
  if (!isMapping(attributes))
    throw new SessionError('Attributes are names with a value each, e.g. { segment: SMB }.')
  const clean = attributesOf(attributes)
  const session = await readSession(workspace, ref)
  return setDetail(
    workspace,
    session,
    'attributes',
    Object.keys(clean).length > 0 ? clean : undefined,
  )
}

export async function setSessionStakeholder(
  workspace: Workspace,
  ref: string,
  stakeholder: boolean,
): Promise<SessionRecord> {
  if (typeof stakeholder !== 'boolean')
    throw new SessionError('Say whether it is a stakeholder interview: true or false.')
  const session = await readSession(workspace, ref)
  return setDetail(workspace, session, 'kind', stakeholder ? 'stakeholder' : undefined)
}

export async function setSessionDate(
  workspace: Workspace,
  ref: string,
  date: string | null,
): Promise<SessionRecord> {
  const session = await readSession(workspace, ref)
  if (date !== null && date !== '' && !isDay(date))
    throw new SessionError(`${JSON.stringify(date)} is not a date: use YYYY-MM-DD, e.g. 2026-09-12`)
  return setDetail(workspace, session, 'date', date || undefined)
}
