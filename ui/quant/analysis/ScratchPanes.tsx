/*
 * Draws what console runs gave, one section a pane, in the order in which the R session hook holds
 * them. `Pane` picks the drawing by kind: a plot, a preview of an output, or else a data frame. A
 * new run makes a new array but keeps the older pane objects and their keys, so the memo spares
 * those from being drawn again.
 */
import { memo } from 'react'
import { plural } from '../../../core/base/text'
import { baseText } from '../../../core/quant/model/number-text'
import type { ConsoleOutput } from '../../../core/quant/model/r-console'
import { Empty } from '../../kit/states'
import { OutputBase, PlotImage, QuantFigure } from '../outputs/QuantFigure'
import { QuantTable } from '../outputs/QuantTable'
import type { ScratchPane } from './use-r-session'

/**
 * Keyed by a preview's kind of output, to name the call in the script that gives it.
 */
const HELPERS = { table: 'qm_table()', chart: 'qm_chart()', value: 'qm_value()' } as const

/** Plots, data frames and previews that runs in the console gave. */
export const ScratchPanes = ({ panes }: { panes: readonly ScratchPane[] }) =>
  panes.length === 0 ? (
    <Empty title="Nothing in Scratch yet">
      <p>
        Plots and data frames you show while running lines appear here. They aren’t saved: Run all
        saves the outputs.
      </p>
    </Empty>
  ) : (
    panes.map((pane) => (
      <section key={pane.key} className="qm-output">
        <Pane pane={pane} />
      </section>
    ))
  )

/** Never changes, and may hold a large plot. */
const Pane = memo(function Pane({ pane }: { pane: ScratchPane }) {
  if (pane.kind === 'plot')
    return (
      <>
        <p className="qm-quiet-text">Plot</p>
        <PlotImage svg={pane.svg} png={pane.png} alt="Plot" />
      </>
    )
  if (pane.kind === 'output') return <Preview output={pane} />
  // The two returns above leave only the data frame here, which serves as the table itself.
  const { label, total, columns, more } = pane
  // R's names of the rows stand under no name.
  const named = columns.filter(Boolean)
  // The count uses the named columns but the table gets them all: with columns '', 'a' and 'b' the
  // line says 2 columns.
  return (
    <>
      <p className="qm-quiet-text">
        <code>{label}</code>
        {` · ${plural(total, 'row')}, ${plural(named.length, 'column')}`}
      </p>
      <QuantTable table={pane} raw more={`and ${plural(more, 'more row')}`} />
    </>
  )
})

/** What a run of the whole script would save. */
function Preview({ output }: { output: ConsoleOutput }) {
  // `more` may be absent, and 0 then stands in for both the table and its text. `n` is compared
  // with null, so a base of 0 is still written.
  const { title, caption, n, base, note, svg, value, columns, rows, more = 0 } = output
  return (
    <>
      <div>
        <h2>{title}</h2>
        <p className="qm-quiet-text">
          {`Preview of ${HELPERS[output.output]}${n === null ? '' : ` · ${baseText(n)}`} · saved on Run all`}
        </p>
      </div>
      {caption && <p>{caption}</p>}
      {output.output === 'chart' ? (
        <PlotImage svg={svg} alt={title} />
      ) : output.output === 'value' ? (
        value && <QuantFigure value={value} />
      ) : (
        columns &&
        rows && (
          <QuantTable
            table={{ columns, rows, more }}
            formats={output.formats}
            more={`and ${plural(more, 'more row')}`}
          />
        )
      )}
      <OutputBase base={base} note={note} />
    </>
  )
}
