import { decode } from '../../../base/character-references'
import { withoutWordBreaks, withWindowsSigns } from '../../foreign-text'

/** From U+00A1 on. Browsers know these without their semicolon, too. */
const LATIN1 =
  'iexcl cent pound curren yen brvbar sect uml copy ordf laquo not shy reg macr deg plusmn sup2 sup3 acute micro para middot cedil sup1 ordm raquo frac14 frac12 frac34 iquest Agrave Aacute Acirc Atilde Auml Aring AElig Ccedil Egrave Eacute Ecirc Euml Igrave Iacute Icirc Iuml ETH Ntilde Ograve Oacute Ocirc Otilde Ouml times Oslash Ugrave Uacute Ucirc Uuml Yacute THORN szlig agrave aacute acirc atilde auml aring aelig ccedil egrave eacute ecirc euml igrave iacute icirc iuml eth ntilde ograve oacute ocirc otilde ouml divide oslash ugrave uacute ucirc uuml yacute thorn yuml'

/** Many editors write each letter of a Greek page by its name. From U+0391 on; a dash where none is. */
const GREEK =
  'Alpha Beta Gamma Delta Epsilon Zeta Eta Theta Iota Kappa Lambda Mu Nu Xi Omicron Pi Rho - Sigma Tau Upsilon Phi Chi Psi Omega - - - - - - - alpha beta gamma delta epsilon zeta eta theta iota kappa lambda mu nu xi omicron pi rho sigmaf sigma tau upsilon phi chi psi omega - - - - - - - thetasym upsih - - - piv'

/** Of Central Europe and Turkey, from U+0100 on. */
const LATIN_EXTENDED =
  'Amacr amacr Abreve abreve Aogon aogon Cacute cacute Ccirc ccirc Cdot cdot Ccaron ccaron Dcaron dcaron Dstrok dstrok Emacr emacr - - Edot edot Eogon eogon Ecaron ecaron Gcirc gcirc Gbreve gbreve Gdot gdot Gcedil - Hcirc hcirc Hstrok hstrok Itilde itilde Imacr imacr - - Iogon iogon Idot imath IJlig ijlig Jcirc jcirc Kcedil kcedil kgreen Lacute lacute Lcedil lcedil Lcaron lcaron Lmidot lmidot Lstrok lstrok Nacute nacute Ncedil ncedil Ncaron ncaron napos ENG eng Omacr omacr - - Odblac odblac OElig oelig Racute racute Rcedil rcedil Rcaron rcaron Sacute sacute Scirc scirc Scedil scedil Scaron scaron Tcedil tcedil Tcaron tcaron Tstrok tstrok Utilde utilde Umacr umacr Ubreve ubreve Uring uring Udblac udblac Uogon uogon Wcirc wcirc Ycirc ycirc Yuml Zacute zacute Zdot zdot Zcaron zcaron'

const SIGNS =
  'bdquo „ sbquo ‚ lsaquo ‹ rsaquo › dagger † Dagger ‡ permil ‰ prime ′ Prime ″ oline ‾ frasl ⁄ larr ← uarr ↑ rarr → darr ↓ harr ↔ crarr ↵ lArr ⇐ uArr ⇑ rArr ⇒ dArr ⇓ hArr ⇔ minus − ne ≠ le ≤ ge ≥ asymp ≈ sim ∼ cong ≅ equiv ≡ infin ∞ sum ∑ prod ∏ radic √ part ∂ int ∫ Delta Δ nabla ∇ isin ∈ notin ∉ ni ∋ empty ∅ cap ∩ cup ∪ sub ⊂ sup ⊃ sube ⊆ supe ⊇ and ∧ or ∨ forall ∀ exist ∃ there4 ∴ prop ∝ ang ∠ perp ⊥ oplus ⊕ otimes ⊗ sdot ⋅ lowast ∗ lceil ⌈ rceil ⌉ lfloor ⌊ rfloor ⌋ loz ◊ spades ♠ clubs ♣ hearts ♥ diams ♦ star ☆ starf ★ check ✓ cross ✗ fnof ƒ circ ˆ tilde ˜ excl ! num # dollar $ percnt % lpar ( rpar ) ast * plus + comma , period . sol / colon : semi ; equals = quest ? commat @ lbrack [ lsqb [ bsol \\ rbrack ] rsqb ] lowbar _ grave ` lbrace { lcub { verbar | vert | rbrace } rcub } hyphen ‐ dash ‐ horbar ― bullet • lang ⟨ rang ⟩'

const NAMED = new Map<string, string>([
  ['ensp', ' '],
  ['emsp', ' '],
  ['thinsp', ' '],
  ['zwnj', '\u200c'],
  ['zwj', '\u200d'],
])

function addFrom(first: number, names: string): void {
  for (const [at, each] of names.split(' ').entries())
    if (each !== '-') NAMED.set(each, String.fromCodePoint(first + at))
}

addFrom(0xa1, LATIN1)
addFrom(0x391, GREEK)
addFrom(0x100, LATIN_EXTENDED)
const signs = SIGNS.split(' ')
for (let at = 0; at < signs.length; at += 2) NAMED.set(signs[at]!, signs[at + 1]!)

/** Only a blank's name is never part of an address. */
const OPEN_ENDED = RegExp(
  `&(nbsp(?!;)|(?:${LATIN1.replaceAll(' ', '|')}|amp|lt|gt|quot)(?![\\w;=]))`,
  'g',
)

/**
 * Replaces the character references of web pages, whose names tell `&Uuml;` from `&uuml;`, and drops the
 * places where a word may be parted. Old pages count quotes and dashes as Windows does.
 */
export const decodeHtml = (text: string): string =>
  withoutWordBreaks(text.includes('&') ? withWindowsSigns(decode(withNames(text))) : text)

const withNames = (text: string): string =>
  text
    .replace(OPEN_ENDED, '&$1;')
    .replace(/&([a-zA-Z]+\d*);/g, (written, name) => NAMED.get(name) ?? written)

const SPEECH: Record<string, string> = {
  ar: '”“',
  cs: '„“',
  de: '„“',
  el: '«»',
  fr: '«»',
  he: '””',
  it: '«»',
  ja: '「」',
  pl: '„”',
  ru: '«»',
}

/** What browsers write before and behind a `<q>` in a page's language. */
export const speechSigns = (language: string): string =>
  SPEECH[language.slice(0, 2).toLowerCase()] ?? '“”'
