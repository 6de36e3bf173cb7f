/*
 * Turns the entries of FORMATS into export actions for the report at a path, which save it and
 * answer with a message, or with null when nothing was saved.
 */
import { plural } from '../../core/base/text'
import { type ExportAction, savedText } from '../kit/ExportMenu'

const FORMATS = [
  ['pdf', 'PDF…', 'Exactly as the preview, for email and printing'],
  ['pptx', 'PowerPoint…', 'Slides to edit in PowerPoint or Keynote'],
  ['docx', 'Word…', 'A document to edit in Word or Pages'],
] as const

/** What a report can be saved as. */
export const reportExports = (path: string): ExportAction[] =>
  FORMATS.map(([format, label, hint]) => ({
    label,
    hint,
    async run(quillmoor) {
      const saved = await quillmoor.report.save(path, format)
      if (!saved) return null
      const { file, clips, clipsFolder, problems } = saved
      const beside = clipsFolder
        ? `, with ${plural(clips, 'clip')} in “${clipsFolder.split(/[\\/]/).at(-1)}” next to it`
        : ''
      // The closing full stop makes way for the words about the clips, which so stay in the same
      // sentence.
      return [savedText(file)?.replace(/\.$/, `${beside}.`), ...problems].join(' ')
    },
  }))
