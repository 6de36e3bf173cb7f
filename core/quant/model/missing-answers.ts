import { listed } from './answers'

/** The codes among these that a data dictionary lists. */
export const MISSING_CODES: ReadonlySet<string> = new Set(
  listed('-99, -98, -9, #n/a, null, (空), (跳过)'),
)

/** Codes that are also amounts: they count where nothing else but -1 is below zero, as among ages. */
const RARER_CODES = listed('-999, -97, -88, -77, -66')

/** The same above zero, by the highest number that people may have chosen beside them. */
const HIGH_CODES: readonly [most: number, codes: readonly string[]][] = [
  [10, listed('77, 88, 97, 98, 99, 777, 888, 997, 998, 999')],
  [120, listed('777, 888, 997, 998, 999')],
]
/** With fewer, 99 may be an amount like others. */
const ENOUGH_NUMBERS = 3
/** But not beside these, which stand for Yes and No. */
const CODES_OF_TWO: readonly string[] = ['0,1', '1,2']

/** The codes for a missing answer in one column of an import; it takes answers as `norm` gives them. */
export function missingCodesAmong(answers: Iterable<string>): ReadonlySet<string> {
  const written = [...new Set(answers)]
  const codes = codesAmong(new Set(written.map(withoutDecimals)))
  return new Set([...codes, ...written.filter((answer) => codes.has(withoutDecimals(answer)))])
}

/** `-77,00`, as statistics programs write whole numbers */
const withoutDecimals = (answer: string): string =>
  answer.length < 15 ? answer.replace(/^(-?\d+)[.,]0+$/, '$1') : answer

function codesAmong(answers: Iterable<string>): ReadonlySet<string> {
  const found = new Set<string>()
  const numbers = new Set<string>()
  for (const answer of answers) {
    if (!/^-?\d/.test(answer) || MISSING_CODES.has(answer)) continue
    numbers.add(answer)
    if (!answer.startsWith('-') || answer === '-1') continue
    if (!RARER_CODES.includes(answer)) return MISSING_CODES
    found.add(answer)
  }
  for (const code of highCodesAmong(numbers)) found.add(code)
  return found.size > 0 ? new Set([...MISSING_CODES, ...found]) : MISSING_CODES
}

/** `999999` beside incomes: nobody else has nearly as much. */
function ninesAmong(numbers: ReadonlySet<string>): readonly string[] {
  const nines = [...numbers].filter((number) => /^9{4,}$/.test(number))
  const [code] = nines
  const others = [...numbers].filter((number) => number !== code && /^\d/.test(number))
  const isFar = others.every((number) => 4 * Number(number.replace(/\D/g, '')) < Number(code))
  return nines.length === 1 && others.length >= ENOUGH_NUMBERS && isFar ? nines : []
}

/** `99` beside marks from 1 to 6, and `999` beside ages. */
function highCodesAmong(numbers: ReadonlySet<string>): readonly string[] {
  for (const [most, codes] of HIGH_CODES) {
    const others = [...numbers].filter((number) => !codes.includes(number))
    const areCounts = others.every((number) => /^\d{1,3}$/.test(number) && Number(number) <= most)
    const areEnough =
      others.length >= ENOUGH_NUMBERS || CODES_OF_TWO.includes([...others].sort().join())
    if (others.length < numbers.size && areEnough && areCounts)
      return codes.filter((code) => numbers.has(code))
  }
  return ninesAmong(numbers)
}

/** What people choose who can't or won't say, in each language; written as `withoutSigns` does. */
const NO_ANSWER = new RegExp(
  `^(?:${[
    '[-–—/?]+|n ?/? ?a|dk|none|unknown|skipped|unanswered|not answered|no (?:idea|answer|response|opinion|comment)',
    // Written by programs
    'nan|<na>|undefined|missing|blank|empty|skip|filtered|#(?:null|div/0|value|ref|name|num)[!?]|not (?:asked|shown|displayed|seen|available)|question not shown',
    'o ?a|ohne angabe|w ?n|ubersprungen|s/o|s ?r|non renseignee?|vide|sin datos?|vacio|vuot[oa]|em branco|sem dados?|niet ingevuld|onbekend|overgeslagen',
    'uppgift saknas|hoppade over|ubesvare?t|brak danych|b ?d|pominiet[oe]|neuvedeno|neodpovedela?|preskoceno|nem valaszolt|necompletat|yan[ıi]ts[ıi]z|bos|δ ?α|δγ/δα|н/д|нет данных|пропущено',
    '无(?:回答|答案)?|跳过|跳過|空|未(?:填写?|選択|记入|記入)|空白|응답 없음|미응답|결측|لا يوجد|غير متوفر',

    '(?:i )?(?:dont|do not|cant|cannot) (?:know|remember|recall|say|tell|judge|rate)(?: it| this)?|dk/(?:na|ref)|unable to (?:say|judge|rate|answer)',
    '(?:im |i am )?(?:not sure|unsure)|(?:not (?:applicable|relevant)|does not apply|doesnt apply)(?: to me)?',
    '(?:i )?(?:would )?prefer not to (?:say|tell|answer|state|respond|disclose|share|specify)|(?:id |i would )?rather not (?:say|tell|answer)',
    '(?:refused?|declined?)(?: to (?:say|answer|state|respond))?',
    '(?:i )?(?:(?:havent|have not|have never|never|not) (?:used|tried)|(?:didnt|did not) (?:use|try))(?: (?:it|this|them|that))?(?: (?:feature|product|service))?(?: yet)?',
    '(?:i )?(?:dont|do not|never) use (?:it|this|that|them)',

    '(?:ich )?wei(?:ß|ss)(?: ich| es)? nicht|keine (?:angaben?|antwort|meinung|ahnung)|k ?a|entfallt|verweigert',
    '(?:das )?kann ich nicht (?:beurteilen|sagen|einschatzen|bewerten)|nicht (?:beurteilbar|anwendbar|zutreffend|beantwortet)|trifft (?:auf|fur) mich nicht zu',
    '(?:ich )?(?:bin )?(?:mir |ich mir )?nicht sicher|(?:das |ich )?mochte (?:ich |das )?(?:lieber )?nicht (?:sagen|angeben|beantworten)',
    '(?:habe ich |ich habe (?:es |das )?)?(?:noch )?(?:nicht|nie) (?:genutzt|benutzt|verwendet|ausprobiert)',
    '(?:(?:be)?nutze|verwende) ich (?:es |das )?(?:nicht|nie)|ich (?:(?:be)?nutze|verwende) (?:es|das|sie) (?:nicht|nie)',

    '(?:je )?ne sai[st] pas|ne se prononce pas|nspp?|n ?r|sans (?:reponse|opinion|avis|objet)|aucune? (?:reponse|opinion|avis)|pas (?:de reponse|davis|dopinion)',
    '(?:je )?(?:ne suis )?pas (?:sure?|certaine?)|non (?:applicable|concernee?)|pas concernee?|ne sapplique pas|refus(?: de repondre)?',
    '(?:je )?(?:prefere|ne souhaite|ne veux)(?: ne)? pas (?:repondre|(?:le )?dire)|(?:je )?(?:ne )?(?:lai )?(?:pas|jamais) (?:encore )?utilisee?|(?:je )?ne lutilise (?:pas|jamais)',

    'no (?:lo )?(?:se|sabe|recuerdo)|no (?:contesta|responde|aplica|aplicable|procede)|ns/n[cr]|sin (?:respuesta|opinion)|no estoy segur[oa]',
    '(?:prefiero|prefiere) no (?:responder|contestar|decir|decirlo)|(?:no|nunca) (?:lo |la )?(?:he (?:usado|utilizado|probado)|uso|utilizo)',

    'n ?d|non (?:lo )?(?:so|sa|saprei|disponibile)|non (?:risponde|applicabile|pertinente)|non si applica|nessuna (?:risposta|opinione)|non sono sicur[oa]',
    '(?:preferisco|preferisce) non (?:rispondere|dirlo|dire)|(?:non|mai) (?:lho |lha )?(?:mai )?(?:usat|utilizzat|provat)[oa]|non l[oa] (?:uso|utilizzo)',

    'nao (?:sei|sabe|respondeu|responde|aplicavel)|nao se aplica|sem (?:resposta|opiniao)|nao tenho (?:a )?certeza',
    '(?:prefiro|prefere) nao (?:responder|dizer|informar)|(?:nao|nunca) (?:o |a )?(?:usei|utilizei|experimentei|uso|utilizo)',

    'weet (?:ik )?(?:het )?niet|ik weet het niet|geen (?:idee|mening|antwoord|opgave)|niet van toepassing|nvt|(?:dat )?kan ik niet (?:beoordelen|zeggen)',
    '(?:ik ben er )?niet zeker|(?:dat )?(?:wil|zeg) ik (?:liever )?niet(?: zeggen)?|(?:heb ik |ik heb (?:het |dit )?)?(?:nog )?(?:niet|nooit) gebruikt|(?:dat |dit )?gebruik ik niet|ik gebruik (?:het|dit|dat) niet',

    've[td] (?:ej|inte|ikke)|(?:intet|inget|ingen|ej) (?:svar|asikt|mening)|(?:vill|ønsker) (?:inte|ikke) (?:at |a )?(?:svara?e?|oppgi|oplyse)|(?:ej|inte|ikke) (?:relevant|aktuellt?|tillampligt|besvaret|besvart|sikker|saker)',
    'nie wiem|trudno powiedziec|brak (?:odpowiedzi|zdania)|nie dotyczy|odmowa(?: odpowiedzi)?|(?:wole|chce) nie (?:odpowiadac|mowic)|nie chce odpowiadac',
    'nevim|(?:bez|zadna) odpovedi?|nechci odpov(?:idat|edet)|netyka se(?: me)?|nemohu posoudit|nem tudom|nincs valasz|en (?:osaa sanoa|tieda|halua vastata)|e[io] vastau(?:sta|ksia)|eos',
    'bilmiyorum|fikrim yok|cevap yok|(?:cevap vermek|belirtmek|cevaplamak) istemiyorum|gecerli degil',
    'не знаю|затрудняюсь(?: ответить)?|нет (?:ответа|мнения)|отказ(?: от ответа)?|не ?применимо|(?:предпочитаю не|не хочу) (?:отвечать|говорить)|важко (?:сказати|відповісти)',
    'не хочу відповідати|немає відповіді|nem (?:szeretnek|kivanok) valaszolni|nu (?:stiu|raspund|se aplica)|fara raspuns|prefer sa nu raspund',
    'δεν (?:ξερω|γνωριζω|απαντω|εφαρμοζεται)|δξ/δα|προτιμω να μην απαντησω',
    '(?:わから|分から)(?:ない|ません)|(?:わか|分か)りません|無回答|回答しない|答えたくない|該当(?:なし|しない)',
    '不(?:知道|清楚|确定|適用|适用)|(?:拒绝|未)回答|不(?:愿意?|想)(?:回答|透露|说)',
    '(?:잘 )?모르겠(?:음|다|어요|습니다)|모름|무응답|해당 ?(?:사항 )?없음|응답 ?거부|(?:응답|답변)하지 않음|(?:답변|응답)하고 싶지 않(?:음|다|아요|습니다)',
    'не (?:зна[мя]|е приложимо)|без отговор|ne znam|bez odgovora|nije primjenjivo|nezinau|nezinu|ei tea|no ho se|(?:לא|איני) (?:יודע(?:ת|/ת)?|רלוונטי|בטוח(?:ה|/ה)?)|ללא תשובה|אין (?:תשובה|לי מושג)',
    '(?:saya )?tidak (?:tahu|berlaku|yakin|ada jawaban|ingin menjawab)|tak tahu',
    'khong (?:biet|ro|ap dung|co y kien|(?:muon )?tra loi)',
    '(?:لا|لست) (?:ادري|اعرف|اعلم|ينطبق|متاكدا?)|(?:افضل عدم|لا اريد|لا ارغب في) الاجابة|(?:بدون|لا) اجابة',
  ].join('|')})$`,
)

/** `Pas sûr(e)` and `No estoy seguro/a` too. */
const withoutSigns = (form: string): string =>
  form
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .normalize('NFC') // else Korean would stay in pieces
    .replace(/[.'’‘`´]|(?<=\p{L}{3})(?:\([aeo]\)|[·/][aeo]\b)/gu, '')
    .trim()

/** `N/A (not applicable)`, `Don't know / prefer not to say` */
const BETWEEN =
  /\s*[()[\],;]\s*|\s+[-–—/]\s+|(?<=\p{L}{3})\/(?=\p{L}{3})|\s+(?:or|oder|ou|of|oppure|o)\s+/u

const LONGEST = 80

/** `N/A – I no longer use it` */
const NOT_APPLICABLE = /^n\/a\s*(?:[-–—:,]\s|\()/

/**
 * Whether somebody chose not to answer. This and the next take an answer as `norm` gives it. Some
 * scales have such a point all the same: "Not sure" stands between "Probably" and "Probably not".
 */
export function isNoAnswer(form: string): boolean {
  if (form === '' || form.length > LONGEST) return false
  const known = told.get(form)
  if (known !== undefined) return known
  if (told.size >= MOST_TOLD) told.clear()
  const found = saysNoAnswer(form)
  told.set(form, found)
  return found
}

/** Thousands give the same few answers. */
const told = new Map<string, boolean>()
const MOST_TOLD = 10_000

function saysNoAnswer(form: string): boolean {
  if (NOT_APPLICABLE.test(form)) return true
  const text = withoutSigns(form)
  return NO_ANSWER.test(text) || text.split(BETWEEN).every((part) => !part || NO_ANSWER.test(part))
}

const YES_OR_NO: ReadonlySet<string> = new Set(
  listed(
    'yes, no, ja, nein, oui, non, si, sí, sì, sim, não, nee, nej, nei, kyllä, ei, tak, nie, ano, ne, áno, igen, nem, da, nu, evet, hayır, ναι, όχι, да, нет, так, ні, はい, いいえ, 是, 否, 예, 네, 아니요, 아니오, نعم, لا, כן, לא, हाँ, हां, नहीं, ya, tidak, có, không',
  ),
)
const NOTHING: ReadonlySet<string> = new Set(
  listed('ok, test, anonymous, anonym, anonyme, private, privat, xxx'),
)

export const saysYesOrNo = (form: string): boolean => YES_OR_NO.has(form)

/** What people write who don't want to tell, or who only agree: it names nobody. */
export const saysNothing = (form: string): boolean => NOTHING.has(form) || YES_OR_NO.has(form)

/** Whether it stands for a missing answer. */
export const isMissingAnswer = (form: string): boolean =>
  MISSING_CODES.has(withoutDecimals(form)) || isNoAnswer(form)
