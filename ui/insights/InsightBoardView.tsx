/*
 * Loads the board's contents and, if the tab targets a saved view, that view, then lays the
 * Insights out by one spec and draws the page around them. BoardOf decides which spec holds: what
 * was chosen in this tab, else the saved view, else the default that comes with the contents.
 * BoardPage turns the controls into complete new specs and hands them up, which lays the board out
 * again without another request. Choices stay in the tab until they are saved to the view or under
 * a new name.
 */
import { useMemo, useState } from 'react'
import { figure, plural } from '../../core/base/text'
import {
  BY_STATUS,
  layOut,
  SORT_LABELS,
  SORTS,
  type Sort,
} from '../../core/records/model/insight-board'
import type {
  BoardFilters,
  BoardSpec,
  BoardView,
  InsightBoard,
} from '../../core/records/model/insight-records'
import { INSIGHTS_AREA } from '../../core/records/model/paths'
import { quillmoor } from '../bridge/quillmoor'
import { ActionBar } from '../kit/ActionBar'
import { Button, Segments } from '../kit/Button'
import { DeleteButton } from '../kit/DeleteButton'
import { Select } from '../kit/fields'
import { EmptyStep } from '../kit/NextStep'
import { ErrorPanel } from '../kit/states'
import { useStable } from '../kit/use-stable'
import { useTabTitle } from '../kit/use-tab-title'
import { useWorkspaceData } from '../kit/use-workspace-data'
import { ViewPage } from '../kit/ViewPage'
import type { ViewProps } from '../kit/view'
import { ActiveFilters } from './ActiveFilters'
import { BoardColumns } from './BoardColumns'
import './board.css'
import { isSameSpec, NO_BOARD_FILTERS, specOf } from './board-spec'
import { FilterMenu } from './FilterMenu'
import { InsightTable } from './InsightTable'

/**
 * Names the page when it has no saved view, and the tab once its view is deleted.
 */
const BOARD_TITLE = 'Insight board'

/**
 * All Insights, as a board or a table; the target is a saved view's id, or empty. A tab whose view was
 * deleted in it begins anew as the board.
 */
export const InsightBoardView = (props: ViewProps) => <BoardOf key={props.target} {...props} />

function BoardOf(props: ViewProps) {
  const { target, visible } = props
  const saved = useWorkspaceData(
    async (quillmoor) => {
      // With no target there is nothing to ask for, but the result is still an object: the page
      // below stays blank until saved.data is set.
      if (!target) return { view: null }
      const views = await quillmoor.run('research', 'listBoardViews')
      // An unknown id gives null rather than an error, because what it means depends on whether
      // the view was seen earlier in this tab.
      return { view: views.find(({ id }) => id === target) ?? null }
    },
    [target],
    { visible },
  )
  // What the researcher chose here; until then the saved view, else the default, holds.
  const [chosen, setChosen] = useState<{ spec: BoardSpec; from: BoardView | null } | null>(null)
  const view = saved.data?.view ?? null
  // One that somebody else deletes while it is open leaves its settings on the board.
  const [lastView, setLastView] = useState(view)
  // Setting state while rendering makes React render again at once, before anything is shown. Only
  // a real view is stored, so when a later read finds none, the last one stays and keeps supplying
  // the spec.
  if (view && view !== lastView) setLastView(view)
  // Null here means that nothing was chosen and no view was seen; the layout below then takes the
  // spec that came with the contents.
  const spec = useMemo(() => chosen?.spec ?? (lastView && specOf(lastView)), [chosen, lastView])
  const contents = useWorkspaceData((quillmoor) => quillmoor.run('research', 'boardContents'), [], {
    visible,
  })
  // Changing a filter or the sort only runs this again over the contents already loaded.
  const board = useMemo(
    () => contents.data && layOut(contents.data, spec ?? contents.data.spec),
    [contents.data, spec],
  )

  // Only a view that was never seen counts as gone. In the pass where a view first arrives
  // lastView is still null, but React discards that pass for the one that follows setLastView.
  const gone = target && saved.data && !lastView ? `The saved view ${target} is gone.` : null
  const error = saved.error ?? gone ?? contents.error
  if (error)
    return (
      <ViewPage visible={visible}>
        <ErrorPanel title="Can't show the Insights" message={error} />
      </ViewPage>
    )
  // Both reads must have come in. With the contents alone, a saved view's tab would briefly show
  // the default settings.
  if (!board || !saved.data) return <ViewPage visible={visible} />
  // The first change records the view it started from, and later changes keep that one even if the
  // saved view is read anew meanwhile. Saving needs it as the baseline.
  return (
    <BoardPage
      {...props}
      view={view}
      board={board}
      spec={board.spec}
      from={chosen?.from ?? view}
      onChange={(spec) => setChosen((last) => ({ spec, from: last?.from ?? view }))}
      onSaved={() => setChosen(null)}
      reload={saved.reload}
    />
  )
}

interface BoardPageProps extends ViewProps {
  /**
   * Null on the plain board, and also once an open view has been deleted elsewhere.
   */
  view: BoardView | null
  board: InsightBoard
  spec: BoardSpec
  /** The saved view as it was when somebody began to change it here. */
  from: BoardView | null
  /**
   * Takes a complete spec, not a patch.
   */
  onChange(spec: BoardSpec): void
  /**
   * Drops what was chosen here, so that the saved view supplies the spec again.
   */
  onSaved(): void
  reload(): Promise<void>
}

function BoardPage({
  view,
  board,
  spec,
  from,
  onChange,
  onSaved,
  reload,
  ...props
}: BoardPageProps) {
  const { visible, agent, onOpenView, onPrompt, onRetarget, onError } = props
  const title = view?.name ?? BOARD_TITLE
  useTabTitle(props, title)
  const { insights, total, options } = board
  // Whether the current grouping has an option of its own in the select. If not, one is added for
  // it below, since a select can't show a value that none of its options has.
  const isGrouped =
    spec.groupBy === BY_STATUS || options.dimensions.some(({ id }) => id === spec.groupBy)
  // Without a saved view there is nothing to differ from, so the plain board is never marked as
  // changed.
  const isChanged = view !== null && !isSameSpec(spec, view)
  const change = (patch: Partial<BoardSpec>) => onChange({ ...specOf(spec), ...patch })
  // The filters sit one level deeper than the rest of the spec, so they are merged separately. A
  // patch of only tags keeps the chosen statuses, studies and attributes.
  const filter = (patch: Partial<BoardFilters>) =>
    change({ filters: { ...spec.filters, ...patch } })
  // A failure goes to onError and skips the steps after the failed await, so a refused save
  // doesn't clear the choices and a refused delete doesn't retarget the tab.
  const run = (work: () => Promise<unknown>) => work().catch(onError)
  const saveAs = () =>
    onPrompt({
      title: 'Save view',
      label: 'Name',
      initial: view ? `${view.name} (copy)` : '',
      confirm: 'Save',
      // Stores the spec on screen under the new name and opens it by the id that the save
      // returned. What was chosen in this tab is left as it is.
      onSubmit: async (name) => {
        const made = await quillmoor.run('research', 'saveBoardView', name, specOf(spec))
        onOpenView({ id: 'research.insightBoard', ref: made.id, title: made.name })
      },
    })
  const open = useStable(({ id, statement }: { id: string; statement: string }) =>
    onOpenView({ id: 'research.insight', ref: id, title: statement }),
  )
  // With 12 of 40 left by the filters this reads "12 of 40 insights"; with all 40 shown, just the
  // plural of 40.
  const shown =
    insights.length === total
      ? plural(total, 'insight')
      : `${figure(insights.length)} of ${figure(total)} insights`

  return (
    <ViewPage
      visible={visible}
      className="qm-insight-board qm-wide-page"
      bar={
        <ActionBar file={view?.file ?? INSIGHTS_AREA} folder={!view} {...props}>
          {view && from && isChanged && (
            <Button
              kind="primary"
              small
              onClick={() =>
                run(async () => {
                  // The last argument is the view as it was when the changes began. The name is
                  // also taken from there, so it is the same in what is saved and in the baseline.
                  await quillmoor.run(
                    'research',
                    'saveBoardView',
                    from.name,
                    specOf(spec),
                    view.id,
                    { name: from.name, ...specOf(from) },
                  )
                  // The view must be read again before the choices are dropped. The other way
                  // round, the board would fall back to the old settings until the read came in.
                  await reload()
                  onSaved()
                })
              }
            >
              Save view
            </Button>
          )}
          <Button small onClick={saveAs}>
            {view ? 'Save as…' : 'Save view…'}
          </Button>
          {view && (
            <DeleteButton
              label="Delete…"
              confirm="Delete view"
              onDelete={() =>
                run(async () => {
                  await quillmoor.run('research', 'deleteBoardView', view.id)
                  // The empty target changes the key on BoardOf, so React mounts it anew.
                  // Otherwise the remembered last view would keep its settings on the board.
                  onRetarget('', BOARD_TITLE)
                })
              }
            />
          )}
        </ActionBar>
      }
      caption={view ? 'Saved view' : 'Insights'}
      title={title}
      facts={isChanged ? `${shown} · changed` : shown}
    >
      <div className="qm-board-controls">
        <Segments<BoardSpec['layout']>
          label="Layout"
          options={[
            { id: 'board', label: 'Board' },
            { id: 'table', label: 'Table' },
          ]}
          value={spec.layout}
          onChange={(layout) => change({ layout })}
        />
        {spec.layout === 'board' && (
          // biome-ignore lint/a11y/noLabelWithoutControl: the control is in it
          <label>
            Group by
            <Select
              value={spec.groupBy}
              onChange={({ target }) => change({ groupBy: target.value })}
            >
              {options.dimensions.map(({ id, name }) => (
                <option key={id} value={id}>
                  {name}
                </option>
              ))}
              <option value={BY_STATUS}>Status</option>
              {/* The general tags that it was grouped by are gone: it has one column. */}
              {!isGrouped && <option value={spec.groupBy}>{board.columns[0]?.label}</option>}
            </Select>
          </label>
        )}
        {/* biome-ignore lint/a11y/noLabelWithoutControl: the control is in it */}
        <label>
          Sort
          <Select
            value={spec.sort}
            onChange={({ target }) => change({ sort: target.value as Sort })}
          >
            {SORTS.map((sort) => (
              <option key={sort} value={sort}>
                {SORT_LABELS[sort]}
              </option>
            ))}
          </Select>
        </label>
        <FilterMenu options={options} filters={spec.filters} onChange={filter} />
        <ActiveFilters options={options} filters={spec.filters} onChange={filter} />
      </div>
      {total === 0 ? (
        <EmptyStep
          why="No Insights yet: the agent turns your Studies’ Findings into Insights, or add one with “Add to insight…” on a Finding."
          cta={agent.next}
        />
      ) : insights.length === 0 ? (
        <p>
          No insight matches these filters.{' '}
          <Button kind="quiet" onClick={() => filter(NO_BOARD_FILTERS)}>
            Clear filters
          </Button>
        </p>
      ) : spec.layout === 'board' ? (
        <BoardColumns board={board} showStatus={spec.groupBy !== BY_STATUS} onOpen={open} />
      ) : (
        <InsightTable board={board} onOpen={open} />
      )}
    </ViewPage>
  )
}
