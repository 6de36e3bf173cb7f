/**
 * Everything that is written carries a mark of its own at both ends, so that a
 * look at the files tells what is lost, what is there twice and what was cut.
 */
export const marked = (mark: string, words: string): string => `<${mark}> ${words} </${mark}>`

export const marksIn = (text: string): string[] =>
  [...text.matchAll(/<(\d+\.\d+)>/g)].map(([, mark]) => mark!)

/** Marks that have only one end. */
export function cutMarksIn(text: string): string[] {
  const starts = new Set(marksIn(text))
  const ends = new Set([...text.matchAll(/<\/(\d+\.\d+)>/g)].map(([, mark]) => mark!))
  return [
    ...[...starts].filter((mark) => !ends.has(mark)),
    ...[...ends].filter((mark) => !starts.has(mark)),
  ]
}
