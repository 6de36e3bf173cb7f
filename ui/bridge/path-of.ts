import { query } from '../desktop/link'

declare global {
  /** Files whose place on disk is being asked for. */
  var quillmoorFiles: Record<number, File>
}

globalThis.quillmoorFiles = {}
let nextIndex = 0

/** The page itself never learns where a file lies: only the window can tell. */
export async function pathOf(file: File): Promise<string> {
  const index = ++nextIndex
  quillmoorFiles[index] = file
  try {
    return await query('pathOf', index)
  } finally {
    delete quillmoorFiles[index]
  }
}
