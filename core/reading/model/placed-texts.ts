/** What somebody wrote in one place of a file that only its own program shows. */
export interface PlacedTexts {
  /** As it stands before the file's name: `in the header`. */
  place: string
  lines: string[]
}
