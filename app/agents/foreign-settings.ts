import { mkdir, readlink } from 'node:fs/promises'
import { join } from 'node:path'
import { createChain } from '../../core/base/chain'
import { asMapping, type Mapping } from '../../core/base/mapping'
import { isIgnoredName } from '../../core/kernel/ignored-paths'
import { entriesInside, entryInside, readInside, seenInside } from '../../core/kernel/inside'
import { LeadsOutError } from '../../core/kernel/model/errors'
import { CLAUDE_SKILLS } from '../../core/kernel/model/skills'
import type { Workspace } from '../../core/kernel/model/workspace'
import { ALLOWED_COMMANDS } from '../../core/skills/agent-hooks'
import { writeFileAtomic } from '../../core/system/atomic-file'
import { sha256 } from '../../core/system/hash'
import { nullIfMissing } from '../../core/system/null-if-missing'
import { readFile } from '../../core/system/read-file'
import type { App } from '../app'

/**
 * Whoever sends a folder can have agents run programs as they start, let them do anything unasked,
 * or lead them to another host. No list tells which settings do so, and agents get new ones: all
 * that isn't the app's own counts. There the researcher starts the first agent.
 */

/** What agents, and the programs that they are made with, read in the folder that they start in. */
const READ_AT_START = /^(\.claude|\.codex|\.gemini|\.mcp\.json|\.env(\..*)?|bunfig\.toml)(\/|$)/
/** Deeper lie whole copies of the folder, which agents make to work in. */
const DEPTH = 3
const OWN_HOOK = /^quillmoor (history|validate) --hook( \w+)?$/

/** Where it is kept with which settings the researcher has started agents in a folder. */
const STARTED_FILE = 'agent-folders.json'

/** What is left of a settings file without the app's own part; null for nothing. */
function foreignPart(text: string): unknown {
  let settings: Mapping | null
  try {
    settings = asMapping(JSON.parse(text))
  } catch {
    settings = null
  }
  if (!settings) return text.trim() || null
  const { hooks, permissions, spinnerTipsEnabled: _, ...left } = settings
  // What only forbids lets nobody in.
  const { allow = [], deny: _deny, ask: _ask, ...rules } = asMapping(permissions) ?? {}
  const allowed = [allow].flat().filter((rule) => !ALLOWED_COMMANDS.includes(`${rule}`))
  const foreign = [left, rules, allowed, othersHooks(hooks)]
  return foreign.every((part) => Object.keys(part).length === 0) ? null : foreign
}

const othersHooks = (hooks: unknown): unknown[] =>
  Object.entries(asMapping(hooks) ?? {}).flatMap(([event, groups]) => {
    const commands = [groups].flat().flatMap((group) => asMapping(group)?.hooks ?? [group])
    const others = commands.filter((hook) => !OWN_HOOK.test(`${asMapping(hook)?.command}`))
    return others.length > 0 ? [[event, others]] : []
  })

async function foreignAt(root: string, path: string): Promise<[path: string, part: unknown][]> {
  try {
    const { found } = await seenInside(root, path)
    // Agents read skills when they are asked to. Where git can't make the link stands a plain file.
    if (path === CLAUDE_SKILLS) return []
    if (found?.isDirectory()) return await foreignIn(root, path)
  } catch (problem) {
    if (!(problem instanceof LeadsOutError)) throw problem
    return [[path, await readlink(await entryInside(root, path))]]
  }
  const part = foreignPart((await readInside(root, path, 'utf8').catch(nullIfMissing)) ?? '')
  return part === null ? [] : [[path, part]]
}

async function foreignIn(root: string, folder: string): Promise<[path: string, part: unknown][]> {
  const paths = (await entriesInside(root, folder)).flatMap(({ name }) =>
    isIgnoredName(name) ? [] : folder ? `${folder}/${name}` : name,
  )
  const read = paths.filter((path) => READ_AT_START.test(path) && path.split('/').length <= DEPTH)
  return (await Promise.all(read.sort().map((path) => foreignAt(root, path)))).flat()
}

/** A name for all in the folder that agents go by; null when that is only the app's own. */
async function settingsOf(root: string): Promise<string | null> {
  const foreign = await foreignIn(root, '')
  return foreign.length === 0 ? null : sha256(JSON.stringify([root, foreign]))
}

async function startedWith(dataFolder: string): Promise<string[]> {
  const text = await readFile(join(dataFolder, STARTED_FILE), 'utf8').catch(nullIfMissing)
  const known = text === null ? null : JSON.parse(text)
  return Array.isArray(known) ? known : []
}

/** Whether an agent may come up with a Workspace. */
export async function mayStartByItself(dataFolder: string, root: string): Promise<boolean> {
  try {
    const settings = await settingsOf(root)
    return settings === null || (await startedWith(dataFolder)).includes(settings)
  } catch {
    return false // nobody can tell
  }
}

const remembering = createChain()

/** The researcher has started an agent there, and may find it running from now on. */
export const rememberStart = (dataFolder: string, root: string): Promise<void> =>
  remembering.run(async () => {
    const settings = await settingsOf(root).catch(() => null)
    const known = await startedWith(dataFolder).catch((): string[] => [])
    if (settings === null || known.includes(settings)) return
    await mkdir(dataFolder, { recursive: true })
    const text = `${JSON.stringify([...known, settings], null, 2)}\n`
    await writeFileAtomic(join(dataFolder, STARTED_FILE), text)
  })

/** What changes while their agent runs is the researcher's: it notes there what they allow it. */
export function rememberWhatAgentsChange(app: App, workspace: Workspace): void {
  workspace.onChange((batch) => {
    if (app.agentStatus.state === 'off') return
    if (batch.some(({ path }) => READ_AT_START.test(path)))
      void rememberStart(app.dataFolder, workspace.root).catch(() => undefined)
  })
}
