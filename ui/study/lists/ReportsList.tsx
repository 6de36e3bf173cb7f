/*
 * Lists the reports of one Study and opens one on a press. useStudyList supplies the Study and its
 * reports, which become one list object for ListPage; a new report is started through onCommand.
 */
import { plural } from '../../../core/base/text'
import { studyRef } from '../../../core/records/model/records'
import { ActionBar } from '../../kit/ActionBar'
import { Button } from '../../kit/Button'
import { spelledDay } from '../../kit/days'
import { Icon } from '../../kit/icons/Icon'
import { EmptyList, ListPage, ListRow } from '../../kit/ListPage'
import type { ViewProps } from '../../kit/view'
import { useStudyList } from './use-study-list'

/** A Study's reports, the newest first. */
export function ReportsList(props: ViewProps) {
  const { target, visible, onOpenView, onCommand } = props
  const { data, error } = useStudyList('reportList', target, visible)
  // Undefined until the data is there. The rows keep the order in which the reports arrive, as
  // nothing is sorted here. A form other than deck reads as Document, and a report that isn't by
  // the agent reads as By you. The path is the key, while the folder is what the view opens.
  const list = data && {
    bar: (
      <ActionBar file={`${data.study.path}/reports`} folder {...props}>
        <Button
          kind="primary"
          small
          icon="plus"
          onClick={() => onCommand('report.new', studyRef(data.study))}
        >
          New report
        </Button>
      </ActionBar>
    ),
    caption: `${data.study.name} · Reports`,
    title: plural(data.reports.length, 'report'),
    empty: data.reports.length === 0 && (
      <EmptyList title="No reports yet">
        Start one by hand from the Study's Findings, or have the agent write it. A report shows as a
        document or a deck, and exports to PDF, PowerPoint or Word.
      </EmptyList>
    ),
    rows: data.reports.map(({ folder, path, title, form, date, by }) => (
      <ListRow key={path} onOpen={() => onOpenView({ id: 'research.report', ref: folder, title })}>
        <Icon name="report" size={14} />
        <strong title={title}>{title}</strong>
        <span>{form === 'deck' ? 'Deck' : 'Document'}</span>
        <span>{date && spelledDay(date)}</span>
        <span>{by === 'agent' ? 'By the agent' : 'By you'}</span>
      </ListRow>
    )),
  }
  // Five columns for the five cells of a row; these rows have no button.
  return (
    <ListPage
      visible={visible}
      what="reports"
      error={error}
      list={list}
      columns="auto minmax(120px, 1fr) auto auto auto"
    />
  )
}
