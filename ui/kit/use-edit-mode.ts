import { type FocusEvent, type KeyboardEvent, useEffect, useRef, useState } from 'react'
import { beforeLeaving } from '../bridge/transport'
import { afterPress } from './after-press'
import { keptAs } from './kept'
import { useLatest } from './use-latest'

const unsavedEdit = <Text>(id: string) => keptAs<Text>(`edit ${id}`)

/** What an editor begins with that follows one which couldn't save, or on which the app died. */
export const unsavedText = <Text>(id: string): Text | undefined => unsavedEdit<Text>(id).read()

/** Saves an edit; false when it was refused and must stay open. */
type Save = () => unknown

interface Edit {
  /** Of what. The next editor of it finds what this one couldn't save as it went. */
  id: string
  /** What that one gets from `unsavedText`. */
  typed: unknown
  /** `asked`: by Done or its key, so a refusal wants a word; else the focus went elsewhere. */
  commit(asked: boolean): unknown
  /** Saves it when the editor is taken away: the last chance, also for what `commit` would refuse. */
  leave?: Save
  /** Drops the edit. */
  cancel(): void
}

export interface EditMode {
  /** As Done does, or by `how`. */
  save(how?: Save): Promise<void>
  cancel(): void
  /** For the editor's outermost element. */
  onBlur(event: FocusEvent): void
  /** For what is typed in: ⌘↵ saves, Escape cancels. */
  onKeyDown(event: KeyboardEvent): void
  /** For a field of one line, where Enter alone saves too. */
  onLineKeyDown(event: KeyboardEvent): void
}

/**
 * An editor that saves once, when it is left for elsewhere in the window. A
 * tab that closes and a Workspace that leaves the window save it too.
 */
export function useEditMode(edit: Edit): EditMode {
  const latest = useLatest(edit)
  const [mode] = useState(() => {
    const unsaved = unsavedEdit(edit.id)
    let over = false
    let saving: Promise<void> | null = null
    const run = async (how: Save) => {
      // A window that closes sends the edit off and never hears that it was saved.
      unsaved.forget()
      over = (await how()) !== false
      if (!over) unsaved.keep(latest.current.typed)
    }
    const save = async (how: Save = () => latest.current.commit(true)) => {
      if (over) return
      saving ??= run(how).finally(() => {
        saving = null
      })
      return saving
    }
    const asLeft = () => latest.current.commit(false)
    const cancel = () => {
      over = true
      unsaved.forget()
      latest.current.cancel()
    }
    const keys = (isLine: boolean) => (event: KeyboardEvent) => {
      // Both belong to the input method while it composes a character.
      if (event.nativeEvent.isComposing) return
      if (event.key === 'Escape') cancel()
      else if (event.key === 'Enter' && (isLine || event.metaKey || event.ctrlKey)) save()
      else return
      event.preventDefault()
      event.stopPropagation()
    }
    return {
      save,
      cancel,
      onKeyDown: keys(false),
      onLineKeyDown: keys(true),
      keep: () => over || unsaved.keep(latest.current.typed),
      async leave() {
        await saving
        await save(latest.current.leave ?? asLeft)
      },
      onBlur({ currentTarget, relatedTarget }: FocusEvent) {
        // The researcher only looks something up in another application.
        if (!document.hasFocus()) return
        if (!currentTarget.contains(relatedTarget)) afterPress(() => save(asLeft))
      },
    }
  })
  const typed = JSON.stringify(edit.typed)
  const kept = useRef(typed)
  useEffect(() => {
    if (kept.current === typed) return
    kept.current = typed
    mode.keep()
  }, [typed, mode])
  const shown = useRef(false)
  useEffect(() => {
    shown.current = true
    const stop = beforeLeaving(mode.leave)
    return () => {
      shown.current = false
      stop()
      // While developing, React takes every new component away once and puts it back.
      queueMicrotask(() => shown.current || mode.leave())
    }
  }, [mode])
  return mode
}
