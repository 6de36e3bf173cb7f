import { lastAnswer } from '../../base/last-answer'
import { dirname } from '../../base/text'
import { STUDIES } from '../../records/model/paths'
import { SESSION_FILE, SESSIONS } from '../../sessions/model/session'
import { quickStat } from '../../system/quick-stat'
import { gitStateFile } from './git-state'
import { ownCommits } from './own-commits'
import { readVersion } from './read-blobs'
import { LITERAL, type Repository } from './repository'
import { complaintOf, piecesOf } from './run-git'

interface DeletedSession {
  by: string
  /** What its file said last. */
  text: string
  /** The Sessions that were there until then, it among them, and say a time of import. */
  beside(imported: string): Promise<string[]>
}

interface Deletion {
  commit: string
  by: string
  /** What the file said last, once somebody has asked; null when the Session is still there. */
  text?: string | null
}

const SESSION_FILES = `:(glob)${STUDIES}/*/${SESSIONS}/*/${SESSION_FILE}`
const deletions = lastAnswer<Map<string, Deletion>>()

/** Those of the folders whose Session a teammate's commit deleted. */
export async function deletedByTeam(
  repo: Repository,
  folders: readonly string[],
): Promise<Map<string, DeletedSession>> {
  const state = await stateOf(repo)
  if (!state) return new Map()
  const all = await deletions(`${repo.root}\0${state}`, () => teamDeletions(repo))
  const deleted = new Map<string, DeletedSession>()
  for (const folder of folders) {
    const path = `${folder}/${SESSION_FILE}`
    const found = all.get(path)
    if (!found) continue
    const { commit, by } = found
    // Ben may have deleted that one file, by mistake, and a merge may have kept the Session.
    if (found.text === undefined)
      found.text =
        (await holds(repo, commit, folder)) || (await holds(repo, 'HEAD', path))
          ? null
          : `${(await readVersion(repo, `${commit}^`, path)) ?? ''}`
    if (found.text === null) continue
    const beside = (imported: string) => sessionsThatSay(repo, `${commit}^`, imported)
    deleted.set(folder, { by: by || 'A teammate', text: found.text, beside })
  }
  return deleted
}

async function holds(repo: Repository, commit: string, path: string): Promise<boolean> {
  const result = await repo.git(['ls-tree', commit, '--', path], { env: LITERAL })
  if (result.code !== 0) throw new Error(complaintOf(result))
  return result.out !== ''
}

async function sessionsThatSay(repo: Repository, commit: string, text: string): Promise<string[]> {
  const asked = ['-c', 'grep.fullName=false', 'grep', '-lzF', '--no-color', '-e', text]
  const result = await repo.git([...asked, commit, '--', SESSION_FILES])
  if (result.code > 1) throw new Error(complaintOf(result))
  return piecesOf(result.out).map((found) => dirname(found.slice(commit.length + 1)))
}

/** Changes with each commit and pull; empty before the first. Lists of Sessions ask each time, so git isn't started for it. */
async function stateOf(repo: Repository): Promise<string> {
  const log = await quickStat(await gitStateFile(repo, 'logs/HEAD'))
  if (log) return `${log.size} ${log.mtimeMs}`
  return (await repo.git(['rev-parse', '-q', '--verify', 'HEAD'])).out
}

async function teamDeletions(repo: Repository): Promise<Map<string, Deletion>> {
  const asked = ['--diff-filter=AD', '--format=%x01%H%x09%an', '--name-status', '--relative']
  const log = ['log', '-z', ...asked, '--no-renames', 'HEAD', '--', SESSION_FILES]
  const [{ code, out, err }, own] = await Promise.all([repo.git(log), ownCommits(repo)])
  if (code !== 0) throw new Error(err) // it would pass for nobody having deleted any
  // Newest first: a Session may have been deleted before, and brought back.
  const last = new Map<string, Deletion | null>()
  let [commit, by] = ['', '']
  const pieces = piecesOf(out).map((piece) => piece.replace(/^\n/, ''))
  for (let at = 0; at < pieces.length; at++) {
    const piece = pieces[at]!
    if (piece.startsWith('\x01')) [commit = '', by = ''] = piece.slice(1).split('\t', 2)
    else {
      const path = pieces[++at] ?? ''
      if (!last.has(path)) last.set(path, piece === 'D' && !own.has(commit) ? { commit, by } : null)
    }
  }
  return new Map([...last].flatMap(([path, found]) => (found ? [[path, found]] : [])))
}
