/*
 * Draws a workspace's Studies and its latest changes, both out of the answer to one
 * `workspaceHome` query, so the two lists appear together. Clicks leave through the callbacks in
 * the props: a Study goes out as a `research.study` view, and a change as whatever its `open`
 * leads to. With no Studies, the first section gives way to an explanation and the next step; with
 * no changes, the second isn't drawn at all.
 */
import type { RecentChange } from '../../../core/records/model/overview-records'
import { studyRef } from '../../../core/records/model/records'
import { Button } from '../../kit/Button'
import { Icon } from '../../kit/icons/Icon'
import { EmptyStep } from '../../kit/NextStep'
import { useWorkspaceData } from '../../kit/use-workspace-data'
import { ViewPage, ViewSection } from '../../kit/ViewPage'
import { type CallToAction, type PlacedView, placedView } from '../../kit/view'
import { when } from '../../kit/when'
import { ActorBadge } from '../history/ActorBadge'

interface HomeProps {
  name: string
  /**
   * Reaches the screen only while there are no Studies, as the button of the empty step.
   */
  next: CallToAction
  onNewStudy(): void
  onOpen(what: PlacedView | { file: string }): void
  onShowHistory(): void
}

/** What shows while no tab is in front: the Studies, and what changed last. */
export function WorkspaceHome({ name, next, onNewStudy, onOpen, onShowHistory }: HomeProps) {
  const { data, error } = useWorkspaceData(
    (quillmoor) => quillmoor.run('research', 'workspaceHome'),
    [],
  )
  // `data` is missing until the query has answered, and taking it apart below would throw. An
  // error hides the page too, so that a failed load can't pass for a workspace without Studies.
  if (!data || error) return null
  const { studies, recent } = data
  return (
    <ViewPage visible title={name} className="qm-home">
      <ViewSection
        label="Studies"
        actions={
          <Button data-autofocus kind="quiet" small icon="plus" onClick={onNewStudy}>
            New Study…
          </Button>
        }
      >
        {studies.length === 0 ? (
          <EmptyStep
            why="No Studies yet: a Study holds one piece of research, with its plan, Sessions, synthesis and reports. Recordings that already lie in this folder come in from Files: open one there, and import it."
            cta={next}
          />
        ) : (
          <ul className="qm-rows">
            {studies.map((study) => (
              <li key={study.path}>
                <button
                  type="button"
                  title={`Open ${study.name}`}
                  onClick={() =>
                    onOpen({ id: 'research.study', ref: studyRef(study), title: study.name })
                  }
                >
                  <Icon name="folder" size={14} />
                  <strong>{study.name}</strong>
                  <span className="qm-quiet-text">{study.status}</span>
                </button>
              </li>
            ))}
          </ul>
        )}
      </ViewSection>
      {recent.length > 0 && (
        <ViewSection
          label="Recent"
          actions={
            <Button kind="quiet" small icon="history" onClick={onShowHistory}>
              History
            </Button>
          }
        >
          <ul className="qm-rows">
            {recent.map((change) => (
              <li key={change.id}>
                <RecentRow change={change} onOpen={onOpen} />
              </li>
            ))}
          </ul>
        </ViewSection>
      )}
    </ViewPage>
  )
}

/**
 * A change with nothing to open stays in the list as a disabled button, so it can still be read.
 * One that was undone keeps its place as well, with its label made quiet and the word added at the
 * end.
 */
function RecentRow({ change, onOpen }: { change: RecentChange } & Pick<HomeProps, 'onOpen'>) {
  const { label, actor, at, undone, open, what } = change
  return (
    <button
      type="button"
      disabled={!open}
      onClick={() => {
        // `open` has two shapes, told apart by the key `view`: one that has it goes through
        // `placedView` first, the other goes out as it is.
        if (open) onOpen('view' in open ? placedView(open) : open)
      }}
    >
      <ActorBadge actor={actor} />
      <span className="qm-cut" title={what ? `${label} · ${what}` : label}>
        <span className={undone ? 'qm-quiet-text' : undefined}>{label}</span>
        <span className="qm-quiet-text">
          {what && (
            <>
              {' · '}
              <bdi>{what}</bdi>
            </>
          )}
          {undone && ' · undone'}
        </span>
      </span>
      <time className="qm-quiet-text" dateTime={at}>
        {when(at)}
      </time>
    </button>
  )
}
