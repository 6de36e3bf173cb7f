/*
 * Draws a Study's front page from two queries, one for the Study and one for its reports. The page
 * waits for the first and shows its error, while the reports fill in on their own. Buttons pass
 * the Study's reference to commands or open its plan, Notes and synthesis. Renaming and archiving
 * are run from here, by the two functions at the end.
 */
import { figure, plural } from '../../../core/base/text'
import type {
  OverviewContent as Overview,
  ReportRow,
} from '../../../core/records/model/overview-records'
import { studyRef } from '../../../core/records/model/records'
import { quillmoor } from '../../bridge/quillmoor'
import { ActionBar } from '../../kit/ActionBar'
import { askIfRenamed } from '../../kit/ask-if-renamed'
import { Button } from '../../kit/Button'
import { EmptyStep } from '../../kit/NextStep'
import { ErrorPanel, Notice } from '../../kit/states'
import { useWorkspaceData } from '../../kit/use-workspace-data'
import { ViewPage, ViewSection } from '../../kit/ViewPage'
import type { ViewProps } from '../../kit/view'
import { StudyProgress } from './StudyProgress'
import './overview.css'

/**
 * Stands in until the reports have arrived, so that section reads “None yet.” in the meantime.
 */
const NO_REPORTS: ReportRow[] = []

/** A Study's front page: how far it is, what it holds, and where to go on. */
export function StudyOverview(props: ViewProps) {
  const { target, visible, agent, onOpenView, onCommand } = props
  const { data: study, error } = useWorkspaceData(
    (quillmoor) => quillmoor.run('research', 'studyOverview', target),
    [target],
    { visible },
  )
  // Kept apart from the overview so that a slow or failed report list doesn't hold up the page.
  const { data: reports } = useWorkspaceData(
    async (quillmoor) => (await quillmoor.run('research', 'reportList', target)).reports,
    [target],
    { visible },
  )
  // Checked before the data, so a failure shows as one and not as a page that stays blank.
  if (error) {
    return (
      <ViewPage visible={visible}>
        <ErrorPanel title="Can't show this Study" message={error} />
      </ViewPage>
    )
  }
  if (!study) return <ViewPage visible={visible} />

  // `path` locates the Study's folder; its `study.yaml` is the file that the action bar is given.
  // `id` may be empty, and is then left out of the facts.
  const { id, name, path, copyOf, archived, tracks, counts } = study
  // Made from the loaded Study rather than taken from `target`, and used by all the buttons that
  // act on it.
  const ref = studyRef(study)
  // The `id` here is that of the view to open and hides the Study's own. For a Study named
  // “Checkout”, the plan opens as “Checkout · Plan”.
  const open = (id: string, page: string) => onOpenView({ id, ref, title: `${name} · ${page}` })
  // The warning about a copy and the first step for an empty Study exclude each other: a copy
  // shows the warning alone, even with nothing in it. Either a Session or a Dataset is enough to
  // end the empty state; analyses don't count towards it.
  return (
    <ViewPage
      visible={visible}
      bar={
        <ActionBar file={`${path}/study.yaml`} {...props}>
          <Button small onClick={() => onCommand('session.import', ref)}>
            Import recording…
          </Button>
          <Button small onClick={() => onCommand('source.add', ref)}>
            Add document…
          </Button>
          <Button small onClick={() => onCommand('report.new', ref)}>
            New report
          </Button>
          <Button small onClick={() => askName(study, props)}>
            Rename…
          </Button>
          <Button kind="quiet" small onClick={() => archive(study, props)}>
            {archived ? 'Restore' : 'Archive'}
          </Button>
        </ActionBar>
      }
      caption={archived ? 'Study · archived' : 'Study'}
      title={name}
      facts={
        <code className="qm-selectable">
          {path}
          {id && (
            <>
              {' '}
              · <span className="qm-study-id">{id}</span>
            </>
          )}
        </code>
      }
    >
      {copyOf && (
        <Notice tone="warning">
          <p>
            Copy of “{copyOf}”: this folder was copied from that Study, or two people renamed it at
            the same time. What is added to one isn’t in the other. Keep working in one of them;
            rename this one to make it a Study of its own.
          </p>
        </Notice>
      )}
      <StudyProgress tracks={tracks} />
      {!copyOf && counts.sessions === 0 && counts.datasets === 0 && (
        <EmptyStep
          why="No Sessions yet: import a recording or a transcript of an interview, and each becomes a Session you take Notes on."
          cta={agent.next}
        />
      )}
      <dl className="qm-counts">
        <Count count={counts.sessions} noun="session" />
        <Count count={counts.datasets} noun="dataset" />
        <Count count={counts.analyses} noun="analysis" many="analyses" />
      </dl>
      <div className="qm-overview-links">
        <Button onClick={() => open('research.plan', 'Plan')}>Open plan</Button>
        <Button onClick={() => open('research.notes', 'Notes')}>Notes</Button>
        <Button onClick={() => open('research.synthesis', 'Synthesis')}>Synthesis</Button>
      </div>
      <Reports reports={reports ?? NO_REPORTS} onOpenView={onOpenView} />
      <p className="qm-quiet-text">
        Or drag files (recordings, transcripts, a plan, notes, any document) onto this Study in the
        sidebar.
      </p>
    </ViewPage>
  )
}

/**
 * The number and its noun stand in separate elements, so the leading number is cut from what
 * `plural` returns: “3 sessions” leaves “sessions”, and 1 leaves “session”. `many` is for nouns
 * that don't just add an s, such as “analyses”.
 */
const Count = ({ count, noun, many }: { count: number; noun: string; many?: string }) => (
  <div>
    <dd>{figure(count)}</dd>
    <dt>{plural(count, noun, many).replace(/^\S+ /, '')}</dt>
  </div>
)

/**
 * Rows are keyed by the report's path but opened by its folder. Any form other than `deck` is
 * labelled a document.
 */
const Reports = ({
  reports,
  onOpenView,
}: { reports: readonly ReportRow[] } & Pick<ViewProps, 'onOpenView'>) => (
  <ViewSection label="Reports">
    {reports.length === 0 ? (
      <p className="qm-quiet-text">None yet.</p>
    ) : (
      <ul className="qm-rows">
        {reports.map(({ path, folder, title, form }) => (
          <li key={path}>
            <button
              type="button"
              onClick={() => onOpenView({ id: 'research.report', ref: folder, title })}
            >
              <strong>{title}</strong>
              <span className="qm-quiet-text">{form === 'deck' ? 'Deck' : 'Document'}</span>
            </button>
          </li>
        ))}
      </ul>
    )}
  </ViewSection>
)

/**
 * Opens the prompt with the present name filled in. `askIfRenamed` gets that name, a function that
 * saves, and one that reads the name afresh, so that a name changed in the meantime can be
 * noticed.
 */
const askName = (study: Overview, { onPrompt, onRetarget }: ViewProps) =>
  onPrompt({
    title: 'Rename Study',
    label: 'Name',
    initial: study.name,
    confirm: 'Rename',
    onSubmit: askIfRenamed(
      study.name,
      async (name, from) => {
        // `from` goes along with the new name, telling the command which name the change started
        // from.
        const renamed = await quillmoor.run('research', 'renameStudy', studyRef(study), name, from)
        // The reference is taken from the answer, not from the old Study, so the view points at
        // the Study as it is after renaming.
        onRetarget(studyRef(renamed), renamed.name)
      },
      async () => (await quillmoor.run('research', 'studyOverview', studyRef(study))).name,
    ),
  })

/**
 * One action for both directions: it sends the opposite of the present state, so an archived Study
 * is restored. A failure goes to `onError`, as nothing awaits the promise.
 */
const archive = (study: Overview, { onError }: ViewProps) =>
  quillmoor.run('research', 'archiveStudy', studyRef(study), !study.archived).catch(onError)
