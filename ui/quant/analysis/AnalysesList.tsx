/*
 * Loads the analyses of the Study in `target` and lays them out as one list page. A single query
 * brings the Study, its number of Datasets and its analyses, and from that one answer come the
 * bar, the words for an empty list and the rows. Opening a row goes to onOpenView, while starting
 * an Analysis or importing a Dataset goes out as a command with a reference to the Study.
 */
import { plural } from '../../../core/base/text'
import type { AnalysisRecord } from '../../../core/quant/model/analysis-records'
import { studyRef } from '../../../core/records/model/records'
import { ActionBar } from '../../kit/ActionBar'
import { Button } from '../../kit/Button'
import { Icon } from '../../kit/icons/Icon'
import { ListPage, ListRow } from '../../kit/ListPage'
import { Empty } from '../../kit/states'
import { useWorkspaceData } from '../../kit/use-workspace-data'
import type { ViewProps } from '../../kit/view'
import { RSetupPanel } from '../r-setup/RSetupPanel'
import { useRSetup } from '../r-setup/use-r-setup'
import { lastRun, outputsLine } from './analysis-texts'

/** A Study's R scripts, each with what it saved and how it stands. */
export function AnalysesList(props: ViewProps) {
  const { target, visible, onOpenView, onCommand } = props
  // `target` is the one dependency, so another Study asks anew; `visible` is passed as an option
  // of the query.
  const { data, error } = useWorkspaceData(
    (quillmoor) => quillmoor.run('research', 'studyAnalyses', target),
    [target],
    { visible },
  )
  const { setup, check } = useRSetup()
  // Without data there is no list to build, and ListPage gets the empty value along with any
  // error. With data but no analyses, `empty` depends on the Datasets: with none it offers the
  // import, with one or more it explains how to start. The New analysis button follows the same
  // count, so it is disabled at 0.
  const list = data && {
    bar: (
      <ActionBar file={`${data.study.path}/analyses`} folder {...props}>
        <Button
          kind="primary"
          small
          icon="plus"
          disabled={data.datasets === 0}
          title={
            data.datasets > 0
              ? 'Start an Analysis from a script that loads a Dataset'
              : 'Import a Dataset first'
          }
          onClick={() => onCommand('analysis.new', studyRef(data.study))}
        >
          New analysis
        </Button>
      </ActionBar>
    ),
    caption: `${data.study.name} · Quantitative Analyses`,
    title: plural(data.analyses.length, 'analysis', 'analyses'),
    facts:
      'Each Analysis is an R script that reads the Study’s Datasets and saves tables and charts. The agent writes and runs them; you can run one again with Run all.',
    notices: <RSetupPanel quiet setup={setup} onCheck={check} />,
    empty: data.analyses.length === 0 && (
      <Empty title="No analyses yet">
        {data.datasets > 0 ? (
          <p>
            Let the agent analyse a Dataset (Analyse a Dataset, in Skills in the left bar), or start
            one with New analysis: it writes a script that loads a Dataset, ready to run.
          </p>
        ) : (
          <>
            <p>An Analysis reads the Study’s survey data. Import a Dataset first.</p>
            <Button onClick={() => onCommand('dataset.import', studyRef(data.study))}>
              Import dataset…
            </Button>
          </>
        )}
      </Empty>
    ),
    rows: data.analyses.map((analysis) => (
      <ListRow
        key={analysis.folder}
        onOpen={() =>
          onOpenView({ id: 'research.analysis', ref: analysis.folder, title: analysis.name })
        }
      >
        <Icon name="chart" size={14} />
        <strong title={analysis.name}>{analysis.name}</strong>
        <span>{outputsLine(analysis)}</span>
        <span>{lastRun(analysis)}</span>
        <span className="qm-output-warning">{stateMark(analysis)}</span>
      </ListRow>
    )),
  }
  // The five columns match the five children of each row: icon, name, outputs, last run and state.
  // The state's span is there even when its text is empty; a child added to the row needs a column
  // here too.
  return (
    <ListPage
      visible={visible}
      what="Quantitative Analyses"
      error={error}
      list={list}
      columns="auto minmax(120px, 1fr) auto auto auto"
    />
  )
}

/**
 * A bad run goes before stale results. A run whose outcome is not `ok` gives "Failed" even with
 * two entries in `stale`; a good run with those two gives "Out of date"; a good run with none
 * gives an empty text. An Analysis without a run is judged by `stale` alone.
 */
const stateMark = ({ run, stale }: AnalysisRecord): string =>
  run && run.outcome !== 'ok' ? 'Failed' : stale.length > 0 ? 'Out of date' : ''
