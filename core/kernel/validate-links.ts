import { hasEnd } from '../system/read-file'
import { isIgnored } from './ignored-paths'
import { entriesInside, seenInside } from './inside'
import { LeadsOutError } from './model/errors'
import type { Issue } from './model/issues'
import { placeOf } from './workspace-path'

interface Odd extends Pick<Issue, 'message' | 'fix'> {
  leadsOut: boolean
}

const ENDLESS: Odd = {
  message: "This isn't an ordinary file, so it isn't read.",
  fix: 'Put the file itself in its place.',
  leadsOut: false,
}
const LEADS_OUT: Odd = {
  message: "This is a link that leads out of the Workspace, so it isn't followed.",
  fix: 'Put what it leads to in its place.',
  leadsOut: true,
}

/** Where no research file is expected, only a link that leads out is worth a word. */
export function oddIssues(
  path: string,
  { message, fix, leadsOut }: Odd,
  isLookedFor: boolean,
): Issue[] {
  if (isLookedFor) return [{ path, severity: 'error', message, fix }]
  return leadsOut ? [{ path, severity: 'warning', message, fix }] : []
}

/**
 * What stands in the place of a file or folder and is never read, such as a link to a device. Lists
 * leave out links, and so would say nothing of it.
 */
export async function oddUnder(root: string, folder: string): Promise<[path: string, odd: Odd][]> {
  const { path } = placeOf(root, folder)
  const entries = await entriesInside(root, path).catch(() => null)
  if (!entries) return oddAt(root, path)
  const found = entries.map(async (entry) => {
    const inside = path ? `${path}/${entry.name}` : entry.name
    if (entry.isFile() || isIgnored(inside)) return []
    return entry.isDirectory() ? oddUnder(root, inside) : oddAt(root, inside)
  })
  return (await Promise.all(found)).flat()
}

async function oddAt(root: string, path: string): Promise<[string, Odd][]> {
  try {
    const { file, found } = await seenInside(root, path)
    const isOdd = found && !found.isDirectory() && !(await hasEnd(file).catch(() => false))
    return isOdd ? [[path, ENDLESS]] : []
  } catch (problem) {
    return problem instanceof LeadsOutError ? [[path, LEADS_OUT]] : []
  }
}
