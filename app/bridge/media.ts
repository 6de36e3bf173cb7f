import { realpath } from 'node:fs/promises'
import { ReadableError } from '../../core/base/errors'
import {
  bareExtension,
  SOURCE_EXTENSIONS,
  SPSS_EXTENSIONS,
  TABLE_EXTENSIONS,
} from '../../core/reading/model/formats'
import { runResearch } from '../../core/records/run-research'
import { MEDIA_EXTENSIONS } from '../../core/sessions/model/recording-formats'
import { TRANSCRIPT_EXTENSIONS } from '../../core/sessions/model/transcript'
import type { FileFilter, FilePickerSpec } from '../platform/platform'
import type { PickKind } from './channels'
import type { Handlers } from './handler'

const filter = (name: string, ...extensions: (readonly string[])[]): FileFilter => ({
  name,
  extensions: extensions.flat(),
})
const ALL = filter('All Files', ['*'])

const PICKERS: Record<PickKind | 'recording', FilePickerSpec> = {
  logo: {
    title: 'Choose a Logo',
    button: 'Choose',
    filters: [filter('Images (PNG, JPEG, SVG, WebP)', ['png', 'jpg', 'jpeg', 'svg', 'webp'])],
  },
  dataset: {
    title: 'Import Dataset',
    button: 'Import',
    filters: [filter('Survey exports (CSV, Excel, SPSS)', TABLE_EXTENSIONS, SPSS_EXTENSIONS)],
  },
  source: {
    title: 'Add document',
    button: 'Add',
    filters: [
      filter('Documents (Markdown, text, Word, HTML, PDF, CSV, Excel)', SOURCE_EXTENSIONS),
      ALL,
    ],
  },
  recording: {
    title: 'Import Recording or Transcript',
    button: 'Import',
    filters: [
      filter('Recordings and Transcripts', MEDIA_EXTENSIONS, TRANSCRIPT_EXTENSIONS),
      filter('Recordings', MEDIA_EXTENSIONS),
      filter('Transcripts (VTT, SRT, TXT, Markdown, DOCX, CSV, Excel)', TRANSCRIPT_EXTENSIONS),
      ALL,
    ],
  },
}

const pickerFor = (kind: PickKind | undefined): FilePickerSpec =>
  kind && Object.hasOwn(PICKERS, kind) ? PICKERS[kind] : PICKERS.recording

export const mediaHandlers: Handlers<'media'> = {
  async 'media:pick'({ app }, kind) {
    const [file = null] = await app.platform.pickFiles(pickerFor(kind))
    return file
  },
  'media:pickMany': ({ app }, kind) => app.platform.pickFiles({ ...pickerFor(kind), many: true }),

  async 'media:openRecording'({ app, workspace }, ref) {
    const { recording } = await runResearch(workspace(), 'readSession', ref)
    if (!recording) return
    if (recording.leadsOut) throw new ReadableError(recording.leadsOut)
    const file = await realpath(recording.absolutePath).catch(() => recording.absolutePath)
    // The path comes from a file that teammates write: anything else could be a program.
    if (!MEDIA_EXTENSIONS.includes(bareExtension(file))) return app.platform.showInFolder(file)
    const problem = await app.platform.openFile(file)
    if (problem) throw new ReadableError(problem)
  },
  async 'media:openRecordingLink'({ app, workspace }, ref) {
    const { transcriptOrigin } = await runResearch(workspace(), 'readSession', ref)
    const link = transcriptOrigin?.link
    if (link && /^https:/i.test(link)) app.platform.openLink(link)
  },
}
