import { isMap, isSeq } from 'yaml'
import { openYaml, printYaml, setKey, topMap } from '../../base/yaml'
import type { Workspace } from '../../kernel/model/workspace'
import { untilWritten } from '../../kernel/serially'
import { textOrEmpty } from '../../records/files/read-text'
import { NOTES_FILE } from '../../records/model/paths'
import type { TranscriptEdit, TranscriptSegment } from '../model/transcript'

interface Correction {
  edit: TranscriptEdit
  before: readonly TranscriptSegment[]
  after: readonly TranscriptSegment[]
}

interface Renamed extends TranscriptSegment {
  name: string | null
}

/**
 * Notes name who said their words. Whoever has another name now has it there, too: people are renamed so
 * that nobody can tell who they are, and a line goes to somebody else as the name there was wrong.
 */
export async function renameInNotes(
  workspace: Workspace,
  folder: string,
  correction: Correction,
): Promise<void> {
  const renamed = renamedLines(correction)
  // Most corrections are of words.
  if (renamed.length === 0) return
  const nameOf = namesAfter(correction.edit, renamed)
  await untilWritten(workspace, async () => {
    const file = `${folder}/${NOTES_FILE}`
    const text = await textOrEmpty(workspace, file)
    const yaml = text.trim() ? openYaml(text) : null
    const notes = yaml && topMap(yaml)?.get('notes', true)
    if (!yaml || !isSeq(notes)) return
    let isChanged = false
    for (const note of notes.items) {
      const speaker = isMap(note) ? note.get('speaker') : null
      if (!isMap(note) || typeof speaker !== 'string') continue
      const [start, end] = [note.getIn(['anchor', 'start']), note.getIn(['anchor', 'end'])]
      const name = nameOf(speaker, (Number(start) + Number(end)) / 2)
      if (name === speaker) continue
      setKey(yaml, note, 'speaker', name)
      isChanged = true
    }
    if (isChanged) await workspace.writeFile(file, printYaml(yaml, 0), { over: text })
  })
}

/** The lines as they were, with who says them now. */
function renamedLines({ before, after }: Correction): Renamed[] {
  const lines = before.length === after.length ? before : []
  return lines.flatMap((line, index) => {
    const { start, speaker: name } = after[index]!
    return start === line.start && name !== line.speaker ? [{ ...line, name }] : []
  })
}

/** What somebody is called after a correction, who had a name at a moment. */
function namesAfter({ kind }: TranscriptEdit, renamed: readonly Renamed[]) {
  const isEverywhere = kind === 'renameSpeaker' || kind === 'mergeSpeakers'
  return (speaker: string, moment: number): string | null => {
    const isThere = ({ start, end }: TranscriptSegment) => start <= moment && moment <= end
    const line = renamed.find((each) => each.speaker === speaker && (isEverywhere || isThere(each)))
    return line ? line.name : speaker
  }
}
