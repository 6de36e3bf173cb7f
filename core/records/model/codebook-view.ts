/** The whole Codebook as a page, wherever it is opened from. */
export const CODEBOOK_VIEW = {
  id: 'research.codebook',
  ref: 'codebook',
  title: 'Codebook',
} as const
