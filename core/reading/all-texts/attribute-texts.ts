import { decode } from '../../base/character-references'
import { type XmlPiece, xmlAttributes } from '../../base/xml'
import type { FoundTexts } from './found-texts'

const listed = (names: string): string[] => names.split(' ')

export const LINKS = 'in the links'
export const DESCRIPTIONS = 'in the descriptions of pictures'
const NAMES = 'in the names of its parts'
const SHEET_NAMES = 'in the names of its sheets'

/** Attributes that hold somebody's words, with the place that they stand in. */
const WRITTEN = new Map<string, string | null>([
  ...listed('alt descr title').map((name): [string, string] => [name, DESCRIPTIONS]),
  ...listed('href Target tooltip url').map((name): [string, string] => [name, LINKS]),
  ...listed(
    'display string value string-value date-value formula condition prompt promptTitle error errorTitle displayText helpText statusText comment content',
  ).map((name): [string, null] => [name, null]),
])
/** Attributes that name whoever wrote something, with their elements where others have them, too. */
const AUTHORS = /^(?:\S+ (?:author|userName)|person displayName|(?:cmAuthor|author) name)$/

/** Elements that people name; those of fonts, styles and colours have names, too. */
const NAMED = new Set(
  listed(
    'sheet table definedName named-range database-range tableColumn cacheField dataField pivotField scenario customWorkbookView connection property user-defined docVar bookmark bookmarkStart bookmark-start reference-mark section custShow cSld page frame cNvPr docPr',
  ),
)
/** Elements whose one attribute, `val` or `v`, holds somebody's words. */
const VALUED = new Set(
  listed(
    'alias tag docVar listEntry default helpText statusText query connectString s n d filter customFilter inputCells tblCaption tblDescription',
  ),
)

/** What a field is made from, without its first word: that says of which kind it is, as `PAGE` does. */
export const fieldWords = (field: string): string => field.replace(/^\s*\S+/, '')

/** Programs note where a file lay, which begins with whose machine it was. */
const HOME = /^(?:file:\/*)?(?:[A-Z]:)?[\\/]Users[\\/][^\\/]+/i

export type Tag = Exclude<XmlPiece, { kind: 'text' }>

/** The words that people wrote into an element's attributes. */
export function addAttributeTexts(
  found: FoundTexts,
  { name, attributes }: Tag,
  place: string,
): void {
  // Files name their own parts, too.
  const isOwnPart = name === 'Relationship' && !attributes.includes('External')
  if (isOwnPart || !attributes.includes('=')) return
  for (const attribute of xmlAttributes(attributes)) {
    const { name: key } = attribute
    const isName = key === 'name'
    if (AUTHORS.test(`${name} ${key}`)) found.addAuthor(place, decode(attribute.value))
    else if (key === 'instr') found.add(LINKS, fieldWords(decode(attribute.value)))
    else if (isName && NAMED.has(name))
      found.add(name === 'sheet' ? SHEET_NAMES : NAMES, decode(attribute.value))
    else if (/^v(?:al)?$/.test(key) && VALUED.has(name)) found.add(place, decode(attribute.value))
    else {
      const written = WRITTEN.get(key)
      const text = () => decode(attribute.value).replace(HOME, '')
      if (written !== undefined) found.add(written ?? place, text())
    }
  }
}
