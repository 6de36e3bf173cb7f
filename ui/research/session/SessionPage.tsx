/*
 * Lays out the page of one Session and connects its parts through one shared page state.
 * SessionPage calls useSessionPage once and passes the result as `page` to a body, which hands it
 * on to the stage, the timeline, the transcript, the Notes and the composer; a Note opened in one
 * of them is thus the selected one in the others. One body puts the recording on the stage with
 * Notes and transcript as tabs beside it, the other gives the stage to the transcript when there
 * is no recording.
 */
import { Activity, type ReactNode } from 'react'
import type { SessionRecord } from '../../../core/sessions/model/session'
import { ActionBar } from '../../kit/ActionBar'
import { Button } from '../../kit/Button'
import { CtaButton } from '../../kit/NextStep'
import { FoldButton, SideTabs, SplitBody } from '../../kit/SplitBody'
import { ErrorPanel } from '../../kit/states'
import { usePageFocus } from '../../kit/use-page-focus'
import { NoteComposer } from '../notes/NoteComposer'
import { NotesPane } from '../notes/NotesPane'
import { NotesTimeline } from '../notes/NotesTimeline'
import { TextOnlyBanner } from './recording/TextOnlyBanner'
import { SessionHeader } from './SessionHeader'
import { SessionStage } from './SessionStage'
import { SessionTranscript } from './SessionTranscript'
import './session.css'
import { type SessionPageProps, type SideTab, useSessionPage } from './use-session-page'

export function SessionPage(props: SessionPageProps) {
  const { session, visible } = props
  const page = useSessionPage(props)
  const { focus, setFocus } = page
  // The tabIndex of -1 lets the section take the focus from code without becoming a stop for the
  // Tab key. While the page isn't visible the section is hidden but stays mounted, so its parts
  // keep their state.
  const section = usePageFocus<HTMLElement>(visible, { fromLists: true })

  // A recording that is listed but can't be played doesn't count as text only: it still gets the
  // stage, which then tells why. A Session with neither recording nor transcript gets the
  // recording's body too.
  const textOnly = !session.recording && session.hasTranscript
  // Both bodies are declared at module level, so the choice is stable between renders. When it
  // does change, React takes it for another component and mounts the new body afresh, with the
  // state inside the old one lost.
  const Body = textOnly ? TextBody : RecordingBody
  return (
    <section
      ref={section}
      tabIndex={-1}
      aria-label={session.name}
      className={`qm-view qm-session${focus ? ' qm-session-focus' : ''}`}
      hidden={!visible}
    >
      {!focus && (
        <>
          <ActionBar file={`${session.folder}/session.yaml`} {...props}>
            {page.playable && (
              <Button
                small
                shortcut="F"
                title="Focus mode: full screen with only the recording, its timeline and the Notes and Transcript (F)"
                onClick={() => setFocus(true)}
              >
                Focus
              </Button>
            )}
          </ActionBar>
          <SessionHeader {...props} playing={page.playing} />
        </>
      )}
      <Body {...props} page={page} />
    </section>
  )
}

/**
 * The props of the page with its state added under one name, so that a body can pass everything on
 * whole and each part takes from `page` what it needs.
 */
interface BodyProps extends SessionPageProps {
  page: ReturnType<typeof useSessionPage>
}

/** The recording on the stage, Notes and transcript beside it. */
function RecordingBody(props: BodyProps) {
  const { session, data, page } = props
  // Focus mode overrules `folded`: the side is shown then, and its fold button left out. The value
  // itself isn't changed here.
  const { notes, tab, focus, fold } = page
  return (
    <SplitBody
      folded={page.folded && !focus}
      onFold={fold}
      stage={
        <SessionStage {...props} {...page} onLeaveFocus={() => page.setFocus(false)}>
          {data.notes.data && (
            <NotesTimeline
              {...page}
              selected={page.selectedId}
              onSelect={page.openNote}
              onRange={page.noteRange}
            />
          )}
        </SessionStage>
      }
      side={
        <>
          <SideTabs<SideTab>
            tabs={[
              { id: 'notes', label: 'Notes', detail: notes.length || null },
              { id: 'transcript', label: 'Transcript', detail: progressOf(session) },
            ]}
            value={tab}
            onChange={page.setTab}
          >
            {!focus && <FoldButton onFold={() => fold(true)} />}
          </SideTabs>
          {/* The other one stays as it is: what is open in it, and where it was scrolled to. */}
          <Activity mode={tab === 'notes' ? 'visible' : 'hidden'}>
            <Notes {...props} />
          </Activity>
          <Activity mode={tab === 'transcript' ? 'visible' : 'hidden'}>
            <Transcript {...props} />
          </Activity>
          <Composer {...props} />
        </>
      }
    />
  )
}

/** Of a Session that was only written down, the transcript takes the stage. */
const TextBody = (props: BodyProps) => (
  <SplitBody
    sideLabel="Notes"
    folded={props.page.folded}
    onFold={props.page.fold}
    stage={
      <>
        <TextOnlyBanner session={props.session} onError={props.onError} />
        <Transcript {...props} />
      </>
    }
    side={
      <>
        <SideTabs
          tabs={[{ id: 'notes', label: 'Notes', detail: props.page.notes.length || null }]}
          value="notes"
        >
          <FoldButton onFold={() => props.page.fold(true)} />
        </SideTabs>
        <Notes {...props} />
        <Composer {...props} />
      </>
    }
  />
)

/**
 * The order of the props matters: `page` is spread over the page's own props, and the named ones
 * come last because the transcript knows the page's functions by other names, such as onGoTo for
 * goToLine.
 */
const Transcript = ({ page, ...props }: BodyProps) => (
  <SessionTranscript
    {...props}
    {...page}
    selected={page.selectedId}
    onMode={page.setMode}
    onGoTo={page.goToLine}
    onSelection={page.setSelection}
    onOpenNote={page.openNote}
    onQuote={page.quoteNow}
    onAsk={page.askNow}
  />
)

/**
 * Loaded Notes are tested first, so an error that comes beside them leaves the pane standing.
 * Without Notes the error is shown, and with neither there is nothing to see until one arrives.
 */
const Notes = ({ page, data, session, agent, onOpenFile }: BodyProps): ReactNode =>
  data.notes.data ? (
    <NotesPane
      {...page}
      file={data.notes.data.file}
      onOpenFile={onOpenFile}
      selected={page.selectedId}
      timed={session.timed}
      media={page.playable}
      onSelect={page.openNote}
      agent={agent}
      onAsk={page.askNote}
      next={<CtaButton cta={agent.next} />}
    />
  ) : (
    data.notes.error && <ErrorPanel title="Can't show these Notes" message={data.notes.error} />
  )

/**
 * Waits for the length of what plays: a Note can't lie behind the end. It doesn't wait for the other
 * Notes: the letters of whoever presses N at once would go to the page, as its keys.
 */
const Composer = ({ page, data, session, target }: BodyProps): ReactNode =>
  (data.notes.data || !data.notes.error) &&
  (page.duration > 0 || !page.seekable) && (
    <NoteComposer
      {...page}
      ref={page.composer}
      owner={target}
      codes={data.notes.data && page.codes}
      onClearDraft={page.clearDraft}
      onSave={page.changes.create}
      onCreateCode={page.changes.createCode}
      anchorNow={page.seekable ? undefined : page.lineAnchor}
      timed={session.timed}
      placeholder={page.focus ? 'Type a note… (Enter) · # to tag' : undefined}
    />
  )

/**
 * The short text beside the transcript tab's label. A running job at 0.456 gives 46%, one that has
 * told no progress yet gives an ellipsis, and 0 counts as progress and gives 0%. A state such as
 * done gives null, which leaves the label alone.
 */
function progressOf({ transcription: { state, progress } }: SessionRecord): string | null {
  if (state === 'failed') return 'failed'
  if (state !== 'queued' && state !== 'running') return null
  return progress === null ? '…' : `${Math.round(progress * 100)}%`
}
