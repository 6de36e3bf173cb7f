import type { AddFile, FoundTexts } from '../found-texts'
import { addXmlTexts } from '../xml-texts'

const PART = /^__substg1\.0_([\dA-F]{4})([\dA-F]{4})$/

const WIDE = '001F'
const BYTES = '0102'

/** Everything else tells who is on it. */
const PLACES = new Map([
  ['0037', 'in the subject'],
  ['0E1D', 'in the subject'],
  ['0070', 'in the subject'],
  ['1000', 'in the text'],
  ['3704', 'in the file names'],
  ['3707', 'in the file names'],
])
const WEB_PAGE = '1013'
const ATTACHED = '3701'
/** `IPM.Note`, and what kinds of address there are. */
const NOBODYS = new Set(['001A', '0064', '0075', '0C1E', '3002'])

/** A part of a message: who is on it, what it says, what is attached. */
export async function addOutlookPart(
  found: FoundTexts,
  name: string,
  data: Buffer,
  addFile: AddFile,
): Promise<void> {
  const [, id = '', type] = PART.exec(name) ?? []
  const place = PLACES.get(id)
  if (NOBODYS.has(id)) return
  if (type === BYTES && id === ATTACHED) return addFile('an attached file', data)
  if (type === BYTES && id !== WEB_PAGE) return
  const text = data.toString(type === WIDE ? 'utf16le' : type === BYTES ? 'utf8' : 'latin1')
  if (id === WEB_PAGE) addXmlTexts(found, text, 'in the text')
  else if (place) found.add(place, text)
  else for (const person of text.split(/[;\r\n]/)) found.addAuthor('in the addresses', person)
}
