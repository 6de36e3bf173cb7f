const ROW = /^\s*\|/
const RULE = /^\s*\|(?:[ \t]*:?-+:?[ \t]*\|)*(?:[ \t]*:?-+:?)?[ \t]*$/

/**
 * The line below a table's header, `|-|:-:|`, with as many dashes in each cell
 * as `parseMarkdown` looks for: with fewer it would show as a row of dashes.
 */
export function withTableRules(markdown: string): string {
  if (!/\|[ \t]*:?-:?[ \t]*(?:\||$)/m.test(markdown)) return markdown
  const lines = markdown.split('\n')
  const isRow = (at: number) => ROW.test(lines[at] ?? '')
  return lines
    .map((line, at) =>
      RULE.test(line) && isRow(at - 1) && !isRow(at - 2) ? line.replace(/-+/g, '--') : line,
    )
    .join('\n')
}
