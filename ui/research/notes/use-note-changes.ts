import { useLayoutEffect, useMemo, useState } from 'react'
import type { NoteInput, NotePatch } from '../../../core/records/model/note-records'
import type { Code, Dimension, Note } from '../../../core/records/model/records'
import { quillmoor } from '../../bridge/quillmoor'
import { say } from '../../kit/say'
import { succeeds } from '../../kit/succeeds'
import { useLatest } from '../../kit/use-latest'
import { SentTags } from './sent-tags'

/** True once it is saved and read again; false when it was refused, which the window has said. */
export interface NoteChanges {
  create(input: NoteInput): Promise<boolean>
  /** `from` is what the fields said when somebody began to change them. */
  update(id: string, patch: NotePatch, from: NotePatch): Promise<boolean>
  /** Puts a tag on a Note or takes it off. */
  toggleTag(note: Note, tag: string): Promise<boolean>
  /** The same for who sees it on the Note: pressed again while it is saved, it stays off. */
  removeTag(note: Note, tag: string): Promise<boolean>
  remove(id: string): Promise<boolean>
  /** Makes a code of the shared Codebook. */
  createCode(name: string): Promise<Code | undefined>
}

interface NotesPage {
  /** The Session, Document or Dataset that new Notes belong to. */
  owner: string
  /** As last read; null before. */
  loaded: {
    notes: readonly Note[]
    codes: readonly Code[]
    dimensions: readonly Dimension[]
  } | null
  reload(): Promise<void>
  onError(problem: unknown): void
}

/** What a page with Notes can do to them. */
export function useNoteChanges(page: NotesPage): NoteChanges {
  const latest = useLatest(page)
  const [sent] = useState(() => new SentTags())
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is told of each new list
  useLayoutEffect(() => sent.loaded(), [sent, page.loaded?.notes])

  return useMemo(() => {
    const fail = (problem: unknown) => latest.current.onError(problem)
    const change = async (work: Promise<unknown>, done: string) => {
      const changed = await succeeds(work, fail)
      if (changed) {
        say(done)
        await latest.current.reload()
      }
      return changed
    }
    const update = (id: string, patch: NotePatch, from: NotePatch, done = 'Note saved') =>
      change(quillmoor.run('research', 'updateNote', id, patch, from), done)
    const nameOf = (tag: string) =>
      latest.current.loaded?.codes.find(({ id }) => id === tag)?.name ?? 'Tag'
    const toggleTag = async (note: Note, tag: string) => {
      const { from, tags } = sent.toggle(note, tag, latest.current.loaded?.dimensions ?? [])
      const done = `${nameOf(tag)} ${tags.includes(tag) ? 'added' : 'removed'}`
      const saved = await update(note.id, { tags }, { tags: from }, done)
      sent.settle(note.id, tags, saved)
      return saved
    }
    return {
      create: (input) =>
        change(quillmoor.run('research', 'createNote', latest.current.owner, input), 'Note saved'),
      update: (id, patch, from) => update(id, patch, from),
      toggleTag,
      removeTag: async (note, tag) => !sent.has(note, tag) || toggleTag(note, tag),
      remove: (id) => change(quillmoor.run('research', 'deleteNote', id), 'Note deleted'),
      createCode: (name) =>
        quillmoor.run('research', 'createCode', { name }).catch((problem) => void fail(problem)),
    }
  }, [latest, sent])
}
