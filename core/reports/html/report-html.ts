/*
 * Joins a model's markup and style sheets into one HTML string. The model's form picks the body
 * builder and the matching sheet, and the body has to be built first, because the font faces are
 * chosen with its text at hand. The title and language are escaped here; the body and styles go in
 * as they are, so their builders must do their own escaping.
 */
import { escapeHtml } from '../../base/character-references'
import { embeddedFontFaces } from '../../records/brands/carried-fonts'
import { isRightToLeft } from '../model/languages'
import type { ReportModel } from '../model/report-model'
import { brandStyle } from './brand-style'
import { deckBody } from './deck-body'
import { documentBody } from './document-body'
import type { ClipView } from './quote-html'
import { BASE_STYLE } from './styles/base'
import { DECK_STYLE } from './styles/deck'
import { DOCUMENT_STYLE, pageFootStyle, SHEET_STYLE } from './styles/document'

/** The whole report as one page that needs nothing beside it, but for clips that play. */
export function reportHtml(
  model: ReportModel,
  pictures?: ClipView['pictures'],
  { sheet = false } = {},
): string {
  const { form, look, language } = model
  const view: ClipView = { accent: look.colours.accent, pictures }
  const body = form === 'deck' ? deckBody(model, view) : documentBody(model, view, sheet)
  const { heading, body: running } = look.fonts
  // Takes embedded file data out of this copy, as its letters are not text:
  // `data:image/png;base64,AA` becomes `data:image/png`.
  const words = body.replace(/;base64,[\w+/=]+/g, '')
  // Order matters, since at equal weight the later rule wins: the document sheet's 46px for
  // `.finding__n` replaces the 3.6em of the base sheet.
  const style = [
    embeddedFontFaces([heading, running], words),
    BASE_STYLE,
    form === 'deck' ? DECK_STYLE : DOCUMENT_STYLE,
    brandStyle(model),
    ...(form === 'document' ? [pageFootStyle(model)] : []),
    ...(sheet ? [SHEET_STYLE] : []),
  ].join('\n')
  // The app's own words are English; the research is in the report's language.
  const spoken = `lang="${escapeHtml(language)}"${isRightToLeft(language) ? ' dir="rtl"' : ''}`
  return `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escapeHtml(model.title)}</title>
<style>
${style}
</style>
</head>
<body class="${form}" ${spoken}>
${body}
</body>
</html>
`
}
