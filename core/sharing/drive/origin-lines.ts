import { basename, inOneForm } from '../../base/text'
import { sha256 } from '../../system/hash'
import type { Said } from '../merge/origins'

/** Versions are told apart by as much of their hashes. */
const SIGNS = 16

export const shortOf = (hash: string): string => hash.slice(0, SIGNS)

export const NO_TEXT = shortOf(sha256(''))

/** Says in which file a version was written, without its name. */
export const fileMark = (path: string, hash: string): string =>
  sha256(`${inOneForm(basename(path))} ${shortOf(hash)}`)

/** A time, a version's hash, and those of the versions it was written over or merged from. */
export const lineOf = ({ hash, from, at, isSeen }: Said): string =>
  [at.toString(36), ...[hash, ...from].map(shortOf), ...(isSeen ? ['seen'] : [])].join(' ')

/** Half a line, which a drive may bring, says nothing. */
const LINES = /^([0-9a-z]{8,9}) ([0-9a-f]{16})((?: [0-9a-f]{16})*)( seen)?$/gm

/** By version. */
export function saidInLines(text: string): Map<string, Said[]> {
  const all = new Map<string, Said[]>()
  for (const [, at, hash, from, isSeen] of text.matchAll(LINES)) {
    const said: Said = {
      hash: hash!,
      from: from!.split(' ').slice(1),
      at: Number.parseInt(at!, 36),
      ...(isSeen && { isSeen: true }),
    }
    const known = all.get(said.hash)
    if (known) known.push(said)
    else all.set(said.hash, [said])
  }
  return all
}
