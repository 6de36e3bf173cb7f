import { execFileSync } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { isBuilt } from '../scripts/is-built.js'

const script = fileURLToPath(new URL('../scripts/build.js', import.meta.url))

/** The window shows what is built, so that is brought up to date before its tests. */
export function setup() {
  if (isBuilt()) return
  // The tests' own mode would build a page for developing.
  const env = { ...process.env, NODE_ENV: 'production' }
  execFileSync(process.execPath, [script], { env })
}
