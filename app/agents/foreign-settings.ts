import { readlink } from 'node:fs/promises'
import { dirname } from 'node:path'
import { asMapping, type Mapping } from '../../core/base/mapping'
import { diskKey, extensionOf } from '../../core/base/text'
import { isIgnoredName } from '../../core/kernel/ignored-paths'
import { entriesInside, entryInside, readInside, seenInside } from '../../core/kernel/inside'
import { LeadsOutError } from '../../core/kernel/model/errors'
import { CLAUDE_SKILLS } from '../../core/kernel/model/skills'
import { repoOf } from '../../core/sharing/git/git'
import { ALLOWED_COMMANDS } from '../../core/skills/agent-hooks'
import { sha256 } from '../../core/system/hash'
import { nullIfMissing } from '../../core/system/null-if-missing'

/**
 * Whoever sends a folder can have agents run programs as they start, let them do anything unasked,
 * or lead them to another host. No list tells which settings do so, and agents get new ones: all
 * that isn't the app's own counts.
 */

/** What agents, and the programs that they are made with, read in the folder that they start in. */
const READ_AT_START = /^(\.claude|\.codex|\.gemini|\.mcp\.json|\.env(\..*)?|bunfig\.toml)(\/|$)/
/** Some are looked for in the folders above as well, up to the top of the repository. */
const READ_ABOVE = /^(\.codex|\.mcp\.json|\.env)(\/|$)/
/** Whole copies of the folder, which agents make to work in. */
const COPIES = /^\.\w+\/worktrees$/
/** An extension of Gemini's lies deepest. */
const DEPTH = 4
const OWN_HOOK = /^quillmoor (history|validate) --hook( \w+)?$/
/** No script of a hook is as large. */
const LARGEST_SCRIPT = 10_000_000

/** One thing that a file has agents do. */
type Part = readonly [what: string, value: unknown]

/** What a settings file says, but for the app's own part. */
function foreignParts(text: string): Part[] {
  const settings = jsonObject(text)
  if (!settings) return text.trim() ? [['text', text]] : []
  const { hooks, permissions, spinnerTipsEnabled: _, ...left } = settings
  // What only forbids lets nobody in.
  const { allow, deny: _deny, ask: _ask, ...rules } = asMapping(permissions) ?? {}
  return [
    ...Object.entries(left).map((setting): Part => ['setting', setting]),
    ...Object.entries(rules).map((rule): Part => ['permissions', rule]),
    ...allowedIn(text).map((rule): Part => ['allow', rule]),
    ...othersHooks(hooks),
  ]
}

/** What a settings file lets agents do unasked, beside the app's own commands. */
export function allowedIn(text: string): string[] {
  const { allow = [] } = asMapping(jsonObject(text)?.permissions) ?? {}
  return [allow]
    .flat()
    .map(String)
    .filter((rule) => !ALLOWED_COMMANDS.includes(rule))
}

function jsonObject(text: string): Mapping | null {
  try {
    return asMapping(JSON.parse(text))
  } catch {
    return null
  }
}

const othersHooks = (hooks: unknown): Part[] =>
  Object.entries(asMapping(hooks) ?? {}).flatMap(([event, groups]) => {
    const commands = [groups].flat().flatMap((group) => asMapping(group)?.hooks ?? [group])
    const others = commands.filter((hook) => !OWN_HOOK.test(`${asMapping(hook)?.command}`))
    return others.map((hook): Part => ['hooks', [event, hook]])
  })

/** What the researcher's agreement to a part goes by. */
export const partKey = (folder: string, path: string, ...part: readonly unknown[]): string =>
  sha256(JSON.stringify([folder, diskKey(path), ...part]))

async function foreignAt(folder: string, path: string): Promise<string[]> {
  try {
    const { found } = await seenInside(folder, path)
    // Agents read skills when they are asked to. Where git can't make the link stands a plain file.
    if (diskKey(path) === CLAUDE_SKILLS || COPIES.test(diskKey(path))) return []
    if (found?.isDirectory()) return await foreignIn(folder, path)
  } catch (problem) {
    if (!(problem instanceof LeadsOutError)) throw problem
    return [partKey(folder, path, 'link', await readlink(await entryInside(folder, path)))]
  }
  const text = (await readInside(folder, path, 'utf8').catch(nullIfMissing)) ?? ''
  return Promise.all(
    foreignParts(text).map(async (part) =>
      // Texts for agents name files that they only read when they are asked to.
      part[0] === 'allow' || extensionOf(path) === '.md'
        ? partKey(folder, path, ...part)
        : partKey(folder, path, ...part, ...(await scriptsIn(folder, part))),
    ),
  )
}

/** The files of the folder that a command names, as they are now: a pull may change only those. */
async function scriptsIn(folder: string, part: Part): Promise<string[]> {
  const said = JSON.stringify(part).replace(/\\[nrt]/g, ' ')
  const words = said.match(/[^\s"'`=:;&|()<>,[\]{}\\]+/g) ?? []
  const paths = words.map((word) => word.replace(/^(\$\w+)?[./]*\//, ''))
  const scripts = [...new Set(paths)].map(async (path) => {
    const { found } = await seenInside(folder, path)
    return found?.isFile() && found.size < LARGEST_SCRIPT
      ? [sha256(await readInside(folder, path))]
      : []
  })
  return (await Promise.all(scripts.map((script) => script.catch(() => [])))).flat()
}

async function foreignIn(
  folder: string,
  inside = '',
  isRead = (key: string) => READ_AT_START.test(key),
): Promise<string[]> {
  const paths = (await entriesInside(folder, inside)).flatMap(({ name }) =>
    isIgnoredName(name) ? [] : inside ? `${inside}/${name}` : name,
  )
  const read = paths.filter((path) => isRead(diskKey(path)) && path.split('/').length <= DEPTH)
  return (await Promise.all(read.map((path) => foreignAt(folder, path)))).flat()
}

/** All that agents go by in a folder and that isn't the app's own, each part by its key. */
export async function foreignSettings(root: string, home: string): Promise<string[]> {
  const found = [foreignIn(root)]
  const top = await repoOf(root, home)
  for (let at = root; top !== null && at !== top; ) {
    at = dirname(at)
    found.push(foreignIn(at, '', (key) => READ_ABOVE.test(key)))
  }
  return (await Promise.all(found)).flat()
}
