import { compoundStreams } from '../../compound-file'
import type { AddFile, FoundTexts } from '../found-texts'
import { isDocument } from '../is-document'
import { addOldExcel } from './excel'
import { addOutlookPart } from './outlook'
import { addOldPowerPoint } from './powerpoint'
import { addOldProperties } from './properties'
import { addOldWord } from './word'

/** An Office file from before 2007, a message of Outlook, or a file that lies within a newer one. */
export async function addCompoundTexts(
  found: FoundTexts,
  bytes: Uint8Array,
  addFile: AddFile,
): Promise<void> {
  const streams = compoundStreams(bytes)
  for (const { name, data } of streams)
    try {
      if (name === 'WordDocument')
        addOldWord(found, data, (other) => streams.find((each) => each.name === other)?.data)
      else if (name === 'Workbook' || name === 'Book') addOldExcel(found, data)
      else if (name === 'PowerPoint Document') addOldPowerPoint(found, data)
      else if (name === '\x05SummaryInformation') addOldProperties(found, data, 'first')
      else if (name === '\x05DocumentSummaryInformation') addOldProperties(found, data, 'second')
      else if (name.startsWith('__substg1.0_')) await addOutlookPart(found, name, data, addFile)
      else if (name === '\x01Ole10Native') await addPackedFile(found, data, addFile)
      else if (isDocument(data)) await addFile('', data)
    } catch (problem) {
      // It says of itself that it is longer than it is: the others may be whole.
      if (!(problem instanceof RangeError)) throw problem
    }
}

/** A file that somebody dragged into a letter: its name and folder, then the file. */
async function addPackedFile(found: FoundTexts, data: Buffer, addFile: AddFile): Promise<void> {
  const [name = '', folder = ''] = data.toString('latin1', 6, 1000).split('\0')
  found.add('in the file names', name)
  const at = 6 + name.length + 1 + folder.length + 1 + 4
  const size = at + 4 + data.readUInt32LE(at)
  await addFile(name, data.subarray(size + 4, size + 4 + data.readUInt32LE(size)))
}
