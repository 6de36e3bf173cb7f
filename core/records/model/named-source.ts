import { escapeRegExp } from '../../base/text'

const CITED = /\s*\[\[[^[\]\n]*\]\]/g
/** Where a sentence, a paragraph or an item of a list ends. */
const END = /[.!?]["”’')\]*_]*(?=\s)|[。！？]|\n\s*(?=\n|[-*+#>|]|\d+[.)])/g
const ENDS = /[.!?。！？]["”’')\]*_]*$/

const LONGEST = 2000

/** The sentence that a citation from `start` to `end` is for: behind a full stop, the one before. */
function sentenceOf(text: string, start: number, end: number): string {
  const before = text
    .slice(Math.max(0, start - LONGEST), start)
    .replace(CITED, '')
    .trimEnd()
  const isBehind = ENDS.test(before)
  const said = isBehind ? before.replace(ENDS, '') : before
  const from = [...said.matchAll(END)].at(-1)
  const own = said.slice(from ? from.index + from[0].length : 0)
  return isBehind ? own : own + text.slice(end, end + LONGEST).split(END)[0]!
}

/** `S04 was promised two months` says itself whose words it goes by. */
export function isNamedThere(who: string, text: string, start: number, end: number): boolean {
  const sentence = sentenceOf(text, start, end)
  return who
    .split(', ')
    .every((each) =>
      new RegExp(`(?<![\\p{L}\\p{N}])${escapeRegExp(each)}(?![\\p{L}\\p{N}])`, 'u').test(sentence),
    )
}
