import {
  type KeyboardEvent,
  type Ref,
  useEffect,
  useId,
  useImperativeHandle,
  useRef,
  useState,
} from 'react'
import type { NoteInput } from '../../../core/records/model/note-records'
import type { Anchor, Code } from '../../../core/records/model/records'
import { splitLastingRef } from '../../../core/sessions/model/session'
import { Button, IconButton } from '../../kit/Button'
import { halfNote, halfNoteName, noteTaker } from '../../kit/draft/half-notes'
import { onGoneRecord } from '../../kit/draft/left-words'
import { Icon } from '../../kit/icons/Icon'
import { putBack } from '../../kit/typed-steps'
import { useAsOpened } from '../../kit/use-as-opened'
import { useKept } from '../../kit/use-kept'
import { useLatest } from '../../kit/use-latest'
import { useStable } from '../../kit/use-stable'
import type { Playback } from '../playback/playback'
import { CodeOptions, optionId } from './CodeOptions'
import { optionNamed, optionsBehindSign } from './code-options'
import './composer.css'
import { anchorText, momentAt } from './moments'
import { TagChip } from './TagChip'
import { type TagToken, tagToken, withoutToken } from './tag-token'
import { codesById, isTopic } from './tags'

/** What the page hands the box to write about: words, a range, a passage. */
export interface NoteDraft {
  anchor: Anchor
  quote: string
  speaker: string | null
}

export interface ComposerHandle {
  focus(): void
}

/** Where a Note belongs; of a Document also what its paragraph says, which may change meanwhile. */
export type NotePlace = Anchor & { passage?: string }

/** A Note as far as it is typed. */
interface Writing {
  text: string
  /** Where it belongs, from its first character on. */
  stamp: NotePlace | null
  tags: readonly string[]
}

const NOTHING: Writing = { text: '', stamp: null, tags: [] }

/** Whether words stand in the box of this page that are saved nowhere. */
export const isWritingNote = (owner: string): boolean =>
  Boolean(halfNote(owner).read()?.text.trim())

const NO_CODES: readonly Code[] = []

interface NoteComposerProps {
  ref?: Ref<ComposerHandle>
  /** What the Notes belong to: a half-written one is there again when its page is. */
  owner: string
  /** Null until they are read: a `#` is a sign like any other then. */
  codes: readonly Code[] | null
  playback: Playback
  draft: NoteDraft | null
  onClearDraft(): void
  /** False keeps everything for another try. */
  onSave(note: NoteInput): Promise<boolean>
  onCreateCode(name: string): Promise<Code | undefined>
  /** Where a Note typed now belongs, on a page without a player. */
  anchorNow?: (() => NotePlace) | undefined
  timed?: boolean
  placeholder?: string | undefined
}

/** The box new Notes are typed in. A Note belongs to the moment its first character was typed. */
export function NoteComposer({
  ref,
  owner,
  codes: read,
  playback,
  draft: given,
  onClearDraft,
  onSave,
  onCreateCode,
  anchorNow,
  timed = true,
  placeholder = 'Type a note… (N) · # to tag',
}: NoteComposerProps) {
  const list = useId()
  const box = useRef<HTMLTextAreaElement>(null)
  const [{ text, stamp, tags }, change] = useKept(halfNoteName(owner), NOTHING)
  const [token, setToken] = useState<TagToken | null>(null)
  /** The one at the caret, also once the box was left for the button. */
  const standing = useRef<TagToken | null>(null)
  /** The option that the researcher went to. */
  const [marked, mark] = useState<number | null>(null)
  /** The draft of a Note that is being saved: it isn't the next one's. */
  const [underWay, setUnderWay] = useState<NoteDraft | null>(null)
  const draft = given === underWay ? null : given
  /** Codes being made for the Note in the box: they go with it, however soon it is saved. */
  const [making] = useState(() => new Set<Promise<Code | undefined>>())
  useImperativeHandle(ref, () => ({ focus: () => box.current?.focus({ preventScroll: true }) }), [])

  const handOver = useStable((gone: string) => {
    if (splitLastingRef(owner).ref !== gone || !text.trim()) return
    noteTaker()(owner, { text, stamp, tags })
    change(() => NOTHING)
  })
  useEffect(() => onGoneRecord(handOver), [handOver])

  const codes = read ?? NO_CODES
  const byId = codesById(codes)
  const offered = useAsOpened(codes, token && `${token.at} ${token.query}`)
  const { options, first } = token
    ? optionsBehindSign(offered, tags, token.query)
    : { options: [], first: 0 }
  const active = marked ?? first
  const anchor = draft?.anchor ?? stamp
  const canSave = anchor !== null && Boolean(text.trim() || draft?.quote)
  const now = (): NotePlace => (anchorNow ? anchorNow() : momentAt(playback.time))

  const type = (next: string) =>
    change((last) => {
      const begins = !last.text.trim() && next.trim() && !last.stamp
      const blank = !next.trim() && !draft && last.tags.length === 0
      return { ...last, text: next, stamp: begins ? now() : blank ? null : last.stamp }
    })
  const readToken = () => {
    const { value, selectionStart } = box.current!
    const names = codes.filter(isTopic).map(({ name }) => name)
    standing.current = read && tagToken(value, selectionStart, names)
    setToken(standing.current)
    mark(null)
  }
  const closeToken = () => {
    standing.current = null
    setToken(null)
  }
  const addTag = (id: string) =>
    change((last) => (last.tags.includes(id) ? last : { ...last, tags: [...last.tags, id] }))
  const choose = async (index: number) => {
    const option = options[index]
    if (!token || !option) return
    change((last) => ({ ...last, text: withoutToken(last.text, token) }))
    closeToken()
    requestAnimationFrame(() => {
      box.current?.setSelectionRange(token.at, token.at)
      // Another name may stand before it: "#price #trust".
      if (box.current) readToken()
    })
    if ('code' in option) return addTag(option.code.id)
    const made = onCreateCode(option.create)
    making.add(made)
    const code = await made
    if (making.delete(made) && code) addTag(code.id)
  }
  const reset = () => {
    putBack(box.current!, '')
    making.clear()
    change(() => NOTHING)
    closeToken()
    onClearDraft()
  }
  const latest = useLatest(given)
  const save = async () => {
    if (!canSave || !anchor) return
    const { quote = '', speaker = null } = draft ?? {}
    const token = standing.current
    const meant = token && optionNamed(codes, token.query)
    const rest = meant ? withoutToken(text, token) : text
    // A Note needs words: the name alone stays there too.
    const words = (rest.trim() || quote ? rest : text).trim()
    if (meant && 'create' in meant) making.add(onCreateCode(meant.create))
    const chosen = meant && 'code' in meant ? [...tags, meant.code.id] : tags
    const codesUnderWay = [...making]
    making.clear()
    closeToken()
    // Whoever types on at once has begun the next Note.
    change(() => NOTHING)
    setUnderWay(draft)
    const made = (await Promise.all(codesUnderWay)).flatMap((code) => code?.id ?? [])
    const all = [...new Set([...chosen, ...made])]
    const passage = draft ? undefined : stamp?.passage
    const note = { anchor, text: words, quote, speaker, tags: all, ...(passage && { passage }) }
    const saved = await onSave(note)
    setUnderWay((now) => (now === draft ? null : now))
    if (!saved) change((begun) => joined({ text: words, stamp, tags: all }, begun))
    else if (draft && latest.current === draft) onClearDraft()
  }

  /** False leaves the key to the box. */
  const act = ({ key, shiftKey }: KeyboardEvent): boolean => {
    if (options.length > 0) {
      if (key === 'ArrowDown') mark(Math.min(active + 1, options.length - 1))
      else if (key === 'ArrowUp') mark(Math.max(active - 1, 0))
      else if (key === 'Tab') choose(Math.max(active, 0))
      else if (key === 'Enter' && options[active]) choose(active)
      else if (key === 'Escape') closeToken()
      else if (key === 'Enter' && !shiftKey) save()
      else return false
    } else if (key === 'Enter' && !shiftKey) save()
    else if (key === 'Escape' && (text || draft || tags.length > 0)) reset()
    else if (key === 'Escape') box.current?.blur()
    else return false
    return true
  }

  const passage = draft && (draft.anchor.kind === 'source' ? 'passage' : 'range')
  return (
    <div className="qm-composer">
      {(draft || tags.length > 0) && (
        <div className="qm-composer-line">
          {draft && (
            <span className="qm-composer-draft" title={draft.quote}>
              <span id={`${list}-at`} className="qm-note-time">
                {anchorText(draft.anchor, timed)}
              </span>
              {draft.quote && (
                <span
                  id={`${list}-quote`}
                  className="qm-note-quote qm-cut"
                >{`“${draft.quote}”`}</span>
              )}
              <IconButton
                icon="close"
                size={12}
                label="Don't attach this range"
                onClick={onClearDraft}
              />
            </span>
          )}
          {tags.map((tag) => (
            <TagChip
              key={tag}
              code={byId.get(tag)}
              onRemove={() =>
                change((last) => ({ ...last, tags: last.tags.filter((each) => each !== tag) }))
              }
            />
          ))}
        </div>
      )}
      <div className="qm-composer-box">
        <Icon name="comment" size={14} />
        {options.length > 0 && (
          <CodeOptions
            id={list}
            above
            options={options}
            active={active}
            onChoose={choose}
            onHover={mark}
          />
        )}
        {stamp && !draft && (
          <button
            type="button"
            className="qm-note-time"
            title={stampTip(stamp, anchorNow !== undefined)}
            onClick={() => change((last) => ({ ...last, stamp: now() }))}
          >
            {stamp.kind === 'source' ? 'Paragraph' : anchorText(stamp, timed)}
          </button>
        )}
        <textarea
          ref={box}
          rows={1}
          value={text}
          placeholder={passage ? `Add a note about this ${passage}… (Enter to save)` : placeholder}
          aria-label="New note"
          aria-describedby={draft ? `${list}-at ${list}-quote` : undefined}
          aria-autocomplete="list"
          aria-controls={options.length > 0 ? list : undefined}
          aria-activedescendant={options[active] ? optionId(list, active) : undefined}
          onChange={(event) => {
            type(event.target.value)
            readToken()
          }}
          onClick={readToken}
          onKeyUp={({ key }) => {
            if (['ArrowLeft', 'ArrowRight', 'Home', 'End'].includes(key)) readToken()
          }}
          onBlur={() => setToken(null)}
          onKeyDown={(event) => {
            if (event.nativeEvent.isComposing || !act(event)) return
            event.preventDefault()
            event.stopPropagation()
          }}
        />
        <Button small title="Save the note (Enter)" disabled={!canSave} onClick={save}>
          Save
        </Button>
      </div>
    </div>
  )
}

/** A Note that was refused, with what was typed after it. */
const joined = (sent: Writing, begun: Writing): Writing => ({
  text: [sent.text, begun.text].filter(Boolean).join('\n'),
  stamp: sent.stamp ?? begun.stamp,
  tags: [...new Set([...sent.tags, ...begun.tags])],
})

function stampTip(stamp: Anchor, byLine: boolean): string {
  if (stamp.kind === 'source') return "The note's paragraph. Click to use the one you clicked last."
  return byLine
    ? "The note's line. Click to use the current line."
    : "The note's time: when you started typing. Click to use the current time."
}
