/*
 * Draws a report as one flowing document: the cover, then the sections in the model's order, then
 * a foot if it is a single sheet. Within a section `documentOrder` may arrange the parts
 * differently from a slide, but the section keeps its number, so a link to it has the same target
 * in both forms.
 */
import { sectionHref, sectionTop } from '../model/headings'
import { coverDate, coverKicker, pageFoot } from '../model/part-texts'
import type { ReportModel, ReportPart } from '../model/report-model'
import { documentOrder, opensChapter } from '../model/slide-layout'
import { element, imageElement, textElement, under } from './elements'
import { partsHtml } from './part-html'
import type { ClipView } from './quote-html'

/** `sheet` draws it as one page, its foot included. */
export const documentBody = (model: ReportModel, view: ClipView, sheet: boolean): string =>
  element(
    'main',
    '',
    coverHtml(model),
    ...model.sections.map((parts, index) => sectionHtml(documentOrder(parts), index + 1, view)),
    sheet
      ? element(
          'footer',
          'page__foot',
          textElement('span', '', pageFoot(model)),
          textElement('span', '', '1'),
        )
      : '',
  )

/**
 * `parts` are already in document order here, and the chapter class and top level are read from
 * them in that order.
 */
function sectionHtml(parts: readonly ReportPart[], n: number, view: ClipView): string {
  const classes = opensChapter(parts) ? 'section section--chapter' : 'section'
  return under(
    `<section class="${classes}" id="${sectionHref(n).slice(1)}">`,
    partsHtml(parts, { ...view, top: sectionTop(parts) }),
    '</section>',
  )
}

function coverHtml(model: ReportModel): string {
  // Empty texts are filtered out first, so that a cover with neither date nor brand line gets no
  // empty paragraph.
  const meta = [
    textElement('span', 'cover__date', coverDate(model)),
    textElement('span', 'brand-line', model.look.cover),
  ].filter(Boolean)
  return element(
    'header',
    'cover',
    model.logo ? imageElement(model.logo, '', 'class="logo"') : '',
    textElement('p', 'kicker', coverKicker(model)),
    textElement('h1', '', model.title),
    textElement('p', 'subtitle', model.subtitle),
    meta.length > 0 ? element('p', 'cover__meta', ...meta) : '',
  )
}
