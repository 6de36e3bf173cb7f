import { asMapping } from '../../../base/mapping'
import { listed, norm } from '../../../quant/model/answers'

const LANGUAGES = listed('en, de, fr, es, it, nl, pt')
const LETTERS = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ']
/** What people write who don't go by the official name. */
const ALSO = listed(
  'usa, u.s., u.s.a., united states of america, america, u.k., great britain, england, scotland, wales, northern ireland, the netherlands, holland, czech republic, turkey, korea, russian federation, grossbritannien, schottland, tschechische republik, angleterre, écosse',
)

let known: ReadonlySet<string> | undefined

function countries(): ReadonlySet<string> {
  const codes = LETTERS.flatMap((first) => LETTERS.map((second) => first + second))
  const names = LANGUAGES.flatMap((language) => {
    const inWords = new Intl.DisplayNames(language, { type: 'region', fallback: 'none' })
    return codes.flatMap((code) => inWords.of(code) ?? [])
  })
  return new Set([...names.map(norm), ...ALSO])
}

function isCountry(answer: unknown): boolean {
  known ??= countries()
  return typeof answer === 'string' && known.has(norm(answer))
}

/** So many respondents tell what a column holds, */
const LOOKED_AT = 200
/** and so many countries are no coincidence. */
const LEAST = 5

/**
 * A Dataset's private record without the countries that people live in: Germany is nobody. Only
 * where most of a column's answers are countries, as Jordan, Israel and Holland name people too.
 */
export function withoutCountries(document: unknown): unknown {
  const record = asMapping(document)
  const rows = Object.values(asMapping(record?.respondents) ?? {}).filter(Array.isArray)
  const holdsCountries = Array.from(rows[0] ?? [], (_, column) => {
    const answers = rows.slice(0, LOOKED_AT).flatMap((row) => row[column] || [])
    const found = answers.filter(isCountry).length
    return found >= LEAST && found > answers.length / 2
  })
  if (!holdsCountries.includes(true)) return document
  const left = rows.map((row) => row.filter((cell, n) => !(holdsCountries[n] && isCountry(cell))))
  return { ...record, respondents: left }
}
