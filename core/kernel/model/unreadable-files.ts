/** A research file that doesn't parse now. */
export interface UnreadableFile {
  path: string
  /** Where and why, as a sentence. */
  problem: string
  /** What it held before was read in its place. */
  isKept: boolean
}

export const unreadableText = ({ path, problem, isKept }: UnreadableFile): string =>
  `${path} can't be read${isKept ? ', and shows as it was' : ''}. ${problem}`
