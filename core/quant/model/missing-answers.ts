import { listed } from './answers'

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
