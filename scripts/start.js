/*
 * Sets up, builds if isBuilt says no, then loads the app; the dynamic imports keep that order.
 */
import { isBuilt } from './is-built.js'
import { setUp } from './setup.js'

if (!setUp()) process.exit(1)
if (!isBuilt()) {
  console.log('Building …')
  const { build } = await import('./build.js')
  await build()
}
await import('../dist/main.js')
