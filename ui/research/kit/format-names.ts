import type { SourceFormat } from '../../../core/reading/model/formats'

/** What people call a Document's format. */
export const FORMATS: Record<SourceFormat, string> = {
  md: 'Markdown',
  txt: 'Text',
  docx: 'Word',
  html: 'Web page',
  pdf: 'PDF',
  csv: 'CSV',
  xlsx: 'Excel',
}
