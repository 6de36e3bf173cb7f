/*
 * Validates the source.yaml of a Document in a Study, together with the files that must stand
 * beside it. The record is parsed first, and without one nothing else runs. After that the checks
 * don't depend on each other, so one pass can report several problems. Two of them look beyond the
 * record: the id is compared with those of the other Documents, and the folder is searched for the
 * original and the Markdown text.
 */
import { dirname } from '../base/text'
import { DOCUMENT_KINDS } from '../documents/model/document-kinds'
import { SOURCE_TEXT } from '../documents/model/source'
import { SOURCE_ID } from '../documents/sources/source-file'
import type { FileCheck, Validator } from '../kernel/model/module'
import { SOURCE_FORMATS } from '../reading/model/formats'
import { textOf } from '../records/files/record-fields'
import { CONFIDENCE, SOURCES } from '../records/model/provenance'
import { documentIds } from './lookups'
import {
  asJson,
  type Checked,
  checkChoice,
  checkedRecord,
  isFileName,
  isFilled,
  liesAt,
} from './record'

export const documentFile: Validator = {
  id: 'research.source',
  matches: liesAt('studies/*/sources/*/source.yaml'),
  async check(file) {
    const document = checkedRecord(file, 'source.yaml must be a mapping with id, title and format.')
    if (!document) return
    const { record, place } = document
    const { title, stakeholder, date } = record
    await checkId(file, document)
    if (!textOf(title))
      place.error(
        'title',
        'title must be a non-empty text.',
        'Set `title:` to the name the app shows for this Document.',
      )
    checkChoice(
      document,
      'format',
      SOURCE_FORMATS,
      `format must be one of ${SOURCE_FORMATS.join(', ')}.`,
      'Use `md` for a Document you wrote as Markdown.',
    )
    // Null is among the choices so that a blank `kind:` passes; the message lists just the real
    // kinds.
    checkChoice(
      document,
      'kind',
      [...DOCUMENT_KINDS, null],
      `kind must be one of ${DOCUMENT_KINDS.join(', ')}.`,
      'Leave it out for Other. Desk research, support tickets and stakeholder notes are cited apart and never counted.',
    )
    if (stakeholder != null && typeof stakeholder !== 'string')
      place.error('stakeholder', 'stakeholder must be a name or role, e.g. Head of Sales.')
    await checkFiles(file, document)
    // Tests the shape, not the calendar, so 2026-02-31 passes. A blank `date:` reads as null and
    // is an error, unlike a blank stakeholder.
    if (date !== undefined && !(typeof date === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(date)))
      place.error('date', 'date must be a day like 2026-09-20.')
    checkChoice(document, 'source', SOURCES, `source must be one of ${SOURCES.join(', ')}.`)
    checkChoice(
      document,
      'confidence',
      CONFIDENCE,
      `confidence must be one of ${CONFIDENCE.join(', ')}.`,
    )
  },
}

async function checkId({ ws, path }: FileCheck, { record, place }: Checked): Promise<void> {
  const { id } = record
  if (typeof id !== 'string' || !SOURCE_ID.test(id)) {
    place.error(
      'id',
      `Document id ${asJson(id)} must be src- followed by 10 lowercase letters or digits, e.g. src-k3v9x2m4qa.`,
      'Never change an existing id; give a new Document a new random id.',
    )
    return
  }
  // The list can include this very file, so an entry with the same path is no clash. Without that
  // test each Document would collide with itself.
  const other = (await documentIds(ws)).find((each) => each.id === id && each.file !== path)
  if (other)
    place.error(
      'id',
      `Document id ${id} is also used by ${other.file}.`,
      'Document ids are unique across the Workspace; give this one a new random id.',
    )
}

/** The document it was made from, and the text that Notes anchor to. */
async function checkFiles(file: FileCheck, { record, place }: Checked): Promise<void> {
  const folder = dirname(file.path)
  const { file: original } = record
  // A Document without an original is fine, so a missing or blank `file` skips this block. A named
  // original that isn't there is just a warning, because the Document works from its text.
  if (original != null) {
    // The value is joined to the folder path below, so it has to pass as a bare file name before
    // its existence is tested.
    if (!isFilled(original) || !isFileName(original))
      place.error('file', 'file must be the name of the original document in its folder.')
    else if (!(await file.ws.exists(`${folder}/${original}`)))
      place.warning(
        'file',
        `The original ${original} is not in ${folder}.`,
        'The Document still works from source.md; put the file back to keep where it came from.',
      )
  }
  // An error whatever `file` says, since Notes anchor to this text and not to the original.
  if (!(await file.ws.exists(`${folder}/${SOURCE_TEXT}`)))
    file.error('This Document has no source.md, the text its Notes anchor to.', {
      line: 1,
      fix: `Write the document's text as Markdown into ${folder}/source.md.`,
    })
}
