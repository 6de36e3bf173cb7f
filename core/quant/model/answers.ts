/** How texts of a survey export are compared and told apart. */

/** The words of a rule: `email, e-mail`. */
export const listed = (words: string): readonly string[] => words.split(', ')

/** Every run of blanks but a single space, which most answers have and which may stay. */
const ODD_BLANKS = / \s+|[^\S ]\s*/g

/** Answers that differ only in blanks and letter case are the same. */
export const norm = (text: string): string => text.trim().replace(ODD_BLANKS, ' ').toLowerCase()

/** `First_Name` is `first name`, `E-Mail:` is `e-mail`, `Your *name*` and `<b>Name</b>` as shown. */
export const headerKey = (header: string): string =>
  norm(
    header
      .normalize('NFC')
      .replace(/<\/?[a-z][^<>]*>|&nbsp;|[_.*]+/gi, ' ')
      .replace(/[:?]+$/, ''),
  )

/** `3. Room number`, `Q3: Room number` and `G01Q03. Room number` without their numbers. */
export const withoutNumbering = (header: string): string =>
  header.replace(/^\s*(?:\p{L}\d{1,3}(?=\p{L}))?\p{L}?\d{1,3}\p{L}?[.:)]+\s+/u, '')

/** `Q1`, `V12_3`, `G02Q05[SQ001]`, `Q7#1_2`: it says nothing, as what was asked stands elsewhere. */
const CODE = /^[a-z]{1,4}\d+(?:[a-z]+\d+)?(?:[_.#[]\w+\]?)*$/i

export const isColumnCode = (header: string): boolean => CODE.test(header)
