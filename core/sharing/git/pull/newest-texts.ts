import { AGENTS_FILE, blockIn, withBlock } from '../../../skills/model/agent-block'
import { isOfNewerRelease, parseRecord, SKILLS_RECORD } from '../../../skills/model/skills-record'
import { sha256 } from '../../../system/hash'
import { utf8OrNull } from '../../../system/text-file'
import { readBlobs } from '../read-blobs'
import type { Repository } from '../repository'
import { orFail } from './changed-files'
import { blobOf, type Files } from './record-folders'
import type { Three } from './record-places'

/**
 * The same sides, but both have the newer release's texts for agents. Two apps that were updated
 * since the last pull have each written their own, and nobody should have to pick between words that
 * are neither's. What somebody edited stays theirs.
 */
export async function newestTexts(
  repo: Repository,
  [base, our, their]: Three<Files>,
): Promise<Three<Files>> {
  const [ours, theirs] = [new Map(our), new Map(their)]
  for (const [path, version] of our) {
    if (!`/${path}`.endsWith(`/${SKILLS_RECORD}`)) continue
    const versions = new Set([base.get(path), version, theirs.get(path)])
    if (versions.size < 3 || !theirs.has(path)) continue // at most one app was updated
    await renewOlder(repo, path.slice(0, -SKILLS_RECORD.length), ours, theirs)
  }
  return [base, ours, theirs]
}

/** Brings one Workspace's texts up to date in the older side. */
async function renewOlder(
  repo: Repository,
  folder: string,
  ours: Map<string, string>,
  theirs: Map<string, string>,
): Promise<void> {
  const textOf = async (files: Files, path: string) => {
    const blob = blobOf(files.get(folder + path) ?? '')
    const found = blob && (await readBlobs(repo, [blob])).get(blob)
    return found ? utf8OrNull(found) : null
  }
  const [our, their] = [
    parseRecord(await textOf(ours, SKILLS_RECORD)),
    parseRecord(await textOf(theirs, SKILLS_RECORD)),
  ]
  if (our.release === their.release) return
  const isOurs = isOfNewerRelease(their, `${our.release}`)
  const [older, newer, record] = isOurs ? [ours, theirs, our] : [theirs, ours, their]
  const take = (path: string) => {
    const version = newer.get(folder + path)
    if (version) older.set(folder + path, version)
  }

  for (const [skill, digest] of record.versions) {
    const path = `skills/${skill}/SKILL.md`
    const text = await textOf(older, path)
    if (text !== null && sha256(text) === digest) take(path)
  }
  const block = blockIn((await textOf(newer, AGENTS_FILE)) ?? '')
  const text = block && withBlock((await textOf(older, AGENTS_FILE)) ?? '', block)
  if (text) {
    const written = await orFail(repo.git(['hash-object', '-w', '--stdin'], { input: text }))
    const [mode] = older.get(folder + AGENTS_FILE)!.split(' ')
    older.set(folder + AGENTS_FILE, `${mode} ${written.out.trim()}`)
  }
  take(SKILLS_RECORD)
}
