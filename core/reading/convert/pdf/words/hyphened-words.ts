/** Most words that begin with one of these have a hyphen: "read-only", "semi-structured" … */
const FIRST_HALF =
  /^(?:non|self|semi|cross|user|high|low|long|short|well|read|right|left|one|two|three|four|full|half|think|decision|follow|nicht|niet|ikke|icke)$/i
/** … but not "read-ability", "high-lighted", "left-over", nor words of others, as "two-rzyć" and "semi-strukturert". */
const ENDING =
  /^(?:.{1,3}|ness|less|able|abil.*|ment|light.*|[a-z]{1,2}ening|[a-z]{0,2}ened|ered|ering|over|ways?|words?|roads?|comings?|being|sense|(?:rz|temps|niss|st[eä]nd|värd|struk|estru|llas).*)$/

/**
 * What people write with a hyphen in each language, as both halves: of 180,000 places where programs part words,
 * 7 look so. Only where a file doesn't tell its own hyphens from typed ones is it asked.
 */
const HYPHENED = [
  '(?:pre|post|pré|pós|пре|пост)-(?:test|тест).*',
  // English
  '(?:open|drop|sign|old|never|grown|look|easy|twenty|thirty|forty|fifty|sixty|seventy|eighty|ninety)-(?!ba|theless).{4,}',
  '(?:part|first|real|full|last|second)-time',
  '(?:mother|father|sister|brother|daughter|son)-in',
  '(?!under|over|inter).{4,}-(?:friendly|specific|fashioned|ended|consuming|making|based|oriented|related|known|aged|year|olds?|free)',
  '(?:self|ready|well|custom|home|hand)-made',
  '(?:follow|sign|start|grown|warm|wrap|opt|check)-(?:ups?|outs?|ins?)',
  // In several
  'e-mails?',
  'co-(?:research|design|cr[eé]|constr|concep|found|work|auth|develop).*',
  'ex-[bdfgjlmnrvz].*',
  // French
  '(?:peut|rendez|demi|petits?|vingt|trente|quarante|cinquante|soixante|quatre|après|libre|savoir|quelques|ceux|celles|celui|celle|soi|vis|bien|week|plate|là|porte)-(?:être|vous|heures?|déjeuner|enfants|vingts?|midi|service|faire|unes|uns|ci|là|disant|end|formes?|bas|monnaie|un|deux|trois|quatre|cinq|six|sept|huit|neuf|dix|onze|douze|treize|quatorze|quinze|seize)',
  '(?:lui|elle|elles|eux|moi|soi|vous|nous|toi)-mêmes?',
  'grands?-(?:mères?|pères?|parents|chose)',
  'ci-(?:dessous|dessus|joint|après|contre)',
  '.+(?:[tz]-(?:ils?|elles?|vous|nous|on|moi|ce)|s-moi)',
  '(?!voi|de).+-là',
  // Portuguese
  '(?:segunda|terça|quarta|quinta|sexta)s?-feiras?',
  '(?:recém|guarda|bem|palavra|código)-.{4,}',
  '.+[umríe]-lhes?',
  '.+[áéíêô]-l[oa]s?',
  '.+(?:[aeiou]m|.ou)-se',
  // Italian, Spanish, Romanian, Greek
  '(?:qualità|rapporto|coste|franco|socio|într|dintr|printr|româno|ελληνο)-.+',
  '(?:ne|le|[ismvl])-(?:am|ai|au?|ar|aș|ați)',
  // Scandinavian and Finnish
  '(?:dansk|norsk|svensk|finsk|tysk|engelsk|suomalais|ruotsalais|saksalais|linja|ikä)-.{5,}',
  // Slavic, and others that join two adjectives so
  '.+(?:sko|cko|cz[nr]o|ально|сько|ско|цько|цко|ічно|ично|ně|[áéíóú]\\p{L}{1,2}ico)-(?!ст|хоз|госп|систем|нал|ван|wan|ści|znacz).{6,}',
  // Russian and Ukrainian
  '(?:интернет|інтернет|онлайн|компакт|медиа|медіа|кое|колл|кол|будь|веб)-(?!те$).+',
  '.+-(?:либо|нибудь|небудь|таки)',
  '(?:что|кто|как|где|куда|когда|почему|каки?[аоехмй]+|чего|кого|кому|чему|чем|кем)-то',
  'по-(?:другому|разному|моему|своему|новому|прежнему|іншому|різному|своєму|русски|английски)',
  'из-(?:за|под)',
  'во-(?:первых|вторых|третьих)',
  // Hungarian
  '(?:magyar|német|angol|egyszer|kétszer|olykor)-.{4,}',
]

const WORDS = new RegExp(`^(?:${HYPHENED.join('|')})$`, 'iu')

export const isHyphened = (start: string, end: string): boolean =>
  (FIRST_HALF.test(start) && !ENDING.test(end)) || WORDS.test(`${start}-${end}`)
