// Words that also name people: "Will you use it?" names nobody, "Will says so" does.

const words = (text: string): string[] => text.trim().split(/\s+/)

const MONTHS_AND_SEASONS =
  'april june august may jan jun summer autumn winter avril juin août mai juni juli sommer herbst'

/** Written as private values are compared: `Weiß` is `weiss`. */
const FIRST_NAMES: ReadonlySet<string> = new Set(
  words(`
  ${MONTHS_AND_SEASONS}
  ace ally amber angel are art ash basil bay bent bill blaze bob buck bud can candy case chance
  charity chase chip christian chuck cliff clay colt coral crystal daisy dale dash dawn dean dick
  dolly don dot drake drew duke earl else eve even faith fern flint flora forest frank gay gene
  ginger glen grace grant guy harmony haven hazel heath heather holly honor honour hope hunter iris
  ivory ivy jack jade jasmine jay jet jewel joy king lance lane lily link lucky major mark max
  melody mercy miles min mine misty nick nova odd olive opal pace pat patience patty pearl peg penny
  per pierce piper pip poppy precious prince prudence ray reed rich river rob robin rock rose ruby
  rusty sage sandy sky son song star sterling storm story sue summer sun sunny trinity unity van
  victor viola violet wade ward will willow wren

  anders ernst falk heide linde merle nur rosa wolf

  aimé aimée ange bienvenu blanche claire clément constant constante désiré désirée fleur juste
  marguerite marin marine modeste océan parfait perle pierre placide reine victoire violette
`),
)

/** They stand alone in headings, options and keys too: `Price`. */
const LAST_NAMES: ReadonlySet<string> = new Set(
  words(`
  baker banks bell best bird black brown bush butler carpenter carter cash church close cook cooper
  cross day driver early english farmer field fields fisher fish fox french gardener german gold
  good gray green grey hall hardy head hill house hunt key knight lake lamb law little long love
  low mason miller moon moore new north page park parker parks pope porter potter power powers
  price queen read rice small smart snow south speed stone strong swift taylor turner walker waters
  weaver west white wise wood woods young

  arzt bach bauer baum beck berg brand braun breit busch engel fischer freitag fuchs gross gut hahn
  jung jäger kaiser klein koch kraft krug kurz könig lang lange maurer montag neu reich richter
  ritter rot sauer schneider schreiber schuster schwarz see sonntag stark stein vogel weber weiss
  wirt

  berger blanc bon boulanger brun chevalier fontaine grand gros marchand moulin noir petit rivière
  roi roux vert
`),
)

/** What people answer in a word, be it asked for their contact or for a wish. */
const ANSWERS: ReadonlySet<string> = new Set(
  words(`
  app blue busy cheap clean colours content customer customers design email everywhere fast
  features female friend friends great happy home information internet layout male mobile money
  navigation nowhere office online phone prices privacy quality school search simple slow speed
  student students support telephone university website whatsapp

  alle alles andere angebot arbeit auto beruf bilder bunt büro einfach email farben firma frau gar
  geschwindigkeit geld günstig handy herr hilfe ihr informationen inhalt inhalte kosten kunde kunden
  langsam mann männlich nichts niemand noch preis preise privat qualität schnell schule sehr suche
  studentin telefon teuer übersicht weiblich werbung zeit zuhause übersichtlich

  aucun aucune aide argent autre autres bureau cher client clients contenu couleurs femme facile
  homme informations lent maison prix qualité rapide recherche rien site temps tout travail téléphone
  étudiant étudiante vitesse école
`),
)

/** `ownWords` are those that the app itself writes into every Workspace. */
export const isEveryday = (word: string, ownWords: ReadonlySet<string>): boolean =>
  [FIRST_NAMES, LAST_NAMES, ANSWERS, ownWords].some((each) => each.has(word))

/** Words that texts write in small letters: names aren't among them. */
export const smallWordsIn = (texts: readonly string[]): ReadonlySet<string> =>
  new Set(
    texts.flatMap((text) => text.match(/(?<![\p{L}\p{N}])\p{Ll}{3,}(?![\p{L}\p{N}])/gu) ?? []),
  )

/** `Mr Price`, `Frau Klein` */
const TITLE = /(?<!\p{L})(?:mr|mrs|ms|miss|dr|prof|herrn?|frau|mme|mlle|monsieur|madame)\.? $/iu

/** `the Mark button`, `im Sommer` */
const ARTICLE =
  /(?<!\p{L})(?:an?|the|this|that|each|every|no|my|our|your|their|de[rmns]|die|das|(?:k?ein|[ms]ein|unser|ihr|jed|dies|letzt|nächst)(?:e[mnrs]?)?|[ia]m|vom|zum|zur|les?|la|une?|du|au|cet?|cette) $/iu

/** English has them in capitals everywhere. */
const IN_CAPITALS: ReadonlySet<string> = new Set(['english', 'french', 'german'])

const TIMES: ReadonlySet<string> = new Set(words(MONTHS_AND_SEASONS))
const TIME = String.raw`(?:${words(MONTHS_AND_SEASONS).join('|')}|january|february|march|july|\d+\.?)`

/** `in May`, `12 May` */
const BEFORE_TIME = new RegExp(
  String.raw`(?<!\p{L})(?:in|since|until|till|during|early|mid|late|next|last|seit|ab|bis|anfang|mitte|ende|en|fin|début|depuis|${TIME},?(?: and| or| to| und| bis| et)?)[ -]$`,
  'iu',
)

/** `May 2026`, `May and June` */
const AFTER_TIME = new RegExp(
  String.raw`^,?(?: and| or| to| und| bis| et)?[ -]${TIME}(?!\p{L})`,
  'iu',
)

/** A sentence is under way: its words have no capitals without a reason. */
const UNDER_WAY = /\p{L}['’"”)\]]*,? $/u

/** What people do. */
const DOES = new RegExp(
  `^ (?:${words(`
    and or is was isn't wasn't has had hasn't does did doesn't didn't can can't could couldn't would
    never always also said says told tells asked asks thought thinks felt feels found finds wanted
    wants needed needs liked likes loved loves hated hates used uses tried tries preferred prefers
    expected expects explained explains mentioned mentions described describes noticed notices
    clicked clicks opened opens struggled struggles worked works lives knows knew
    und oder ist war hat hatte sagt sagte meint meinte findet fand möchte wollte kann konnte denkt
    dachte braucht nutzt fragt fragte
    et ou est était a avait dit disait pense pensait trouve trouvait veut voulait utilise aime
  `).join('|')})(?![\\p{L}\\p{N}])`,
  'iu',
)

/** `What Users Will Pay` */
function isInTitle(before: string, after: string): boolean {
  const [first = ''] = /(?:\p{Lu}\S* )+$/u.exec(before) ?? []
  const [last = ''] = /^(?: \p{Lu}\S*)+/u.exec(after) ?? []
  return first !== '' && last !== '' && `${first}${last}`.split(' ').length > 3
}

/**
 * Whether an everyday word stands as a name does: with a capital that no sentence, title or noun
 * gives it. Alone, as in a cell or before a colon, a first name is one.
 */
export function standsAsName(before: string, word: string, after: string): boolean {
  const key = word.toLowerCase()
  const isContracted = /^['’]t(?!\p{L})/u.test(after) // Can't
  if (word === key || isContracted) return false
  if (TITLE.test(before)) return true
  const isFirstName = FIRST_NAMES.has(key)
  const isTime = TIMES.has(key)
  if (isTime && (BEFORE_TIME.test(before) || AFTER_TIME.test(after))) return false
  if (isFirstName && DOES.test(after)) return !isTime || !ARTICLE.test(before)
  if (IN_CAPITALS.has(key) || ARTICLE.test(before) || isInTitle(before, after)) return false
  return UNDER_WAY.test(before) || (isFirstName && !/^[ -][\p{L}\d]/u.test(after))
}
