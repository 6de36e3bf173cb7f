/*
 * Lays out a synthesis model as one Markdown document. Titles, count lines, quotes and survey
 * outputs are collected as a flat list of paragraphs and joined at the end, with wording shared
 * with the HTML form.
 */
import type { ExportFinding, ExportQuote, SynthesisExport } from './export-model'
import { attribution, countLine, newSupport, outputLine, summaryLine } from './export-texts'
import { nestHeadings } from './markdown-html'

/** Paragraphs are set apart by an empty line each. */
export function synthesisMarkdown(model: SynthesisExport): string {
  const { study, keyTakeaway, findings } = model
  const paragraphs = [
    `# ${study}: synthesis`,
    summaryLine(model),
    ...(keyTakeaway ? ['## Key takeaway', nestHeadings(keyTakeaway, 2)] : []),
    ...(findings.length > 0 ? ['## Findings'] : []),
    ...findings.flatMap(findingParagraphs),
  ]
  // Empty strings stand for absent parts, such as a count line with nothing to say, and go here so
  // that they leave no extra blank lines.
  return `${paragraphs.filter(Boolean).join('\n\n')}\n`
}

const findingParagraphs = (finding: ExportFinding, index: number): string[] => [
  `### ${index + 1}. ${finding.headline}`,
  countLine(
    finding,
    (text) => `**${text}**`,
    (text) => text,
  ),
  nestHeadings(finding.narrative, 3),
  ...finding.quotes.flatMap((quote, at) => {
    const support = newSupport(finding.quotes, at)
    return [support ? `*${support}*` : '', quoteParagraph(quote)]
  }),
  ...finding.outputs.map((output) => `*Survey:* ${outputLine(output)}`),
]

const quoteParagraph = (said: ExportQuote): string => {
  // Line breaks become blanks, since a blank line among the words would end the blockquote.
  const words = (said.quote ? `“${said.quote}”` : `*${said.text}*`).replace(/[\r\n]+/g, ' ')
  return `> ${words}\n> — ${attribution(said)}`
}
