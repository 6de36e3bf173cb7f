import { writeZip } from '../core/reading/zip'

/** The smallest Word file with these paragraphs. */
export const wordFile = (...paragraphs: string[]): Uint8Array =>
  writeZip([
    {
      name: 'word/document.xml',
      data: Buffer.from(
        `<w:document>${paragraphs.map((text) => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`).join('')}</w:document>`,
      ),
    },
  ])
