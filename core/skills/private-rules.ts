import { homedir } from 'node:os'
import { basename, dirname, isAbsolute, join, relative } from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import { asMapping } from '../base/mapping'
import { escapeRegExp } from '../base/text'
import { readJsonObject, writeJson } from './json-file'

/** Keep Claude Code out of the folder with the personal data that must not be in the Workspace. */
export function privateStoreRules(store: string, home = homedir()): string[] {
  const inHome = relative(home, store)
  const outside = !inHome || inHome === '..' || inHome.startsWith('../') || isAbsolute(inHome)
  const anchored = outside ? `/${store}` : `~/${inHome}`
  return [`Read(${anchored}/**)`, `Edit(${anchored}/**)`]
}

/** Adds the rules; those that came with another user's home folder go. True when the file changed. */
export async function ensurePrivateRules(
  root: string,
  path: string,
  store: string,
  home = homedir(),
): Promise<boolean> {
  const settings = await readJsonObject(root, path)
  const permissions = asMapping(settings?.permissions ?? {})
  const deny = permissions?.deny ?? []
  if (!settings || !permissions || !Array.isArray(deny)) return false

  const wanted = privateStoreRules(store, home)
  const homes = join(dirname(home), '/')
  const someonesStore = new RegExp(
    `^(Read|Edit)\\(/${escapeRegExp(homes)}[^/]+/.*/${escapeRegExp(basename(store))}/\\*\\*\\)$`,
  )
  const kept = deny.filter(
    (rule) => typeof rule !== 'string' || wanted.includes(rule) || !someonesStore.test(rule),
  )
  const rules = [...kept, ...wanted.filter((rule) => !kept.includes(rule))]
  if (isDeepStrictEqual(rules, deny)) return false
  return writeJson(root, path, { ...settings, permissions: { ...permissions, deny: rules } })
}
