/** `pt-BR` and `pt` are one language here. */
export const mainLanguage = (code: string): string => code.toLowerCase().split('-')[0]!

/** A language's English name; a code that has none stands for itself. */
export function languageName(code: string): string {
  const main = mainLanguage(code)
  try {
    return new Intl.DisplayNames(['en'], { type: 'language' }).of(main) ?? main
  } catch {
    return main // such as `x`
  }
}

const RIGHT_TO_LEFT = ['ar', 'ckb', 'dv', 'fa', 'he', 'ps', 'sd', 'ug', 'ur', 'yi']

export const isRightToLeft = (code: string): boolean => RIGHT_TO_LEFT.includes(mainLanguage(code))
