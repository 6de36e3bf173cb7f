/** How many signs an IBAN has in each country, by the codes of those. */
const LENGTHS: ReadonlyMap<string, number> = new Map(
  `15 NO; 16 BE; 18 DK FI FO GL NL; 19 MK SI; 20 AT BA EE KZ LT LU XK; 21 CH HR LI LV
  22 BG BH CR DE GB GE IE ME RS VA; 23 AE GI IL IQ OM TL; 24 AD CZ ES MD PK RO SA SE SK TN VG
  25 LY PT ST; 26 IS TR; 27 BI DJ FR GR IT MC MR SM; 28 AL AZ BY CY DO GT HU LB PL SV; 29 BR EG PS QA UA
  30 JO KW; 31 MT SC; 32 LC`
    .split(/[;\n]/)
    .flatMap((line) => {
      const [length, ...countries] = line.trim().split(' ')
      return countries.map((country) => [country, Number(length)] as const)
    }),
)

const SHORTEST = 15

/** `DE89 3704 0044 0532 0130 00` */
const BEGIN = /(?<![\p{L}\d])([a-z]{2})\d\d(?=[ -]?[a-z\d]{4})/giu

/** Whether the number of a bank account stands anywhere in a text. Its check digits must be right. */
export function holdsBankAccount(text: string): boolean {
  // Most answers are told by this, and surveys have millions.
  if (text.length < SHORTEST || !/\d\d/.test(text)) return false
  for (const { 1: country = '', index } of text.matchAll(BEGIN)) {
    const length = LENGTHS.get(country.toUpperCase())
    if (!length) continue
    const iban = text.slice(index, index + 2 * length).replace(/[ -]/g, '')
    // Somebody's id may begin like one.
    if (/[a-z\d]/i.test(iban.charAt(length)) && !/[ -]/.test(text.slice(index, index + length)))
      continue
    if (isRight(iban.slice(0, length), length)) return true
  }
  return false
}

/** Letters count from 10 on, the first four signs come last, and 97 leaves a rest of 1. */
function isRight(iban: string, length: number): boolean {
  if (iban.length < length || !/^[a-z\d]+$/i.test(iban)) return false
  let rest = 0
  for (const sign of iban.slice(4) + iban.slice(0, 4))
    rest = Number(`${rest}${Number.parseInt(sign, 36)}`) % 97
  return rest === 1
}
