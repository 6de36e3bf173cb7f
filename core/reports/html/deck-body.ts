/*
 * Draws a report as slides: a cover, then one slide for each section, joined in the model's order.
 * A section that is a single clip fills its slide with it; other sections go through `laidOut`,
 * which picks the layout and leaves the parts themselves to `partsHtml`. The foot line is worked
 * out once and passed to the section slides, while the cover has none.
 */
import { coverScale, isLongTitle } from '../model/cover-type'
import { sectionHref, sectionTop } from '../model/headings'
import { coverDate, coverKicker, footLine } from '../model/part-texts'
import type { ReportModel, ReportPart } from '../model/report-model'
import { inPageWidths } from '../model/slide-geometry'
import {
  opensChapter,
  PANEL_LONG,
  panelLength,
  slideEvidence,
  slideHead,
  slideSplit,
  slideTablePt,
  slideType,
  textSlide,
} from '../model/slide-layout'
import { element, imageElement, markdown, textElement, under } from './elements'
import { partsHtml } from './part-html'
import { type ClipView, clipSlideHtml } from './quote-html'

export const deckBody = (model: ReportModel, view: ClipView): string => {
  const foot = footLine(model)
  return under(
    coverHtml(model),
    ...model.sections.map((parts, index) => slideHtml(parts, index + 1, foot, view)),
  )
}

/**
 * The section's tags are written by hand because `element` takes classes but no style. A missing
 * subtitle or logo gives an empty string, which `under` drops without leaving a blank line.
 */
function coverHtml(model: ReportModel): string {
  const { title, subtitle, look, logo } = model
  const long = isLongTitle(model) ? ' slide--long-title' : ''
  return under(
    `<section class="slide slide--cover${long}" style="--cover: ${coverScale(model)}">`,
    element(
      'div',
      'cover__field',
      textElement('p', 'kicker', coverKicker(model)),
      textElement('h1', '', title),
      textElement('p', 'subtitle', subtitle),
    ),
    element(
      'div',
      'cover__base',
      logo ? imageElement(logo, '', 'class="logo"') : '',
      element(
        'div',
        'cover__meta',
        textElement('p', 'brand-line', look.cover),
        textElement('p', 'cover__date', coverDate(model)),
      ),
    ),
    '</section>',
  )
}

/** Section `n`, from 1; the cover is slide 1. */
function slideHtml(parts: readonly ReportPart[], n: number, foot: string, view: ClipView): string {
  const [first] = parts
  // Only a clip on its own gets this slide. One that shares its section with other parts is laid
  // out with them and drawn as a quote.
  const clip = parts.length === 1 && first?.kind === 'clip' ? first : null
  const { classes, inner } = clip
    ? { classes: ['slide--clip'], inner: clipSlideHtml(clip, view) }
    : laidOut(parts, view)
  // Looks for the bar alone, so a text with `a | b` and no table sets the variable too.
  const hasTable = parts.some((part) => part.kind === 'text' && part.markdown.includes('|'))
  // Points become inches, 72 to the inch, before they become a share of the page: 18 pt is 0.25
  // inches.
  const type = hasTable
    ? ` style="--table-type: ${inPageWidths(slideTablePt(parts) / 72).toFixed(3)}"`
    : ''
  // The id is the section's href without its first character, so links and slides agree as long as
  // both use `sectionHref`.
  return under(
    `<section class="${['slide', ...classes].join(' ')}" id="${sectionHref(n).slice(1)}"${type}>`,
    element('div', 'slide__inner', inner),
    element(
      'footer',
      'slide__foot',
      textElement('span', '', foot),
      textElement('span', 'slide__n', String(n + 1)),
    ),
    '</section>',
  )
}

/**
 * Takes the head off first, then tries the layouts on what remains: a split wins over evidence,
 * and a body that is neither goes in one plain block. Density, chapter and top level are read from
 * the whole section, head included.
 */
function laidOut(
  parts: readonly ReportPart[],
  view: ClipView,
): { classes: string[]; inner: string } {
  const density = slideType(parts)
  const { head, body } = slideHead(parts)
  const split = slideSplit(body)
  const evidence = split ? null : slideEvidence(body)
  // Conditions that don't hold leave false or null here, and the filter keeps just the names.
  const classes = [
    density !== 'normal' && `slide--${density}`,
    opensChapter(parts) && 'slide--chapter',
    split && 'slide--split',
    evidence && 'slide--evidence',
    textSlide(body) && 'slide--text',
  ].filter((name) => typeof name === 'string')
  const heading = head === null ? '' : element('header', 'slide__head', markdown(`## ${head}`))
  // Measured with the head still there. If the section starts at level 2, a text that starts at
  // level 3 gets the offset 1 + 3 - 2 = 2 in `markdown`; measured without the head it could get 1,
  // and look like the heading.
  const top = sectionTop(parts)
  const html = (shown: readonly ReportPart[]) => partsHtml(shown, { ...view, top })
  const content = split
    ? element(
        'div',
        'slide__body split',
        element('div', 'split__main', html(split.main)),
        element('div', 'split__quotes', html(split.quotes)),
      )
    : evidence
      ? element(
          'div',
          'slide__body evidence',
          element('div', 'evidence__visual', html([evidence.visual])),
          element(
            'aside',
            panelLength(evidence.panel) > PANEL_LONG
              ? 'evidence__panel evidence__panel--long'
              : 'evidence__panel',
            html(evidence.panel),
          ),
        )
      : element('div', 'slide__body', html(body))
  return { classes, inner: under(heading, content) }
}
