import { FACTS_ABOUT_PEOPLE } from '../../reading/sorting/kind-names'
import { wordsIn } from '../../reading/sorting/name-rules'
import { hasInnerAnswers, UNCOUNTED } from './questionnaire-numbers'

/** What forms ask about a person in a word and a line to write on, often right below another question's answers. */

const setOf = (...lists: readonly string[]): ReadonlySet<string> =>
  new Set(lists.flatMap((list) => list.split(/,\s+/)).map(wordsIn))

/** No answer to any other question is called so; "City: ____" may be one. */
const PERSONAL = setOf(
  'age, gender, sex, name, first name, last name, full name, alter, geschlecht, vorname, nachname, âge, sexe, nom, prénom, edad, sexo, nombre, idade, nome, età, sesso, nome e cognome',
  'leeftijd, geslacht, naam, ålder, kön, namn, alder, køn, kjønn, navn, ikä, sukupuoli, nimi, wiek, płeć, imię, imię i nazwisko, věk, pohlaví, jméno, életkor, név, yaş, cinsiyet',
  'возраст, пол, имя, ηλικία, φύλο, العمر, الجنس, الاسم, גיל, מין, שם, 年齢, 性別, 氏名, お名前, 年龄, 性别, 姓名, 나이, 연령, 성별, 이름, 성명',
)
const FACTS = setOf(
  ...FACTS_ABOUT_PEOPLE,
  'email, e-mail, phone, city, town, postcode, zip code, country, occupation, profession, job title, company, department',
)

/** `- Age: ____ years`, but not behind a box or a letter, as answers are. */
const FIELD =
  /^\s*(?:[-*+•・]\s*)?(\p{L}[^:：_?？]{0,30}[:：])\s*(?:(?:\\?_){3,}|\.{4,}|…+)(?:\s*(\p{L}{1,12}))?\s*$/u

/** `Gender: M / F` */
const CHOICE =
  /^\s*(\p{L}[^:：_?？/]{0,30}[:：])\s*(\p{L}\S{0,12}(?:\s*\/\s*\p{L}\S{0,12}){1,4})\s*$/u

/** Each as a question of its own, with those that follow it. */
export function withFactsAsked(lines: readonly string[]): string[] {
  const areItemsAsked = hasInnerAnswers(lines)
  const labelOf = (line: string) =>
    areItemsAsked && line.startsWith('- ') ? undefined : FIELD.exec(line)?.[1]
  const isFact = (line: string) => {
    const label = wordsIn(labelOf(line) ?? '')
    return PERSONAL.has(label) || FACTS.has(label)
  }
  let isAsked = false
  return lines.flatMap((line, at) => {
    const [, choice, answers = ''] = CHOICE.exec(line) ?? []
    if (choice && PERSONAL.has(wordsIn(choice))) {
      const options = answers.split('/').map((answer) => `- ${answer.trim()}`)
      return ['', `${UNCOUNTED}${choice}`, '', ...options, '']
    }
    const label = labelOf(line)
    if (label && !isAsked && isFact(line)) {
      const next = lines.slice(at + 1).find((each) => each.trim()) ?? ''
      isAsked = PERSONAL.has(wordsIn(label)) || isFact(next)
    } else if (!label && line.trim()) isAsked = false
    const unit = FIELD.exec(line)?.[2] ?? ''
    return label && isAsked ? ['', `${UNCOUNTED}${label}`, '', `____ ${unit}`, ''] : [line]
  })
}
