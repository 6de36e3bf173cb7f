/*
 * Lists the datasets of one Study, each row with its counts and a button that starts an analysis.
 * useStudyList supplies the Study and its datasets, from which one list object is built and handed
 * to ListPage. Nothing is changed here: importing and analysing go out through onCommand, and
 * opening a row through onOpenView.
 */
import { plural } from '../../../core/base/text'
import { studyRef } from '../../../core/records/model/records'
import { ActionBar } from '../../kit/ActionBar'
import { AgentGlyph } from '../../kit/AgentGlyph'
import { Button } from '../../kit/Button'
import { Icon } from '../../kit/icons/Icon'
import { EmptyList, ListPage, ListRow } from '../../kit/ListPage'
import type { ViewProps } from '../../kit/view'
import { useStudyList } from './use-study-list'

/** A Study's survey answers. */
export function DatasetsList(props: ViewProps) {
  const { target, visible, onOpenView, onCommand } = props
  const { data, error } = useStudyList('listDatasets', target, visible)
  // Stays undefined until there is data, so everything inside can read data.study without a check.
  // ListPage gets the error separately.
  const list = data && {
    bar: (
      <ActionBar file={`${data.study.path}/surveys`} folder {...props}>
        <Button
          kind="primary"
          small
          icon="plus"
          onClick={() => onCommand('dataset.import', studyRef(data.study))}
        >
          Import dataset…
        </Button>
      </ActionBar>
    ),
    caption: `${data.study.name} · Datasets`,
    title: plural(data.datasets.length, 'dataset'),
    facts:
      'Survey answers sit in the Study next to your interviews. Personal data you keep private stays on this computer, outside the Workspace folder.',
    empty: data.datasets.length === 0 && (
      <EmptyList title="No datasets yet">
        Import a survey export (CSV, Excel or SPSS .sav), or drop it on the window. You check each
        column and which ones are personal data before anything is written.
      </EmptyList>
    ),
    rows: data.datasets.map(({ name, folder, respondents, variables }) => {
      // Personal variables are taken out of the variable count and told apart: 12 variables with 3
      // marked pii read as 9 variables and 3 kept private. The folder, not the name, identifies
      // the dataset in the key, the view and the command, so two may share a name.
      const personal = variables.filter(({ pii }) => pii).length
      return (
        <ListRow
          key={folder}
          onOpen={() => onOpenView({ id: 'research.dataset', ref: folder, title: name })}
          action={
            <Button
              kind="quiet"
              small
              title={`Have the agent analyse ${name}: the prompt is typed into its input for you to finish`}
              onClick={() => onCommand('dataset.analyse', folder)}
            >
              <AgentGlyph /> Analyse…
            </Button>
          }
        >
          <Icon name="dataset" size={14} />
          <strong title={name}>{name}</strong>
          <span>{plural(respondents, 'respondent')}</span>
          <span>{plural(variables.length - personal, 'variable')}</span>
          <span>{personal > 0 ? `${personal} kept private` : 'No personal data'}</span>
        </ListRow>
      )
    }),
  }
  // Six columns: the five cells of a row and its button. A cell added to the rows needs a column
  // here too.
  return (
    <ListPage
      visible={visible}
      what="Datasets"
      error={error}
      list={list}
      columns="auto minmax(120px, 1fr) auto auto auto auto"
    />
  )
}
