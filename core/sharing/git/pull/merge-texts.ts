import { mkdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { mergeWork } from '../../merge/merge-work'
import { oneOf } from '../../merge/one-of'
import { gitStateFile } from '../git-state'
import { codebookFor } from '../merge-driver'
import { readBlobs } from '../read-blobs'
import type { Repository } from '../repository'
import { orFail } from './changed-files'
import { textIfUtf8 } from './later-edits'
import { otherWays } from './merge-ways'
import { blobOf, type Files } from './record-folders'
import type { Three } from './record-places'

/** What each side has of one file, in the order of the sides. */
export type ThreeVersions = Three<string | undefined>

/** In a common start that was merged itself: a file that waited there is like no later version. */
export const UNSETTLED = `100644 ${'0'.repeat(40)}`

/** A larger text waits for a pick, and so do all that come after so many bytes. */
const LARGEST = 20 * 1024 * 1024
const MOST_BYTES = 200 * 1024 * 1024

const isFile = (version: string | undefined): boolean => !version || version.startsWith('100')

/** What at most one side changed; null where both did. */
const changedByOne = ([old, our, their]: readonly (string | undefined)[]): string | null =>
  (our === their || their === old ? our : our === old ? their : null) ?? null

/** Whether it is a program: each side may change that and not a word. */
function modeOf(versions: ThreeVersions): string {
  const modes = versions.map((version) => version?.slice(0, version.indexOf(' ')))
  return changedByOne(modes) ?? modes[1]!
}

/** Merges the texts among files that both sides changed; what can't be merged is left out. */
export async function mergeTexts(
  repo: Repository,
  both: ReadonlyMap<string, ThreeVersions>,
  sides: Three<Files>,
): Promise<Map<string, string>> {
  const merged = new Map<string, string>()
  const asked: [path: string, versions: ThreeVersions][] = []
  for (const [path, versions] of both) {
    if (!versions[1] || !versions[2] || !versions.every(isFile)) continue
    const blob = changedByOne(versions.map((version) => version && blobOf(version)))
    if (blob) merged.set(path, `${modeOf(versions)} ${blob}`)
    else asked.push([path, versions])
  }
  if (asked.length === 0) return merged
  const ways = await otherWays(
    repo,
    asked.map(([path]) => path),
  )
  const codebooksOf = (path: string) => sides.slice(1).map((side) => side.get(codebookFor(path)))
  const wanted = asked.flatMap(([path, versions]) => [...versions, ...codebooksOf(path)])
  const blobs = await readBlobs(repo, await smallOnes(repo, wanted))
  const textOf = (version: string | undefined) =>
    version ? textIfUtf8(blobs.get(blobOf(version))) : null

  const texts = new Map<string, string>()
  for (const [path, versions] of asked) {
    const way = ways.get(path)
    const [old, our, their] = versions.map(textOf) as [string | null, string | null, string | null]
    const isStartUnread = old === null && versions[0] !== undefined && versions[0] !== UNSETTLED
    if (way === 'not' || our === null || their === null || isStartUnread) continue
    const onlyOne = oneOf(...codebooksOf(path).map((codebook) => textOf(codebook) ?? ''))
    const merge = (picks = {}) => mergeWork('mergeText', path, old, our, their, picks, onlyOne)
    const found = await merge()
    const all = found.conflicts.map(({ key }) => [key, 'both'])
    const whole = found.open > 0 && way === 'both' ? await merge(Object.fromEntries(all)) : found
    if (whole.open === 0) texts.set(path, whole.text)
  }
  for (const [path, blob] of await writeTexts(repo, texts))
    merged.set(path, `${modeOf(both.get(path)!)} ${blob}`)
  return merged
}

/** The versions that are read, by their ids. */
async function smallOnes(
  repo: Repository,
  versions: readonly (string | undefined)[],
): Promise<string[]> {
  const ids = new Set(versions.flatMap((version) => (version ? [blobOf(version)] : [])))
  const input = [...ids].map((id) => `${id}\n`).join('')
  const { out } = await orFail(repo.git(['cat-file', '--batch-check'], { input }))
  let left = MOST_BYTES
  return out.split('\n').flatMap((line) => {
    const [id = '', type, size] = line.split(' ')
    if (type !== 'blob' || Number(size) > LARGEST || Number(size) > left) return []
    left -= Number(size)
    return [id]
  })
}

/** Hands texts to git, and gives the id of each. */
export async function writeTexts(
  repo: Repository,
  texts: ReadonlyMap<string, string>,
): Promise<[path: string, blob: string][]> {
  if (texts.size === 0) return []
  const folder = await gitStateFile(repo, 'quillmoor-texts')
  try {
    await rm(folder, { recursive: true, force: true })
    await mkdir(folder)
    const files = [...texts.values()].map((text, n) => ({ file: join(folder, `${n}`), text }))
    for (const { file, text } of files) await writeFile(file, text)
    const input = files.map(({ file }) => `${file}\n`).join('')
    const asked = ['hash-object', '-w', '--no-filters', '--stdin-paths']
    const ids = (await orFail(repo.git(asked, { input }))).out.trim().split('\n')
    return [...texts.keys()].map((path, n) => [path, ids[n]!])
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}
