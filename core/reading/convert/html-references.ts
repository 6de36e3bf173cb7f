/*
 * Turns the character references of HTML into signs. Two lists of names become one case-sensitive
 * map when the module loads; decodeHtml looks names up there first, then hands the text to the
 * shared decode, with unknown names left as they were written. Text without an ampersand skips
 * both steps.
 */
import { decode } from '../../base/character-references'

/** From U+00A1 on. */
const LATIN1 =
  'iexcl cent pound curren yen brvbar sect uml copy ordf laquo not shy reg macr deg plusmn sup2 sup3 acute micro para middot cedil sup1 ordm raquo frac14 frac12 frac34 iquest Agrave Aacute Acirc Atilde Auml Aring AElig Ccedil Egrave Eacute Ecirc Euml Igrave Iacute Icirc Iuml ETH Ntilde Ograve Oacute Ocirc Otilde Ouml times Oslash Ugrave Uacute Ucirc Uuml Yacute THORN szlig agrave aacute acirc atilde auml aring aelig ccedil egrave eacute ecirc euml igrave iacute icirc iuml eth ntilde ograve oacute ocirc otilde ouml divide oslash ugrave uacute ucirc uuml yacute thorn yuml'

/**
 * Names and signs take turns, parted by one blank each: a missing sign would shift all pairs
 * behind it.
 */
const SIGNS =
  'OElig Œ oelig œ Scaron Š scaron š Yuml Ÿ bdquo „ sbquo ‚ lsaquo ‹ rsaquo › dagger † permil ‰ larr ← uarr ↑ rarr → darr ↓ harr ↔ lArr ⇐ rArr ⇒ hArr ⇔ minus − ne ≠ le ≤ ge ≥ asymp ≈ infin ∞ check ✓ cross ✗'

const signs = SIGNS.split(' ')
/**
 * For LATIN1 the place gives the sign: "copy" at 8 is U+00A9.
 */
const NAMED = new Map<string, string>([
  ...LATIN1.split(' ').map((name, at): [string, string] => [name, String.fromCodePoint(0xa1 + at)]),
  ...signs.flatMap((name, at): [string, string][] => (at % 2 ? [] : [[name, signs[at + 1]!]])),
  ['ensp', ' '],
  ['emsp', ' '],
  ['thinsp', ' '],
])

/**
 * Dropped after decoding, so that a written `&shy;` goes too.
 */
const INVISIBLE = /[\u00ad\u200b]/g

/**
 * Replaces the character references of web pages, whose names tell `&Uuml;` from
 * `&uuml;`, and drops the places where a word may be parted.
 */
export const decodeHtml = (text: string): string =>
  (text.includes('&')
    ? decode(text.replace(/&([a-zA-Z]+\d*);/g, (written, name) => NAMED.get(name) ?? written))
    : text
  ).replace(INVISIBLE, '')
