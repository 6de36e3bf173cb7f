/*
 * Builds the paragraphs for research questions, either one that opens a chapter or a list of
 * several. Both set the number in the indent and a tab before the words, so that wrapped lines
 * stand under the words and not under the number. Only paragraphs come out, no tables.
 */
import type { Paragraph } from 'docx'
import { answeredLine } from '../../model/part-texts'
import type { QuestionPart, QuestionsPart } from '../../model/report-model'
import { MUTED } from '../office-look'
import { withoutLoneWord } from '../office-text'
import { plainBlocks } from './text-blocks'
import { TAB } from './word-runs'
import type { WordWriter } from './word-text'

/**
 * Wider than the list's indent, as the chapter's number is set at 34 points and must fit before
 * the tab.
 */
const CHAPTER_INDENT = 0.7
const LIST_INDENT = 0.35

/** Opens a chapter. */
export function questionBlocks(question: QuestionPart, word: WordWriter): Paragraph[] {
  const { heading, primary, accent, tones } = word.look
  const indent = CHAPTER_INDENT
  const label = { text: `RESEARCH QUESTION ${question.n}`, bold: true, spacing: 1 }
  const titled = { bold: true, font: heading }
  // The label, the title and the answered line all keep with the next paragraph, so a chapter's
  // opening moves to a new page together with the start of its content.
  return [
    word.rule(accent, 18, { before: 520, after: 240 }),
    word.paragraph([{ ...label, color: tones.accentInk, pt: 9 }], {
      indent,
      keepNext: true,
      after: 60,
    }),
    word.paragraph(
      [
        { ...titled, text: String(question.n), color: tones.accentInk, pt: 34 },
        TAB,
        ...withoutLoneWord([{ ...titled, text: question.text, color: primary, pt: 20 }]),
      ],
      { indent, hanging: true, keepNext: true, after: 100, line: 252 },
    ),
    word.paragraph([{ text: answeredLine(question), color: MUTED, pt: 9.5 }], {
      indent,
      keepNext: true,
      after: 280,
    }),
  ]
}

export const questionsBlocks = ({ items }: QuestionsPart, word: WordWriter): Paragraph[] =>
  items.flatMap(({ n, text, reason = '' }) => {
    const indent = LIST_INDENT
    // A missing reason is passed on as an empty string. Whether any block comes of it decides the
    // spacing and the page break rule of the question above.
    const reasons = plainBlocks(reason, word, { indent, after: 100 }, { color: MUTED })
    return [
      word.paragraph(
        [{ text: String(n), bold: true, color: word.look.tones.accentInk }, TAB, { text }],
        {
          indent,
          hanging: true,
          keepNext: reasons.length > 0,
          after: reasons.length > 0 ? 20 : 80,
        },
      ),
      ...reasons,
    ]
  })
