import { useEffect, useState } from 'react'
import { createChain } from '../../../core/base/chain'
import { lastingRef, splitLastingRef } from '../../../core/sessions/model/session'
import { quillmoor } from '../../bridge/quillmoor'
import { isFolderAway } from '../../bridge/transport'
import {
  halfNote,
  halfNoteOwners,
  leftNoteOwners,
  noteTaker,
  returnNote,
} from '../../kit/draft/half-notes'
import { keptFor } from '../../kit/kept'
import { useStable } from '../../kit/use-stable'
import { onWorkspaceChange } from '../../kit/workspace-changes'
import type { Tab } from './tabs'

/** A drive takes a file away before it puts a newer one in its place. */
const REPLACED_MS = 1000
const WITH_BOX = new Set(['research.session', 'research.source'])

/**
 * A half-written Note waits for its page to open again. Where that can't be, as its Session's import was
 * undone or lies in the Trash, the words come up above the views, and go back once the Session is there.
 */
export function useStrandedNotes(root: string | null, open: readonly Tab[]): void {
  const isOpen = (owner: string) => {
    const { ref } = splitLastingRef(owner)
    return open.some(({ view }) => view?.ref === ref && WITH_BOX.has(view.id))
  }
  const lookOnce = useStable(async () => {
    const workspace = keptFor()
    for (const owner of leftNoteOwners()) {
      const now = isOpen(owner) ? null : await ownerNow(owner)
      if (now !== null && keptFor() === workspace) returnNote(owner, now)
    }
    for (const owner of halfNoteOwners()) {
      // An open page has them in its box, also when it stays after its Session.
      if (isOpen(owner)) continue
      const [takeNote, from] = [noteTaker(), halfNote(owner)]
      let now = await ownerNow(owner)
      if (now === null) {
        await new Promise((next) => setTimeout(next, REPLACED_MS))
        now = await ownerNow(owner)
      }
      const note = from.read()
      if (keptFor() !== workspace || isFolderAway() || now === owner || !note) continue
      const to = now === null ? null : halfNote(now)
      if (to && !to.read()) to.keep(note)
      else takeNote(owner, note)
      from.forget()
    }
  })
  // One that still knew the Session as gone would take the words up again that the next had put back.
  const [looks] = useState(createChain)
  const look = useStable(() => looks.run(lookOnce))
  const pages = open.length
  // biome-ignore lint/correctness/useExhaustiveDependencies: a page that closes may have been the last place
  useEffect(() => {
    if (root !== null) void look()
  }, [root, pages, look])
  useEffect(
    () =>
      onWorkspaceChange((changes) => {
        const isGoneOrBack = changes.some(({ kind }) => kind !== 'changed')
        if (root !== null && isGoneOrBack) void look()
      }),
    [root, look],
  )
}

const sameSession = (owner: string, now: string): string | null =>
  splitLastingRef(now).imported === splitLastingRef(owner).imported ? now : null

/**
 * What the page would call it now: a Sync may have given a Session another number, and a new one may have
 * that of one that is gone.
 */
const ownerNow = (owner: string): Promise<string | null> =>
  quillmoor
    .run('research', 'readSession', owner)
    .then((session) => sameSession(owner, lastingRef(session)))
    .catch(() => quillmoor.run('research', 'readSource', owner).then(() => owner))
    .catch(() => null)
