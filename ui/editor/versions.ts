import type { Clash } from '../../core/base/join/join-prose'
import { joinText } from '../../core/base/join/join-text'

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
  const joinWith = (otherwise: (clash: Clash, old: string) => string) =>
    joinText(path, base, typed, saved, (clash, old) => choose(clash) ?? otherwise(clash, old))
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
