import { sectionHref } from '../model/headings'
import { coverDate, coverKicker } from '../model/part-texts'
import type { ReportModel } from '../model/report-model'
import { documentOrder, opensChapter } from '../model/slide-layout'
import { element, picture, textElement } from './elements'
import { partsHtml } from './part-html'
import type { ClipView } from './quote-html'

/** At the foot of every page. */
export const pageFoot = ({ look, study }: ReportModel): string => look.footer || study

/** `sheet` draws it as one page, its foot included. */
export const documentBody = (model: ReportModel, view: ClipView, sheet: boolean): string =>
  element(
    'main',
    '',
    coverHtml(model),
    ...model.sections.map((parts, index) =>
      [
        `<section class="${opensChapter(parts) ? 'section section--chapter' : 'section'}" id="${sectionHref(index + 1).slice(1)}">`,
        partsHtml(documentOrder(parts), view),
        '</section>',
      ].join('\n'),
    ),
    sheet
      ? element(
          'footer',
          'page__foot',
          textElement('span', '', pageFoot(model)),
          textElement('span', '', '1'),
        )
      : '',
  )

function coverHtml(model: ReportModel): string {
  const meta = [
    textElement('span', 'cover__date', coverDate(model)),
    textElement('span', 'brand-line', model.look.cover),
  ].filter(Boolean)
  return element(
    'header',
    'cover',
    model.logo ? picture(model.logo, '', 'class="logo"') : '',
    textElement('p', 'kicker', coverKicker(model)),
    textElement('h1', '', model.title),
    textElement('p', 'subtitle', model.subtitle),
    meta.length > 0 ? element('p', 'cover__meta', ...meta) : '',
  )
}
