import { entryTime } from '../../core/kernel/history/entry-id'
import { labelSkill } from '../../core/kernel/history/labels'
import type { Workspace } from '../../core/kernel/model/workspace'
import { readMappingFile } from '../../core/records/files/parsed-text'
import { type AgentWork, areaAt, describeActivity } from './describe-activity'

/** A request may have been made a moment before its terminal was noticed. */
const EARLIER_MS = 2000

/** One line on the agent's latest request, or null when it was made before the agent was followed. */
export async function agentActivity(workspace: Workspace, since: number): Promise<string | null> {
  const run = await workspace.history.latestAgentRun()
  if (!run || entryTime(run.id) < since - EARLIER_MS) return null
  const events = await workspace.history.events(run.id)
  const work: AgentWork = {
    skill: labelSkill(run.label),
    files: events.flatMap((event) => ('path' in event ? [event.path] : [])),
  }
  return describeActivity(work, await namesFor(workspace, work.files))
}

async function namesFor(workspace: Workspace, files: readonly string[]) {
  const names = new Map<string, string>()
  const places = files.map(areaAt)
  const read = async (folders: (string | null | undefined)[], file: string, key: string) => {
    for (const folder of new Set(folders)) {
      const name = folder && (await readMappingFile(workspace, `${folder}/${file}`))[key]
      if (folder && typeof name === 'string' && name.trim()) names.set(folder, name.trim())
    }
  }
  await read(
    places.map((place) => place?.study),
    'study.yaml',
    'name',
  )
  await read(
    places.map((place) => place?.session),
    'session.yaml',
    'id',
  )
  return names
}
