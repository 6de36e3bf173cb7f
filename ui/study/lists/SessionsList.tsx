/*
 * Lists the Sessions of one Study, followed by loose files that can be made into one. Sessions,
 * loose files and the recordings tally come together from useStudyList, while linked recordings
 * are read on their own. The same reload serves the timer that follows downloads and the notice
 * that starts them, so both refresh the whole list. Rows are filled by sessionCells and
 * looseCells, which must fit the same columns.
 */
import { useEffect } from 'react'
import { formatBytes, plural } from '../../../core/base/text'
import type { SessionRow } from '../../../core/records/model/overview-records'
import { studyRef } from '../../../core/records/model/records'
import type { LooseFile } from '../../../core/sessions/model/import'
import { sessionView } from '../../../core/sessions/model/session'
import { ActionBar } from '../../kit/ActionBar'
import { Button } from '../../kit/Button'
import { spelledDay } from '../../kit/days'
import { Icon } from '../../kit/icons/Icon'
import { ListPage, ListRow } from '../../kit/ListPage'
import { EmptyStep } from '../../kit/NextStep'
import { useWorkspaceData } from '../../kit/use-workspace-data'
import type { ViewProps } from '../../kit/view'
import { DriveRecordings, LinkedNotice } from './RecordingNotices'
import { useStudyList } from './use-study-list'

/** How often a drive is asked while recordings come down. */
const DOWNLOADING_MS = 5000

/** A Study's Sessions, and the recordings that aren't one yet. */
export function SessionsList(props: ViewProps) {
  const { target, visible, agent, onOpenView, onCommand, onError } = props
  const { data, error, reload } = useStudyList('sessionList', target, visible)
  // A failure becomes null, which only leaves the notice out; the list itself still shows.
  const { data: linked } = useWorkspaceData(
    (quillmoor) => quillmoor.run('research', 'linkedRecordings').catch(() => null),
    [],
    { visible },
  )
  // 0 while data is loading and when there is no tally, so the timer below stays off.
  const downloading = data?.recordings?.downloading ?? 0
  // Reads the list again every 5 seconds while something is downloading and the page is visible.
  // Each reload brings a new count: going from 2 to 1 starts a fresh timer, and 0 stops it. The
  // cleanup also ends it when the page is hidden or closed, so there is at most one timer.
  useEffect(() => {
    if (downloading === 0 || !visible) return
    const timer = setInterval(reload, DOWNLOADING_MS)
    return () => clearInterval(timer)
  }, [downloading, visible, reload])

  // Duplicates are listed but not counted in the title: 5 Sessions of which 1 is a duplicate read
  // as 4, above 5 rows. The empty step needs both lists to be empty, so a single loose file is
  // enough to show rows instead.
  const list = data && {
    bar: (
      <ActionBar file={`${data.study.path}/sessions`} folder {...props}>
        <Button
          kind="primary"
          small
          icon="plus"
          onClick={() => onCommand('session.import', studyRef(data.study))}
        >
          Import recording…
        </Button>
      </ActionBar>
    ),
    caption: `${data.study.name} · Sessions`,
    title: plural(data.sessions.filter(({ duplicateOf }) => !duplicateOf).length, 'session'),
    notices: (
      <>
        {linked && <LinkedNotice linked={linked} onError={onError} />}
        {data.recordings && (
          <DriveRecordings
            study={studyRef(data.study)}
            tally={data.recordings}
            onError={onError}
            onDone={reload}
          />
        )}
      </>
    ),
    empty: data.sessions.length + data.loose.length === 0 && (
      <EmptyStep
        why="No Sessions yet: import a recording or a transcript of an interview, and each becomes a Session you take Notes on."
        cta={agent.next}
      />
    ),
    rows: [
      ...data.sessions.map((session) => (
        <ListRow
          key={session.folder}
          onOpen={() => onOpenView(sessionView(session))}
          action={
            session.duplicateOf && (
              <Button small onClick={() => onCommand('session.newId', session.folder)}>
                Give new id
              </Button>
            )
          }
        >
          {sessionCells(session)}
        </ListRow>
      )),
      ...data.loose.map((file) => (
        <ListRow
          key={file.path}
          title={file.path}
          action={
            <Button small onClick={() => onCommand('session.make', file.path)}>
              Make Session…
            </Button>
          }
        >
          {looseCells(file)}
        </ListRow>
      )),
    ],
  }
  return (
    <ListPage
      visible={visible}
      what="Sessions"
      error={error}
      list={list}
      columns="auto minmax(120px, 3fr) auto minmax(80px, 4fr) auto auto auto"
    />
  )
}

/**
 * Gives seven cells, or six for a duplicate: its row has a button for a new id, which makes up for
 * the summary cell left out.
 */
function sessionCells(session: SessionRow) {
  const { id, name, duplicateOf, stakeholder, attributes, date, notes, summary } = session
  // Being a duplicate goes before being a stakeholder, and that before the attributes. Attributes
  // with the values Nurse and Berlin read as "Nurse · Berlin"; with none, the cell is empty.
  const about = duplicateOf
    ? `Duplicate of ${duplicateOf}`
    : stakeholder
      ? 'Stakeholder'
      : Object.values(attributes).join(' · ')
  // The date cell is drawn even without a date, so that the notes don't slip into its column.
  return (
    <>
      <Icon name={session.textOnly ? 'file' : 'video'} size={14} />
      <strong title={name}>
        {name}
        <CloudMark place={session.place} />
      </strong>
      <span>{id}</span>
      <span title={about}>{about}</span>
      <span>{date && spelledDay(date)}</span>
      <span>{plural(notes, 'note')}</span>
      {!duplicateOf && <span>{summary ? 'Summary' : 'No summary'}</span>}
    </>
  )
}

/**
 * Six cells, and the row's button is the seventh. The empty one stands where a Session has its id,
 * which keeps the text after it in line with the rows above.
 */
function looseCells({ name, size, downloading }: LooseFile) {
  return (
    <>
      <Icon name="file" size={14} />
      <span className="qm-list-name">{name}</span>
      <span />
      <span>Not in a Session</span>
      <span>{downloading && 'In the cloud'}</span>
      <span>{formatBytes(size)}</span>
    </>
  )
}

const PLACES = {
  cloud: { label: 'In the cloud', title: 'The recording is in the cloud' },
  downloading: { label: 'Downloading', title: 'Downloading the recording…' },
}

function CloudMark({ place }: Pick<SessionRow, 'place'>) {
  // Only these two places have an entry in PLACES. Any other draws no mark, and the check also
  // narrows the type for the lookup below.
  if (place !== 'cloud' && place !== 'downloading') return null
  const { label, title } = PLACES[place]
  return (
    <span role="img" aria-label={label} title={title}>
      <Icon name="cloud" size={14} />
    </span>
  )
}
