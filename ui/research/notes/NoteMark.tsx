import type { ReactNode } from 'react'
import type { Note } from '../../../core/records/model/records'
import { codeColours } from '../../kit/Chip'
import type { Mark } from './cut-at-marks'
import './note-mark.css'
import { type CodesById, colourOf } from './tags'

/** Whose colour a piece shows and whom a press on it opens: the open Note, else the last. */
export const topNote = (marks: readonly Mark[], selected: string | null): Note | undefined =>
  (marks.find(({ note }) => note.id === selected) ?? marks.at(-1))?.note

interface NoteMarkProps {
  /** All that cover these words. */
  marks: readonly Mark[]
  codes: CodesById
  /** Id of the open Note. */
  selected: string | null
  children: ReactNode
  /** Where the words begin in their text. */
  'data-s'?: number
}

/** Words that a Note stands on, in its colour. The text around takes the presses: `pressedNote`. */
export function NoteMark({ marks, codes, selected, children, ...rest }: NoteMarkProps) {
  const note = topNote(marks, selected)
  if (!note) return children
  const open = note.id === selected
  return (
    <mark
      {...rest}
      className={open ? 'qm-note-mark qm-chosen' : 'qm-note-mark'}
      style={codeColours(colourOf(note, codes))}
      title={note.text || 'Open this note'}
      data-note={note.id}
      data-notes={marks.map((mark) => mark.note.id).join(' ')}
    >
      {children}
    </mark>
  )
}

/** The id of the Note whose mark was pressed; null also when the press selected words. */
export function pressedNote({ target }: { target: EventTarget }): string | null {
  if (hasSelectedWords() || !(target instanceof Element)) return null
  return target.closest<HTMLElement>('[data-note]')?.dataset.note ?? null
}

export const hasSelectedWords = (): boolean => getSelection()?.isCollapsed === false
