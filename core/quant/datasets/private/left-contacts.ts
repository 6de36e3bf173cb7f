import { norm } from '../../model/answers'
import { isMissingAnswer, saysNothing } from '../../model/missing-answers'
import { asksForHome, LINK_COLUMNS, PHONES, WHEREABOUTS } from '../../model/personal-headers'
import { isDate } from '../numbers/dates'

/** `+49 170 1234567`, `601 234 504`; dates and sums may have this form, too. */
export const PHONE_FORM = /^\+?[\d\s()./-]{8,}$/
const HAS_SIGNS = /[\s+()/-]|^0\d(?:\.\d\d){4}$/
/** `601234504`: as mobile numbers are written where they begin with no 0. */
const PLAIN_MOBILE = /^[4-9]\d{8}$/
/** `10 000 - 20 000`, `2019-2023`; behind `040` in `040-123456` stands far more. */
const RANGE = /^(0|[1-9][\d .]*?) ?[-/] ?([1-9][\d .]*)$/
const ROUND = /000$/

function isRange(answer: string): boolean {
  if (answer.length > LONGEST) return false
  const [from = '', to = ''] = (RANGE.exec(answer)?.slice(1) ?? []).map((n) => n.replace(/\D/g, ''))
  return from !== '' && to.length - from.length <= 1 && Number(from) < Number(to)
}

/** Incomes to choose from have as many digits as phone numbers, `2012-3422` alone may be one. */
export const areRanges = (answers: readonly string[]): boolean =>
  answers.length >= ENOUGH && answers.every(isRange)

const isPhone = (answer: string): boolean =>
  answer.length <= LONGEST &&
  PHONE_FORM.test(answer) &&
  !ROUND.test(answer) &&
  !isRange(answer) &&
  !isDate(answer)

/** An open answer may be as long as a file. */
const LONGEST = 40
/** So many numbers are no chance. */
const ENOUGH = 2
/** So many different beginnings have no codes. */
const MANY = 9

/**
 * Whether those who left something left a phone number, each their own, whatever the header says: in most
 * forms it is optional, and others write "no".
 */
function arePhonesLeft(filled: readonly string[]): boolean {
  const left = filled.filter((answer) => /\d/.test(answer) && !isMissingAnswer(norm(answer)))
  if (left.length < Math.max(ENOUGH, filled.length / 5)) return false
  if (new Set(left).size <= 0.5 * left.length) return false
  const share = (test: (answer: string) => boolean) => left.filter(test).length / left.length
  if (share((answer) => PLAIN_MOBILE.test(answer)) >= 0.8) return true
  return share(isPhone) >= 0.8 && left.some((answer) => isPhone(answer) && HAS_SIGNS.test(answer))
}

/** `@anna.k`, `anna_k`, `kwame87`, but no `Participant12` */
const HANDLE =
  /^@?(?=[^\d]*\p{L}{2})[\p{L}_][\p{L}\p{M}\d]*(?:[._-]+[\p{L}\p{M}\d]+)*_?(?:#\d{4})?$/u
/** What tells it from a word. */
const IS_MADE_UP = /\p{L}[._]\p{L}|\p{L}\d+$|_|#\d/u

/** `chloe768`, `anna_k` */
const ALONE = /^\p{Ll}{3,}(?:\d{2,4}|[._]\p{Ll}{1,}\d*)$/u

/**
 * Whether those who left something left what they are called online. Codes that all begin alike, as
 * `user12` and `SKU-004`, are given out.
 */
export function areHandlesLeft(filled: readonly string[]): boolean {
  const left = filled.filter(
    (answer) =>
      /[\p{L}\d]/u.test(answer) && !saysNothing(norm(answer)) && !isMissingAnswer(norm(answer)),
  )
  // Where nobody else has anything to say, it is more than a word.
  if (left.length === 1) return filled.length > ENOUGH && ALONE.test(left[0]!)
  if (left.length < ENOUGH || new Set(left).size < 0.6 * left.length) return false
  const share = (test: (answer: string) => boolean) => left.filter(test).length / left.length
  const beginnings = new Set(left.map((answer) => answer.slice(0, 3).toLowerCase()))
  return (
    beginnings.size > Math.min(left.length / 4, MANY) &&
    share(
      (answer) => answer.length <= LONGEST && HANDLE.test(answer) && /\p{Ll}{2}/u.test(answer),
    ) >= 0.8 &&
    share((answer) => IS_MADE_UP.test(answer)) >= 0.6
  )
}

/** `Lindenstr. 5, 10969 Berlin`, `12 Mill Lane, Leeds LS1 4QT`, `5 Oak St, Salem, OR 97301` */
const POSTAL_ADDRESS =
  /^(?=.*\p{L}{2}.*\d).*?\d+.*?(?:[ ,;\n](?:\p{Lu}{1,2}-)?(?:\d{4,6}|\d\d-\d{3}|\d{3} \d\d)(?: \p{Lu}{2})?,? \p{Lu}\p{L}|[ ,]\p{Lu}{2} \d{5}|[ ,][A-Z]{1,2}\d[A-Z\d]? ?\d[A-Z]{2}(?!\p{L}))/su
const LONGEST_ADDRESS = 150

/** What streets are called before their names: `Rua das Flores 3`, `ул. Ленина, д. 4` */
const STREETS =
  'rua av avenida travessa praça alameda calle c/ plaza paseo carrer via viale corso piazza rue avenue boulevard chemin allée impasse ul ulica ulice aleja náměstí trg strada str bd bulevardul jl jln jalan ул улица вул вулиця пр пр-т просп проспект пер переулок бул бульвар наб шоссе οδός λεωφ'
    .split(' ')
    .map((word) => `[${word.charAt(0).toUpperCase()}${word.charAt(0)}]${word.slice(1)}`)
const SMALL_WORDS = "de|da|do|das|dos|del|la|las|los|le|les|du|des|della|dei|di|d[’']"

/** And behind them, or without blanks: `12 Mill Lane`, `Lindenstr. 5`, `桜丘1-4-3` */
const STREET = new RegExp(
  [
    `(?<![\\p{L}])(?:${STREETS.join('|')})\\.? (?:(?:${SMALL_WORDS}) ?)*[^\\P{L}\\p{Ll}].*\\d`,
    '^\\d.* (?:rue|avenue|boulevard|place|chemin|allée|quai|impasse) ',
    '^\\d.* (?:[Ss]treet|[Ss]t|[Rr]oad|[Rr]d|[Ll]ane|[Ll]n|[Dd]rive|[Aa]venue|[Aa]ve|[Cc]lose|[Cc]ourt|[Cc]rescent|[Tt]errace|[Ss]quare|[Ww]ay)(?!\\p{L})',
    '\\p{L}(?:str(?:\\.|aße|asse)|straat|laan|weg|gasse|platz|allee|plein|gata|gatan|vägen|vej|gade|veien|katu|tie) \\d',
    '\\p{L} (?:iela|g\\.|gatvė|pr\\.|tn|tänav|mnt|cesta|utca|u\\.|út|tér|körút|[Cc]ad(?:\\.|desi)|[Ss]ok(?:\\.|ağı|ak)|[Mm]ah(?:\\.|allesi)|[Bb]ulvarı).*\\d',
    '(?<!\\p{L})(?:đường|phố|quận|phường) .*\\p{Lu}',
    '[市区區县縣镇鎮].*[路街道巷弄胡同]\\d+[号號弄]|[都道府県市区町村].*\\d+(?:-\\d+)+|丁目|[시군구] .*[로길] ?\\d',
    "(?:شارع|طريق|خیابان|کوچه|بلوار) |(?:רחוב|שדרות|שד[׳']) |(?:रोड|मार्ग|नगर|कॉलोनी|सेक्टर|गली|मकान|फ्लैट)(?!\\p{L}).*\\d|\\d.*(?:रोड|मार्ग|नगर|कॉलोनी|सेक्टर|गली)|ถนน|ถ\\.|ซอย|แขวง|ต\\..*อ\\.|บ้านเลขที่",
  ].join('|'),
  'u',
)

/** "Where should we send it?" asks for addresses without the word, and so does `Q17`. */
function areAddressesLeft(filled: readonly string[]): boolean {
  const left = filled.filter((answer) => /\d/.test(answer) && !isMissingAnswer(norm(answer)))
  const isAddress = (answer: string) =>
    answer.length <= LONGEST_ADDRESS && (POSTAL_ADDRESS.test(answer) || STREET.test(answer))
  return left.filter(isAddress).length >= Math.max(ENOUGH, 0.6 * left.length, filled.length / 5)
}

/** `Via Roma 12`, `Ερμού 45, Αθήνα` */
const HOUSE = /^(\p{L}\D*) (\d{1,3})\p{L}?\.?(?=$|[,/]| \P{Ll})/u
/** `12 Mill Lane`, `3 bis rue Pasteur` */
const HOUSE_FIRST =
  /^(\d{1,4})(?:\p{L}| bis| ter)?,? (\p{Lu}\p{L}* \p{Lu}.*|(?:rue|avenue|boulevard|place|chemin|allée|impasse|route|quai) .*)/u
/** `1051 Budapest, Fő utca 12.` */
const TOWN_FIRST = /^\d{4,6} \p{Lu}[^\d,]*, ?\p{Lu}\D* \d/u
/** `建国路88号`, `芝公園4-2-8` */
const EAST_ASIAN_HOUSE = /[路街道巷弄]\d+[号號弄]|[\p{Script=Han}\p{Script=Katakana}]\d+-\d/u
/** Towns have no more districts: `Praha 22`, `Budapest 23` */
const MOST_DISTRICTS = 23

/** Asked in French, people name a town's département behind it: `Lyon 69` beside `Paris`. */
const IN_FRENCH = /(?<!\p{L})(?:où|habite[zs]|vivez|résidez|ville|domicile|quartier)(?!\p{L})/iu
/** Where somebody else names a street, `Grand-Rue 15` and `Lindenweg 31` are houses, too. */
const NAMES_STREET =
  /(?<!\p{L})(?:rue|route|rte|av(?:enue|\.)|boulevard|bl?v?d|place|pl\.|ch(?:emin|\.)|chaussée|allées?|quai|impasse|square|clos|cours|faubourg|promenade|passage|sentier|ruelle|montée|résidence|lotissement|hameau)(?!\p{L})|(?:stra(?:ss|ß|at)e?|str\.|weg|gasse|laan)(?= \d)/iu

/** Whether those who were asked where they live told the house, and not only the town. */
function areHomes(texts: readonly string[], filled: readonly string[]): boolean {
  const areTowns =
    texts.some((text) => IN_FRENCH.test(text)) && !filled.some((each) => NAMES_STREET.test(each))
  const streets = new Set<string>()
  let houses = 0
  let hasHighNumber = false
  for (const answer of filled) {
    if (answer.length > LONGEST_ADDRESS || !/\d/.test(answer)) continue
    if ([POSTAL_ADDRESS, TOWN_FIRST, EAST_ASIAN_HOUSE].some((whole) => whole.test(answer)))
      return true
    const [, street, number] = HOUSE.exec(answer) ?? []
    const [, first, lane] = HOUSE_FIRST.exec(answer) ?? []
    const name = street ?? lane
    if (!name || (street && areTowns)) continue
    const isHigh = Number(number ?? first) > MOST_DISTRICTS
    // `Via Roma 12, Milano`, but not `Praha 4, Smíchov`
    if (/, ?\p{Lu}/u.test(answer) && (isHigh || name.includes(' '))) return true
    houses++
    streets.add(name)
    hasHighNumber ||= isHigh
  }
  return (
    hasHighNumber && houses >= Math.max(ENOUGH, filled.length / 2) && streets.size >= 0.8 * houses
  )
}

/** `linkedin.com/in/anna-k` */
const PROFILE = /(?:linkedin\.com\/in|xing\.com\/profile|instagram\.com|t\.me|wa\.me)\/[\w@.-]{3}/i

/** `Instagram: @anna_k`, `@anna.k`: an @ that stands within a sentence may be a company's. */
const HANDLE_LEFT =
  /^@[\p{L}\d_][\p{L}\p{M}\d._-]+[^\p{L}\d]*$|(?<!\p{L})(?:insta(?:gram)?|ig|telegram|tg|tik ?tok|twitter|threads|discord|snapchat|snap|viber|line|wechat|вк|тг|инста\p{L}*|телеграм\p{L}*|微信|インスタ|인스타)\W{0,3}@[\p{L}\d_]{2}/iu

/** Why a column is personal data by what respondents left there to be found, or null. */
export function contactsLeft(texts: readonly string[], filled: readonly string[]): string | null {
  const isLeft = (answer: string) =>
    (answer.includes('@') && HANDLE_LEFT.test(answer)) ||
    (answer.includes('/') && PROFILE.test(answer))
  if (filled.some(isLeft)) return LINK_COLUMNS
  if (arePhonesLeft(filled)) return PHONES
  const areAddresses =
    areAddressesLeft(filled) || (texts.some(asksForHome) && areHomes(texts, filled))
  return areAddresses ? WHEREABOUTS : null
}
