import { isMap, isSeq, type YAMLMap } from 'yaml'
import { escapeRegExp } from '../../base/text'
import { openYaml, printYaml, topMap, type YamlDocument } from '../../base/yaml'
import { BRACKET, TIME } from '../../reading/transcripts/lines/clock-time'
import { SourceError } from '../../records/model/errors'
import { NOTE_ID } from '../../records/model/ids'
import type { TranscriptSegment } from '../../sessions/model/transcript'
import { type SegmentRange, shareOfWords, TranscriptSearch } from './transcript-search'

export interface MovedNotes {
  /** The notes file for the Session. */
  text: string
  /** Of every Note that pointed into the Document. */
  ids: Set<string>
  /** How many were found by their words. */
  moved: number
  unplaced: { id: string; text: string }[]
}

const CHECK_MOMENT =
  ' Placed by its position in the original: its quote wasn’t found in the transcript. Check the moment.'

/**
 * A Document's notes file with its Notes on the moments of a transcript. Null
 * when it holds no list of Notes; everything else in it stays.
 */
export function movedNotes(
  notes: { file: string; text: string },
  markdown: string,
  segments: readonly TranscriptSegment[],
): MovedNotes | null {
  const document = openYaml(notes.text)
  if (!document)
    throw new SourceError(
      `${notes.file} is not valid YAML. Run \`quillmoor validate ${notes.file}\` to see where, then convert again.`,
    )
  const list = topMap(document)?.get('notes', true)
  if (!isSeq(list)) return null
  const search = new TranscriptSearch(segments)
  const shareAt = shareOfWords(markdown)
  const heads = headsOf(segments)
  const result: MovedNotes = { text: '', ids: new Set(), moved: 0, unplaced: [] }
  for (const note of list.items) {
    const anchor = isMap(note) ? note.get('anchor') : null
    if (!isMap(note) || !isMap(anchor) || anchor.get('kind') !== 'source') continue
    const [start, end] = [anchor.get('start'), anchor.get('end')]
    const isRange = typeof start === 'number' && typeof end === 'number'
    const id = textIn(note, 'id')
    // An id that was never finished could stand in any citation.
    if (NOTE_ID.test(id)) result.ids.add(id)
    const share = typeof start === 'number' ? shareAt(start) : 0
    const passage = textIn(note, 'passage') || (isRange ? markdown.slice(start, end) : '')
    const found = search.find(textIn(note, 'quote'), passage, share)
    if (found) result.moved++
    else {
      result.unplaced.push({ id, text: textIn(note, 'text') })
      note.commentBefore = [note.commentBefore, CHECK_MOMENT].filter(Boolean).join('\n')
    }
    place(document, note, found ?? search.at(share) ?? [segments[0]!, segments[0]!])
    note.delete('passage')
    const quote = textIn(note, 'quote')
    const words = quote.replace(heads, '').trim()
    if (words && words !== quote) note.set('quote', words)
  }
  result.text = printYaml(document, 0)
  return result
}

/**
 * In a Document, `[01:00] Frau Müller:` is a part of the text. A Session has it beside the words, and its
 * quotes go into reports without a name.
 */
function headsOf(segments: readonly TranscriptSegment[]): RegExp {
  const names = [...new Set(segments.flatMap(({ speaker }) => speaker ?? []))]
  const name = names
    .sort((a, b) => b.length - a.length)
    .map(escapeRegExp)
    .join('|')
  const time = `${BRACKET.open}?#?${TIME}(?:-\\d#)?${BRACKET.close}?`
  return name
    ? new RegExp(
        `(?<!\\S)(?:${time}\\s+)?(?:${name})(?:\\s+${time}[:：]?|\\s?[:：])(?:\\s+|$)`,
        'gu',
      )
    : /(?!)/g
}

const textIn = (note: YAMLMap, key: string): string => {
  const value = note.get(key)
  return typeof value === 'string' ? value : ''
}

function place(document: YamlDocument, note: YAMLMap, [first, last]: SegmentRange): void {
  const anchor = { kind: 'transcript', start: first.start, end: last.end }
  note.set('anchor', document.createNode(anchor, { flow: true }))
  if (note.get('speaker') || first.speaker === null) return
  if (note.has('speaker')) note.set('speaker', first.speaker)
  else {
    const behind = note.items.findIndex(({ key }) => String(key) === 'anchor') + 1
    note.items.splice(behind, 0, document.createPair('speaker', first.speaker) as never)
  }
}
