/*
 * Turns a synthesis export into HTML, either as a bare fragment or as a full page around that same
 * fragment. Each part returns lines or a string that is joined in document order. Plain text is
 * escaped where it enters the markup, while Markdown goes through `markdownHtml` and its result is
 * inserted as it is.
 */
import { escapeHtml } from '../../base/character-references'
import type { ExportFinding, ExportQuote, SynthesisExport } from './export-model'
import { attribution, countLine, newSupport, outputLine, summaryLine } from './export-texts'
import { markdownHtml } from './markdown-html'

/**
 * Kept inside the page so that it needs no other file. Some rules depend on the order of elements:
 * `h1 + p` styles the summary line right below the title, and `h2 + .finding` takes the rule off
 * the first Finding. An element put in between would lose both.
 */
const STYLES = `:root { color-scheme: light; }
body { margin: 0; padding: 48px 24px; background: #fbf9f5; color: #1f1d1a; font: 16px/1.6 system-ui, -apple-system, sans-serif; }
main { max-width: 720px; margin: 0 auto; }
h1, h2, h3, h4, h5, h6 { font-family: 'Iowan Old Style', Georgia, 'Times New Roman', serif; font-weight: 600; line-height: 1.25; }
h1, h2, h3, h4, h5, h6, p, li, td, th { unicode-bidi: plaintext; }
h1 { font-size: 32px; margin: 0; }
h2 { font-size: 22px; margin: 40px 0 16px; padding-bottom: 6px; border-bottom: 1px solid #e4ded3; }
h3 { font-size: 19px; margin: 0 0 8px; }
h1 + p { color: #6b655c; font-size: 14px; }
.takeaway p { font-size: 18px; }
.finding { padding: 24px 0; border-top: 1px solid #e4ded3; break-inside: avoid; }
h2 + .finding { border-top: 0; padding-top: 0; }
.count { color: #6b655c; font-size: 14px; }
.count strong { color: #1f1d1a; }
blockquote { margin: 16px 0; padding-block: 2px; padding-inline-start: 16px; border-inline-start: 3px solid #8a5a1c; }
blockquote p { margin: 0; }
.quote--contra { border-inline-start-color: #a33a2c; }
.quote .who { text-align: -webkit-match-parent; text-align: match-parent; }
.who { color: #6b655c; font-size: 13px; }
.apart { color: #6b655c; font-size: 12px; font-weight: 700; text-transform: uppercase; letter-spacing: 0.08em; }
.output { color: #6b655c; font-size: 14px; }
code, pre { font-family: ui-monospace, Menlo, monospace; font-size: 0.9em; }
pre { white-space: pre-wrap; }
table { border-collapse: collapse; }
th, td { border: 1px solid #e4ded3; padding: 4px 10px; text-align: left; }
a { color: #8a5a1c; }
@media print { body { background: #fff; padding: 0; } }`

/**
 * Already escaped, so it goes into the heading and the page title without another pass, which
 * would turn `&amp;` into `&amp;amp;`.
 */
const titleOf = ({ study }: SynthesisExport): string => escapeHtml(`${study}: synthesis`)

/** The body alone, for the clipboard and the page around it. */
export function synthesisFragment(model: SynthesisExport): string {
  const { keyTakeaway, findings } = model
  // An empty takeaway or an empty list of Findings leaves out its heading too. The 2 given to
  // `markdownHtml` matches the level of the heading above the text, as the 3 does for a Finding's
  // narrative.
  const lines = [
    `<h1>${titleOf(model)}</h1>`,
    `<p>${escapeHtml(summaryLine(model))}</p>`,
    ...(keyTakeaway
      ? [
          '<section class="takeaway">',
          '<h2>Key takeaway</h2>',
          markdownHtml(keyTakeaway, 2),
          '</section>',
        ]
      : []),
    ...(findings.length > 0 ? ['<h2>Findings</h2>'] : []),
    ...findings.flatMap(findingLines),
  ]
  return `${lines.join('\n')}\n`
}

function findingLines(finding: ExportFinding, index: number): string[] {
  const { headline, narrative, quotes, outputs } = finding
  // `countLine` gets one function for the parts to stress and one for the rest. Both escape, so
  // `count` is finished HTML and isn't escaped again below.
  const count = countLine(finding, (text) => `<strong>${escapeHtml(text)}</strong>`, escapeHtml)
  return [
    '<section class="finding">',
    `<h3>${escapeHtml(`${index + 1}. ${headline}`)}</h3>`,
    ...(count ? [`<p class="count">${count}</p>`] : []),
    ...(narrative ? [markdownHtml(narrative, 3)] : []),
    ...quotes.flatMap((quote, at) => {
      // Looks at the whole list and the quote's place in it; when it gives a text, that line goes
      // right before this quote.
      const support = newSupport(quotes, at)
      return [...(support ? [`<p class="apart">${escapeHtml(support)}</p>`] : []), quoteHtml(quote)]
    }),
    ...outputs.map((output) => `<p class="output">Survey: ${escapeHtml(outputLine(output))}</p>`),
    '</section>',
  ]
}

function quoteHtml(said: ExportQuote): string {
  // Words that were said stand in quotation marks; without a quote the Note's own text is set in
  // italics, so it isn't taken for speech.
  const words = said.quote ? escapeHtml(`“${said.quote}”`) : `<em>${escapeHtml(said.text)}</em>`
  const kind = said.role === 'contradicts' ? 'quote quote--contra' : 'quote'
  const who = escapeHtml(`— ${attribution(said)}`)
  // `dir="auto"` lets the browser choose the direction from the content, so a quote in a
  // right-to-left language gets its bar on the right.
  return `<blockquote class="${kind}" dir="auto"><p>${words}</p><p class="who">${who}</p></blockquote>`
}

/**
 * The fragment ends with a line break of its own, which is why `</main>` follows it directly.
 */
export const synthesisHtml = (model: SynthesisExport): string => `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${titleOf(model)}</title>
<style>
${STYLES}
</style>
</head>
<body>
<main>
${synthesisFragment(model)}</main>
</body>
</html>
`
