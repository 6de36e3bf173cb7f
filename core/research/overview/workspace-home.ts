/*
 * Gathers the home screen: every Study that isn't archived with its counts and status line, next
 * to the latest listed history entries. Both halves run side by side in one read pass. For the
 * history, paths as they were recorded are first carried through later moves, then resolved to
 * something that can be opened now.
 */
import { movedPath } from '../../base/moved-path'
import { listSources } from '../../documents/sources/list-sources'
import { type HistoryEntry, isListed } from '../../kernel/model/history'
import type { Workspace } from '../../kernel/model/workspace'
import { readPass } from '../../kernel/parsed-files'
import { listReports } from '../../records/files/list-reports'
import type { HomeContent, HomeStudy, RecentChange } from '../../records/model/overview-records'
import { pathForm } from '../../records/model/paths'
import type { Study } from '../../records/model/records'
import { listStudies } from '../../records/studies/list-studies'
import { duplicateSessions, sessionFolders } from '../../sessions/list-sessions'
import { changeTarget } from '../navigation/change-target'
import { studyFindingFiles } from '../synthesis/finding-file'
import { studyStatus } from './study-status'

/** History entries shown. */
const RECENT = 8

const STUDY_FILE_PATH = pathForm('studies/*/study.yaml')

export const workspaceHome = (workspace: Workspace): Promise<HomeContent> =>
  readPass(workspace, async () => {
    const open = (await listStudies(workspace)).filter(({ archived }) => !archived)
    const [studies, recent] = await Promise.all([
      Promise.all(open.map((study) => homeStudy(workspace, study))),
      recentChanges(workspace),
    ])
    return { studies, recent }
  })

async function homeStudy(workspace: Workspace, study: Study): Promise<HomeStudy> {
  const { id, name, path } = study
  const [duplicates, folders, sources, findings, reports] = await Promise.all([
    duplicateSessions(workspace),
    sessionFolders(workspace, path),
    listSources(workspace, path),
    studyFindingFiles(workspace, path),
    listReports(workspace, path),
  ])
  // The same counts go into the result and into the status line, so the two can't disagree.
  const counts = {
    sessions: folders.filter((folder) => !duplicates.has(folder)).length,
    sources: sources.length,
    findings: findings.length,
    reports: reports.length,
  }
  return { id, name, path, ...counts, status: await studyStatus(workspace, study, counts) }
}

async function recentChanges(workspace: Workspace): Promise<RecentChange[]> {
  const known: HistoryEntry[] = []
  // Walks the IDs in descending order and takes that as newest first; the moves below rely on it.
  for (const id of (await workspace.history.ids()).sort().reverse()) {
    // Only listed entries fill the places, so entries are read until eight are found or the IDs
    // run out.
    if (known.length === RECENT) break
    const entry = await workspace.history.entry(id)
    if (entry && isListed(entry)) known.push(entry)
  }
  return Promise.all(
    known.map((entry, at) => {
      // What it changed may have moved since.
      const since = known.slice(0, at).flatMap(({ moves }) => moves.toReversed())
      // `since` runs from the newest move to the oldest, and `reduceRight` starts at its end, so
      // moves apply in the order they were made. If a became b and then b became c, `since` is [b
      // to c, a to b], and a ends as c.
      const now = (path: string) => since.reduceRight(movedPath, path)
      return recentChange(workspace, entry, now)
    }),
  )
}

async function recentChange(
  workspace: Workspace,
  entry: HistoryEntry,
  now: (path: string) => string,
): Promise<RecentChange> {
  const { id, label, actor, at, undoneBy, files, moves } = entry
  // Adding a Study may touch many files; its `study.yaml` alone then stands for the change.
  const created = files.find(({ kind, path }) => kind === 'added' && STUDY_FILE_PATH.test(path))
  // Destinations of moves come first, and a path that was both moved and changed is kept once.
  const paths = new Set([...moves.map(({ to }) => to), ...files.map(({ path }) => path)])
  const changed = created ? [created.path] : [...paths]
  const found = await changeTarget(workspace, changed.map(now))
  return {
    id,
    label: label.replace(/^Agent: /, ''),
    actor,
    at,
    undone: undoneBy !== undefined,
    open: found?.open ?? null,
    what: found?.what ?? '',
  }
}
