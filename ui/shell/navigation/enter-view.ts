import { useEffect } from 'react'

/** Gives the keyboard to the view in front: to its text, or to the part of it that scrolls. */
export function enterView(): void {
  const stage = document.querySelector<HTMLElement>('.qm-views-stage')
  const view = stage?.querySelector<HTMLElement>(':scope > :not([hidden])')
  const part = view?.querySelector<HTMLElement>(
    '.cm-content, .qm-view-scroll, .qm-split-stage[tabindex]',
  )
  const target = part ?? (view?.matches('[tabindex]') ? view : stage)
  target?.focus({ preventScroll: true })
}

const SCROLLS = /^(Page(Up|Down)|Arrow(Up|Down)|Home|End| )$/

/**
 * With the keyboard on nothing, as after an editor has closed, keys that scroll are meant for the
 * view in front. Tab goes on from where the editor was.
 */
export function useScrollKeys(): void {
  useEffect(() => {
    const press = ({ key }: KeyboardEvent) => {
      if (SCROLLS.test(key) && document.activeElement === document.body) enterView()
    }
    addEventListener('keydown', press, true)
    return () => removeEventListener('keydown', press, true)
  }, [])
}
