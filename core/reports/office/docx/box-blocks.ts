/*
 * Builds the Word blocks for actions, samples and findings. An action and a finding each become a
 * box as wide as the text, followed by a gap, while a sample's cards run on as plain paragraphs. A
 * finding has up to two cells, its figure and its statement, and statementOf supplies the second,
 * which may be empty. Paragraphs that introduce others are marked to stay on the same page as what
 * follows them.
 */
import { findingBadge, findingFigure, findingNotes, findingSeen } from '../../model/part-texts'
import type { ActionPart, FindingPart, SamplePart } from '../../model/report-model'
import { badgeColours, MUTED } from '../office-look'
import { withoutLoneWord } from '../office-text'
import { type Block, plainBlocks } from './text-blocks'
import { TEXT_W } from './word-page'
import type { StyledText } from './word-runs'
import { type BoxCell, box } from './word-tables'
import { line, type WordWriter } from './word-text'

/** Small capitals above what they name. */
const label = (text: string, { look }: WordWriter, pt = 8.5): StyledText => ({
  text: text.toUpperCase(),
  bold: true,
  color: look.tones.accentInk,
  pt,
  spacing: 1,
})

export function actionBlocks({ markdown }: ActionPart, word: WordWriter): Block[] {
  const { accent, tones, mirrored } = word.look
  const cell: BoxCell = {
    width: TEXT_W,
    content: [
      word.paragraph([label('What to do', word)], { keepNext: true, after: 40 }),
      ...plainBlocks(markdown, word, { after: 60 }),
    ],
    fill: tones.accentTint,
    margins: { top: 0.12, bottom: 0.1, sides: 0.18 },
    start: line(accent, 24, 0),
  }
  // The gap is a paragraph between this box and the next block; Word joins two tables that have
  // none between them.
  return [box([cell], mirrored), word.gap()]
}

export const sampleBlocks = ({ cards }: SamplePart, word: WordWriter): Block[] =>
  cards.flatMap(({ label: name, facts, markdown }) => {
    const { heading, primary } = word.look
    const known = { text: facts.join(' · '), bold: true, font: heading, color: primary, pt: 13 }
    // The label and the facts both keep with the next paragraph, so a card's name isn't left alone
    // at the foot of a page. Without facts no empty line is put in.
    return [
      word.paragraph([label(name, word)], { keepNext: true, before: 120, after: 40 }),
      ...(facts.length > 0 ? [word.paragraph([known], { keepNext: true, after: 60 })] : []),
      ...plainBlocks(markdown, word, {}),
    ]
  })

const FIGURE_W = 1.25

export function findingBlocks(finding: FindingPart, word: WordWriter): Block[] {
  const { heading, tones, tintLine, mirrored } = word.look
  const figure = findingFigure(finding)
  const statement = statementOf(finding, word)
  // With neither a figure nor a statement there is nothing to box, and an empty cell isn't valid
  // in Word.
  if (!figure && statement.length === 0) return []
  const shared = {
    fill: tones.accentTint,
    margins: { top: 0.16, bottom: 0.16, sides: 0.2 },
    centred: true,
  }
  // Undefined or null stays as it is when there is no figure, which the choice of cells below
  // relies on.
  const count = figure && {
    ...shared,
    width: FIGURE_W,
    content: [
      word.paragraph(
        [{ text: String(figure.n), bold: true, font: heading, color: tones.accentInk, pt: 34 }],
        { keepNext: true, after: 0, line: 240 },
      ),
      word.paragraph([{ text: figure.of, color: MUTED, pt: 8.5 }], { after: 0 }),
    ],
  }
  // The widths must add up to TEXT_W: beside a figure the statement gets TEXT_W - 1.25, and alone
  // it gets all of it.
  const said = { ...shared, width: TEXT_W - (figure ? FIGURE_W : 0), content: statement }
  // Without a figure the statement stands alone. With both, the figure's cell carries the dividing
  // line on its end side. With a figure alone, its cell is widened from 1.25 to TEXT_W so that the
  // box still fills the line.
  const cells = !count
    ? [said]
    : statement.length > 0
      ? [{ ...count, end: line(tintLine, 4, 0) }, said]
      : [{ ...count, width: TEXT_W }]
  return [box(cells, mirrored), word.gap()]
}

function statementOf(finding: FindingPart, word: WordWriter) {
  const { heading, primary, tones } = word.look
  const badge = findingBadge(finding)
  // Nulls are dropped here because the number of notes decides the spacing below the headline.
  const notes = [findingSeen(finding), ...findingNotes(finding)].filter((note) => note !== null)
  // No severity means no colours, and then no badge is shown.
  const colours = finding.severity && badgeColours(tones, finding.severity)
  // May be empty: a finding that repeats an earlier headline leaves it out, and without a badge or
  // notes nothing remains. The caller checks the length for this.
  return [
    ...(badge && colours
      ? [
          word.paragraph(
            [{ text: ` ${badge} `, bold: true, pt: 8.5, color: colours.text, fill: colours.fill }],
            { keepNext: true, after: 80 },
          ),
        ]
      : []),
    ...(finding.repeats
      ? []
      : [
          word.paragraph(
            withoutLoneWord([
              { text: finding.headline, bold: true, font: heading, color: primary, pt: 15 },
            ]),
            { keepNext: true, line: 300, after: notes.length > 0 ? 80 : 0 },
          ),
        ]),
    ...notes.map((text) => word.paragraph([{ text, color: MUTED, pt: 9.5 }], { after: 0 })),
  ]
}
