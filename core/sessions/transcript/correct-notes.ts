import { isMap, isSeq } from 'yaml'
import { openYaml, printYaml, setKey, topMap } from '../../base/yaml'
import type { Workspace } from '../../kernel/model/workspace'
import { untilWritten } from '../../kernel/serially'
import { textOrEmpty } from '../../records/files/read-text'
import { NOTES_FILE } from '../../records/model/paths'
import type { TranscriptEdit, TranscriptSegment } from '../model/transcript'
import { correctedQuote } from './corrected-quote'

interface Correction {
  edit: TranscriptEdit
  before: readonly TranscriptSegment[]
  after: readonly TranscriptSegment[]
}

interface Span {
  start: number
  end: number
}

/**
 * Notes hold what was said and who said it, as the transcript had it then, and go into reports. People are
 * renamed so that nobody can tell who they are, and words are corrected that were misheard: there, too.
 */
export const correctNotes = (
  workspace: Workspace,
  folder: string,
  correction: Correction,
): Promise<void> =>
  untilWritten(workspace, async () => {
    const file = `${folder}/${NOTES_FILE}`
    const text = await textOrEmpty(workspace, file)
    const yaml = text.trim() ? openYaml(text) : null
    const notes = yaml && topMap(yaml)?.get('notes', true)
    if (!yaml || !isSeq(notes)) return
    const ways = { speaker: namesAfter(correction), quote: quotesAfter(correction) }
    let isChanged = false
    for (const note of notes.items) {
      if (!isMap(note)) continue
      const [start, end] = [note.getIn(['anchor', 'start']), note.getIn(['anchor', 'end'])]
      const span = { start: Number(start), end: Number(end) }
      for (const [key, after] of Object.entries(ways)) {
        const old = note.get(key)
        const now = typeof old === 'string' ? after(old, span) : old
        if (now === old) continue
        setKey(yaml, note, key, now)
        isChanged = true
      }
    }
    if (isChanged) await workspace.writeFile(file, printYaml(yaml, 0), { over: text })
  })

/** What somebody is called after a correction, by the name in a Note. */
function namesAfter({ edit, before, after }: Correction) {
  const isRename = edit.kind === 'renameSpeaker' || edit.kind === 'mergeSpeakers'
  const lines = before.length === after.length ? before : []
  const renamed = lines.flatMap((line, index) => {
    const { start, speaker: name } = after[index]!
    return start === line.start && name !== line.speaker ? [{ ...line, name }] : []
  })
  return (speaker: string, { start, end }: Span): string | null => {
    const middle = (start + end) / 2
    const isThere = (line: Span) => line.start <= middle && middle <= line.end
    const line = renamed.find((each) => each.speaker === speaker && (isRename || isThere(each)))
    return line ? line.name : speaker
  }
}

/** The words of a Note once their line is corrected. */
function quotesAfter({ edit, before, after }: Correction) {
  const corrected = edit.kind === 'segment' && edit.text !== undefined ? edit.index : -1
  const isInPlace = before[corrected]?.start === after[corrected]?.start
  return (quote: string, { start, end }: Span): string => {
    const isQuoted = (line: Span) => line.start <= end && line.end >= start
    const line = before[corrected]
    if (!line || !isInPlace || !isQuoted(line)) return quote
    const spoken = (lines: readonly TranscriptSegment[]) =>
      lines
        .filter((_, index) => isQuoted(before[index]!))
        .map(({ text }) => text)
        .join(' ')
        .replace(/\s+/g, ' ')
    return correctedQuote(quote, spoken(before), spoken(after))
  }
}
