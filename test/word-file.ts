import { writeZip } from '../core/reading/zip'

/** An archive with these files, as Office files are ones. */
export const packed = (files: Record<string, string | Uint8Array>): Uint8Array =>
  writeZip(Object.entries(files).map(([name, data]) => ({ name, data: Buffer.from(data) })))

const paragraph = (text: string) => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`

/** The smallest Word file with these paragraphs. */
export const wordFile = (...paragraphs: string[]): Uint8Array =>
  packed({
    'word/document.xml': `<w:document>${paragraphs.map(paragraph).join('')}</w:document>`,
  })
