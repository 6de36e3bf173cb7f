import type { DragEvent } from 'react'
import type { EvidenceRef } from '../../core/kernel/model/evidence'

/** The data type of a Note dragged onto a Finding. */
export const NOTE_DRAG = 'application/x-quillmoor-evidence'

export interface DraggedNote {
  ref: EvidenceRef
  /** Its words, to ask about it. */
  label: string
}

export function startDrag({ dataTransfer }: DragEvent, note: DraggedNote): void {
  dataTransfer.setData(NOTE_DRAG, JSON.stringify(note))
  dataTransfer.effectAllowed = 'copy'
}

/** Null for anything else that is dropped. */
export function droppedNote({ dataTransfer }: DragEvent): DraggedNote | null {
  const data = dataTransfer.getData(NOTE_DRAG)
  return data ? (JSON.parse(data) as DraggedNote) : null
}
