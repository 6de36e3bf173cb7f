import { allTexts } from '../all-texts/all-texts'
import { sortFile } from '../sorting/sort-file'
import { readTable } from '../tables/table-file'
import { parseTranscriptFile } from '../transcripts/parse-transcript-file'
import { pdfPlaces } from './pdf/pdf-places'
import { readDocument } from './read-document'

/**
 * Everything that reads a whole file of somebody else's and may take long.
 * Call these through `inBackground`, which keeps them off the main thread.
 */
export const readers = {
  allTexts,
  readDocument,
  readTable,
  parseTranscriptFile,
  sortFile,
  pdfPlaces,
}
