/*
 * Turns the parts of a section into HTML, in the order given, for slides and documents alike.
 * `partHtml` sends each part by its kind to a function here or, for outputs and quotes, to their
 * own modules. The view travels along unchanged: `top` sets the heading levels of plain texts, and
 * the rest tells quotes how to show their clips. A part with nothing to show gives an empty
 * string, which `under` leaves out.
 */
import { escapeHtml } from '../../base/character-references'
import {
  answeredLine,
  findingBadge,
  findingFigure,
  findingNotes,
  findingSeen,
} from '../model/part-texts'
import type {
  FindingPart,
  ImagePart,
  QuestionPart,
  QuestionsPart,
  ReportPart,
  SamplePart,
} from '../model/report-model'
import { element, imageData, imageElement, markdown, textElement, under } from './elements'
import { outputHtml } from './output-html'
import { type ClipView, quoteHtml } from './quote-html'

export interface PartView extends ClipView {
  /** The section's highest heading level, as written. */
  top: number | null
}

export const partsHtml = (parts: readonly ReportPart[], view: PartView): string =>
  under(...parts.map((part) => partHtml(part, view)))

/**
 * There is no default case, so under strict null checks a new kind of part won't compile until it
 * is handled here.
 */
function partHtml(part: ReportPart, view: PartView): string {
  switch (part.kind) {
    case 'text':
      return markdown(part.markdown, view.top)
    // `markdown` gets no `top` for an action, so the offset of its headings stays at 1, whatever
    // level the section starts at.
    case 'action':
      return element(
        'aside',
        'action',
        textElement('p', 'action__label', 'What to do'),
        markdown(part.markdown),
      )
    case 'image':
      return imageHtml(part)
    case 'question':
      return questionHtml(part)
    case 'questions':
      return questionsHtml(part)
    case 'sample':
      return sampleHtml(part)
    case 'output':
      return outputHtml(part)
    case 'finding':
      return findingHtml(part)
    case 'quote':
      return quoteHtml(part, view)
    // Among other parts a clip is just its quote; the kicker shows only on a slide of its own.
    case 'clip':
      return quoteHtml(part.quote, view)
  }
}

/**
 * The picture's bytes go into the page as a data URL, so the page needs no file beside it. The
 * caption is also the alternative text; without one, both are empty.
 */
const imageHtml = (image: ImagePart): string =>
  element(
    'figure',
    'image',
    imageElement(imageData(image), image.caption),
    textElement('figcaption', 'image__caption', image.caption),
  )

/**
 * The number is hidden from screen readers because the label below says it again.
 */
const questionHtml = (question: QuestionPart): string =>
  element(
    'header',
    'question',
    `<span class="question__num" aria-hidden="true">${question.n}</span>`,
    textElement('p', 'question__label', `Research question ${question.n}`),
    textElement('h2', 'question__text', question.text),
    textElement('p', 'question__answered', answeredLine(question)),
  )

const questionsHtml = ({ items }: QuestionsPart): string =>
  element(
    'ol',
    'questions',
    ...items.map(({ n, text, reason }) =>
      element(
        'li',
        '',
        textElement('span', 'questions__n', String(n)),
        element(
          'div',
          'questions__body',
          textElement('p', 'questions__text', text),
          reason ? element('div', 'questions__reason', markdown(reason)) : '',
        ),
      ),
    ),
  )

/**
 * Markup, so facts are escaped one by one and then joined with it. Escaping the joined line would
 * show these tags as text.
 */
const DOT = '<span aria-hidden="true"> · </span>'

const sampleHtml = ({ cards }: SamplePart): string =>
  element(
    'div',
    'sample',
    ...cards.map(({ label, facts, markdown: text }) =>
      element(
        'div',
        'sample__card',
        textElement('p', 'sample__label', label),
        facts.length > 0 ? element('p', 'sample__facts', facts.map(escapeHtml).join(DOT)) : '',
        markdown(text),
      ),
    ),
  )

function findingHtml(finding: FindingPart): string {
  // A count of 0 still shows: it becomes the text `0`, and `textElement` drops only empty texts.
  const figure = findingFigure(finding)
  const body = [
    textElement('p', `badge badge--${finding.severity}`, findingBadge(finding)),
    finding.repeats ? '' : textElement('p', 'finding__headline', finding.headline),
    textElement('p', 'finding__seen', findingSeen(finding)),
    ...findingNotes(finding).map((note) => textElement('p', 'finding__note', note)),
  ].filter(Boolean)
  // With neither a figure nor a text left, an empty box would remain, so the finding gives
  // nothing.
  if (!figure && body.length === 0) return ''
  // A finding without a figure and one whose headline is left out get classes of their own, and
  // both can apply at once.
  const classes = ['finding', !figure && 'finding--uncounted', finding.repeats && 'finding--titled']
  return element(
    'div',
    classes.filter(Boolean).join(' '),
    figure
      ? element(
          'p',
          'finding__figure',
          textElement('span', 'finding__n', String(figure.n)),
          textElement('span', 'finding__of', figure.of),
        )
      : '',
    body.length > 0 ? element('div', 'finding__body', ...body) : '',
  )
}
