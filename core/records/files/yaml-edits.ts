import type { Node } from 'yaml'
import { setKey, topMap, type YamlDocument } from '../../base/yaml'
import type { EvidenceRef } from '../../kernel/model/evidence'
import type { Role } from '../model/constants'

/** A value on one line: `{ kind: transcript, start: 12.5, end: 20 }`. */
export const oneLine = (document: YamlDocument, value: unknown): Node =>
  document.createNode(value, { flow: true }) as Node

/** Sets each key that has a value given; `undefined` leaves it as it is. */
export function setFields(document: YamlDocument, fields: Record<string, unknown>): void {
  const map = topMap(document)!
  for (const [key, value] of Object.entries(fields))
    if (value !== undefined) setKey(document, map, key, value)
}

/**
 * Sets the `evidence` of a Finding or an Insight, one line for each reference,
 * so that a merge of two researchers' files compares citation by citation.
 */
export function setEvidence(
  document: YamlDocument,
  evidence: readonly (EvidenceRef & { role?: Role })[],
): void {
  const list = document.createNode([]) as unknown as { items: Node[]; flow?: boolean }
  list.flow = false
  list.items = evidence.map(({ type, v, id, role }) =>
    oneLine(document, role ? { type, v, id, role } : { type, v, id }),
  )
  setKey(document, topMap(document)!, 'evidence', list)
}
