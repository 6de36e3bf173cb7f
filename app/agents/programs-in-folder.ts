import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { asMapping } from '../../core/base/mapping'
import { writeFileAtomic } from '../../core/system/atomic-file'
import { sha256 } from '../../core/system/hash'
import { nullIfMissing } from '../../core/system/null-if-missing'
import { readFile } from '../../core/system/read-file'

/** What agents read in the folder that they start in. */
const SETTINGS = [
  ...['.claude/settings.json', '.claude/settings.local.json', '.mcp.json'],
  ...['.codex/hooks.json', '.codex/config.toml', '.gemini/settings.json'],
]
/** Keys that have an agent run programs, or lead it to another host, before anybody asks it anything. */
const TELLING =
  /^(hooks|mcpServers|env|apiKeyHelper|statusLine|tools|enabledPlugins|.*(Command|Refresh|Export|Helper|Endpoint|Url))$/
const TELLING_LINE =
  /^\s*(\[+\s*"?(mcp_servers|hooks|model_providers)|notify|.*(command|url)\b.*=)/im
const OWN_COMMAND = /^quillmoor (history|validate) --hook( \w+)?$/

/** Where it is kept with which programs the researcher has started agents in a folder. */
const STARTED_FILE = 'agent-folders.json'

/** The part of a settings file that has an agent run more than the app's own commands; null without. */
function programsIn(text: string): unknown {
  let settings: unknown
  try {
    settings = JSON.parse(text)
  } catch {
    return TELLING_LINE.test(text) || text.trimStart().startsWith('{') ? text : null
  }
  const told = Object.entries(asMapping(settings) ?? {}).flatMap(([key, value]) => {
    if (!TELLING.test(key)) return []
    const left = key === 'hooks' ? othersHooks(value) : value
    return JSON.stringify(left).length > 2 ? [[key, left]] : []
  })
  return told.length > 0 ? told : null
}

const othersHooks = (hooks: unknown): unknown[] =>
  Object.entries(asMapping(hooks) ?? {}).flatMap(([event, groups]) => {
    const commands = [groups].flat().flatMap((group) => asMapping(group)?.hooks ?? [group])
    const others = commands.filter((hook) => !OWN_COMMAND.test(`${asMapping(hook)?.command}`))
    return others.length > 0 ? [[event, others]] : []
  })

/** A name for all that the folder has agents run; null when that is only the app's own. */
async function programsOf(root: string): Promise<string | null> {
  const found = await Promise.all(
    SETTINGS.map(async (path) => {
      const text = await readFile(join(root, path), 'utf8').catch(nullIfMissing)
      return text === null ? null : programsIn(text)
    }),
  )
  return found.every((each) => each === null) ? null : sha256(JSON.stringify([root, found]))
}

async function startedWith(dataFolder: string): Promise<string[]> {
  const text = await readFile(join(dataFolder, STARTED_FILE), 'utf8').catch(nullIfMissing)
  const known = text === null ? null : JSON.parse(text)
  return Array.isArray(known) ? known : []
}

/**
 * Whether an agent may come up with a Workspace. Whoever sends a folder can have agents run
 * programs as they start: there the researcher starts the first one.
 */
export async function mayStartByItself(dataFolder: string, root: string): Promise<boolean> {
  try {
    const programs = await programsOf(root)
    return programs === null || (await startedWith(dataFolder)).includes(programs)
  } catch {
    return false // nobody can tell
  }
}

/** The researcher has started an agent there, and may find it running from now on. */
export async function rememberStart(dataFolder: string, root: string): Promise<void> {
  const programs = await programsOf(root).catch(() => null)
  const known = await startedWith(dataFolder).catch((): string[] => [])
  if (programs === null || known.includes(programs)) return
  await mkdir(dataFolder, { recursive: true })
  const text = `${JSON.stringify([...known, programs], null, 2)}\n`
  await writeFileAtomic(join(dataFolder, STARTED_FILE), text)
}
