import { isMap, isSeq, type Node, type YAMLSeq } from 'yaml'
import { setKey, topMap, type YamlDocument } from '../../base/yaml'
import { parseEvidence } from '../../kernel/evidence'
import type { EvidenceRef } from '../../kernel/model/evidence'
import type { Role } from '../model/evidence-groups'

/** A value on one line: `{ kind: transcript, start: 12.5, end: 20 }`. */
export const flowNode = (document: YamlDocument, value: unknown): Node =>
  document.createNode(value, { flow: true }) as Node

/** Sets each key that has a value given; `undefined` leaves it is. */
export function setFields(document: YamlDocument, fields: Record<string, unknown>): void {
  const map = topMap(document)!
  for (const [key, value] of Object.entries(fields))
    if (value !== undefined) setKey(document, map, key, value)
}

/**
 * Sets the `evidence` of a Finding or an Insight, one line for each reference,
 * so that a merge of two researchers' files compares citation by citation. What
 * is cited already keeps its line, with what people noted there. So does what no reader
 * understood, last: nobody who sets the others has seen it.
 */
export function setEvidence(
  document: YamlDocument,
  evidence: readonly (EvidenceRef & { role?: Role })[],
): void {
  const map = topMap(document)!
  const old = map.get('evidence', true) as unknown
  const list = isSeq(old) && old.items.length > 0 ? old : document.createNode([])
  const items = (list as YAMLSeq<Node>).items
  const unread = items.filter((item) => !isReference(item.toJS(document)))
  const cited = items.filter(isMap).filter((item) => !unread.includes(item))
  const kept = evidence.map(({ type, v, id, role }) => {
    const known = cited.find((item) => item.get('type') === type && item.get('id') === id)
    if (!known) return flowNode(document, role ? { type, v, id, role } : { type, v, id })
    if (role) setKey(document, known, 'role', role)
    return known
  })
  ;(list as YAMLSeq).items = [...kept, ...unread]
  if (list !== old) map.set('evidence', list)
}

function isReference(value: unknown): boolean {
  try {
    return Boolean(parseEvidence(value))
  } catch {
    return false
  }
}
