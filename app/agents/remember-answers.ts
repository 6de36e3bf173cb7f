import { createChain } from '../../core/base/chain'
import { diskKey } from '../../core/base/text'
import { readInside } from '../../core/kernel/inside'
import type { Workspace } from '../../core/kernel/model/workspace'
import { driveOf, teamDrive } from '../../core/sharing/drive/drives'
import { versionsInGit } from '../../core/sharing/git/versions-in-git'
import { isSharedByGit } from '../../core/sharing/sharing'
import { isFar } from '../../core/system/far-disks'
import { isPluggedIn } from '../../core/system/plugged-in'
import type { App } from '../app'
import { allowedIn, partKey } from './foreign-settings'
import { rememberSettings } from './known-settings'

/** Where Claude Code notes what the researcher allows for good. The others note it in the home folder. */
const ANSWERS = '.claude/settings.local.json'
/** An agent asks about one command at a time, and never offers to run them all. */
const ANYTHING = /^(\*|Bash(\([:* ]*\))?)$/i

/**
 * Whoever says "always allow" to an agent has agreed to that, and finds it running the next time. It
 * vouches for nothing else in the file: a pull or a drive may write there at the same moment.
 */
export function rememberAnswers(app: App, workspace: Workspace): void {
  const { root } = workspace
  const openedAt = Date.now()
  const rules = () => readInside(root, ANSWERS, 'utf8').then(allowedIn, () => [])
  const inTurn = createChain()
  /** Also those that went again: who puts a file anew may take it away first. */
  const seen = new Set<string>()
  const newRules = async () => {
    const found = (await rules()).filter((rule) => !seen.has(rule))
    for (const rule of found) seen.add(rule)
    return found
  }
  void inTurn.run(newRules)
  workspace.onChange((batch) => {
    if (!batch.some(({ path }) => `${ANSWERS}/`.startsWith(`${diskKey(path)}/`))) return
    const isRunning = app.agentStatus.agentId === 'claude'
    const remembered = inTurn.run(async () => {
      const found = (await newRules()).filter((rule) => !ANYTHING.test(rule))
      if (!isRunning || found.length === 0 || (await isByHistory(workspace, openedAt))) return
      const brought = await broughtRules(app, root)
      if (!brought) return
      const answers = found.filter((rule) => !brought.has(rule))
      const keys = answers.map((rule) => partKey(root, ANSWERS, 'allow', rule))
      await rememberSettings(app, keys)
    })
    remembered.catch(() => undefined) // the researcher starts the next one
  })
}

/** Whether the text is from an edit, or one is on its way: agents may edit their own settings. */
async function isByHistory({ history }: Workspace, since: number): Promise<boolean> {
  const last = (await history.lately(since)).get(ANSWERS)?.at(-1)
  return last !== undefined && (!last.isWritten || last.hash === (await history.hashOf(ANSWERS)))
}

/** What teammates may have sent; null where nobody can tell who writes in the folder. */
async function broughtRules(app: App, root: string): Promise<Set<string> | null> {
  if (teamDrive(root) || driveOf(root) || (isFar(root) && !(await isPluggedIn(root)))) return null
  if (!(await isSharedByGit(root, app.platform.folders.home))) return new Set()
  const repo = await app.git.host.folder()
  if (repo?.root !== root) return null
  return new Set((await versionsInGit(repo, ANSWERS)).flatMap(allowedIn))
}
