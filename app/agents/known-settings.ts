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

/** Stands for settings of which nobody can tell what they are. */
const UNREADABLE = 'unreadable'

/** What an agent would go by in a folder and the researcher hasn't agreed to, each part by its key. */
export async function newSettings(app: App, root: string): Promise<string[]> {
  const settings = await foreignSettings(root, app.platform.folders.home).catch(() => null)
  const known = await knownSettings(app).catch(() => new Set())
  return settings?.filter((key) => !known.has(key)) ?? [UNREADABLE]
}

const remembering = createChain()

export const rememberSettings = (app: App, settings: readonly string[]): Promise<void> =>
  remembering.run(async () => {
    const known = await knownSettings(app).catch(() => new Set())
    if (settings.every((key) => known.has(key))) return
    await mkdir(app.dataFolder, { recursive: true })
    const text = `${JSON.stringify([...known, ...settings], null, 2)}\n`
    await writeFileAtomic(join(app.dataFolder, KNOWN_FILE), text)
  })
