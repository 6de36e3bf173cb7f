/*
 * Draws the page that lists the documents of one Study. `useStudyList` fetches them for the Study
 * in `target`, and the answer is reshaped into the bar, caption, title, empty text and rows that
 * `ListPage` takes. Pressing a row opens that document's own view, while the button in the bar
 * hands the Study's reference to the `source.add` command.
 */
import { plural } from '../../../core/base/text'
import { DOCUMENT_KIND } from '../../../core/documents/model/document-kinds'
import type { SourceRow } from '../../../core/records/model/overview-records'
import { studyRef } from '../../../core/records/model/records'
import { ActionBar } from '../../kit/ActionBar'
import { Button } from '../../kit/Button'
import { spelledDay } from '../../kit/days'
import { Icon, isIconName } from '../../kit/icons/Icon'
import { EmptyList, ListPage, ListRow } from '../../kit/ListPage'
import type { ViewProps } from '../../kit/view'
import { FORMATS } from '../../research/kit/format-names'
import { useStudyList } from './use-study-list'

/** What a Study holds besides interviews and surveys: desk research, field notes, tickets. */
export function SourcesList(props: ViewProps) {
  const { target, visible, onOpenView, onCommand } = props
  const { data, error } = useStudyList('sourceList', target, visible)
  // Falsy until the data has arrived, so `ListPage` gets either a complete list or none. Whatever
  // reads `data` has to stay inside this expression.
  const list = data && {
    bar: (
      <ActionBar file={`${data.study.path}/sources`} folder {...props}>
        <Button
          kind="primary"
          small
          icon="plus"
          onClick={() => onCommand('source.add', studyRef(data.study))}
        >
          Add document…
        </Button>
      </ActionBar>
    ),
    caption: `${data.study.name} · Documents`,
    title: plural(data.sources.length, 'document'),
    empty: data.sources.length === 0 && (
      <EmptyList title="No documents yet">
        Add desk research, documents or exports (field notes, past reports, support tickets). Each
        becomes a Document you take Notes on.
      </EmptyList>
    ),
    rows: data.sources.map((source) => sourceRow(source, onOpenView)),
  }
  // The seven tracks in `columns` match the seven children of a row in `sourceRow`. Change one
  // together with the other.
  return (
    <ListPage
      visible={visible}
      what="Documents"
      error={error}
      list={list}
      columns="auto minmax(120px, 1fr) auto auto auto auto auto"
    />
  )
}

function sourceRow(source: SourceRow, onOpenView: ViewProps['onOpenView']) {
  const { id, title, kind, stakeholder, folder, format, date, notes } = source
  // The kind must be a key of `DOCUMENT_KIND`, or this throws. An unknown icon or format is
  // tolerated: the first becomes `file`, the second is shown as it is.
  const { icon, label } = DOCUMENT_KIND[kind]
  // The folder is the key, and takes the place of an empty id as `ref`. Cells for an absent
  // stakeholder or date are still drawn, so that the later ones keep their columns.
  return (
    <ListRow
      key={folder}
      onOpen={() => onOpenView({ id: 'research.source', ref: id || folder, title })}
    >
      <Icon name={isIconName(icon) ? icon : 'file'} size={14} />
      <strong title={title}>{title}</strong>
      <span>{label}</span>
      <span>{stakeholder}</span>
      <span>{FORMATS[format] ?? format}</span>
      <span>{date && spelledDay(date)}</span>
      <span>{plural(notes, 'note')}</span>
    </ListRow>
  )
}
