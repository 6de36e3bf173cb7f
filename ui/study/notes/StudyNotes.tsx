/*
 * Shows all Notes of a Study on one page, grouped by what they were taken on, with filters above.
 * `StudyNotes` loads the data and deals with failure and waiting; `NotesPage` is mounted only once
 * there is data. From there the data is grouped, the groups are filtered, and each group left is
 * drawn by `NoteCards`. The filter bar follows the filters at once, the cards a deferred copy of
 * them.
 */
import { useDeferredValue, useMemo, useState } from 'react'
import { figure, plural } from '../../../core/base/text'
import type { NotesOfStudy } from '../../../core/records/model/note-records'
import { type Note, studyRef } from '../../../core/records/model/records'
import { ActionBar } from '../../kit/ActionBar'
import { Button } from '../../kit/Button'
import { Empty, ErrorPanel } from '../../kit/states'
import { useSaidFigures } from '../../kit/use-said-figures'
import { useStable } from '../../kit/use-stable'
import { useWorkspaceData } from '../../kit/use-workspace-data'
import { ViewPage } from '../../kit/ViewPage'
import type { ViewProps } from '../../kit/view'
import { codesById } from '../../research/notes/tags'
import { NoteCards } from './NoteCards'
import { NoteFilterBar } from './NoteFilterBar'
import { filterGroups, filterOptions, isFiltered, NO_NOTE_FILTERS } from './note-filters'
import { groupsOf, type NoteGroup } from './note-groups'
import './study-notes.css'

/** Every Note of a Study, whatever it was taken on. The target may end in `::` and one owner. */
export function StudyNotes(props: ViewProps) {
  const { visible } = props
  // “abc::S01” gives the Study “abc” and the owner “S01”; without `::` the owner is empty, which
  // filters nothing.
  const [study = '', owner = ''] = props.target.split('::')
  const { data, error } = useWorkspaceData(
    (quillmoor) => quillmoor.run('research', 'readStudyNotes', study),
    [study],
    { visible },
  )
  if (error)
    return (
      <ViewPage visible={visible}>
        <ErrorPanel title="Can't show these Notes" message={error} />
      </ViewPage>
    )
  if (!data) return <ViewPage visible={visible} />
  return <NotesPage data={data} owner={owner} {...props} />
}

function NotesPage({ data, owner, ...props }: ViewProps & { data: NotesOfStudy; owner: string }) {
  const { visible, onOpenView, onCommand } = props
  // The owner from the target only sets the first state. After that the filter bar decides, and
  // clearing the filters drops the owner too.
  const [filters, setFilters] = useState({ ...NO_NOTE_FILTERS, owner })
  // Grouping depends on the data alone, so groups and their views keep their identity while
  // filters change. The memoized cards rely on that.
  const groups = useMemo(() => groupsOf(data), [data])
  const options = useMemo(() => filterOptions(data, groups), [data, groups])
  const codes = useMemo(() => codesById(data.codes), [data.codes])
  // Typing goes on while thousands of cards are sorted out.
  const applied = useDeferredValue(filters)
  // Works from `applied`, which may lag behind what was typed. The title below uses it too, so its
  // figure matches the cards on screen.
  const left = useMemo(
    () => filterGroups(groups, new Set(data.cited), applied),
    [groups, data.cited, applied],
  )
  const open = useStable((group: NoteGroup, note: Note) => {
    const { anchor } = note
    // An anchor of kind `response` gives no start to go to, so it gets 0 and the Note's id has to
    // do the pointing.
    const time = anchor.kind === 'response' ? 0 : anchor.start
    onOpenView({ ...group.view, at: { time, note: note.id } })
  })

  // Counts before filtering: with 12 of 340 Notes left, the title reads “12 of 340 notes”, and
  // without filters “340 notes”.
  const all = count(groups)
  const title = isFiltered(applied)
    ? `${figure(count(left))} of ${plural(all, 'note')}`
    : plural(all, 'note')
  useSaidFigures(applied, title)
  // Counted after filtering, because the groups that are left move up the page.
  const first = firstGroups(left)
  const ref = studyRef(data.study)
  return (
    <ViewPage
      visible={visible}
      className="qm-study-notes"
      bar={
        <ActionBar file={data.study.path} folder {...props}>
          <Button small onClick={() => onCommand('session.import', ref)}>
            Import recording…
          </Button>
          <Button small onClick={() => onCommand('source.add', ref)}>
            Add document…
          </Button>
        </ActionBar>
      }
      caption={`Notes · ${data.study.name}`}
      title={title}
      facts="From every Session, Document and Dataset of this Study. Click a note to watch that moment or read that passage; edit notes where they are."
    >
      <NoteFilterBar filters={filters} options={options} onChange={setFilters} />
      {left.length === 0 ? (
        <NothingLeft some={all > 0} owners={groups.length > 0} />
      ) : (
        left.map((group, at) => (
          <NoteCards
            key={group.owner.folder}
            group={group}
            first={at < first}
            codes={codes}
            dimensions={data.dimensions}
            onOpenView={onOpenView}
            onOpen={open}
          />
        ))
      )}
    </ViewPage>
  )
}

const count = (groups: readonly NoteGroup[]): number =>
  groups.reduce((sum, { notes }) => sum + notes.length, 0)

/** What a tall window shows without scrolling. */
const FIRST_CARDS = 30

/** The groups that begin on the first screen. */
function firstGroups(groups: readonly NoteGroup[]): number {
  // Runs up across groups as `findIndex` goes, and the search stops at the group that reaches 30.
  // Groups of 12, 10 and 15 give 12, 22 and 37, so the index is 2 and the answer 3.
  let cards = 0
  const after = groups.findIndex(({ notes }) => {
    cards += notes.length
    return cards >= FIRST_CARDS
  })
  // Too few Notes to reach the limit means that every group counts as first.
  return after < 0 ? groups.length : after + 1
}

/**
 * `some` says that the Study has Notes, so the filters hid them. `owners` says that there is
 * something to take Notes on, which decides between advice to take one and advice to import first.
 */
const NothingLeft = ({ some, owners }: { some: boolean; owners: boolean }) => (
  <Empty title={some ? 'No notes match these filters' : 'No notes yet'}>
    <p>
      {some
        ? 'Clear the search or a filter to see more.'
        : owners
          ? 'Open a Session and type a note while you watch, or select a passage in a Document; notes the agent adds show here too.'
          : 'Import a recording into this Study to start a Session, or add a document.'}
    </p>
  </Empty>
)
