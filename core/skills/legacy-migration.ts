import { rename } from 'node:fs/promises'
import { asMapping, isMapping, jsonText } from '../base/mapping'
import { entryInside, isTakenInside, lookInside } from '../kernel/inside'
import type { ModuleRegistry } from '../kernel/model/workspace'
import { APP_FOLDER, LEGACY_MANIFEST } from '../kernel/workspace-path'
import { DERIVED_HEADER } from '../sharing/git/keep-out'
import { CLAUDE_SETTINGS } from './agent-hooks'
import { skillFile } from './install-skills'
import { AGENTS_FILE, END_MARKER, START_MARKER } from './model/agent-block'
import { readOrNull, writeOwn } from './workspace-writes'

const LEGACY_FOLDER = '.tolvane'

const PERMISSIONS: Record<string, string> = {
  'Bash(tolvane)': 'Bash(quillmoor)',
  'Bash(tolvane *)': 'Bash(quillmoor *)',
}

/**
 * Takes over a Workspace made under the app's former name, once and before
 * anything else looks at the folder. Gives the paths it changed.
 */
export async function migrateLegacyWorkspace(
  root: string,
  registry: ModuleRegistry,
): Promise<string[]> {
  if (!(await lookInside(root, LEGACY_MANIFEST)) || (await isTakenInside(root, APP_FOLDER)))
    return []
  await rename(await entryInside(root, LEGACY_FOLDER), await entryInside(root, APP_FOLDER))
  const skills = registry.modules.flatMap(({ skills = {} }) => Object.keys(skills))
  const changes: [path: string, renamed: (text: string) => string][] = [
    [AGENTS_FILE, instructions],
    [CLAUDE_SETTINGS, claudeSettings],
    ['.gitignore', gitignore],
    ...skills.map((skill): [string, typeof skillText] => [skillFile(skill), skillText]),
  ]
  const changed = [APP_FOLDER]
  for (const [path, renamed] of changes) {
    const text = await readOrNull(root, path)
    if (text === null || renamed(text) === text) continue
    if (await writeOwn(root, path, renamed(text))) changed.push(path)
  }
  return changed
}

const instructions = (text: string) =>
  text.replace(/<!-- tolvane:start.*?-->/, START_MARKER).replace('<!-- tolvane:end -->', END_MARKER)

const gitignore = (text: string) =>
  text
    .replace(/^# Tolvane: derived and machine-local$/gm, DERIVED_HEADER)
    .replace(/^\.tolvane\//gm, `${APP_FOLDER}/`)

const skillText = (text: string) =>
  text.replaceAll('Tolvane', 'Quillmoor').replace(/\btolvane\b/g, 'quillmoor')

/** Claude Code's settings with the former command renamed; untouched text when there is none. */
function claudeSettings(text: string): string {
  let replaced = false
  const renamed = (old: string, current: string) => {
    replaced ||= old !== current
    return current
  }
  let settings: unknown
  try {
    settings = JSON.parse(text, (key, value) =>
      key === 'command' && typeof value === 'string'
        ? renamed(value, value.replace(/^tolvane(?=\s|$)/, 'quillmoor'))
        : value,
    )
  } catch {
    return text
  }
  const permissions = isMapping(settings) ? asMapping(settings.permissions) : null
  if (Array.isArray(permissions?.allow)) {
    permissions.allow = permissions.allow.map((rule) =>
      typeof rule === 'string' && Object.hasOwn(PERMISSIONS, rule)
        ? renamed(rule, PERMISSIONS[rule]!)
        : rule,
    )
  }
  return replaced ? jsonText(settings) : text
}
