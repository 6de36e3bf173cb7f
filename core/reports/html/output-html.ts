/*
 * Draws one output of an analysis as a figure: title, caption, body and footnote, where an empty
 * text leaves no element. The body is a value, a table or a chart, the first that the output has.
 * Tables come in two ways: one with a `fit` brings its own widths and type size, and the others
 * are measured here through `pageColumns` and `withWholeWords`.
 */
import { escapeHtml } from '../../base/character-references'
import { chartAlt } from '../../quant/model/analysis-records'
import { formatValue } from '../../quant/model/figure-text'
import { figureLines, outputCaption, outputCells, outputFootnote } from '../model/part-texts'
import type { OutputPart, ReportTable } from '../model/report-model'
import { inPageWidths } from '../model/slide-geometry'
import { dataUrl, element, imageElement, textElement } from './elements'
import { pageColumns, withWholeWords } from './page-table'

/**
 * A repeated title is left out, but the caption and footnote stay.
 */
export const outputHtml = (output: OutputPart): string =>
  element(
    'figure',
    `output output--${output.output}`,
    textElement('figcaption', 'output__title', output.repeats ? '' : output.title),
    textElement('p', 'output__caption', outputCaption(output)),
    bodyHtml(output),
    textElement('p', 'output__footnote', outputFootnote(output)),
  )

function bodyHtml(output: OutputPart): string {
  const { value, table, svg, png } = output
  // The order matters when an output has more than one of these: a value hides a table, and a
  // table hides a chart.
  if (value)
    return [
      textElement('p', 'output__value', formatValue(value).value),
      ...figureLines(output).map((line) => textElement('p', 'output__figure-line', line)),
    ].join('\n')
  if (table) return element('div', 'output__table', tableHtml(table))
  // The SVG is preferred, with the PNG as the fallback. With neither, the body is empty and the
  // figure keeps its texts.
  const src = svg ? dataUrl('image/svg+xml', svg) : png && dataUrl('image/png', png)
  return src ? chartHtml(output, src) : ''
}

/** A chart never grows past the share of a slide that it was drawn for. */
function chartHtml(output: OutputPart, src: string): string {
  const { size } = output
  const drawn = size && ` style="--drawn: ${inPageWidths(size.width).toFixed(2)}"`
  return imageElement(src, chartAlt(output), `class="output__chart"${drawn ?? ''}`)
}

function tableHtml(table: ReportTable): string {
  const { rows, numeric, sig, tones } = outputCells(table)
  // Head and body cells share this, so a numeric column gets the same class from top to bottom.
  // Only body cells pass a tone.
  const cell = (tag: 'th' | 'td', text: string, column: number, tone?: string | null) => {
    const classes = [numeric[column] && 'num', sig[column] && 'sig', tone && `tone-${tone}`]
    return element(tag, classes.filter(Boolean).join(' '), escapeHtml(text))
  }
  const head = table.columns.map((name, column) => cell('th', name, column)).join('')
  const body = rows.map((row, at) =>
    element(
      'tr',
      '',
      row.map((text, column) => cell('td', text, column, tones[at]?.[column])).join(''),
    ),
  )
  const { fit } = table
  // The head counts as a row when columns are measured, so a long column name gets its room as
  // well.
  const widths = fit?.widths ?? pageColumns([table.columns, ...rows])
  const columns = widths.map((share) => `<col style="width: ${(share * 100).toFixed(2)}%">`)
  // The type size goes from points to inches to a share of the page's width: 9 pt is 0.125 inches.
  // It is written in `cqw`, and so follows the width of the container.
  const html = [
    fit
      ? `<table class="fitted" style="font-size: ${inPageWidths(fit.pt / 72).toFixed(3)}cqw">`
      : '<table>',
    element('colgroup', '', columns.join('')),
    element('thead', '', element('tr', '', head)),
    element('tbody', '', ...body),
    '</table>',
  ].join('\n')
  // A fitted table has its size already; `withWholeWords` could put a second style on the same
  // tag, and a browser would ignore it.
  return fit ? html : withWholeWords(html, [table.columns, ...rows])
}
