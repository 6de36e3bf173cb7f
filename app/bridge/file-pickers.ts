/*
 * Holds the wording and file filters of each import picker in one table, and looks them up by the
 * kind that the page asks for. A missing or unknown kind gets the picker for recordings and
 * transcripts.
 */
import {
  SOURCE_EXTENSIONS,
  SPSS_EXTENSIONS,
  TABLE_EXTENSIONS,
} from '../../core/reading/model/formats'
import { MEDIA_EXTENSIONS } from '../../core/sessions/model/recording-formats'
import { TRANSCRIPT_EXTENSIONS } from '../../core/sessions/model/transcript'
import type { FileFilter, FilePickerSpec } from '../platform/platform'
import type { PickKind } from './channels'

/**
 * Takes any number of extension lists and joins them in order, so one filter can cover several
 * formats.
 */
const filter = (name: string, ...extensions: (readonly string[])[]): FileFilter => ({
  name,
  extensions: extensions.flat(),
})
const ALL = filter('All Files', ['*'])

/**
 * The key type demands an entry for each `PickKind`, plus the fallback `recording`. The lookup
 * accepts own keys only: a kind such as `toString` gets the fallback, not an inherited function.
 */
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

/** What the picker says, and which files it offers. */
export const pickerFor = (kind: PickKind | undefined): FilePickerSpec =>
  kind && Object.hasOwn(PICKERS, kind) ? PICKERS[kind] : PICKERS.recording
