import { headerKey, isDate, listed } from './answers'

interface HeaderRule {
  reason: string
  contains?: readonly string[]
  begins?: string
  /** The whole header, written without blanks: `Last name`, `lastname`. */
  is?: readonly string[]
  /** Within a question that asks for it. Merely naming a phone or an address isn't enough there. */
  asked?: RegExp
}

const EMAILS = 'Email addresses'
const PHONES = 'Phone numbers'
const IPS = 'IP addresses'
const EMAILS_INSIDE = 'Some answers hold email addresses'

const NAMES = 'Names'
const NAME_ASKED = new RegExp(
  [
    String.raw`\b(?:your|ihr|dein|full|first|last|family|given|participant|respondent|contact) names?\b`,
    String.raw`\b(?:fore|sur|vor|nach|familien)name|\b(?:ihren|deinen) namen\b|^name ?\d+$`,
    String.raw`\b(?:votre|ton) (?:pr[ée])?nom\b|\b(?:su|tu) nombre\b`,
    // `Name (optional)`, `Contact details - Name`, `Contact [Name]`, `Q12 (Name)`
    String.raw`(?:^|- |\[|\(|: |^q?\d+\w? )(?:name|pr[ée]nom|nom)\W*(?:\(.*)?$`,
    String.raw`\b(?:what|how) \w+ we (?:call|address) you\b|\bare you called\b`,
    String.raw`\bwie hei(?:ß|ss)(?:en sie|t du)\b|\bwir (?:sie|dich) (?:nennen|ansprechen)`,
    String.raw`\bvous appel|\bt['’]appel|\bse llama\b|\bte llamas\b`,
  ].join('|'),
)

/** The first that matches gives the reason. */
const PII_HEADERS: readonly HeaderRule[] = [
  {
    reason: EMAILS,
    contains: listed('email, e-mail'),
    asked: /e-?mail[ -]add?ress/,
  },
  {
    reason: NAMES,
    is: [
      ...listed(
        'name, first, last, fullname, firstname, lastname, forename, surname, givenname, familyname, recipientname, recipientfirstname, recipientlastname, respondentname, yourname, nickname, username, login, respondent, participant, participantname, interviewee, contactperson',
      ),
      ...listed(
        'vorname, nachname, familienname, benutzername, nutzername, spitzname, teilnehmer, teilnehmerin, teilnehmer:in, teilnehmername, ansprechpartner, ansprechpartnerin, kontaktperson',
      ),
      ...listed(
        "prénom, prenom, nom, nomcomplet, nomdefamille, nometprénom, prénometnom, nomd'utilisateur, participant(e), participante, nombre, apellido, apellidos, nome, cognome",
      ),
    ],
    asked: NAME_ASKED,
  },
  {
    reason: PHONES,
    contains: listed('phone, mobile, handy, telefon, téléfono'),
    is: ['tel'],
    asked:
      /\b(?:phone|mobile|cell) number\b|(?:telefon|handy)nummer|numéro de (?:téléphone|portable)/,
  },
  {
    reason: IPS,
    contains: listed('ip address, ipaddress, ip-adresse, adresse ip'),
    is: ['ip', 'ipaddr'],
  },
  {
    reason: 'Where someone is',
    contains: listed(
      'latitude, longitude, geo location, geolocation, street, address, zip, postal, postcode, plz, straße, strasse, adresse, anschrift, postleitzahl',
    ),
    begins: 'location',
    asked:
      /\b(?:your|home|street|postal|mailing) address\b|\b(?:zip|postal) code\b|\bpostcode\b|\bihre adresse\b|anschrift|postleitzahl|\bvotre adresse\b(?! e-?mail)|\bcode postal\b|(?:- |\[)address\W*$/,
  },
  {
    reason: 'An ID that leads back to the person',
    contains: listed(
      'prolific, worker id, workerid, mturk, panel id, panelid, panelist, psid, external ref, externalref, external data ref, externaldata ref, externaldataref, respondent id, respondentid, user id, userid, customer id, customerid, account id, accountid, befragten-id, id du répondant',
    ),
    is: listed('pid, rid, uid, responseid'),
    asked: /\b(?:prolific|mturk|worker|panel) id\b/,
  },
  {
    reason: 'Profiles and links',
    contains: listed('linkedin, twitter, instagram, social, url, website'),
  },
  {
    reason: 'Dates of birth',
    contains: listed('birth, geburt, naissance'),
    is: ['dob'],
    asked: /\bdate of birth\b|\bbirth ?date\b|geburtsdatum|date de naissance/,
  },
]

const matches = (key: string, { contains = [], begins, is = [] }: HeaderRule): boolean =>
  contains.some((part) => key.includes(part)) ||
  (begins !== undefined && key.startsWith(begins)) ||
  is.includes(key.replaceAll(' ', ''))

interface Asked {
  /** As it was asked, where the header is only its code. */
  question?: string
  /** The answers are points of a scale, or options that many chose. */
  isChoice?: boolean
  /** The only answer is in the header: under "Email" stands who chose "Email". */
  isOption?: boolean
  /** The survey platform wrote it, not the respondent. */
  isAboutResponse?: boolean
}

/** A header that is a whole question names things that it doesn't ask for. */
const isQuestion = (header: string): boolean =>
  header.includes('?') || header.trim().split(/\s+/).length > 5

/**
 * "How satisfied are you with the mobile app?" gathers no phone numbers. Kept private, its
 * answers would be looked for in all that is shared, and "Very satisfied" is found everywhere.
 */
const headerReason = (header: string, { question = header, isChoice, isOption }: Asked) => {
  if (isOption) return undefined
  const key = isChoice && isQuestion(header) ? null : headerKey(header)
  const asked = headerKey(question)
  return PII_HEADERS.find((rule) => (key !== null && matches(key, rule)) || rule.asked?.test(asked))
    ?.reason
}

const EMAIL = /^[^\s@]+@[^\s@]+$/
const PHONE = /^\+?[\d\s()./-]{8,}$/
/** Weights and computed values have as many digits: `0.8734512345`. */
const DECIMAL = /^-?(?:0|[1-9]\d*)\.\d+$/
const IPV4 = /^\d{1,3}(?:\.\d{1,3}){3}$/
const IPV6 = /^[\da-f]{0,4}(?::[\da-f]{0,4}){2,7}$/i
/** `00:03:25` has the form of a short IP address. */
const CLOCK_TIME = /^\d+:\d\d:\d\d$/
const DOMAIN = /[^\s@]+\.[a-z]{2}/iy

const isEmail = (answer: string): boolean =>
  EMAIL.test(answer) && answer.slice(answer.indexOf('@') + 2, -1).includes('.')

const isPhone = (answer: string): boolean => PHONE.test(answer) && !DECIMAL.test(answer)

const isIpv6 = (answer: string): boolean => IPV6.test(answer) && !CLOCK_TIME.test(answer)

const isWrittenAsPhone = (answer: string): boolean =>
  /[\s+()/-]/.test(answer) || answer.replace(/\D/g, '').length >= 10

/**
 * Whether an email address stands anywhere in a text. It looks around each "@":
 * a pattern for the whole address takes seconds on one very long word.
 */
function holdsEmail(text: string): boolean {
  for (let at = text.indexOf('@'); at >= 0; at = text.indexOf('@', at + 1)) {
    DOMAIN.lastIndex = at + 1
    if (/[^\s@]/.test(text.charAt(at - 1)) && DOMAIN.test(text)) return true
  }
  return false
}

/**
 * Why a column is personal data, or null. `filled` are its answers without the
 * blank ones, trimmed. An empty header leaves it to the answers.
 */
export function piiOf(header: string, filled: readonly string[], about: Asked = {}): string | null {
  const reason = headerReason(header, about)
  // "Nombre" is also French for a number, and a "Participant" may be P07.
  const hasNoNames = reason === NAMES && filled.length > 0 && filled.every(isCode)
  if (reason && !hasNoNames) return reason
  if (filled.length === 0) return null
  /** Most columns hold nothing of the kind, which their first answers show. */
  const holds = (share: number, test: (answer: string) => boolean) => {
    let others = 0
    return filled.every(
      (answer) => test(answer) || (filled.length - ++others) / filled.length >= share,
    )
  }
  if (holds(0.5, isEmail)) return EMAILS
  if (holds(0.8, (answer) => IPV4.test(answer)) || holds(0.8, isIpv6)) return IPS
  // Before the phone numbers, which the researcher may put into the data.
  if (filled.some(holdsEmail)) return EMAILS_INSIDE
  const hasPhones = holds(0.8, isPhone) && !holds(0.8, isDate)
  return hasPhones && filled.some(isWrittenAsPhone) && !about.isAboutResponse ? PHONES : null
}

/** `7`, `1.5`, `P07`, `Participant 3` */
const isCode = (answer: string): boolean =>
  /^(?:\p{L}{0,3}[-_. #]?|\p{L}+ )\d+(?:[.,/-]\d+)*\p{L}?$/u.test(answer)

/** `Q7`, `Frage 3`, `V12_1`, `Column 4` */
const SAYS_NOTHING =
  /^(?:q|question|frage|var|variable|v|column|col|spalte|colonne|field|feld|champ|item|text|answer|antwort|réponse|response)?(?:[ -]?\d+)*(?:[ -]text)?$|^(?:[a-z]{1,3}\d+)+$/

/** Two or three words in capitals, as `Ana Silva` and `Vincent van Gogh`. */
const FULL_NAME =
  /^\p{Lu}[\p{L}\p{M}.'’-]*(?: (?:al|bin|da|de|del|den|der|di|du|el|la|le|van|von|zu))*(?: \p{Lu}[\p{L}\p{M}.'’-]*){1,2}$/u

/**
 * Whether a column seems to hold people's names though nothing says so. Only a guess, and so
 * for imports alone: cities and job titles look the same.
 */
export function namesIn(
  header: string,
  question: string,
  answers: readonly string[],
  distinct: number,
): string | null {
  if (answers.length === 0 || distinct < 0.9 * answers.length) return null
  if (![header, question].every((text) => SAYS_NOTHING.test(headerKey(text)))) return null
  const named = answers.filter((answer) => FULL_NAME.test(answer)).length
  return named >= 0.8 * answers.length ? NAMES : null
}

/** Some personal data is the researcher's to decide on; these two never go into the Workspace. */
export function neverKept(reason: string | null): 'email' | 'IP' | null {
  if (reason === EMAILS || reason === EMAILS_INSIDE) return 'email'
  return reason === IPS ? 'IP' : null
}
