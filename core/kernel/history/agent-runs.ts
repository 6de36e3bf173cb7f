/*
 * Keeps one JSON file per agent session with its current run, plus a copy of the run started last,
 * all in one folder. A prompt replaces the session's run, while calls without one join the run on
 * file. Ending a run stamps it in both places, and a scan over the session files tells whether a
 * request is still open.
 */
import { mkdir, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { now } from '../../base/time'
import { writeFileAtomic } from '../../system/atomic-file'
import { readFile } from '../../system/read-file'
import type { AgentRun } from '../model/history'
import { entryTime, newEntryId } from './entry-id'
import { agentLabel } from './labels'

const LATEST = 'latest.json'

/**
 * Anything but letters, digits, `_` and `-` becomes `_`, so a session can't name a path outside
 * the folder: `a/b.c` gives `a_b_c.json`.
 */
const fileOf = (session: string) => `${session.replace(/[^\w-]/g, '_')}.json`

async function readRun(folder: string, file: string): Promise<AgentRun | null> {
  try {
    const run = JSON.parse(await readFile(join(folder, file), 'utf8')) as AgentRun | null
    return typeof run?.id === 'string' && run.id ? run : null
  } catch {
    return null
  }
}

const writeRun = (folder: string, file: string, run: AgentRun, exclusive = false) =>
  writeFileAtomic(join(folder, file), `${JSON.stringify(run)}\n`, { mode: 0o600, exclusive })

export const currentRun = (folder: string, session: string): Promise<AgentRun | null> =>
  readRun(folder, fileOf(session))

/** The run that a session's changes belong to; a prompt starts a new one. */
export async function agentRun(
  folder: string,
  session: string,
  prompt?: string,
): Promise<AgentRun> {
  const file = fileOf(session)
  const current = prompt === undefined ? await currentRun(folder, session) : null
  // A run that has ended is still returned: only a prompt replaces it.
  if (current) return current
  const run: AgentRun = { id: newEntryId(), label: agentLabel(prompt ?? ''), run: session }
  await mkdir(folder, { recursive: true, mode: 0o700 })
  if (prompt === undefined) {
    // Hooks of edits made side by side each find no run: all join the one written first.
    await writeRun(folder, file, run, true).catch(() => undefined)
    const first = await readRun(folder, file)
    // Another id means that another call wrote first; its run stands and `latest.json` is left
    // alone.
    if (first && first.id !== run.id) return first
  }
  await writeRun(folder, file, run)
  await writeRun(folder, LATEST, run)
  return run
}

export async function endAgentRun(folder: string, session: string): Promise<void> {
  const run = await currentRun(folder, session)
  if (!run || run.ended) return
  const ended = { ...run, ended: now() }
  await writeRun(folder, fileOf(session), ended)
  // Another session may have begun a run since, whose copy must stay.
  if ((await latestAgentRun(folder))?.id === run.id) await writeRun(folder, LATEST, ended)
}

export const latestAgentRun = (folder: string): Promise<AgentRun | null> => readRun(folder, LATEST)

/** An interrupted agent never says that it has ended: after this long its request counts as over. */
const LONGEST_MS = 2 * 60 * 60_000

export async function agentRequestOpen(folder: string, now: number): Promise<boolean> {
  for (const file of await readdir(folder).catch(() => [])) {
    if (!file.endsWith('.json') || file === LATEST) continue
    const run = await readRun(folder, file)
    // The distance counts both ways, so an id dated three hours ahead by a wrong clock doesn't
    // hold the request open.
    if (run && !run.ended && Math.abs(now - entryTime(run.id)) < LONGEST_MS) return true
  }
  return false
}
