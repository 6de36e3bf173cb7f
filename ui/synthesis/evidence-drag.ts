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
  keepRoom()
}

/**
 * An open editor closes as the drag begins, and what it gives way to is much lower: the Finding that a hand
 * is on its way to would slide off. Its room goes once the Note was let go, and the page goes along.
 */
function keepRoom(): void {
  const edited = document.querySelector('.qm-view:not([hidden]) [data-editing]')?.parentElement
  if (!edited) return
  edited.style.minHeight = `${edited.offsetHeight}px`
  // A drag has no such moves, and its own end isn't told where the Note's card has gone meanwhile.
  const end = ({ clientX, clientY }: PointerEvent) => {
    const there = document.elementFromPoint(clientX, clientY)
    const top = there?.getBoundingClientRect().top
    edited.style.minHeight = ''
    const page = edited.closest('.qm-view-scroll')
    if (there && top && page?.contains(there))
      page.scrollBy({ top: there.getBoundingClientRect().top - top, behavior: 'instant' })
  }
  addEventListener('pointermove', end, { once: true })
}

/** Null for anything else that is dropped. */
export function droppedNote({ dataTransfer }: DragEvent): DraggedNote | null {
  const data = dataTransfer.getData(NOTE_DRAG)
  return data ? (JSON.parse(data) as DraggedNote) : null
}
