/*
 * Recognises RTF by its first bytes and sorts its words by place in one pass over the tokens. A
 * stack holds the outer groups while `group` is the current one, and commands such as `footnote`
 * give it a place and a text of its own. Other groups share the text object of the group around
 * them, so a bold word stays within its sentence. When a group with its own text closes, that text
 * goes to `found`, or is dropped if its place is null.
 */
import { fieldWords, LINKS } from './attribute-texts'
import type { FoundTexts } from './found-texts'

export const isRtf = (start: Uint8Array): boolean =>
  Buffer.from(start.subarray(0, 5)).toString('latin1') === '{\\rtf'

/** Groups whose texts stand in a place of their own. */
const PLACES = new Map([
  ...['header', 'headerl', 'headerr', 'headerf'].map((name) => [name, 'in the header'] as const),
  ...['footer', 'footerl', 'footerr', 'footerf'].map((name) => [name, 'in the footer'] as const),
  ...'title subject keywords doccomm manager company category propname staticval'
    .split(' ')
    .map((name) => [name, 'in the properties'] as const),
  ['footnote', 'in the footnotes'],
  ['annotation', 'in the comments'],
  ['fldinst', LINKS],
  ['shptxt', 'in the text boxes'],
])
const AUTHORS = new Map([
  ['author', 'in the properties'],
  ['operator', 'in the properties'],
  ['atnauthor', 'in the comments'],
])
const NOT_WRITTEN = new Set(
  'fonttbl colortbl stylesheet pict themedata listtable listoverridetable revtbl creatim revtim printim buptim atnid atndate objdata'.split(
    ' ',
  ),
)
const SIGNS = new Map([
  ...['par', 'line', 'cell', 'row', 'sect', 'page'].map((name) => [name, '\n'] as const),
  ['tab', ' '],
  ['emdash', '—'],
  ['endash', '–'],
  ['lquote', '‘'],
  ['rquote', '’'],
  ['ldblquote', '“'],
  ['rdblquote', '”'],
])

/**
 * A command swallows one space after it, which only ends its name. Line breaks match without a
 * capture and so add nothing. Each match has to begin where the last one ended.
 */
const TOKEN = /\\([a-z]+)(-?\d+)? ?|\\'([\da-f]{2})|\\([^a-z])|([{}])|([^\\{}\r\n]+)|[\r\n]+|\\$/giy

interface Group {
  place: string | null
  isAuthor: boolean
  /** What a group within the text adds to. */
  text: { written: string }
  /** So many signs after one in Unicode are for older programs. */
  spare: number
}

/** What stands in an RTF file between its commands. */
export function addRtfTexts(found: FoundTexts, bytes: Uint8Array): void {
  const rtf = Buffer.from(bytes).toString('latin1')
  // `\ansicpg1251` gives windows-1251; a number that doesn't begin with 125, such as 932, falls
  // back to 1252.
  const decoder = new TextDecoder(`windows-${/\\ansicpg(125\d)/.exec(rtf)?.[1] ?? '1252'}`)
  const groups: Group[] = []
  let group: Group = { place: 'in the text', isAuthor: false, text: { written: '' }, spare: 1 }
  let left = 0
  const write = (text: string) => {
    // With `left` at 1, `?abc` writes `abc`; with 3, `ab` writes nothing and leaves 1 for the next
    // piece.
    const skipped = Math.min(left, text.length)
    left -= skipped
    group.text.written += text.slice(skipped)
  }
  const end = ({ place, isAuthor, text }: Group) => {
    if (place && isAuthor) found.addAuthor(place, text.written)
    else if (place) found.add(place, place === LINKS ? fieldWords(text.written) : text.written)
  }
  const begin = (place: string | null, isAuthor = false) => {
    // Makes a new object, as the old one may also be on the stack. The last call wins: in
    // `{\*\annotation` the place is first null, then that of comments.
    group = { ...group, place, isAuthor, text: { written: '' } }
  }
  for (const [, command, number, code, sign, brace, text] of rtf.matchAll(TOKEN)) {
    if (brace === '{') groups.push(group)
    else if (brace === '}') {
      const outer = groups.pop() ?? group
      // A group that shares its text has nothing to hand over: its words are already in the outer
      // one.
      if (outer.text !== group.text) end(group)
      group = outer
      left = 0
    } else if (text) write(text)
    else if (code) write(decoder.decode(Buffer.from(code, 'hex')))
    else if (sign === '*') begin(null)
    else if (sign) write({ '~': ' ', _: '-', '-': '' }[sign] ?? sign)
    else if (command === 'u') {
      // RTF writes these numbers with a sign: -3913 & 0xffff is 61623. It bypasses `write`, so
      // that only the substitutes after it are skipped.
      group.text.written += String.fromCharCode(Number(number) & 0xffff)
      left = group.spare
    } else if (command === 'uc') group = { ...group, spare: Number(number) }
    else if (command && NOT_WRITTEN.has(command)) begin(null)
    else if (command && AUTHORS.has(command)) begin(AUTHORS.get(command)!, true)
    else if (command && PLACES.has(command)) begin(PLACES.get(command)!)
    else if (command && SIGNS.has(command)) group.text.written += SIGNS.get(command)!
  }
  // The main text is handed over here, since the outermost group has no brace of its own. Groups
  // that a file cut short leaves open are ended too, innermost first.
  for (const open of [group, ...groups.reverse()]) end(open)
}
