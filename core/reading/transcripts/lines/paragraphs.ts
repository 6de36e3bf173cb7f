/** Of a text's lines, where few have an empty one above, each is a paragraph of its own. */
const FEW = 1 / 4

/** How many paragraphs lines have: turns begin with one, and answers may have several. */
export function countParagraphs(lines: readonly string[]): number {
  const filled = lines.flatMap((line, index) => (line ? [index] : []))
  const begun = filled.filter((index) => !lines[index - 1]).length
  return begun > FEW * filled.length ? begun : filled.length
}
