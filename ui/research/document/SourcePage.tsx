/*
 * Puts the text of a Document beside its Notes and ties the two together. The text reports the
 * selected words and the pressed paragraph; quoteNow makes a draft of either, and the Note box
 * saves it through changes. What several children need is held here: the open Note's id, the
 * draft, the cursor paragraph and the selection. Keys, buttons and clicks lead to the same few
 * functions, so they act alike.
 */
import { useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { clip } from '../../../core/base/text'
import { paragraphsOf } from '../../../core/records/model/markdown-blocks'
import type { SourceNotes } from '../../../core/records/model/note-records'
import { Passages, type Range } from '../../../core/records/model/passages'
import type { Note, SourceAnchor } from '../../../core/records/model/records'
import { SideTabs, SplitBody } from '../../kit/SplitBody'
import { say } from '../../kit/say'
import { Empty, Key } from '../../kit/states'
import { useKept } from '../../kit/use-kept'
import { usePageFocus } from '../../kit/use-page-focus'
import { useStable } from '../../kit/use-stable'
import { useViewKeys } from '../../kit/use-view-keys'
import type { ViewProps } from '../../kit/view'
import { onSource } from '../kit/anchors'
import {
  type ComposerHandle,
  NoteComposer,
  type NoteDraft,
  type NotePlace,
} from '../notes/NoteComposer'
import { NotesPane } from '../notes/NotesPane'
import { pressNoteKey } from '../notes/note-keys'
import { useAgentNotes } from '../notes/use-agent-notes'
import { useNoteChanges } from '../notes/use-note-changes'
import { NO_PLAYBACK } from '../playback/playback'
import { ConvertToSession } from './ConvertToSession'
import './document.css'
import type { PassageSelection } from './passage-selection'
import { SourceHeader } from './SourceHeader'
import { SourceOrigin } from './SourceOrigin'
import { SourceText } from './SourceText'
import { askAboutPassage, askAboutSourceNote, sourceRef } from './source-references'
import { useParagraphs } from './use-paragraphs'

interface SourcePageProps extends ViewProps {
  loaded: SourceNotes
  reload(): Promise<void>
}

export function SourcePage(props: SourcePageProps) {
  const { loaded, reload, visible, at, position, agent, onError } = props
  const { source, text, notes, unplaced, codes, dimensions, file } = loaded
  // A passage names its Document by this id. Without one, neither the conversion nor the Note box
  // is offered.
  const { id } = source
  const ref = sourceRef(source)

  // Made anew only for a new text: SourceText hangs several memos on these blocks, and a fresh
  // object at every render would undo them.
  const passages = useMemo(() => new Passages(text), [text])
  // The side pane lists all the Notes, but only those on the text can be the selected one. Of
  // these, the unplaced are kept from SourceText, which needs a passage that is in the text.
  const onPassages = useMemo(() => notes.filter(onSource), [notes])
  const placed = useMemo(
    () => onPassages.filter(({ id }) => !unplaced.includes(id)),
    [onPassages, unplaced],
  )
  const [selectedId, setSelectedId] = useState(at?.note ?? null)
  // The ref is part of the key, so the drafts of two Documents don't mix.
  const [draft, setDraft] = useKept<NoteDraft | null>(`draft ${ref}`, null)
  const [cursor, setCursor] = useState<Range | null>(null)
  // A ref and not state, because it is read only when a key or button acts on it. As state it
  // would render the whole page at each change of the selection.
  const selection = useRef<PassageSelection | null>(null)
  const composer = useRef<ComposerHandle>(null)
  const tagField = useRef<HTMLInputElement>(null)
  const reading = usePageFocus<HTMLElement>(visible, { fromLists: true })
  const paragraphs = useParagraphs(reading, setCursor)
  // Looked up at each render, so a Note that is gone after a reload counts as closed, even though
  // its id is still held.
  const selected = onPassages.find(({ id }) => id === selectedId) ?? null
  const changes = useNoteChanges({ owner: ref, loaded, reload, onError })
  useAgentNotes(visible, notes)

  useLayoutEffect(() => {
    // When the view is sent to another Note, that one opens before the browser paints. A place
    // without a Note leaves the open one as it is.
    if (at?.note) setSelectedId(at.note)
  }, [at])
  useEffect(() => {
    // Lets the holder of the view ask for the place to come back to. It is set again for each
    // selected Note, or it would answer with an old one; the time is 0 because nothing plays here.
    position.current = () => (selectedId ? { time: 0, note: selectedId } : undefined)
    return () => {
      position.current = null
    }
  }, [position, selectedId])

  const openNote = useStable((note: Note | null) => setSelectedId(note?.id ?? null))
  const passage = ({ start, end }: Range): SourceAnchor => ({
    kind: 'source',
    source: id,
    start,
    end,
  })
  const paragraph = (range: Range): NotePlace => ({
    ...passage(range),
    passage: passages.text(range.start, range.end),
  })
  const quoteNow = () => {
    // Selected words go before the current paragraph, and with neither there is nothing to quote.
    const range = selection.current ?? paragraphs.now()
    if (!range) return
    const quote = selection.current?.quote ?? passages.text(range.start, range.end)
    // Range and quote have to be read before this, since clearing the browser's selection can also
    // clear the ref they come from.
    getSelection()?.removeAllRanges()
    setDraft(() => ({ anchor: passage(range), quote, speaker: null }))
    composer.current?.focus()
  }
  const askNote = (note: Note) => {
    if (onSource(note)) agent.ask(askAboutSourceNote(source, note, file))
  }
  // The selected words are asked about first, and the open Note only when there are none.
  const askNow = () => {
    if (!agent.ready) return
    if (selection.current) agent.ask(askAboutPassage(source, onPassages, selection.current))
    else if (selected) askNote(selected)
  }

  useViewKeys(visible, (event) => {
    // Walking through the paragraphs has the first claim on a key, and the Note keys get what it
    // leaves. A key that neither knows keeps its usual effect in the browser.
    const known =
      paragraphs.walk(event) ||
      pressNoteKey(event, {
        open: selected !== null,
        codes,
        dimensions,
        toggleTag: (tag) => selected && changes.toggleTag(selected, tag),
        focusComposer: () => composer.current?.focus(),
        quote: quoteNow,
        askAgent: askNow,
        // The field takes the focus without the browser scrolling to it.
        focusTags: () => tagField.current?.focus({ preventScroll: true }),
        close: () => setSelectedId(null),
      })
    if (known) event.preventDefault()
  })

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only sees that the Note box is entered
    <section
      className="qm-view"
      hidden={!visible}
      onFocus={({ target }) => {
        // Focus events bubble in React, so the section hears when the Note box is entered. The
        // paragraph current at that moment becomes the cursor, to which anchorNow ties the new
        // Note. It is announced only without a draft, as a draft brings its own anchor.
        const range = target.matches('.qm-composer textarea') && paragraphs.now()
        if (!range) return
        setCursor(range)
        if (!draft) say(`For the paragraph “${clip(passages.text(range.start, range.end), 80)}”`)
      }}
    >
      <SourceHeader {...props} source={source} reload={reload} />
      <SplitBody
        sideLabel="Notes"
        stageRef={reading}
        stageLabel={source.title}
        stage={
          <>
            <SourceOrigin source={source} />
            {id && <ConvertToSession {...props} source={source} />}
            {text.trim() ? (
              <SourceText
                passages={passages}
                format={source.format}
                notes={placed}
                codes={codes}
                selected={selectedId}
                cursor={cursor}
                agent={agent}
                onSelection={(words) => {
                  // Nothing is rendered for this; quoteNow and askNow read it when they are
                  // called.
                  selection.current = words
                }}
                onCursor={setCursor}
                onOpenNote={openNote}
                onQuote={quoteNow}
                onAsk={askNow}
              />
            ) : (
              <div className="qm-source-empty">
                <Empty title="No text yet">
                  <p>
                    This document has no source.md. Write its text as Markdown there, or ask your
                    agent to convert the original.
                  </p>
                </Empty>
              </div>
            )}
          </>
        }
        side={
          <>
            <SideTabs
              tabs={[{ id: 'notes', label: 'Notes', detail: onPassages.length || null }]}
              value="notes"
            />
            <NotesPane
              file={file}
              onOpenFile={props.onOpenFile}
              notes={notes}
              codes={codes}
              dimensions={dimensions}
              selected={selectedId}
              playback={NO_PLAYBACK}
              seekable={false}
              timed={false}
              media={false}
              unplaced={unplaced}
              tagField={tagField}
              onSelect={openNote}
              changes={changes}
              agent={agent}
              onAsk={askNote}
              empty={<FirstNote />}
            />
            {id ? (
              <NoteComposer
                ref={composer}
                owner={ref}
                codes={codes}
                playback={NO_PLAYBACK}
                draft={draft}
                onClearDraft={() => setDraft(() => null)}
                onSave={changes.create}
                onCreateCode={changes.createCode}
                anchorNow={() => paragraph(cursor ?? firstParagraph(passages))}
              />
            ) : (
              <p className="qm-source-no-id qm-quiet-text">
                This document has no id in source.yaml, so it can't take notes yet.
              </p>
            )}
          </>
        }
      />
    </section>
  )
}

const FirstNote = () => (
  <>
    Select words in the text and press <Key>H</Key> to quote them in a note, or click a paragraph
    and type in the box below (<Key>N</Key>). Notes the agent adds show here too.
  </>
)

/**
 * For a text without paragraphs: an empty range at its very beginning.
 */
const NOWHERE: Range = { start: 0, end: 0 }

/**
 * The place of a Note that is typed before a paragraph was chosen. Blocks without a paragraph are
 * passed over, so the first block need not be the one that gives it.
 */
function firstParagraph({ blocks }: Passages): Range {
  for (const block of blocks) {
    const [range] = paragraphsOf(block)
    if (range) return range
  }
  return NOWHERE
}
