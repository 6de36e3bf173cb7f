import { setTimeout as wait } from 'node:timers/promises'
import { createChain } from '../base/chain'
import { inGroups } from '../base/in-groups'
import { isProse, joinText } from '../base/join/join-text'
import { basename } from '../base/text'
import { readYaml } from '../base/yaml'
import { beganAt } from '../kernel/history/entry-id'
import { lookInside } from '../kernel/inside'
import type { VersionAt } from '../kernel/model/history'
import type { MergeConflict, MergePick } from '../kernel/model/team'
import type { TeamHost } from '../kernel/neighbours'
import { APP_FOLDER } from '../kernel/workspace-path'
import { whileNobodyWrites } from '../kernel/writing-lock'
import { sha256 } from '../system/hash'
import { editedVersion } from './announced-edits'
import { readSmallText } from './drive/small-text'
import type { Picks } from './merge/clashes'
import { mergeKind } from './merge/merge-kind'
import { mergeWork } from './merge/merge-work'
import { type OneOf, readOneOf } from './merge/one-of'

/** How long a program may take from reading a file to writing it, where nobody tells what it does. */
const LATE_MS = 10_000
/** A request to an agent that was interrupted never ends. */
const LONGEST_REQUEST_MS = 10 * 60_000
/** Some programs write a file piece by piece: then it looks for a while as if its end had been taken off. */
const WHOLE_MS = 200
const CUT_MS = 1000
const MOST_VERSIONS = 12

type Host = Pick<TeamHost, 'root' | 'history' | 'stateDir' | 'files'> & { drive: string | null }

interface Version {
  text: string
  /** The researcher put it there. */
  isOurs: boolean
}

/**
 * A program that read a file, and writes it after the researcher saved more there, takes out what it
 * never saw. The History has both: what was saved, and what the file held before. So that is saved once
 * more, into what the program wrote. Gives the end of the look.
 */
export function lateWrites({ root, history, stateDir, files, drive }: Host) {
  const looks = createChain()
  /** What a program wrote last that wasn't left so, by path: who writes the very same again means it. */
  const mended = new Map<string, string>()

  /** What was there when an agent was asked, it could read; another program takes a moment. */
  async function couldBeReadSince(now: number): Promise<number> {
    const run = await history.latestAgentRun()
    const isOver = run?.ended && Date.parse(run.ended) < now - LATE_MS
    const began = run && !isOver ? beganAt(run.id) : 0
    return began > now - LONGEST_REQUEST_MS ? began : now - LATE_MS
  }

  /** What whoever wrote the text may have begun with, and last what it took the place of. */
  async function versionsBefore(path: string, text: string, since: number): Promise<Version[]> {
    const seen = [...((await history.lately(since)).get(path) ?? [])]
    // What a save that came too late found there, a program may have written without having seen ours: so
    // may whoever went on from it.
    while (seen.length > 0 && !seen.at(-1)!.isWritten && seen.at(-1)!.actor === 'you') seen.pop()
    const known = seen.at(-1)?.hash === sha256(text) ? seen.pop() : undefined
    // The app and its tool look once more before they write, and a drive puts ours beside what it brings.
    if (known ? known.actor !== 'agent' : drive) return []
    const first = seen.findIndex(({ at }) => at >= since)
    if (first < 0 || seen.at(-1)!.hash === null) return []
    // Before it was made, or while it was deleted, there was nothing to begin with.
    const versions = seen
      .slice(Math.max(0, first - 1))
      .filter(({ hash }) => hash !== null)
      .filter(({ hash }, at, all) => hash !== all[at - 1]?.hash)
    return Promise.all(
      versions.slice(-MOST_VERSIONS).map(async ({ hash, actor, isWritten }) => ({
        text: Buffer.from(await history.blob(hash!)).toString(),
        isOurs: isWritten && actor === 'you',
      })),
    )
  }

  async function look(path: string, since: number): Promise<void> {
    const read = () => readSmallText(root, path)
    // In the middle of a change of ours, the History doesn't know it yet.
    const state = await stateDir()
    const { text, versions } = await whileNobodyWrites(state, path, async () => {
      const text = await read()
      return { text, versions: text ? await versionsBefore(path, text, since) : [] }
    })
    if (!text || versions.length < 2) return
    const texts = versions.map((version) => version.text)
    // Who corrects the very words that were just typed has read them, though the old ones are back.
    const edited = state ? await editedVersion(state, path, text, texts) : -1
    const began = edited < 0 ? await mergeWork('beganWith', path, text, texts) : edited
    const isCut = texts[began] !== text && texts[began]!.startsWith(text)
    const unseen = began + 1
    if (!versions.some(({ isOurs }, at) => isOurs && at >= unseen)) return
    // Somebody is in the middle of it, or it is broken: its values can't be told from ours.
    if (mergeKind(path) === 'yaml' && readYaml(text) === undefined) return
    await wait(isCut ? CUT_MS : WHOLE_MS)
    if ((await read()) !== text) return // which brings another look
    if (mended.get(path) === text || (await wasGit(root, path))) return
    const onlyOne = await readOneOf(root)
    let whole = text
    for (let at = unseen; at < versions.length; at++) {
      if (!versions[at]!.isOurs) continue
      const before = texts[at - 1]!
      // What was saved in the middle of a word, or of a record, is no version to go on from.
      while (versions[at + 1]?.isOurs) at++
      whole = await saveInto([path, before, texts[at]!, whole], onlyOne)
    }
    if (whole === text) return
    const label = `Keep what was written in ${basename(path)}`
    await history.action({ actor: 'you', owner: 'app', label }, () =>
      files.writeFile(path, whole, { over: text }),
    )
    mended.set(path, text)
  }

  /** Where the researcher wrote lately, and now something else stands than was left there. */
  async function mayBeLate(path: string, seen: readonly VersionAt[] = []): Promise<boolean> {
    if (!seen.some(({ actor }) => actor === 'you')) return false
    const last = seen.at(-1)!
    if (last.actor === 'agent' || !last.isWritten) return true
    return last.hash !== sha256((await readSmallText(root, path)) ?? '')
  }

  async function lookAt(paths: readonly string[], changed: number): Promise<void> {
    const texts = paths.filter((path) => mergeKind(path) && !path.startsWith(`${APP_FOLDER}/`))
    if (texts.length === 0) return
    const state = await stateDir()
    // What is being saved will be in the History then, which is read once for a Sync's hundreds of files.
    await inGroups(texts, (path) => whileNobodyWrites(state, path, async () => undefined))
    const since = await couldBeReadSince(changed)
    const seen = await history.lately(since)
    for (const path of texts)
      if (await mayBeLate(path, seen.get(path))) await look(path, since).catch(() => undefined)
  }

  // What can't be mended now stands in the History, and the page has to hear of the change.
  return (paths: readonly string[]): Promise<void> => {
    // A program that writes twenty files anew is as late with the last, though each look takes a moment.
    const changed = Date.now()
    return looks.run(() => lookAt(paths, changed).catch(() => undefined))
  }
}

/** Who goes back to another version by git means it. Git writes its index right after the files. */
async function wasGit(root: string, path: string): Promise<boolean> {
  const [index, file] = await Promise.all(
    ['.git/index', path].map((each) => lookInside(root, each)),
  )
  return Boolean(index && file && index.mtimeMs >= file.mtimeMs)
}

/**
 * What was saved, in what stands there now. Each change is its writer's; where both changed the same
 * words, those of both stay, and of all else the researcher's: a record that they changed is there
 * whole, though the other took it out.
 */
async function saveInto(
  sides: [path: string, before: string, saved: string, now: string],
  onlyOne: OneOf,
): Promise<string> {
  const [path] = sides
  const merge = (picks: Picks = {}) => mergeWork('mergeText', ...sides, picks, onlyOne)
  const { text, conflicts } = await merge()
  if (conflicts.length === 0) return text
  const isRecord = mergeKind(path) === 'yaml'
  if (!isProse(path) && !isRecord) return joinText(...sides).value
  // A record with the lines of both could hardly be read.
  const inWords = conflicts.filter(({ prose }) => !prose || !isRecord)
  return (await merge(Object.fromEntries(inWords.map((each) => [each.key, both(each)])))).text
}

const both = ({ ours, theirs, prose }: MergeConflict): MergePick =>
  prose ? { text: [ours, theirs].filter(Boolean).join('\n\n') } : 'both'
