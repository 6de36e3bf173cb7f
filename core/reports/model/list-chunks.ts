export const LIST_ITEM = /^\s*(?:[-*+]|\d+[.)])\s/

export interface Chunk {
  text: string
  /** A list item with the lines that go on with it; any other line stands alone. */
  item: boolean
}

export function listChunks(markdown: string): Chunk[] {
  const chunks: Chunk[] = []
  let open: Chunk | undefined
  for (const line of markdown.split('\n')) {
    const starts = LIST_ITEM.test(line)
    if (open && !starts && line.trim() && !/^ {0,3}#/.test(line)) {
      open.text += `\n${line}`
      continue
    }
    const chunk: Chunk = { text: line, item: starts }
    open = starts ? chunk : undefined
    chunks.push(chunk)
  }
  return chunks
}
