import { posix } from 'node:path'
import { xmlAttribute, xmlPieces } from '../base/xml'
import { xmlOfBytes } from './foreign-text'
import { readZipEntry } from './zip'

interface Relation {
  id: string
  /** The last word of its address, such as `worksheet`. */
  type: string
  /** The name of the part it leads to. */
  part: string
}

/** What a part of an Office file refers to; without a part, where the file begins. */
export function relationsOf(zip: Uint8Array, part = ''): Relation[] {
  const { dir, base } = posix.parse(part)
  const bytes = readZipEntry(zip, posix.join(dir, `_rels/${base}.rels`))
  const relations: Relation[] = []
  for (const piece of xmlPieces(bytes ? xmlOfBytes(bytes) : '')) {
    if (piece.kind === 'text' || piece.name !== 'Relationship') continue
    const value = (name: string) => xmlAttribute(piece.attributes, name)
    const target = value('Target')
    if (target === undefined) continue
    const path = target.startsWith('/') ? target.slice(1) : posix.join(dir, target)
    relations.push({ id: value('Id') ?? '', type: posix.basename(value('Type') ?? ''), part: path })
  }
  return relations
}

/** The part that holds a document's text or a workbook's tabs. Programs name it as they like. */
export const mainPart = (zip: Uint8Array): string | undefined =>
  relationsOf(zip).find(({ type }) => type === 'officeDocument')?.part
