import { sha256 } from '../../system/hash'
import type { HeldText } from '../merge/known-start'
import { heldOf } from '../merge/origins'
import type { ConflictHost } from './conflict-host'
import { shortOf } from './origin-lines'
import type { SeenVersions } from './seen-versions'

/** An hour of typing makes hundreds, one with each save. */
const MOST_TEXTS = 100

/** What is known here of where the texts of a file and its copy came from, the oldest first. */
export async function heldTexts(
  { history, origins }: Pick<ConflictHost, 'history' | 'origins'>,
  seen: SeenVersions,
  path: string,
  ...sides: string[]
): Promise<HeldText[]> {
  const versions = await seen.list(path)
  const now = sides.map((text) => ({ hash: sha256(text), at: Date.now() }))
  const past = await origins.past([...versions, ...now])
  const texts = new Map(now.map(({ hash }, at) => [shortOf(hash), sides[at]!]))
  const noted = new Map(versions.map(({ hash }) => [shortOf(hash), hash]))
  const kept = origins.kept()
  for (const { hash } of past.toReversed()) {
    if (texts.size >= MOST_TEXTS) break
    if (texts.has(hash)) continue
    const [inSeen, inHistory] = [noted.get(hash), kept.get(hash)]
    const text =
      (inSeen && (await seen.text(path, inSeen))) ??
      (inHistory && (await history.blob(inHistory).then(String, () => null)))
    if (typeof text === 'string') texts.set(hash, text)
  }
  return heldOf(past, texts)
}
