/*
 * Shows the summary of one Session as text, in an editor, or as a hint at the next step while
 * there is none. The Session is read first of all: its lasting ref names what the other reads ask
 * for and the edit whose unsaved words may be waiting. Until both Session and summary have
 * arrived, the page is blank or shows an error. Saving and marking as current both end in a reload
 * of the summary, from which the text and the line on its origin are drawn again.
 */
import { useState } from 'react'
import type { SummaryRecord } from '../../../core/records/model/summary-records'
import { lastingRef, SESSION_FILE, sessionView } from '../../../core/sessions/model/session'
import { type Quillmoor, quillmoor } from '../../bridge/quillmoor'
import { ActionBar } from '../../kit/ActionBar'
import { AgentGlyph } from '../../kit/AgentGlyph'
import { Button } from '../../kit/Button'
import { isUnsaved, useBroughtBack } from '../../kit/draft/unsaved'
import { useGone } from '../../kit/draft/use-gone'
import { EmptyStep } from '../../kit/NextStep'
import { ErrorPanel } from '../../kit/states'
import { succeeds } from '../../kit/succeeds'
import { useTabTitle } from '../../kit/use-tab-title'
import { useWorkspaceData } from '../../kit/use-workspace-data'
import { ViewPage } from '../../kit/ViewPage'
import { StudyLink } from '../kit/StudyLink'
import { ofOneSession } from '../session/of-one-session'
import { ownRef, SAME_SESSION, useShownSession } from '../session/use-session'
import { SummaryEditor, summaryEditId } from './SummaryEditor'
import { SummaryText } from './SummaryText'
import './summary.css'

/** What came out of one Session, in points that cite its Notes. */
export const SessionSummaryView = ofOneSession((props) => {
  const { target, visible, agent, onOpenView, onError } = props
  const session = useShownSession(props)
  useTabTitle(props, session.data && `${session.data.name} · Summary`)
  const own = ownRef(session, target)
  // Only the editor needs these, so the page doesn't wait for them; until they arrive it is given
  // an empty list.
  const notes = useWorkspaceData(
    (quillmoor) => quillmoor.run('research', 'readNotes', own),
    [target],
    SAME_SESSION,
  )
  const [isGone, read] = useGone((quillmoor: Quillmoor) =>
    quillmoor.run('research', 'readSummary', own),
  )
  const summary = useWorkspaceData(read, [target], SAME_SESSION)
  // Null until it is known whether somebody left words here that aren't saved.
  const [editing, setEditing] = useState<boolean | null>(null)
  const ref = session.data && lastingRef(session.data)
  // Set while rendering, so React draws again with the right value before anything is shown. It
  // has to wait for `ref`, which the edit's id is made from, and the null check lets it happen
  // just once; without it the render would repeat endlessly.
  if (editing === null && ref) setEditing(isUnsaved(summaryEditId(ref)))
  // Words brought back for another Session's summary have another id and leave this page as it is.
  useBroughtBack((id) => ref && id === summaryEditId(ref) && setEditing(true))

  // Hooks belong above this return, since React needs the same ones on every render. Past it `ref`
  // is known, so `editing` is no longer null. If both reads failed, the Session's error is the one
  // shown.
  if (!session.data || !ref || !summary.data) {
    const error = session.error ?? summary.error
    return (
      <ViewPage visible={visible}>
        {error && <ErrorPanel title="Can't show this summary" message={error} />}
      </ViewPage>
    )
  }
  const { name, folder, study } = session.data
  const view = sessionView(session.data)
  const { exists, file } = summary.data
  const edit = () => setEditing(true)
  // The reload is chained to the command: if marking fails it is skipped, and the hint about
  // changed Notes stays.
  const markCurrent = () =>
    succeeds(quillmoor.run('research', 'markSummaryCurrent', ref).then(summary.reload), onError)

  // Editing is checked before `exists`, so a first summary can be written by hand where there is
  // none. Until one exists, the bar is given the Session's own file instead of the summary's.
  return (
    <ViewPage
      visible={visible}
      bar={
        <ActionBar file={exists ? file : `${folder}/${SESSION_FILE}`} {...props}>
          {!editing && (
            <Button small kind={exists ? 'filled' : 'primary'} onClick={edit}>
              {exists ? 'Edit' : 'Write by hand'}
            </Button>
          )}
        </ActionBar>
      }
      caption={
        <>
          Summary · <StudyLink study={study} onOpenView={onOpenView} />
        </>
      }
      title={name}
      facts={
        <button
          type="button"
          className="qm-link"
          title="Open the Session: recording, Notes and transcript"
          onClick={() => onOpenView(view)}
        >
          Open Session
        </button>
      }
    >
      <section className="qm-summary" aria-label="Summary">
        <Origin summary={summary.data} isEditing={editing === true} onMarkCurrent={markCurrent} />
        {editing ? (
          <SummaryEditor
            session={ref}
            isGone={isGone}
            notes={notes.data?.notes ?? []}
            summary={summary.data}
            onSaved={summary.reload}
            onClose={() => setEditing(false)}
            onError={onError}
          />
        ) : exists ? (
          // biome-ignore lint/a11y/noStaticElementInteractions: the Edit button does the same
          <div title="Double-click to edit" onDoubleClick={edit}>
            <SummaryText summary={summary.data} onOpenView={onOpenView} />
          </div>
        ) : (
          <EmptyStep
            why={
              summary.data.notes > 0
                ? "No summary yet: the agent writes it from this Session's Notes, each point citing them, or write it by hand."
                : "No summary yet: it cites the Session's Notes, and there are none yet."
            }
            cta={agent.next}
          />
        )}
      </section>
    </ViewPage>
  )
})

/** Who wrote the summary and when, and whether the Notes have changed since. */
function Origin({
  summary: { exists, provenance, stale },
  isEditing,
  onMarkCurrent,
}: {
  summary: SummaryRecord
  /**
   * While the editor is open the hint about changed Notes and its button are left out; the line
   * about who wrote it stays.
   */
  isEditing: boolean
  onMarkCurrent(): void
}) {
  const { source, author, skill, written } = provenance
  const byAgent = source === 'agent'
  // Either part may be missing and is filtered out below. With skill "digest" and written "3 May"
  // the agent's line is "Agent · digest · 3 May"; by hand without an author only "3 May" is left.
  const who = byAgent ? ['Agent', skill] : [author && `Written by ${author}`]
  const line = [...who, written].filter(Boolean).join(' · ')
  // A stale summary is reported even when nobody is named as its writer, or there would be no
  // button to clear the hint.
  if (!exists || !(line || stale)) return null
  return (
    <p className="qm-summary-origin qm-quiet-text">
      {line && (
        <span>
          {byAgent && <AgentGlyph />} {line}
        </span>
      )}
      {stale && !isEditing && (
        <>
          <span className="qm-summary-stale" role="status">
            Notes changed since the summary
          </span>
          <Button
            small
            title="Keep the summary as it is and clear this hint"
            onClick={onMarkCurrent}
          >
            Mark as current
          </Button>
        </>
      )}
    </p>
  )
}
