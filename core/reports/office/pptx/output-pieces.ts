/*
 * Turns a report's outputs and images into slide pieces, objects that tell their height at a scale
 * and draw themselves at a given y. Measuring and drawing work from the same inputs, so a caller
 * can try scales, stack the heights and then draw at the scale it settled on. An output becomes a
 * title, then a figure, table or picture, then a footnote, and a part without content adds no
 * piece. Lengths are in inches and type in points.
 */
import { chartAlt } from '../../../quant/model/analysis-records'
import { formatValue } from '../../../quant/model/figure-text'
import { figureLines, outputCaption, outputCells, outputFootnote } from '../../model/part-texts'
import type { ImagePart, OutputPart, ReportTable } from '../../model/report-model'
import { TABLE_PT } from '../../model/slide-geometry'
import { fitColumns } from '../../model/table-columns'
import { rowHeight } from '../../model/text-estimates'
import { INK, LINE, PAPER, toneStyle } from '../office-look'
import { contain, type OfficeImage } from '../office-media'
import type { SlidePiece, TableCell } from './slide-canvas'
import type { SlideLook } from './slide-look'
import { plainPiece, textHeight } from './text-pieces'

/** A Quant Result, `picture` being its chart's. */
export function outputPieces(
  output: OutputPart,
  picture: OfficeImage | undefined,
  look: SlideLook,
): SlidePiece[] {
  const { title, value, table, size } = output
  // A repeated output loses its title but keeps its caption.
  const pieces = titlePieces(output.repeats ? '' : title, outputCaption(output), look)
  // The first that exists wins, in the order value, table, picture: an output with both a value
  // and a table shows the figure and its lines, not the table.
  if (value) {
    const figure = { pt: 54, font: look.heading, color: look.accentInk, bold: true }
    pieces.push(plainPiece(formatValue(value).value, { style: figure, look }))
    const lines = figureLines(output).join('\n')
    const style = { pt: 0.85 * look.size, font: look.body, color: look.ink }
    if (lines) pieces.push(plainPiece(lines, { style, look }))
  } else if (table) pieces.push(outputTablePiece(table, look))
  else if (picture) {
    // The bounds at scale 1, where a wished width is cut to the slide's. Without a size and with
    // look.pictures at 0.5, the picture gets half of look.w by 2.05.
    const most = {
      width: Math.min(look.w, size?.width ?? look.w) * look.pictures,
      height: (size?.height ?? 4.1) * look.pictures,
    }
    pieces.push(picturePiece(picture, { ...most, alt: chartAlt(output), look }))
  }
  return [...pieces, ...footnote(outputFootnote(output), look)]
}

export function imagePieces(
  { caption }: ImagePart,
  picture: OfficeImage | undefined,
  look: SlideLook,
): SlidePiece[] {
  const most = { width: look.w * look.pictures, height: 4.4 * look.pictures }
  // Without a caption the picture still needs an alternative text, and without a picture the
  // caption stands alone.
  return [
    ...(picture ? [picturePiece(picture, { ...most, alt: caption || 'Image', look })] : []),
    ...footnote(caption, look),
  ]
}

const footnote = (text: string, look: SlideLook): SlidePiece[] =>
  text ? [plainPiece(text, { style: { pt: 11, font: look.body, color: look.muted }, look })] : []

function picturePiece(
  image: OfficeImage,
  { width, height, alt, look }: { width: number; height: number; alt: string; look: SlideLook },
): SlidePiece {
  // Both height and draw go through here, so the room reserved at a scale is the room filled at
  // it.
  const fitted = (scale: number) => contain(image, width * scale, height * scale)
  return {
    height: (scale) => fitted(scale).height,
    draw(slide, y, scale) {
      const { width: w, height: h } = fitted(scale)
      const box = { x: look.x, y, w, h }
      // Charts are drawn for a light page, and may leave it to shine through.
      if (look.ground) slide.rectangle(box, look.ground)
      slide.picture(box, image, alt)
    },
  }
}

function titlePieces(title: string, caption: string, look: SlideLook): SlidePiece[] {
  if (!title && !caption) return []
  const { x, w, size, heading, body, primary, muted } = look
  // The 0.04 gap doesn't shrink with the scale. With size 20 and scale 0.5, the title is measured
  // at 10 points and the caption at 7.5.
  const height = (s: number) =>
    textHeight(title, size * s, w, { bold: true }) +
    (caption ? 0.04 + textHeight(caption, 0.75 * size * s, w) : 0)
  const piece: SlidePiece = {
    height,
    draw(slide, y, s) {
      const titled = { text: title, pt: size * s, font: heading, color: primary, bold: true }
      const said = { text: caption, pt: 0.75 * size * s, font: body, color: muted }
      // An empty caption still passes a paragraph here, but PptxSlide.text drops runs without
      // text, so it leaves no line.
      slide.text({ x, y, w, h: height(s) }, [
        ...(title ? [{ runs: [titled] }] : []),
        { runs: [said], before: title ? 3 * s : 0 },
      ])
    },
  }
  return [piece]
}

function outputTablePiece(table: ReportTable, look: SlideLook): SlidePiece {
  const { columns, fit } = table
  const { rows, numeric, tones, sig } = outputCells(table)
  // A document's tables weren't fitted on slides.
  const { pt, shares } = fit
    ? { pt: fit.pt, shares: fit.widths }
    : fitColumns(columns, rows, look.w, [0.8 * look.size, ...TABLE_PT, 9, 8])
  return {
    // The column heads count as one more row, measured with the same type size and shares that
    // draw uses.
    height: (scale) =>
      [columns, ...rows].reduce((sum, row) => sum + rowHeight(row, pt * scale, shares, look.w), 0),
    draw(slide, y, scale) {
      const style = { pt: pt * scale, font: look.body, color: INK }
      // A sig column is centred even if it is numeric too.
      const align = (column: number): TableCell['align'] =>
        sig[column] ? 'center' : numeric[column] ? 'end' : 'start'
      const head = columns.map((text, column) => ({
        runs: [{ ...style, text, bold: true }],
        align: align(column),
        fill: PAPER,
      }))
      const body = rows.map((row, at) =>
        row.map((text, column): TableCell => {
          // Spread after the base style below, so whatever the tone sets wins over it.
          const toned = toneStyle(look.tones, tones[at]?.[column] ?? null, sig[column] ?? false)
          return {
            runs: [{ ...style, ...toned, text }],
            align: align(column),
            ...(look.ground && { fill: look.ground }),
          }
        }),
      )
      const widths = shares.map((share) => share * look.w)
      slide.table({ x: look.x, y, widths, line: LINE, pt: pt * scale, margin: [0.04, 0.08] }, [
        head,
        ...body,
      ])
    },
  }
}
