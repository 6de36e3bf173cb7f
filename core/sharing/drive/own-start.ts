import type { History } from '../../kernel/model/history'
import { sha256 } from '../../system/hash'
import { mergeWork } from '../merge/merge-work'

/** An hour of typing is as many versions as saves. */
const MOST_STEPS = 100

/**
 * The latest version that one side was made from on this machine and that the other
 * side still holds all of; null when there is none. What the first side lacks of it,
 * somebody here took out, however little the teammate's Mac is known to have seen.
 */
export async function ownStart(
  history: History,
  path: string,
  ours: string,
  theirs: string,
): Promise<string | null> {
  const madeFrom = await stepsOf(history, path).catch(() => new Map<string, string>())
  const sides = [
    [theirs, ours],
    [ours, theirs],
  ] as const
  for (const [made, other] of sides) {
    let hash = madeFrom.get(sha256(made))
    for (let step = 0; hash && step < MOST_STEPS; step++) {
      const text = await history.blob(hash).then(String, () => null)
      if (text === null) break
      if (await mergeWork('holdsAll', other, text)) return text
      hash = madeFrom.get(hash)
    }
  }
  return null
}

/** Which version each was made from, by their hashes. */
async function stepsOf(history: History, path: string): Promise<Map<string, string>> {
  const madeFrom = new Map<string, string>()
  const entries = await history.list()
  const undone = new Set(entries.map(({ undoes }) => undoes))
  for (const { id, actor, undoes, undoneBy, files } of entries.reverse()) {
    // What was taken back led nowhere, and a drive may change a file while an agent does.
    if (undoes || undoneBy || undone.has(id) || actor === 'agent') continue
    if (!files.some((file) => file.path === path)) continue
    let last: string | null = null
    for (const event of await history.events(id)) {
      if (!('path' in event) || event.path !== path) continue
      const hash: string | null = 'after' in event ? event.after : event.before
      if ('after' in event && hash && last && hash !== last) madeFrom.set(hash, last)
      last = hash
    }
  }
  return madeFrom
}
