import { useEffect, useLayoutEffect, useReducer, useRef, useState } from 'react'
import { createChain } from '../../../core/base/chain'
import { isKind } from '../../../core/base/errors'
import { useLatest } from '../use-latest'
import { saveWhenBack, takeWaiting } from '../when-back'
import {
  type Edited,
  edit,
  type FieldPicks,
  fieldsIn,
  type Question,
  type Side,
  settle,
  sideOf,
  type Texts,
  without,
  withoutWords,
} from './edited'
import { forgetWords, onDiscard, tellOfQuestion, wordTaker } from './left-words'
import { earlierSave, giveUpEdits, saving, unsavedEdits } from './unsaved'

interface Edits<T> {
  /**
   * Of what. What couldn't be saved is there again when the next editor of it opens; without an id,
   * it stands above the views.
   */
  id: string | null
  /** The record as it is now; null once it is gone. */
  saved: T | null
  texts: Texts<T>
  /** Whether what others write waits, so that no text moves under somebody's hands. */
  isHeld?: boolean
}

/** Sends the changed fields, with what each was when somebody began to change it. */
export type Write<T> = (changes: Partial<T>, from: Partial<T>) => Promise<unknown>

export interface Draft<T> {
  /** The record with what was changed in it. */
  value: T
  changes: Partial<T>
  /** The record is gone, deleted or merged; what was typed is still here. */
  isGone: boolean
  /** Where somebody else changed the same words; asked once it matters. */
  questions: readonly Question<T>[]
  change(patch: Partial<T>): void
  pick(question: Question<T>, side: Side): void
  /** False: refused, or there is a question to answer first; what was typed stays. */
  save(write: Write<T>): Promise<boolean>
  /** The same for an editor that closes then: false, too, where more was typed meanwhile. */
  finish(write: Write<T>): Promise<boolean>
  /** Forgets what was typed. */
  drop(): void
  /** The same for whoever typed it, until they undo that. */
  giveUp(): void
}

/**
 * What somebody types into a record that others write too: the fields that they changed are joined
 * with what stands there by then as they are saved.
 */
export function useDraft<T extends object>(edits: Edits<T>): Draft<T> {
  const { saved, texts, isHeld = true } = edits
  const latest = useLatest(edits)
  const last = useRef(saved)
  const held = useRef(saved)
  const [, draw] = useReducer((times: number) => times + 1, 0)
  const [state] = useState(() => {
    const store = unsavedEdits<T>(edits.id)
    const edited = store.read() ?? {}
    const isAsking = fieldsIn(edited).length > 0
    const earlier = earlierSave(edits.id)
    earlier?.then(takeUp)
    return {
      store,
      edited,
      /** What an earlier editor is saving at this moment, if it is. */
      begun: earlier ? edited : {},
      picks: new Map() as FieldPicks,
      isAsking,
      isRefused: false,
      /** The record before the last save, until that is read again. */
      before: earlier ? JSON.stringify(saved) : null,
      /** On its way to the file. */
      sent: {} as Edited<T>,
      /** Saved, but the page isn't drawn with it yet. */
      undrawn: {} as Edited<T>,
      saves: createChain(),
      takeWords: wordTaker(),
      /** What is to be saved once the Workspace's folder is back. */
      waiting: null as Edited<T> | null,
    }
  })
  const shown = (isHeld && state.before === null ? held.current : (saved ?? last.current)) as T
  useLayoutEffect(() => {
    last.current = latest.current.saved ?? last.current
    held.current = shown
    if (state.before !== JSON.stringify(saved)) state.before = null
    state.undrawn = {}
  })
  const isShown = useRef(false)
  const owner = edits.id ?? state
  // biome-ignore lint/correctness/useExhaustiveDependencies: an editor is of the same thing all the time
  useEffect(() => {
    isShown.current = true
    const write = takeWaiting(owner) as Write<T> | undefined
    if (write) saveOnceBack(write)
    const stop = onDiscard(dropWords)
    return () => {
      isShown.current = false
      stop()
    }
  }, [])

  const redraw = () => {
    if (isShown.current) draw()
  }
  const record = () => (latest.current.saved ?? last.current) as T
  const now = () => settle(state.edited, record(), latest.current.texts, state.picks)
  const keep = (edited: Edited<T>) => {
    state.edited = edited
    if (fieldsIn(edited).length > 0) state.store.keep(edited)
    else state.store.forget()
    redraw()
  }

  const { questions, settled } = settle(
    state.edited,
    (saved ?? last.current) as T,
    texts,
    state.picks,
  )
  const changes = sideOf(settled, 'to')
  return {
    value: { ...shown, ...changes },
    changes,
    isGone: saved === null,
    questions: state.isAsking ? questions : [],
    change(patch) {
      // Words typed into what was chosen take it from there.
      const { settled } = now()
      const record = { ...(held.current as T), ...sideOf(state.undrawn, 'to') }
      keep(edit(settled, record, patch, state.sent))
    },
    pick({ key }, side) {
      state.picks = new Map(state.picks).set(key, side)
      draw()
    },
    // One after the other: what is typed during a save begins with what that one wrote.
    save: (write) => state.saves.run(() => save(write)),
    finish: (write) =>
      state.saves.run(async () => (await save(write)) && fieldsIn(state.edited).length === 0),
    drop,
    giveUp() {
      const isTyped = fieldsIn(state.edited).length > 0
      if (isTyped && edits.id !== null && saved !== null) giveUpEdits(edits.id, state.edited)
      drop()
    },
  }

  function drop(): void {
    state.isAsking = false
    keep({})
  }

  /** What is kept of them is gone by then. */
  function dropWords(words: string, ids: readonly (string | null)[]): void {
    if (!ids.includes(edits.id)) return
    const left = withoutWords(state.edited, words)
    if (state.waiting === state.edited) state.waiting = left
    state.edited = left
    redraw()
  }

  /** An earlier editor of the same has ended: what it couldn't save goes on here. */
  function takeUp(): void {
    if (!isShown.current) return
    const left = state.store.read() ?? {}
    const isSaved = fieldsIn(left).length === 0
    const edited = isSaved ? without(state.edited, state.begun) : state.edited
    if (isSaved || fieldsIn(edited).length > 0) {
      for (const words of wordsIn(without(left, edited))) state.takeWords(words)
      keep(edited)
    } else {
      state.isAsking = true
      state.before = null
      keep(left)
    }
  }

  /** The editor may be gone, and what it should have written into, too. */
  function refused(write: Write<T>): void {
    if (!isShown.current) {
      for (const words of wordsIn(state.edited)) state.takeWords(words, edits.id)
      onDiscard(dropWords)
    }
    saveOnceBack(write)
  }

  function saveOnceBack(write: Write<T>): void {
    state.waiting = state.edited
    const again = () => {
      // Who goes on typing isn't done yet, and what was dropped stays so.
      if (state.edited === state.waiting) state.saves.run(() => save(write)).catch(() => undefined)
    }
    saveWhenBack(owner, again, write)
  }

  function wordsIn(edited: Edited<T>): string[] {
    const { texts } = latest.current
    const fields = fieldsIn(edited).filter((field) => texts[field])
    return fields.map((field) => String(edited[field]!.to))
  }

  async function save(write: Write<T>): Promise<boolean> {
    if (latest.current.saved === null) return false
    const { questions, settled: sent } = now()
    // The page may have read an older version: whether there is a question the main process says.
    const mayBeRefused = state.isRefused || questions.some(({ pick }) => !pick)
    // A window that closes sends the edit off and never hears that it was saved. What was refused
    // before may be so again: a view out of sight doesn't read what others wrote.
    if (!mayBeRefused) state.store.forget()
    // Without a place of their own, those stand above the views until the answer comes.
    const waiting = mayBeRefused && edits.id === null ? wordsIn(sent) : []
    for (const words of waiting) state.takeWords(words)
    const send = () =>
      write(sideOf(sent, 'to'), sideOf(sent, 'from')).finally(() => waiting.forEach(forgetWords))
    let isSaved = fieldsIn(sent).length === 0
    let isClash = false
    const end = saving(edits.id)
    state.sent = sent
    try {
      isSaved ||= (await send()) !== false
    } catch (problem) {
      isClash = isKind(problem, 'same-words')
      if (!isClash) {
        keep(state.edited)
        refused(write)
        throw problem
      }
      tellOfQuestion()
    } finally {
      state.sent = {}
      end()
    }
    state.isAsking = !isSaved
    state.isRefused = !isSaved
    if (isSaved) {
      state.before = JSON.stringify(latest.current.saved)
      state.undrawn = sent
      // An earlier try may have said that they couldn't be saved.
      wordsIn(sent).forEach(forgetWords)
    }
    keep(isSaved ? without(now().settled, sent) : state.edited)
    // The next editor of the same asks about a clash.
    if (!isSaved && !(isClash && edits.id !== null)) refused(write)
    return isSaved
  }
}
