import { AGENTS_FILE, blockIn, withBlock } from '../../../skills/model/agent-block'
import { isOfNewerRelease, parseRecord, SKILLS_RECORD } from '../../../skills/model/skills-record'
import { sha256 } from '../../../system/hash'
import { utf8OrNull } from '../../../system/text-file'
import { readBlobs } from '../read-blobs'
import type { Repository } from '../repository'
import type { Trees } from './align-folders'
import { orFail, treeFiles, treeOf } from './changed-files'
import { blobOf } from './record-folders'

/** Every file of a side by its path. */
type Files = Map<string, string>

/**
 * The same trees, but both sides have the newer release's texts for agents. Two apps that were
 * updated since the last pull have each written their own, and nobody should have to pick between
 * words that are neither's. What somebody edited stays theirs.
 */
export async function newestTexts(repo: Repository, trees: Trees): Promise<Trees> {
  const [base, ours, theirs] = [
    await treeFiles(repo, trees.base),
    await treeFiles(repo, trees.ours),
    await treeFiles(repo, trees.theirs),
  ]
  const renewed = new Set<Files>()
  for (const [path, version] of ours) {
    if (!`/${path}`.endsWith(`/${SKILLS_RECORD}`)) continue
    const versions = new Set([base.get(path), version, theirs.get(path)])
    if (versions.size < 3 || !theirs.has(path)) continue // at most one app was updated
    const older = await renewOlder(repo, path.slice(0, -SKILLS_RECORD.length), ours, theirs)
    if (older) renewed.add(older)
  }
  const tree = async (files: Files, before: string) =>
    renewed.has(files) ? treeOf(repo, files) : before
  return { ...trees, ours: await tree(ours, trees.ours), theirs: await tree(theirs, trees.theirs) }
}

/** Brings one Workspace's texts up to date in the older side, and says which that is. */
async function renewOlder(
  repo: Repository,
  folder: string,
  ours: Files,
  theirs: Files,
): Promise<Files | null> {
  const textOf = async (files: Files, path: string) => {
    const blob = blobOf(files.get(folder + path) ?? '')
    const found = blob && (await readBlobs(repo, [blob])).get(blob)
    return found ? utf8OrNull(found) : null
  }
  const [our, their] = [
    parseRecord(await textOf(ours, SKILLS_RECORD)),
    parseRecord(await textOf(theirs, SKILLS_RECORD)),
  ]
  if (our.release === their.release) return null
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
  return older
}
