import { setTimeout as wait } from 'node:timers/promises'
import { createChain } from '../base/chain'
import { heldBefore } from '../base/held-before'
import { basename } from '../base/text'
import { beganAt } from '../kernel/history/entry-id'
import { OvertakenError } from '../kernel/model/errors'
import type { TeamHost } from '../kernel/neighbours'
import { APP_FOLDER } from '../kernel/workspace-path'
import { whileNobodyWrites } from '../kernel/writing-lock'
import { sha256 } from '../system/hash'
import { readSmallText } from './drive/small-text'
import { mergeKind } from './merge/merge-kind'
import { mergeWork } from './merge/merge-work'

/** How long a program may take from reading a file to writing it, where nobody tells what it does. */
const LATE_MS = 10_000
/** A request to an agent that was interrupted never ends. */
const LONGEST_REQUEST_MS = 10 * 60_000
/** Some programs write a file piece by piece. */
const WHOLE_MS = 200
const MOST_VERSIONS = 12

type Host = Pick<TeamHost, 'root' | 'history' | 'stateDir' | 'files'> & { drive: string | null }

/**
 * A program that read a file, and writes it after somebody saved more there, takes out what it never
 * saw. The History has both: what was saved, and what the file held before. So its change is made to
 * what stands there now. Gives the end of the look.
 */
export function lateWrites({ root, history, stateDir, files, drive }: Host) {
  const looks = createChain()

  /** What whoever wrote the text may have begun with, and last what it took the place of. */
  async function versionsBefore(path: string, text: string): Promise<string[]> {
    const run = await history.latestAgentRun()
    const began = run && !run.ended ? beganAt(run.id) : 0
    const now = Date.now()
    // What was there when the agent was asked, it could read.
    const since = began > now - LONGEST_REQUEST_MS ? began : now - LATE_MS
    const seen = await history.lately(path, since)
    const known = seen.at(-1)?.hash === sha256(text) ? seen.pop() : undefined
    // The app and its tool look once more before they write, and a drive puts ours beside what it brings.
    if (known ? known.actor !== 'agent' : drive) return []
    const first = known
      ? seen.findLastIndex(({ entry }) => entry === known.entry)
      : seen.findIndex(({ at }) => at >= since)
    if (first < 0) return []
    const hashes = seen.slice(known ? first : Math.max(0, first - 1)).map(({ hash }) => hash)
    if (hashes.at(-1) === null) return []
    const versions = hashes.filter((hash, at) => hash !== null && hash !== hashes[at + 1])
    const texts = versions.slice(-MOST_VERSIONS).map(async (hash) => history.blob(hash!))
    return (await Promise.all(texts)).map((bytes) => Buffer.from(bytes).toString())
  }

  async function look(path: string): Promise<void> {
    const read = () => readSmallText(root, path)
    // In the middle of a change of ours, the History doesn't know it yet.
    const { text, versions } = await whileNobodyWrites(await stateDir(), path, async () => {
      const text = await read()
      return { text, versions: text ? await versionsBefore(path, text) : [] }
    })
    const ours = versions.at(-1)
    if (!text || ours === undefined) return
    const start = heldBefore(text, versions)
    const isCut = start !== text && start.startsWith(text)
    if (start === ours || isCut) return
    await wait(WHOLE_MS)
    if ((await read()) !== text) return // which brings another look
    const sides = [path, start, ours, text] as const
    const { conflicts } = await mergeWork('mergeText', ...sides)
    const picks = Object.fromEntries(
      conflicts.map(({ key, prose }) => [key, prose ? ('both' as const) : ('ours' as const)]),
    )
    const merged = await mergeWork('mergeText', ...sides, picks)
    if (merged.text === text) return
    const label = `Keep what was written in ${basename(path)}`
    await history.action({ actor: 'you', owner: 'app', label }, () =>
      files.writeFile(path, merged.text, { over: text }),
    )
  }

  return (paths: readonly string[]): Promise<void> =>
    looks.run(async () => {
      for (const path of paths) {
        if (!mergeKind(path) || path.startsWith(`${APP_FOLDER}/`)) continue
        await look(path).catch((problem) => {
          if (!(problem instanceof OvertakenError)) throw problem
        })
      }
    })
}
