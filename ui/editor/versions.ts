import { HELD_TOGETHER } from '../../core/base/join/breaks'
import type { Clash } from '../../core/base/join/join-prose'
import { isProse, joinText } from '../../core/base/join/join-text'
import { ID_COMMENT } from '../../core/base/line-id'

/** What becomes of a file where its editor and somebody else changed the same words. */
export interface Versions {
  /** For the editor: what is typed there stays. */
  shown: string
  /** For the file: theirs stays. */
  file: string
  /** What both go on from, so that the same is asked again. */
  base: string
  /** What nobody has chosen from yet. */
  open: Clash[]
}

export function versions(
  path: string,
  sides: { base: string; typed: string; saved: string },
  choose: (clash: Clash) => string | undefined = () => undefined,
): Versions {
  const { base, typed, saved } = sides
  if (base === saved) return { shown: typed, file: typed, base: typed, open: [] }
  const { clashes: asked } = joinText(path, base, typed, saved)
  const sentences = isProse(path) ? asked : []
  const ours = sentences.reduce((text, { ours }) => asOneSentence(text, ours), typed)
  const theirs = sentences.reduce((text, { theirs }) => asOneSentence(text, theirs), saved)
  const joinWith = (otherwise: (clash: Clash, old: string) => string) => {
    const joined = joinText(path, base, ours, theirs, (clash, old) => {
      return choose(inWords(clash)) ?? otherwise(clash, old)
    })
    return { value: parted(joined.value), clashes: joined.clashes.map(inWords) }
  }
  const { value: shown, clashes } = joinWith(({ ours }) => ours)
  const open = clashes.filter((clash) => choose(clash) === undefined)
  if (open.length === 0) return { shown, file: shown, base: shown, open }
  return {
    shown,
    file: joinWith(({ theirs }) => theirs).value,
    base: joinWith((_clash, old) => old).value,
    open,
  }
}

/**
 * Whoever goes on in a line that is asked about would have the next sentence put behind the other's
 * words: from `words` on, the line is one.
 */
function asOneSentence(text: string, words: string): string {
  const from = words ? text.indexOf(words) : -1
  if (from < 0) return text
  // The comment that names a research question is none of its words.
  const rest = text.slice(from + words.length)
  const to = from + words.length + rest.search(LINE_END)
  return text.slice(0, from) + text.slice(from, to).replaceAll(' ', HELD_TOGETHER) + text.slice(to)
}

/** With the comment there, and the blanks before it. */
const LINE_END = RegExp(`[ \\t]*(?:${ID_COMMENT.source})?[ \\t]*(?:\\n|$)`)

const parted = (text: string): string => text.replaceAll(HELD_TOGETHER, ' ')
const inWords = ({ ours, theirs }: Clash): Clash => ({ ours: parted(ours), theirs: parted(theirs) })
