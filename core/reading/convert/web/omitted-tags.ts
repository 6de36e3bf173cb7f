const ROW = 'tr|tbody|tfoot'
const BLOCK =
  'p|div|ul|ol|dl|table|h[1-6]|section|article|header|footer|main|aside|nav|figure|form|blockquote|pre|hr'

/** Their end tags may be left out: then one of these begins behind them. */
export const ENDED_BY: Record<string, RegExp> = {
  p: RegExp(`^(?:${BLOCK}|li|d[td]|t[dh]|${ROW})$`),
  li: /^li$/,
  dt: /^d[td]$/,
  dd: /^d[td]$/,
  tr: RegExp(`^(?:${ROW})$`),
  td: RegExp(`^(?:t[dh]|${ROW})$`),
  th: RegExp(`^(?:t[dh]|${ROW})$`),
}

/** Or what they stand in ends. */
export const AROUND = RegExp(`^(?:${BLOCK}|li|dd|dt|t[dh]|thead|${ROW}|body)$`)
