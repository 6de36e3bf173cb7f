import { nullIfMissing } from '../../system/null-if-missing'
import { readFile } from '../../system/read-file'
import { gitStateFile } from './git-state'
import type { Repository } from './repository'

/** The kinds of list that hold each name as it is. */
const PLAIN = /^DIRC\0{3}[\x02\x03]/
/** Most names are in another list then. */
const IS_PART = 'link\0\0\0'

/**
 * Whether git's own list of files may have one whose name ends so, without starting git. True as
 * well where only git can tell.
 */
export async function mayList(repo: Repository, ending: string): Promise<boolean> {
  const list = await readFile(await gitStateFile(repo, 'index'), 'latin1').catch(nullIfMissing)
  if (!list) return false
  return !PLAIN.test(list) || list.includes(IS_PART) || new RegExp(`${ending}\\0`, 'i').test(list)
}
