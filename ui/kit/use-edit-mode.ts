import {
  type FocusEvent,
  type KeyboardEvent,
  type MouseEvent,
  useEffect,
  useRef,
  useState,
} from 'react'
import { beforeLeaving } from '../bridge/transport'
import { afterPress } from './after-press'
import type { Draft } from './draft/use-draft'
import { useLatest } from './use-latest'

/** Saves an edit; false when it was refused and must stay open. */
type Save = () => unknown

interface Edit {
  draft: Pick<Draft<object>, 'giveUp'>
  /** `asked`: by Done or its key, so a refusal wants a word; else the focus went elsewhere. */
  commit(asked: boolean): unknown
  /** Saves it when the editor is taken away: the last chance, also for what `commit` would refuse. */
  leave?: Save
  /** The draft is given up already. */
  cancel(): void
}

export interface EditMode {
  /** As Done does, or by `how`. */
  save(how?: Save): Promise<void>
  cancel(): void
  /** For the editor's outermost element, where ⌘↵ saves and Escape cancels. */
  frame: {
    'data-editing': true
    /** A press between its fields leaves the editor no more than one on them. */
    tabIndex: -1
    onBlur(event: FocusEvent<HTMLElement>): void
    onClick(event: MouseEvent<HTMLElement>): void
    onKeyDown(event: KeyboardEvent): void
  }
  /** For a field of one line, where Enter alone saves too. */
  onLineKeyDown(event: KeyboardEvent): void
}

/**
 * An editor is higher than what it gives way to, which may end up above the part that is seen: gives
 * how to bring that back.
 */
function staysInSight(): () => void {
  const around: Element[] = []
  for (let each = document.activeElement; each; each = each.parentElement) around.push(each)
  return () =>
    requestAnimationFrame(() => {
      const edited = around.find((each) => each.isConnected)
      const page = edited?.closest('.qm-view-scroll')
      if (edited && page && edited.clientHeight < page.clientHeight)
        edited.scrollIntoView({ block: 'nearest', behavior: 'instant' })
    })
}

/**
 * An editor that saves once, when it is left for elsewhere in the window. A
 * tab that closes and a Workspace that leaves the window save it too.
 */
export function useEditMode(edit: Edit): EditMode {
  const latest = useLatest(edit)
  const [mode] = useState(() => {
    let over = false
    let saving: Promise<void> | null = null
    /** It was left once more, with what was typed during the save. */
    let isLeftAgain = false
    const run = async (how: Save) => {
      do {
        isLeftAgain = false
        over = (await how()) !== false
      } while (isLeftAgain && !over)
    }
    const save = async (how: Save = () => latest.current.commit(true)) => {
      if (over) return
      if (saving && how === asLeft) isLeftAgain = true
      saving ??= run(how).finally(() => {
        saving = null
      })
      return saving
    }
    const asLeft = () => latest.current.commit(false)
    /** The researcher ends it, and looks at what comes of it. */
    const done = async (how?: Save) => {
      const show = staysInSight()
      await save(how)
      if (over) show()
    }
    const cancel = () => {
      const show = staysInSight()
      over = true
      latest.current.draft.giveUp()
      latest.current.cancel()
      show()
    }
    /** A dialog over the page, such as the palette, gives the keyboard back; or it led elsewhere. */
    const whenBack = (dialog: Element, frame: Element) =>
      dialog.addEventListener(
        'close',
        () =>
          requestAnimationFrame(() => {
            if (!frame.contains(document.activeElement)) save(asLeft)
          }),
        { once: true },
      )
    /**
     * What was pressed may be gone by it, as a chip with its ×, or be of no more use: the keyboard stays
     * in the editor, which else would neither hear a key nor that it was left.
     */
    const stay = async (frame: HTMLElement) => {
      await saving
      requestAnimationFrame(() => {
        if (!over && frame.isConnected && document.activeElement === document.body)
          frame.focus({ preventScroll: true })
      })
    }
    const keys = (isLine: boolean) => (event: KeyboardEvent) => {
      // Both belong to the input method while it composes a character.
      if (event.nativeEvent.isComposing) return
      if (event.key === 'Escape') cancel()
      else if (event.key === 'Enter' && (isLine || event.metaKey || event.ctrlKey)) done()
      else return
      event.preventDefault()
      event.stopPropagation()
    }
    return {
      save: done,
      cancel,
      onLineKeyDown: keys(true),
      async leave() {
        await saving
        await save(latest.current.leave ?? asLeft)
      },
      frame: {
        'data-editing': true as const,
        tabIndex: -1 as const,
        onKeyDown: keys(false),
        onClick: ({ currentTarget }: MouseEvent<HTMLElement>) => void stay(currentTarget),
        onBlur({ target, currentTarget, relatedTarget }: FocusEvent<HTMLElement>) {
          // The researcher only looks something up in another application.
          if (!document.hasFocus()) return
          if (currentTarget.contains(relatedTarget)) return
          if (target.matches(':disabled')) return void stay(currentTarget)
          const dialog = [...document.querySelectorAll('dialog:modal')].at(-1)
          if (dialog && !dialog.contains(currentTarget)) whenBack(dialog, currentTarget)
          else afterPress(() => save(asLeft))
        },
      },
    }
  })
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
