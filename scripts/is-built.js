import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { join, relative } from 'node:path'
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
export const markBuilt = (began, files) =>
  writeFileSync(stamp, `${[began, ...files.map((file) => relative(root, file))].join('\n')}\n`)

/** What the last build is made of, from the project's folder; others' files may lie beside it. */
export const builtFiles = () => readFileSync(stamp, 'utf8').trim().split('\n').slice(1)

export function isBuilt() {
  if (!existsSync(stamp)) return false
  const began = Number.parseFloat(readFileSync(stamp, 'utf8'))
  return sources.every((name) => !existsSync(join(root, name)) || newest(join(root, name)) < began)
}
