import { studyOf } from '../../records/model/paths'
import { recordName } from '../record-title'

const SESSION = /^studies\/[^/]+\/sessions\/[^/]+(?=\/)/

/** The Session that a path lies in, else the Study, by name; empty elsewhere. */
export async function placeNameOf(root: string, path: string): Promise<string> {
  const session = SESSION.exec(path)?.[0]
  if (session) return recordName(root, `${session}/session.yaml`, { spaced: true })
  const study = studyOf(path)
  return study ? recordName(root, `${study}/study.yaml`, { spaced: true }) : ''
}
