/** The boxes of forms, by the place that they have in Wingdings. */
const BOXES: Record<string, string> = { '6F': '☐', A8: '☐', FD: '☒', FE: '☑' }
const BOXES_2: Record<string, string> = { A3: '☐', '52': '☑', '54': '☒' }

/** A sign that Word names by its font and its place there; empty for all but boxes. */
export function boxSign(font: string | undefined, place: string | undefined): string {
  const boxes = font === 'Wingdings' ? BOXES : font === 'Wingdings 2' ? BOXES_2 : {}
  return boxes[place?.slice(-2).toUpperCase() ?? ''] ?? ''
}

/** Other programs write them as letters that only the font has. */
export const withBoxes = (text: string): string =>
  text.replace(
    /[\uf06f\uf0a8\uf0fd\uf0fe]/g,
    (sign) => BOXES[(sign.charCodeAt(0) & 0xff).toString(16).toUpperCase()]!,
  )
