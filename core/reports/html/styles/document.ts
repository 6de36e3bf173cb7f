/*
 * Styles reports that are read as pages: a 720px column on screen, and A4 paper with rules on
 * where a page may break in print. That sheet is constant, while the page foot is written for each
 * model, since it holds the footer's text and the brand's font. The sheet for a sample imitates
 * one piece of paper on screen. It has to come after the document sheet, because both set the
 * padding of `body.document main` with equal weight.
 */
import { fontStack } from '../../model/fonts'
import { pageFoot } from '../../model/part-texts'
import { NEUTRALS } from '../../model/report-colours'
import type { ReportModel } from '../../model/report-model'
import { DESK } from './base'

/** An A4 document; the printer adds the margins. */
export const DOCUMENT_STYLE = `@page { size: A4; }
body.document { background: var(--paper); font-size: 16px; line-height: 1.6; }
body.document main { max-width: 720px; margin: 0 auto; padding: 48px 20px 64px; }

.cover { padding-top: 28px; border-top: 6px solid var(--accent); }
.cover .logo { display: block; height: 44px; max-width: 220px; margin-bottom: 36px; object-fit: contain; object-position: left center; }
.cover .kicker { font-size: 12px; }
.cover h1 { margin-top: 10px; font-size: 40px; line-height: 1.1; }
.cover .subtitle { margin-top: 12px; font-size: 20px; line-height: 1.4; color: var(--muted); }
.cover__meta {
  display: flex;
  justify-content: space-between;
  gap: 24px;
  margin-top: 28px;
  padding-top: 10px;
  border-top: 1px solid var(--line);
  font-size: 13px;
  color: var(--muted);
}

.section { margin-top: 32px; }
.section > * + * { margin-top: 14px; }
.section h2 { font-size: 25px; }
.section h3 { margin-top: 24px; font-size: 19px; }
.section :is(h4, h5, h6) { margin-top: 20px; font-size: 16px; }
/* Here a link shows the heading it leads to, which may be long. */
.section a[href^="#section-"] { white-space: normal; }
.section > :is(.quote, .finding, .output, .questions, .image, .action, .sample) { margin-block: 24px; break-inside: avoid; }
.section > :first-child { margin-top: 0; }
.section > :last-child { margin-bottom: 0; }

.quote { font-size: 15px; }
.quote--clip { gap: 14px; }
/* Below its words, an upright picture would leave half a page empty before it. */
.quote--beside { flex-direction: row; justify-content: space-between; gap: 28px; }
.quote--beside .clip { flex: none; max-width: 35%; }
.quote--beside .clip > img { max-height: 3in; }
.finding { padding: 20px 24px; border-radius: 8px; background: var(--accent-tint); }
.finding__n { font-size: 46px; }
.finding__headline { font-size: 20px; }
.output__title { font-size: 17px; }
.output__value { font-size: 52px; }
.output__chart { max-height: 440px; }
.image img { max-height: 520px; }
:is(.output__chart, .image img) { width: auto; max-width: 100%; height: auto; }

.section--chapter { margin-top: 40px; padding-top: 28px; border-top: 3px solid var(--accent); }
.question { display: grid; grid-template-columns: auto minmax(0, 1fr); column-gap: 24px; }
.question > * { grid-column: 2; }
.question__num {
  display: block;
  grid-column: 1;
  grid-row: 1 / span 3;
  font: 600 64px/0.95 var(--serif);
  font-variant-numeric: lining-nums;
  color: var(--accent-ink);
}
.question__text { margin-block: 4px 6px; }
.section .question__text { font-size: 27px; }

/* On a phone a table is wider than the page. */
@media screen and (max-width: 600px) {
  .section table { display: block; overflow-x: auto; }
}

@media print {
  body.document { background: none; }
  body.document main { max-width: none; padding: 0; }
  h2, h3, h4, .question { break-after: avoid; break-inside: avoid; }
  p, li { orphans: 2; widows: 2; }
  tr { break-inside: avoid; }
  /* At the top of a page, what rises above its line would show at the foot of the page before. */
  .section > :is(h2, h3, h4, h5, h6, .quote, .questions, .question, .output) { padding-top: 0.3em; }
  .output--table > :is(.output__title, .output__caption) { break-after: avoid; }
  .section > table { break-inside: avoid; }
  /* Kept whole, a long table would leave most of a page empty. */
  .section > table:has(tr:nth-child(12)),
  .section > .output--table:has(tr:nth-child(12)) { break-inside: auto; }
}
`

/** A text in a style sheet. `<` is written by its number: a name that holds `</style>` would end the sheet. */
const cssString = (text: string): string =>
  `"${text
    .replace(/[\r\n]+/g, ' ')
    .replace(/\p{Cc}/gu, '')
    .replace(/["\\]/g, '\\$&')
    .replaceAll('<', '\\3c ')}"`

/** What the printer sets below each page: the footer's text and the page's number. */
export function pageFootStyle(model: ReportModel): string {
  // The `font` shorthand wants the size first and then the families. `fontStack` has already
  // quoted the name, so a body font called `-x; } * {` ends up as `8pt "-x; } * {", sans-serif`.
  const font = `8pt ${fontStack(model.look.fonts.body, 'sans-serif')}`
  const foot = (place: string, content: string) =>
    `@page { @${place} { content: ${content}; font: ${font}; color: ${NEUTRALS.muted}; } }`
  // `cssString` quotes the footer's text in an order that matters. Line breaks become blanks
  // before control characters are dropped, or two words would join. Quotes and backslashes are
  // escaped before `<` is, or the backslash of `\3c` would be doubled. The blank after that number
  // ends it: `a<b` gives `"a\3c b"`, while `\3cb` would be read as one other character. The
  // counter is a CSS function, so it stays unquoted.
  return [
    foot('bottom-left', cssString(pageFoot(model))),
    foot('bottom-right', 'counter(page)'),
  ].join('\n')
}

/** Draws a short document as one sheet of paper, for the brand's sample. */
export const SHEET_STYLE = `body.document { padding: 24px 16px; background: ${DESK}; }
body.document main {
  position: relative;
  aspect-ratio: 210 / 297;
  padding: 48px 48px 72px;
  background: var(--paper);
  box-shadow: 0 1px 4px #3c321e33;
}
.page__foot {
  position: absolute;
  inset: auto 48px 24px;
  display: flex;
  justify-content: space-between;
  font-size: 11px;
  color: var(--muted);
}
`
