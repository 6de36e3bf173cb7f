import { useEffect, useMemo, useRef, useState } from 'react'
import type { Target, View } from '../../../core/kernel/model/navigation'
import { type Study, studyRef } from '../../../core/records/model/records'
import { quillmoor } from '../../bridge/quillmoor'
import { tellOfGoneRecord } from '../../kit/draft/left-words'
import { showsInStudy } from '../../kit/file-kinds'
import { keepingFocus } from '../../kit/keeping-focus'
import { useLatest } from '../../kit/use-latest'
import type { EditorHandle, PlacedView, PositionSlot } from '../../kit/view'
import { current, movedKey, remember, stepInHistory } from '../navigation/place-history'
import * as rules from '../navigation/tabs'

export interface TabActions {
  openFile(path: string): void
  openView(view: PlacedView): void
  openShow(what: PlacedView | { file: string }): void
  /** What was opened a moment ago: its tab may show what was made of it, as a Document's its Session. */
  showAgain(what: PlacedView | { file: string }): void
  select(tab: rules.Tab): void
  close(key: string): void
  /** Each of two quick presses closes one. */
  closeFront(): void
  /** A file is gone, or a folder with all its files. */
  closeFiles(path: string): void
  closeRecord(gone: View, from?: View): void
  /** Nothing in front: Home shows. */
  leave(): void
  retarget(key: string, view: PlacedView): void
  moveFiles(from: string, to: string): void
  goBack(): void
  goForward(): void
  /** Another Workspace is open. */
  reset(): void
  /** Where the tab's view tells its position when it is left. */
  slot(key: string): PositionSlot
}

/** The open tabs with back and forward. Every way of opening something ends here. */
export function useTabs(): [rules.Tabs, TabActions] {
  const [tabs, setTabs] = useState(rules.noTabs)
  // Two steps taken before the window draws again build on each other.
  const now = useRef(rules.noTabs)
  const slots = useRef(new Map<string, PositionSlot>())

  const actions = useMemo<TabActions>(() => {
    const change = (next: rules.Tabs) => {
      now.current = next
      setTabs(next)
    }
    const slot = (key: string) => {
      const known = slots.current.get(key) ?? { current: null }
      slots.current.set(key, known)
      return known
    }
    /** The tabs, with the current place brought up to where its view stands. */
    const remembered = (): rules.Tabs => {
      const { history } = now.current
      const place = current(history)
      const position = place ? slots.current.get(place.key)?.current?.() : undefined
      return { ...now.current, history: remember(history, position) }
    }
    const move = (by: number) => {
      const tabs = remembered()
      const stepped = stepInHistory(tabs.history, by)
      if (stepped) change({ ...rules.show(tabs, stepped[1]), history: stepped[0] })
    }
    const openShow = (what: PlacedView | { file: string }) =>
      change(rules.showPlace(remembered(), rules.tabPlaceOf(what)))
    const close = (key: string) => {
      change(rules.closeTab(remembered(), key))
      slots.current.delete(key)
    }
    return {
      openShow,
      openFile: (file) => openShow({ file }),
      openView: openShow,
      showAgain: (what) => {
        const { key } = rules.tabPlaceOf(what)
        const tab = now.current.open.find((each) => rules.mountOf(each) === key)
        if (tab) change(rules.select(remembered(), tab))
        else openShow(what)
      },
      select: (tab) => change(rules.select(remembered(), tab)),
      close,
      closeFront: () => {
        if (now.current.front !== null) close(now.current.front)
      },
      closeFiles: (path) => change(rules.closeFiles(remembered(), path)),
      closeRecord: (gone, from) => {
        tellOfGoneRecord(gone.ref)
        change(rules.closeRecord(remembered(), gone, from))
      },
      leave: () => change({ ...remembered(), front: null }),
      retarget: (key, view) => change(rules.retarget(now.current, key, view)),
      moveFiles: (from, to) => keepingFocus(() => change(rules.moveFiles(now.current, from, to))),
      goBack: () => move(rules.stepBack(now.current)),
      goForward: () => move(1),
      reset: () => {
        slots.current.clear()
        change(rules.noTabs)
      },
      slot,
    }
  }, [])

  return [tabs, actions]
}

/** The mouse's own back and forward buttons. */
export function useMouseButtons({ goBack, goForward }: TabActions): void {
  useEffect(() => {
    const release = (event: MouseEvent) => {
      if (event.button === 3) goBack()
      else if (event.button === 4) goForward()
      else return
      event.preventDefault()
    }
    window.addEventListener('mouseup', release)
    return () => window.removeEventListener('mouseup', release)
  }, [goBack, goForward])
}

/**
 * Files stay open when they or a folder above them get another name, as with their Study: words
 * typed into the old path would make a second folder.
 */
export function useMovedFiles(
  { open }: rules.Tabs,
  { moveFiles, closeFiles }: TabActions,
  editors: ReadonlyMap<string, EditorHandle>,
): void {
  const latest = useLatest(open)
  useEffect(
    () =>
      quillmoor.workspace.onChanged(async (changes) => {
        const paths = (wanted: 'added' | 'removed') =>
          new Set(changes.flatMap(({ kind, path }) => (kind === wanted ? [path] : [])))
        const [gone, come] = [paths('removed'), paths('added')]
        const move = (from: string, to: string) => {
          for (const { key } of latest.current) {
            const path = movedKey(key, from, to)
            if (path !== key) editors.get(key)?.movedTo(path)
          }
          moveFiles(from, to)
        }
        for (const { path, from } of changes) if (from !== undefined) move(from, path)
        const isGone = ({ key }: rules.Tab) =>
          [...gone].some((path) => key === path || key.startsWith(`${path}/`))
        const left = latest.current.filter(isGone)
        if (left.length === 0) return
        // An imported recording has another page now, which is its Session's.
        for (const { key, view } of left) if (!view && showsInStudy(key)) closeFiles(key)
        const entries = await quillmoor.history.list().catch(() => [])
        const moved = entries.find(({ moves }) =>
          moves.some(({ from, to }) => gone.has(from) && come.has(to)),
        )
        for (const { from, to } of moved?.moves ?? []) move(from, to)
      }),
    [latest, moveFiles, closeFiles, editors],
  )
}

/**
 * A Study's new name, whoever gave it, stands on the tabs of all its pages. Each tab keeps the name
 * it began with: a Study without an id goes by its folder, which is renamed too.
 */
export function useStudyNames(
  studies: readonly Study[],
  { open }: rules.Tabs,
  { retarget }: TabActions,
): void {
  const names = useRef(new Map<string, string>())
  useEffect(() => {
    const before = names.current
    names.current = new Map()
    for (const tab of open) {
      const { key, view } = tab
      const mount = rules.mountOf(tab)
      const last = before.get(mount)
      const name = studies.find((study) => studyRef(study) === view?.ref)?.name ?? last
      if (name === undefined) continue
      names.current.set(mount, name)
      if (!view || last === undefined || last === name) continue
      if (view.title === last || view.title.startsWith(`${last} · `))
        retarget(key, { ...view, title: name + view.title.slice(last.length) })
    }
  }, [studies, open, retarget])
}

/** Tells the agent and the command line what the researcher has in front, not where in it. */
export function useFocusReport(root: string | undefined, front: rules.Tab | undefined): void {
  const { id, ref = '', title = '' } = front?.view ?? {}
  const file = front && id === undefined ? front.key : undefined
  useEffect(() => {
    if (!root) return
    const target: Target | null =
      id !== undefined ? { view: { id, ref, title } } : file !== undefined ? { file } : null
    quillmoor.workspace.setFocus(target).catch(() => {})
  }, [root, id, ref, title, file])
}
