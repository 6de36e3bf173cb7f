import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))
const stamp = join(root, 'dist', 'built')
const sources = ['app', 'cli', 'core', 'ui', 'resources', 'scripts', 'package-lock.json']

const newest = (path) => {
  const facts = statSync(path)
  if (!facts.isDirectory()) return facts.mtimeMs
  // A folder's own time tells of files that came or went.
  const inside = readdirSync(path).map((name) => newest(join(path, name)))
  return Math.max(facts.mtimeMs, ...inside)
}

/** Call with the time the build began: what was saved meanwhile isn't in it. */
export const markBuilt = (began) => writeFileSync(stamp, `${began}\n`)

export function isBuilt() {
  if (!existsSync(stamp)) return false
  const began = Number(readFileSync(stamp, 'utf8'))
  return sources.every((name) => !existsSync(join(root, name)) || newest(join(root, name)) < began)
}
