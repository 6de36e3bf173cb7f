/** How texts of a survey export are compared and told apart. */

/** The words of a rule: `email, e-mail`. */
export const listed = (words: string): readonly string[] => words.split(', ')

/** Every run of blanks but a single space, which most answers have and which may stay. */
const ODD_BLANKS = / \s+|[^\S ]\s*/g

/** Answers that differ only in blanks and letter case are the same. */
export const norm = (text: string): string => text.trim().replace(ODD_BLANKS, ' ').toLowerCase()

/** `First_Name` is `first name`, `E-Mail:` is `e-mail`. */
export const headerKey = (header: string): string =>
  norm(header.replace(/[_.]+/g, ' ').replace(/[:?]+$/, ''))

/** The codes among these that a data dictionary lists. */
export const MISSING_CODES: ReadonlySet<string> = new Set(listed('-99, -98, -9, #n/a, null'))

/** What stands for a missing answer. */
export const MISSING: ReadonlySet<string> = new Set([
  ...MISSING_CODES,
  ...listed("n/a, na, none, don't know, prefer not to say, no answer"),
])

const DATE =
  /^(?:\d{4}-\d\d-\d\d(?:[ T]\d\d:\d\d(?::\d\d)?)?|\d{1,2}[./]\d{1,2}[./]\d{2,4}(?: \d{1,2}:\d\d(?::\d\d)?)?)$/

export const isDate = (answer: string): boolean => DATE.test(answer)
