import type { ToldPart } from '../told/told-parts'

/** A text as it was drawn, with its place on the page. */
export interface PdfItem {
  text: string
  x: number
  /** Position on the page, growing upwards. */
  y: number
  width: number
  size: number
  isBold?: boolean
  /** Whether no blank was drawn before it on its line, if the page draws them. */
  isApart?: boolean | undefined
  /** A whole line, or what was filled in there, that is read from the right. */
  isFromRight?: boolean
  endsLine: boolean
  /** Many programs draw the blank at which a line ends. */
  endsInBlank?: boolean
  /** What it has in common with the rest of its paragraph, if the file knows of any. */
  part?: string | undefined
  /** And what the file says that this is. */
  told?: ToldPart | null | undefined
}
