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

/** Whether it stands for a missing answer. */
export const isMissingAnswer = (form: string): boolean =>
  MISSING_CODES.has(form) || isNoAnswer(form)

const CLOCK = String.raw`\d{1,2}:\d\d(?::\d\d(?:[.,]\d+)?)?`
const HALF = String.raw`[ \u00a0\u202f]?[AaPp]\.?[Mm]\.?`
/** `Z`, `+02:00`, `GMT+1`, `CEST` */
const ZONE = String.raw` ?(?:Z|[A-Z]{3,4}(?:[+-]\d{1,2})?|[+-]\d\d:?\d\d)`
const DATE = new RegExp(
  String.raw`^(?:\d{4}([-/])\d\d?\1\d\d?|\d\d?[./]\d\d?[./]\d{2,4})(?:,?[ T]${CLOCK}(?:${HALF})?(?:${ZONE})?)?$`,
)

/** How a month begins, in English and its neighbours. `R`'s helper has the same. */
const MONTHS = listed(
  'jan|ene|gen, f.[bv], m.r|mrz|mrt|maa, a[pvb]r, ma[yig]|mei, jun|juin|giu, jul|juil|lug, aug|ao|ago, sep|set, o[ckut]t, nov, d[ei][cz]|d.c',
).map((begin) => new RegExp(`^(?:${begin})`, 'i'))

/** `01-Jan-2026`, `1. Januar 2026`, `January 1, 2026` */
const IN_WORDS = new RegExp(
  String.raw`^(?:(\d\d?)[-. ]{1,2}(\p{L}{3,10})[-., ]{1,2}|(\p{L}{3,10})\.? (\d\d?),? )(\d{4})(?=$|,?[ T]${CLOCK})`,
  'u',
)

/** A date with the name of its month in digits, `2026-01-31`; any other answer as it is. */
export const inDigits = (answer: string): string =>
  answer.replace(IN_WORDS, (written, first, middle, before, second, year) => {
    const month = MONTHS.findIndex((begin) => begin.test(middle ?? before)) + 1
    const [mm, dd] = [month, first ?? second].map((part) => String(part).padStart(2, '0'))
    return month > 0 ? `${year}-${mm}-${dd}` : written
  })

export const isDate = (answer: string): boolean => answer.length < 60 && DATE.test(inDigits(answer))
