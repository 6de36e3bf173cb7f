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

/** The codes among these that a data dictionary lists. */
export const MISSING_CODES: ReadonlySet<string> = new Set(listed('-99, -98, -9, #n/a, null'))

const NO_ANSWER: ReadonlySet<string> = new Set([
  ...listed(
    "n/a, na, none, don't know, i don't know, not applicable, prefer not to say, prefer not to answer, rather not say, no answer",
  ),
  ...listed(
    'keine angabe, k.a., k. a., weiß nicht, weiß ich nicht, weiss nicht, möchte ich nicht sagen, nicht zutreffend',
  ),
  ...listed(
    'ne sait pas, je ne sais pas, sans réponse, sans objet, non applicable, je préfère ne pas répondre, je ne souhaite pas répondre',
  ),
])

/** Whether somebody chose not to answer. This and the next take an answer as `norm` gives it. */
export const isNoAnswer = (form: string): boolean => NO_ANSWER.has(form.replaceAll('’', "'"))

const NOTHING: ReadonlySet<string> = new Set(
  listed(
    'no, ok, ja, si, yes, nein, oui, non, test, anonymous, anonym, anonyme, private, privat, xxx',
  ),
)

/** What people write who don't want to tell, or who only agree: it names nobody. */
export const saysNothing = (form: string): boolean => NOTHING.has(form)

/** Whether it stands for a missing answer. */
export const isMissingAnswer = (form: string): boolean =>
  MISSING_CODES.has(form) || isNoAnswer(form)
