import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { createChain } from '../../core/base/chain'
import { writeFileAtomic } from '../../core/system/atomic-file'
import { nullIfMissing } from '../../core/system/null-if-missing'
import { readFile } from '../../core/system/read-file'
import type { App } from '../app'
import { foreignSettings } from './foreign-settings'

/** Where it is kept with which settings the researcher has started agents. */
const KNOWN_FILE = 'agent-settings.json'

async function knownSettings({ dataFolder }: App): Promise<Set<unknown>> {
  const text = await readFile(join(dataFolder, KNOWN_FILE), 'utf8').catch(nullIfMissing)
  const known = text === null ? null : JSON.parse(text)
  return new Set(Array.isArray(known) ? known : [])
}

/** Whether an agent may come up with a Workspace: the researcher has agreed to all that it goes by. */
export async function mayStartByItself(app: App, root: string): Promise<boolean> {
  try {
    const [settings, known] = [await settingsOf(app, root), await knownSettings(app)]
    return settings.every((key) => known.has(key))
  } catch {
    return false // nobody can tell
  }
}

const settingsOf = (app: App, root: string) => foreignSettings(root, app.platform.folders.home)

/** The researcher has started an agent there, and may find it running from now on. */
export const rememberStart = async (app: App, root: string): Promise<void> =>
  rememberSettings(app, await settingsOf(app, root).catch(() => []))

const remembering = createChain()

export const rememberSettings = (app: App, settings: readonly string[]): Promise<void> =>
  remembering.run(async () => {
    const known = await knownSettings(app).catch(() => new Set())
    if (settings.every((key) => known.has(key))) return
    await mkdir(app.dataFolder, { recursive: true })
    const text = `${JSON.stringify([...known, ...settings], null, 2)}\n`
    await writeFileAtomic(join(app.dataFolder, KNOWN_FILE), text)
  })
