/*
 * Changes single details of a Session in its `session.yaml`: name, id, attributes, kind and date.
 * Each setter hands `setDetail` a function that turns the value now in the file into the new one,
 * and `setDetail` reads the Session, edits the file and reads it again, all in one turn of the
 * Workspace. A function that throws leaves the file as it was, because writing comes after it.
 * Names and attributes also take the value the caller started from, so that they can be joined
 * with what others wrote meanwhile.
 */
import { asTexts } from '../base/join/join-fields'
import { isDay } from '../base/time'
import { asMapping, isMapping, type Mapping, setKey } from '../base/yaml'
import type { Workspace } from '../kernel/model/workspace'
import { serially } from '../kernel/serially'
import { textOf } from '../records/files/record-fields'
import { SessionError } from '../records/model/errors'
import { joinedFields, joinedText } from '../records/model/joined-fields'
import { nextSessionId, readSession } from './list-sessions'
import { attributesOf, type SessionRecord } from './model/session'
import { editMeta } from './session-file'

/** Sets one key of a Session's file; undefined removes it. */
const setDetail = (
  workspace: Workspace,
  ref: string,
  key: string,
  newValue: (old: unknown, session: SessionRecord) => unknown,
): Promise<SessionRecord> =>
  // The Session is found in its turn: its Study may have been renamed before.
  serially(workspace, async () => {
    const session = await readSession(workspace, ref)
    // The old value comes from the text about to be written over and not from `session`, which was
    // read a moment earlier.
    await editMeta(workspace, session, async (document, meta, written) =>
      setKey(document, meta, key, await newValue(written[key], session)),
    )
    // Read by folder, because `ref` may be the very id or name that was just changed.
    return readSession(workspace, session.folder)
  })

/** Its folder keeps its name. */
export const renameSession = (
  workspace: Workspace,
  ref: string,
  name: string,
  from?: string,
): Promise<SessionRecord> =>
  setDetail(workspace, ref, 'name', (old, session) => {
    const trimmed = typeof name === 'string' ? name.trim() : ''
    if (!trimmed) throw new SessionError('A Session needs a name.')
    // A file without a name of its own is joined as if it held the name shown for the Session,
    // which is what the caller saw.
    return joinedText(from, trimmed, textOf(old) ?? session.name)
  })

/** For a copied Session folder, which carries the id of the Session it was copied from. */
export const replaceSharedId = (
  workspace: Workspace,
  ref: string,
  by?: string,
): Promise<SessionRecord> =>
  setDetail(workspace, ref, 'id', (_, { id, name, duplicateOf }) => {
    // Other records may cite a Session by its id, so only a copy that shares one gets another:
    // `by` when given, or else the next id.
    if (duplicateOf) return by ?? nextSessionId(workspace)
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
  from?: Record<string, string>,
): Promise<SessionRecord> {
  // The type isn't enough here: a list or a plain text could still arrive at run time.
  if (!isMapping(attributes))
    throw new SessionError('Attributes are names with a value each, e.g. { segment: SMB }.')
  // Both sides go through `attributesOf`, so they are compared in the same form.
  const changes = { attributes: attributesOf(attributes) }
  return setDetail(workspace, ref, 'attributes', (old) => {
    const now = { attributes: attributesOf(old) }
    const joined = joinedFields({ attributes: asTexts }, { attributes: from }, changes, now)
    const next = joined.attributes ?? now.attributes
    // With no attributes left the key is removed, so no empty mapping stays behind.
    return Object.keys(next).length > 0 ? asWritten(next, asMapping(old) ?? {}) : undefined
  })
}

/** What stays the same stays as somebody wrote it, and so does what reading passes over. */
function asWritten(given: Record<string, string>, old: Mapping): Mapping {
  // A copy, because names are struck off below as they are written.
  const left = { ...given }
  const written: Mapping = {}
  for (const [label, value] of Object.entries(old)) {
    // Each old label is read alone, to learn the name and text it stands for. With `{ segment:
    // SMB, role: buyer }` in the file and `{ role: lead, region: EU }` given, `segment` is
    // dropped, `role` becomes `lead` in its place, and `region` follows at the end.
    const [name, text] = Object.entries(attributesOf({ [label]: value }))[0] ?? []
    if (name === undefined) written[label] = value
    else if (left[name] !== undefined) written[label] = left[name] === text ? value : left[name]
    // If two labels read as the same name, only the first is written; the second finds nothing
    // left.
    if (name !== undefined) delete left[name]
  }
  return { ...written, ...left }
}

export async function setSessionStakeholder(
  workspace: Workspace,
  ref: string,
  stakeholder: boolean,
): Promise<SessionRecord> {
  if (typeof stakeholder !== 'boolean')
    throw new SessionError('Say whether it is a stakeholder interview: true or false.')
  // An ordinary interview is marked by having no `kind` at all, so false removes the key.
  return setDetail(workspace, ref, 'kind', () => (stakeholder ? 'stakeholder' : undefined))
}

export const setSessionDate = (
  workspace: Workspace,
  ref: string,
  date: string | null,
): Promise<SessionRecord> =>
  setDetail(workspace, ref, 'date', () => {
    // Null and an empty text both remove the date. The Session then goes by the day it was
    // imported.
    if (date === null || date === '' || isDay(date)) return date || undefined
    throw new SessionError(`${JSON.stringify(date)} is not a date: use YYYY-MM-DD, e.g. 2026-09-12`)
  })
