/*
 * Builds the export menu's actions for one Study: two save a file and two copy to the clipboard.
 * Each runs against the `quillmoor` it is handed and resolves to the message to show.
 */
import { type ExportAction, savedText } from '../kit/ExportMenu'

/** Ways to give a Study's synthesis to others. */
export const synthesisExports = (study: string): ExportAction[] => [
  {
    label: 'Save as HTML…',
    hint: 'One file, opens in any browser',
    run: async (quillmoor) => savedText(await quillmoor.synthesis.save(study, 'html')),
  },
  {
    label: 'Save as PDF…',
    hint: 'For email and printing',
    run: async (quillmoor) => savedText(await quillmoor.synthesis.save(study, 'pdf')),
  },
  {
    label: 'Copy as Markdown',
    hint: 'Slack, GitHub, text editors',
    // The message is returned only after the copy resolves, so a rejected copy never reports
    // success.
    run: async (quillmoor) => {
      await quillmoor.synthesis.copy(study, 'markdown')
      return 'Copied as Markdown.'
    },
  },
  {
    label: 'Copy as rich text',
    hint: 'Paste into Notion, Confluence, Docs',
    run: async (quillmoor) => {
      await quillmoor.synthesis.copy(study, 'rich')
      return 'Copied as rich text.'
    },
  },
]
