import { isCommonName } from '../names/common-names'
import {
  HAS_SIGN,
  isCased,
  kindOf,
  looksLikeName,
  takeTurns,
  withoutRole,
} from '../names/name-shapes'
import { isNobody } from '../names/nobody'

/** What a name's form says of it. */
export type NameForm = 'alike' | 'unlike' | 'noName' | 'nobody' | 'any'

/** Of the turns of whoever comes second. */
const OFTEN_SHARE = 1 / 10

/**
 * Tells names by what those who speak often are called, as in `P1`, `P2`, or `Doe, John`. `counts` has the most
 * frequent first.
 */
export function formsAmong(counts: ReadonlyMap<string, number>): (name: string) => NameForm {
  const [, second = 0] = counts.values()
  const often = Math.max(2, second * OFTEN_SHARE)
  const names = [...counts.keys()].filter(
    (name) => counts.get(name)! >= often && (looksLikeName(name) || HAS_SIGN.test(name)),
  )
  const again = calledTwice(counts)
  const counted = new Set(names.flatMap((name) => COUNTED.exec(name)?.[1] ?? []))
  const headings = headingsAmong(counts)
  const kinds = new Map<string, number>()
  for (const name of names) kinds.set(kindOf(name), (kinds.get(kindOf(name)) ?? 0) + 1)
  const [kind, alike] = [...kinds].sort(([, a], [, b]) => b - a)[0] ?? ['', 0]
  const hasSign = HAS_SIGN.test(kind)
  const mostWords = names.reduce((most, name) => Math.max(most, wordsIn(name)), 0)
  const longest = names.reduce((most, name) => Math.max(most, withoutRole(name).length), 0)
  return (name) => {
    if (areSeveral(name, counts)) return 'alike'
    if (isNobody(name) || headings.has(name)) return 'nobody'
    if (NO_NAME.test(name) || (NOUN.test(name) && !isCommonName(name))) return 'noName'
    const isName = looksLikeName(name) || isCommonName(name)
    // Any word may look like `Ana`, and in some scripts any two like `Ana Horvat`.
    const isTelling = hasSign || (alike > 1 && kind !== 'a' && isCased(name))
    // `P3`, beside `P1` or `P`
    const word = COUNTED.exec(name)?.[1] ?? ''
    const isCounted = counted.has(word) || counts.has(word)
    if (isCounted || again.has(name) || (isName && withoutRole(name) !== name)) return 'alike'
    if (isTelling && kindOf(name) === kind && (hasSign || isName)) return 'alike'
    const isLong =
      !isCased(name) &&
      !isCommonName(name) &&
      !COUNTED.test(name) &&
      (wordsIn(name) > mostWords || (WITHOUT_BLANKS.test(name) && name.length > longest + 2))
    if (!isName || isLong) return 'noName'
    // Whoever asks may be called otherwise: `I`, beside `P1` and `P2`.
    return isTelling && alike > 1 && alike >= names.length - 1 ? 'unlike' : 'any'
  }
}

const AND =
  /\s*[&/+]\s*|\s(?:and|und|et|y|e|en|och|og|ja|i|a|és|și|ve|và|dan|και|и|та|و|और)\s|(?<=\p{Lo})[と和와과、]/u

/** `Ana & Bo`, who speak alone, too, say something together. */
function areSeveral(name: string, counts: ReadonlyMap<string, number>): boolean {
  const names = name.split(AND)
  return names.length > 1 && names.every((each) => counts.has(each))
}

const COUNTED = /^(\D*\p{L}\D*?)\s?(\d+)$/u

/** "Agenda 2" may come alone. `Part 2` and `Subject 2` may as well be people. */
const HEADING = new RegExp(
  `^(?:${[
    'agenda|agenda item|task|topic|section|chapter|aufgabe|thema|abschnitt|tagesordnung|tagesordnungspunkt|top',
    'taak|onderwerp|agendapunt|tâche|thème|tarea|tema|tarefa|tópico|compito|argomento',
    'uppgift|oppgave|opgave|tehtävä|aihe|zadanie|temat|úkol|téma|úloha|feladat',
    'interview|entretien|entrevista|intervista|gespräch|gesprek|wywiad|rozhovor|intervju|haastattelu|interjú',
    'interviu|görüşme|интервью|συνέντευξη|phỏng vấn|wawancara|インタビュー|访谈|訪談|인터뷰|مقابلة|ראיון',
    'порядок денний|повестка дня|dagordning|dagsorden|saksliste|esityslista|porządek obrad|napirend|ordre du jour|orden del día',
    'ordem do dia|ordine del giorno|ordinea de zi|gündem|повестка|ημερήσια διάταξη|chương trình|议程|議程',
    'question|frage|vraag|pregunta|pergunta|domanda|fråga|spørsmål|spørgsmål|kysymys|pytanie|otázka|kérdés|întrebare',
    'soru|вопрос|питання|ερώτηση|câu hỏi|pertanyaan|質問|问题|問題|질문|سؤال|السؤال|שאלה|คำถาม|คำถามที่',
    'задача|задание|тема|завдання|θέμα|görev|konu|tugas|topik|جدول الأعمال|الموضوع|المهمة|議題|課題|议题|任务|任務|안건|과제|วาระ|วาระที่|หัวข้อ|หัวข้อที่|סדר היום|משימה',
  ].join('|')})$`,
  'iu',
)

/** "Topic: …", "Task 2: …" */
export const isHeadingWord = (name: string): boolean =>
  HEADING.test(COUNTED.exec(name)?.[1] ?? name)

/** "Task 1: …", "Task 2: …": they come once each, in their order, where others take turns. Some begin later. */
function headingsAmong(counts: ReadonlyMap<string, number>): Set<string> {
  const found = new Map<string, string[]>()
  for (const name of counts.keys()) {
    const word = COUNTED.exec(name)?.[1] ?? name
    if (!found.get(word)?.push(name)) found.set(word, [name])
  }
  const numberOf = (name: string) => Number(COUNTED.exec(name)?.[2])
  const areHeadings = (names: readonly string[], word: string) => {
    const isKnown = HEADING.test(word)
    const first = names.length > 1 ? numberOf(names[0]!) : 1
    return names.every(
      (name, at) => counts.get(name) === 1 && (isKnown || numberOf(name) === first + at),
    )
  }
  return takeTurns(counts)
    ? new Set([...found].flatMap(([word, names]) => (areHeadings(names, word) ? names : [])))
    : new Set()
}

/** `Ana Horvat, moderator` and `Ana`, as she is called from then on. "Ana said" is nobody. */
function calledTwice(counts: ReadonlyMap<string, number>): Set<string> {
  const found = new Set<string>()
  for (const name of counts.keys()) {
    const [own = '', ...behind] = name.split(/\s*[,،、(（]/)
    const words = own.split(/\s+/)
    const short = behind.at(-1)?.replace(/[)）]$/, '') ?? ''
    if (counts.has(short)) found.add(name).add(short)
    const isWhole =
      behind.length > 0 || (looksLikeName(name) && (isCased(name) || words.length === 2))
    for (const word of isWhole ? words : [])
      if (word !== name && counts.has(word)) found.add(name).add(word)
  }
  return found
}

/** "我爸有一条规矩：…" is a sentence. */
const WITHOUT_BLANKS = /^[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}ー]+$/u

/** Mia, My and Les are called so, too: these articles and pronouns tell only before a small letter. */
const BEFORE_SMALL = '[Mm]y|[Ee]l|[Ll][ao]s?|[Ll]es?|[Mm]on|[Ii]l|[Mm]i[ao]|[Hh]et|[Mm]ijn'

/** "Der Preis: …", "My rule: …", "On a scale from 1 to 10: …", "大事なのは二つ：…" */
const NO_NAME = new RegExp(
  [
    `^(?:(?:[Tt]he|[Dd](?:er|ie|as)|[Mm]eine?)\\s|(?:${BEFORE_SMALL})\\s\\p{Ll})`,
    '\\s\\p{N}+\\s.*\\s\\p{N}+$',
    '\\p{Script=Han}\\p{Script=Hiragana}{2,}\\p{Script=Han}',
  ].join('|'),
  'u',
)

/** "Registration", "Lieferung", "facturación": nobody's name ends so. */
const NOUN =
  /^\p{L}{4,}(?:ung(?:en)?|heit|keit|schaft|tät|tions?|ción|ções|ção|zione|dade|ità|ités?|heid|atie|ość|ость|ение|ация)$/u

const wordsIn = (name: string): number => name.split(/\s+/).length
