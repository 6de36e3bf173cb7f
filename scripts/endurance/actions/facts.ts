import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { EvidenceRef } from '../../../core/kernel/model/evidence'
import type { Workspace } from '../../../core/kernel/model/workspace'
import { runResearch } from '../../../core/records/run-research'

/** The researcher's files, by path. */
export async function filesIn(root: string, folder = ''): Promise<Map<string, string>> {
  const files = new Map<string, string>()
  for (const entry of await readdir(join(root, folder), { withFileTypes: true })) {
    const path = folder ? `${folder}/${entry.name}` : entry.name
    if (path === '.quillmoor' || path === '.git') continue
    if (entry.isDirectory()) for (const each of await filesIn(root, path)) files.set(...each)
    else files.set(path, await readFile(join(root, path), 'latin1'))
  }
  return files
}

/** In words, what isn't the same. */
export function differences(
  before: ReadonlyMap<string, string>,
  now: ReadonlyMap<string, string>,
): string[] {
  return [...new Set([...before.keys(), ...now.keys()])].flatMap((path) => {
    if (before.get(path) === now.get(path)) return []
    return `${path} ${!before.has(path) ? 'is left' : now.has(path) ? 'is another' : 'is gone'}`
  })
}

/** What `validate` calls an error: the same once more, or in a renamed file, is none that is new. */
export async function errorsIn(workspace: Workspace): Promise<Set<string>> {
  const { issues } = await workspace.validate()
  const errors = issues.filter(({ severity }) => severity === 'error')
  const nameIn = (text: string) => text.replace(/studies\/.*\//g, '')
  return new Set(errors.map(({ path, message }) => `${nameIn(path)}: ${nameIn(message)}`))
}

/** What each cited thing is shown as; null where it is told to be gone. */
export async function citedIn(workspace: Workspace): Promise<Map<string, string | null>> {
  const studies = await runResearch(workspace, 'listStudies')
  const refs: EvidenceRef[] = []
  for (const { path } of studies)
    for (const { evidence } of (await runResearch(workspace, 'readSynthesis', path)).findings)
      refs.push(...evidence.map(({ ref }) => ref))
  for (const { evidence } of await runResearch(workspace, 'listInsights')) refs.push(...evidence)
  const found = await workspace.resolveEvidence(refs)
  return new Map(
    found.map((each) => [each.ref.id, each.status === 'available' ? each.label : null]),
  )
}
