/** Letters that are no others with a mark, as names of options write them: `sjaelden`, `khong_dong_y` */
const PLAIN: Readonly<Record<string, string>> = {
  đ: 'd',
  ł: 'l',
  ø: 'o',
  ß: 'ss',
  æ: 'ae',
  œ: 'oe',
  ı: 'i',
}

/**
 * `Satisfait(e)` and `satisfaite` are one point, so are `I agree` and `Agree`; `Teils, teils` has a comma of its
 * own, `Hverken/eller` a slash, and `kadang-kadang` a hyphen.
 */
export const pointOf = (answer: string): string =>
  answer
    .toLowerCase()
    .normalize('NFD')
    .replace(/\p{M}|,|\([aeo]\)|[·/][aeo]\b/gu, '')
    .replace(/(?<=\p{L}{3})[/-](?=\p{L}{3})/gu, ' ')
    .replace(/[’‘]/g, "'")
    .replace(/[–—]/g, '-')
    .replace(/[đłøßæœı]/g, (letter) => PLAIN[letter]!)
    .replace(/^(?:i|ich) (?=\p{L})/u, '')
    .replace(/(fait|tant|llent|mauvais|content)e\b/g, '$1')
    .replace(/\b(bon|moyen)ne\b/g, '$1')

/** One way to write a point: what stands before and behind its word. */
export interface PointWay {
  before: string
  after: string
  place: number
}

/** `~` stands for the word. */
export function wayOf(written: string, place: number): PointWay {
  const [before = '', after = ''] = pointOf(written).split('~')
  return { before, after, place }
}

/** What stands for `~` when the answer is written this way; empty for "very" alone. */
export function wordIn(answer: string, { before, after }: PointWay): string | null {
  if (answer === `${before}${after}`.trim()) return ''
  const isIt =
    answer.length > before.length + after.length &&
    answer.startsWith(before) &&
    answer.endsWith(after)
  return isIt ? answer.slice(before.length, answer.length - after.length) : null
}
