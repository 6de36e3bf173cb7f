import { type DragEvent, useEffect, useState } from 'react'
import { studyOf } from '../../../core/records/model/paths'
import { quillmoor } from '../../bridge/quillmoor'
import { type DraggedSkill, SKILL_MIME } from '../../kit/skills'

interface DropsInput {
  /** The open Workspace is set up, so files can be imported; null while none is open. */
  ready: boolean | null
  /** An import is being asked about: that one comes first. */
  importing: boolean
  onFiles(paths: string[], study?: string): void
  onTerminalFiles(paths: string[]): void
  onSkill(skill: string, context?: string): void
}

/**
 * Files dragged over the window: the terminal types their paths, anywhere else
 * imports them. Skills run only where the agent is.
 */
export function useDrops({ ready, importing, onFiles, onTerminalFiles, onSkill }: DropsInput) {
  const [dropping, setDropping] = useState(false)
  /** What was dropped; it waits for a Workspace, as the last one may still be opening. */
  const [dropped, setDropped] = useState<{ paths: string[]; study?: string } | null>(null)
  useEffect(() => {
    if (!dropped || ready === null) return
    setDropped(null)
    if (ready) onFiles(dropped.paths, dropped.study)
  }, [dropped, ready, onFiles])
  const end = () => {
    setDropping(false)
    markDropTarget(null)
  }

  const onDragOver = (event: DragEvent) => {
    const { types } = event.dataTransfer
    const terminal = inTerminal(event.target)
    const skill = types.includes(SKILL_MIME)
    if (skill ? !terminal : !types.includes('Files')) return
    event.preventDefault()
    const refused = importing && !terminal
    event.dataTransfer.dropEffect = refused ? 'none' : 'copy'
    if (skill || refused) return
    setDropping(ready === true && !terminal)
    markDropTarget(ready && !terminal ? studyAt(event.target) : null)
  }
  const onDragLeave = (event: DragEvent) => {
    if (!event.relatedTarget) end()
  }
  const onDrop = async (event: DragEvent) => {
    const { dataTransfer, target } = event
    end()
    const terminal = inTerminal(target)
    const skill = dataTransfer.getData(SKILL_MIME)
    if (skill) {
      event.preventDefault()
      if (!terminal) return
      const dragged: DraggedSkill = JSON.parse(skill)
      onSkill(dragged.skill, dragged.context)
      return
    }
    if (!dataTransfer.types.includes('Files')) return
    event.preventDefault()
    // Both are gone once the event has passed.
    const files = [...dataTransfer.files]
    if (importing && !terminal) return
    const study = studyAt(target)
    const paths = (await Promise.all(files.map((file) => quillmoor.media.pathOf(file)))).filter(
      Boolean,
    )
    if (paths.length === 0) return
    if (terminal) onTerminalFiles(paths)
    else setDropped({ paths, ...(study !== null && { study }) })
  }
  return { dropping, handlers: { onDragOver, onDragLeave, onDrop } }
}

/** Rows of the Explorer carry their path: the Study under the pointer, if any. */
function studyAt(target: EventTarget | null): string | null {
  const row = target instanceof Element ? target.closest<HTMLElement>('[data-path]') : null
  return row ? studyOf(row.dataset.path ?? '') : null
}

/** Marks the row of the Study that a drop would go to, and no other. */
function markDropTarget(study: string | null): void {
  for (const row of document.querySelectorAll<HTMLElement>('[data-path]')) {
    row.toggleAttribute('data-drop-target', study !== null && row.dataset.path === study)
  }
}

const inTerminal = (target: EventTarget | null): boolean =>
  target instanceof Element && target.closest('.qm-terminal') !== null
