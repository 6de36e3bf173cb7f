/*
 * Draws one open Note for editing and sends each change out through the `changes` callbacks. The
 * Note comes in as a prop and goes back as a patch by id, while words not yet saved are looked up
 * under keys made from that id. When the Note is gone, the usual footer gives way to one that
 * reads those words under the same keys, then either makes a new Note of them or drops them. Times
 * typed in the usual footer are merged with those still being saved, so that two quick edits don't
 * undo each other.
 */
import { type RefObject, useEffect, useRef, useState } from 'react'
import type { Code, Dimension, Note, TranscriptAnchor } from '../../../core/records/model/records'
import { AgentGlyph } from '../../kit/AgentGlyph'
import { Button, IconButton } from '../../kit/Button'
import { codeColours, Swatch } from '../../kit/Chip'
import { GoneNote } from '../../kit/draft/GoneNote'
import { isUnsaved, unsavedEdits } from '../../kit/draft/unsaved'
import { InlineField } from '../../kit/InlineField'
import { Icon } from '../../kit/icons/Icon'
import { TimeField } from '../../kit/TimeField'
import { takeFocus } from '../../kit/take-focus'
import { useLastSave } from '../../kit/use-last-save'
import type { AgentBridge } from '../../kit/view'
import { AskAgentButton } from '../kit/AskAgentButton'
import type { Playback } from '../playback/playback'
import { GeneralTagRow } from './GeneralTagRow'
import { NoteHead, Unplaced } from './NoteSummary'
import { quickCodes } from './note-keys'
import { PlayingMark } from './PlayingMark'
import { GeneralChip, TagChip } from './TagChip'
import { TagPicker } from './TagPicker'
import { type CodesById, splitTags } from './tags'
import type { NoteChanges } from './use-note-changes'

interface NoteEditorProps {
  note: Note
  /** Somebody deleted it while it was open. */
  isGone: boolean
  codes: readonly Code[]
  byId: CodesById
  dimensions: readonly Dimension[]
  playback: Playback
  /**
   * False greys out the Play button, which `media` alone puts there.
   */
  seekable: boolean
  timed: boolean
  /**
   * False leaves out both the playing mark and the Play button.
   */
  media: boolean
  unplaced: boolean
  tagField: RefObject<HTMLInputElement | null>
  onClose(): void
  changes: NoteChanges
  agent: AgentBridge
  /**
   * `undefined` leaves out the button that asks the agent.
   */
  onAsk: (() => void) | undefined
}

/**
 * The fields in NoteEditor and the lookups in GoneFoot must use the same keys, or the footer would
 * find no words to keep. Id `n1` gives `text of n1` and `quote of n1`, which keeps the two fields
 * of one Note apart.
 */
const textOf = ({ id }: Note) => `text of ${id}`
const quoteOf = ({ id }: Note) => `quote of ${id}`
/**
 * The property is called `text` for the quote field too, so GoneFoot reads `.text.to` from both.
 */
const unsavedTexts = (id: string) => unsavedEdits<{ text: string }>(id)

/** The open Note. */
export function NoteEditor(props: NoteEditorProps) {
  const { note, isGone, codes, byId, dimensions, playback, timed, media, changes } = props
  const { anchor, quote, tags } = note
  const spoken = anchor.kind === 'transcript'
  const { topic, general } = splitTags(tags, byId)
  // General tags that no dimension offers get chips of their own below, without a remove button.
  // If the dimensions offer `a` and `b` and the Note has general tags `a` and `z`, `stray` is `z`
  // alone.
  const offered = new Set(dimensions.flatMap(({ values }) => values.map(({ id }) => id)))
  const stray = general.filter((tag) => !offered.has(tag))
  const toggle = (tag: string) => changes.toggleTag(note, tag)
  // One list for both the digits in TagPicker and the numbered buttons, so that a number means the
  // same code in each.
  const quick = quickCodes(codes)
  // Somebody may be writing in it while another program takes the quote out.
  const [isQuoted, setQuoted] = useState(Boolean(quote))
  // Set during render, so React draws again with the field before anything reaches the screen; the
  // `!isQuoted` test ends the loop. It only ever turns true: once shown, the quote field stays
  // until this editor is unmounted, even when the quote is emptied.
  if (quote && !isQuoted) setQuoted(true)

  return (
    <section className="qm-note qm-note-open" aria-label="Open note" tabIndex={-1}>
      {media && <PlayingMark note={note} playback={playback} />}
      <div className="qm-note-open-head">
        <NoteHead note={note} codes={byId} timed={timed} />
        <IconButton
          icon="close"
          size={14}
          label="Close"
          title="Close (Esc)"
          onClick={props.onClose}
        />
      </div>
      <InlineField
        id={textOf(note)}
        isGone={isGone}
        value={note.text}
        label="Note"
        placeholder={`What does this ${spoken ? 'moment' : 'passage'} show?`}
        onCommit={(text, from) => changes.update(note.id, { text }, { text: from })}
      />
      {props.unplaced && <Unplaced />}
      {isQuoted && (
        <InlineField
          className="qm-note-quote"
          id={quoteOf(note)}
          isGone={isGone}
          value={quote ?? ''}
          label="Quote"
          placeholder={spoken ? 'Quote (what was said)' : 'Quote (the passage)'}
          onCommit={(quote, from) => changes.update(note.id, { quote }, { quote: from })}
        />
      )}
      {dimensions.length > 0 && (
        <GeneralTagRow dimensions={dimensions} tags={tags} onToggle={toggle} />
      )}
      {stray.length > 0 && (
        <div className="qm-note-tags">
          {stray.map((tag) => (
            <GeneralChip key={tag} code={byId.get(tag)} />
          ))}
        </div>
      )}
      <div className="qm-note-tags">
        {topic.map((tag) => (
          <TagChip key={tag} code={byId.get(tag)} onRemove={() => changes.removeTag(note, tag)} />
        ))}
        <TagPicker
          ref={props.tagField}
          codes={codes}
          applied={tags}
          quick={quick}
          onPick={toggle}
          onCreate={async (name) => {
            // The new code has to exist before its id can go on the Note. No code back means that
            // nothing is toggled.
            const code = await changes.createCode(name)
            if (code) toggle(code.id)
          }}
        />
      </div>
      {quick.length > 0 && <QuickTags codes={quick} tags={tags} onToggle={toggle} />}
      <Provenance note={note} />
      {isGone ? <GoneFoot {...props} /> : <NoteFoot {...props} />}
    </section>
  )
}

/**
 * The number on a button is its index plus one, the reverse of `quick[Number(key) - 1]` in
 * TagPicker: the first code shows 1 and the key 1 reaches index 0. Reordering one list without the
 * other would make the labels wrong.
 */
const QuickTags = ({
  codes,
  tags,
  onToggle,
}: {
  codes: readonly Code[]
  tags: readonly string[]
  onToggle(id: string): void
}) => (
  <fieldset className="qm-quick-tags" aria-label="Quick tags">
    {codes.map(({ id, name, colour }, index) => {
      const on = tags.includes(id)
      return (
        <button
          key={id}
          type="button"
          aria-pressed={on}
          style={codeColours(colour)}
          title={`${on ? 'Remove' : 'Add'} ${name} (${index + 1})`}
          onClick={() => onToggle(id)}
        >
          <kbd>{index + 1}</kbd>
          <Swatch colour={colour} />
          {name}
        </button>
      )
    })}
  </fieldset>
)

/** Why the Note was made, and how sure its writer was. */
const Provenance = ({ note: { source, rationale, confidence } }: { note: Note }) => {
  // Empty parts drop out together with their separator: a rationale `Said twice` and a confidence
  // `high` give `Said twice · high confidence`, the confidence alone gives `high confidence`. With
  // neither, the string is empty and nothing is drawn, not even the agent's glyph.
  const words = [rationale, confidence && `${confidence} confidence`].filter(Boolean).join(' · ')
  return (
    words && (
      <p className="qm-quiet-text qm-selectable">
        {source === 'agent' && (
          <>
            <AgentGlyph />{' '}
          </>
        )}
        {words}
      </p>
    )
  )
}

/** For a Note that somebody else deleted while words were being written in it. */
function GoneFoot({ note, changes, onClose }: NoteEditorProps) {
  // With no unsaved words in either field there is nothing to rescue, and the effect below closes
  // the editor without asking.
  const isUntouched = !isUnsaved(textOf(note)) && !isUnsaved(quoteOf(note))
  const typed = { text: unsavedTexts(textOf(note)), quote: unsavedTexts(quoteOf(note)) }
  const forget = () => {
    typed.text.forget()
    typed.quote.forget()
  }
  // Makes a new Note at the old one's place, with the same speaker and tags, and typed words put
  // over the saved ones. The source, rationale and confidence are not carried over. The result
  // tells the Keep button whether it may close.
  const keep = async () => {
    const { anchor, passage, speaker, tags } = note
    // `??` lets an emptied field count as typed: a `to` of '' is kept as '', and only a field
    // without an edit falls back to the Note's own words.
    const text = typed.text.read()?.text?.to ?? note.text
    const quote = typed.quote.read()?.text?.to ?? note.quote
    const input = { anchor, text, quote, speaker, tags, ...(passage && { passage }) }
    const isKept = await changes.create(input)
    // The typed words are dropped only once the new Note is there; after a failed save they can
    // still be kept by another press.
    if (isKept) forget()
    return isKept
  }
  // Closing changes the parent's state, so it has to wait for an effect and can't happen during
  // render.
  useEffect(() => {
    if (isUntouched) onClose()
  }, [isUntouched, onClose])
  // A tab that closes takes the last place where these words stand.
  useLastSave(() => (typed.text.read() || typed.quote.read()) && keep())
  return (
    <footer className="qm-note-gone">
      <GoneNote what="Note" />
      <Button
        kind="quiet"
        small
        onClick={() => {
          // Forgetting comes first: a last save that runs afterwards finds nothing to read, so
          // discarded words don't come back as a Note.
          forget()
          onClose()
        }}
      >
        Discard
      </Button>
      <Button kind="primary" small onClick={async () => (await keep()) && onClose()}>
        Keep as a new Note
      </Button>
    </footer>
  )
}

function NoteFoot(props: NoteEditorProps) {
  const { note, playback, seekable, timed, media, changes, agent, onAsk } = props
  const { anchor } = note
  // Deleting takes two presses. The first swaps in a button with another `key`, so React mounts a
  // new element and runs `takeFocus` on it; when that button loses focus, it is disarmed again.
  const [armed, setArmed] = useState(false)
  return (
    <footer>
      {timed && anchor.kind === 'transcript' && (
        <Times anchor={anchor} onChange={(anchor) => changes.update(note.id, { anchor }, {})} />
      )}
      {media && anchor.kind === 'transcript' && (
        <Button
          kind="quiet"
          small
          title="Play from this note"
          disabled={!seekable}
          onClick={() => {
            // Seek before play, so that playback starts at the Note and not where the player last
            // stood.
            playback.seek(anchor.start)
            playback.play()
          }}
        >
          <Icon name="play" size={10} /> Play
        </Button>
      )}
      {onAsk && <AskAgentButton agent={agent} onAsk={onAsk} />}
      {armed ? (
        <Button
          key="armed"
          ref={takeFocus}
          kind="danger"
          small
          onClick={() => {
            // Closed before it is removed: a Note that leaves the list while it is open counts as
            // gone and would bring up GoneFoot.
            props.onClose()
            changes.remove(note.id)
          }}
          onBlur={() => setArmed(false)}
        >
          Delete note
        </Button>
      ) : (
        <Button
          key="safe"
          kind="quiet"
          small
          title="Delete this note"
          onClick={() => setArmed(true)}
        >
          Delete
        </Button>
      )}
    </footer>
  )
}

/** When the Note begins and ends; a moment has one time. */
function Times({
  anchor,
  onChange,
}: {
  anchor: TranscriptAnchor
  onChange(anchor: TranscriptAnchor): Promise<boolean>
}) {
  const { start, end } = anchor
  /** On its way to the file: the other time may be typed before that is there. */
  const sent = useRef<Partial<TranscriptAnchor>>({})
  // Lays the new time over those still being saved. With an anchor of 10 to 20, typing start 12
  // and then end 25 before the first save is back sends 12 to 25; from the anchor alone it would
  // send 10 to 25 and undo the start.
  const send = async (times: Partial<TranscriptAnchor>) => {
    const all = { ...sent.current, ...times }
    // Stored before the wait, so that a second call made meanwhile sees these times.
    sent.current = all
    const isSaved = await onChange({ ...anchor, ...all })
    // Only the latest call clears the store: an earlier one that finishes now finds another object
    // there and leaves it alone. A save that reports failure clears it too, so refused times don't
    // travel with the next edit.
    if (sent.current === all) sent.current = {}
    return isSaved
  }
  // A moment has equal start and end, so both move together: 30 changed to 42 sends 42 and 42.
  // Sending the start alone would leave the end behind at 30.
  const move = (time: number) => send({ start: time, end: time })
  return (
    <span className="qm-note-times">
      {end > start ? (
        <>
          <TimeField label="Start" value={start} onCommit={(start) => send({ start })} />
          –
          <TimeField label="End" value={end} onCommit={(end) => send({ end })} />
        </>
      ) : (
        <TimeField label="Time" value={start} onCommit={move} />
      )}
    </span>
  )
}
