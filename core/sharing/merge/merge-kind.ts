import { extensionOf } from '../../base/text'

export type MergeKind = 'yaml' | 'markdown' | 'lines'

const KINDS: Record<string, MergeKind> = {
  '.yaml': 'yaml',
  '.yml': 'yaml',
  '.md': 'markdown',
  '.markdown': 'markdown',
  '.qmd': 'markdown',
  '.txt': 'lines',
  '.r': 'lines',
  '.csv': 'lines',
}

/** How a file is merged; null for what isn't the Workspace's text. */
export const mergeKind = (file: string): MergeKind | null => KINDS[extensionOf(file)] ?? null
