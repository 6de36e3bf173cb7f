import { basename } from '../../base/text'
import type { FeedLine } from '../../kernel/model/team'
import { STUDY_FILE, studyOf } from '../../records/model/paths'
import { SESSION_FILE } from '../../sessions/model/session'
import { feedLines, type TeamChange, thingsOf } from '../feed/feed-lines'
import { placeNameOf } from '../feed/place-name'
import { withoutMoves } from '../feed/without-moves'
import { mergeWork } from '../merge/merge-work'
import type { IncomingSummary } from '../model/git-sync'
import { commitsIn, type ScannedCommit } from './git-log'
import { ownCommits } from './own-commits'
import { readBlobs } from './read-blobs'
import type { Repository } from './repository'

/** Most commits of teammates that the feed tells of. */
const COMMITS = 50
/** Others are told by their name alone. */
const READ = /\.(ya?ml|md|markdown|qmd)$/i

interface TeamCommit extends ScannedCommit {
  /** Files of Sessions that it took to another Study, by where they went. */
  moved?: string[]
}

/** The commits of a range that others made, the newest first; `seen` is told of everybody's. */
async function teamCommits(
  repo: Repository,
  range: readonly string[],
  seen = (commit: ScannedCommit): TeamCommit => commit,
): Promise<TeamCommit[]> {
  const [commits, own] = await Promise.all([commitsIn(repo, range), ownCommits(repo)])
  return commits.map(seen).flatMap((commit) => {
    const name = commit.name.trim()
    return name && !own.has(commit.sha) ? [{ ...commit, name }] : []
  })
}

/** Names each commit's files by where they lie now; for commits one by one, the newest first. */
function followMoves(): (commit: ScannedCommit) => TeamCommit {
  const places = new Map<string, string>()
  const placeNow = (path: string) => places.get(path) ?? path
  return (commit) => {
    const moves = new Map<string, string>()
    const files = withoutMoves(commit.files, (from, to) => moves.set(from, to))
    const named = files.map((file) => ({ ...file, path: placeNow(file.path) }))
    const moved = [...moves].flatMap(([from, to]) => (hasNewStudy(from, to, moves) ? [to] : []))
    const now = [...moves].map(([from, to]) => [from, placeNow(to)] as const)
    for (const [from, to] of now) places.set(from, to)
    return { ...commit, files: named, moved: moved.map(placeNow) }
  }
}

/** A Session that went along with its Study is in no other one. */
function hasNewStudy(from: string, to: string, moves: ReadonlyMap<string, string>): boolean {
  const [old, now] = [studyOf(from), studyOf(to)]
  if (basename(to) !== SESSION_FILE || !old || !now || old === now) return false
  return moves.get(`${old}/${STUDY_FILE}`) !== `${now}/${STUDY_FILE}`
}

/** What teammates changed, from the commits that were pulled, the latest first. */
export async function pulledChanges(repo: Repository): Promise<FeedLine[]> {
  const commits = (await teamCommits(repo, ['HEAD'], followMoves())).slice(0, COMMITS).reverse()
  const ids = commits.flatMap(({ files }) =>
    files.flatMap(({ path, before, after }) => (READ.test(path) ? [before, after] : [])),
  )
  const blobs = await readBlobs(repo, [...new Set(ids.filter((id) => id !== null))])
  const textOf = (id: string | null) => (id && blobs.get(id)?.toString()) || ''
  const places = new Map<string, string>()
  const placeName = async (path: string) => {
    const place = places.get(path) ?? (await placeNameOf(repo.root, path))
    places.set(path, place)
    return place
  }
  const changes: TeamChange[] = []
  for (const { name, email, at, files, moved = [] } of commits) {
    for (const path of moved) {
      const study = studyOf(path)
      const what = `${await placeName(path)} moved to ${await placeName(`${study}/${STUDY_FILE}`)}`
      const delta = { noun: [what, what] as [string, string], items: [] }
      changes.push({ name, email, at, path, place: '', study, delta, agent: false, things: [] })
    }
    for (const { path, before, after } of files) {
      const delta = await mergeWork('describeChange', path, textOf(before), textOf(after))
      if (!delta) continue
      const place = await placeName(path)
      const change = { name, email, at, path, place, study: studyOf(path), delta }
      const byAgent = thingsOf(delta.items.filter(({ agent }) => agent))
      const byHand = thingsOf(delta.items.filter(({ agent }) => !agent))
      if (byHand.length > 0 || byAgent.length === 0)
        changes.push({ ...change, agent: false, things: byHand })
      if (byAgent.length > 0) changes.push({ ...change, agent: true, things: byAgent })
    }
  }
  return feedLines(changes)
}

/** Who has commits waiting to be pulled, the latest first. People are told apart by name. */
export async function incomingChanges(
  repo: Repository,
  range: readonly string[],
): Promise<IncomingSummary[]> {
  const people = new Map<string, IncomingSummary>()
  for (const { name, email, at, files } of await teamCommits(repo, range)) {
    const person = people.get(name) ?? { name, email, count: 0, at, studies: [] }
    people.set(name, person)
    person.count++
    person.at = Math.max(person.at, at)
    const studies = files.flatMap(({ path }) => studyOf(path) ?? [])
    person.studies = [...new Set([...person.studies, ...studies])]
  }
  return [...people.values()].sort((a, b) => b.at - a.at)
}
