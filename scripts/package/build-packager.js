/*
 * Bundles the TypeScript packager into a temporary folder, imports it and deletes the folder
 * again, so a caller holds only the loaded exports.
 */
import { rm } from 'node:fs/promises'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { build } from 'esbuild'
import { programConfig } from '../program-config.js'

const bundle = fileURLToPath(new URL('../../dist/packager', import.meta.url))

/** Bundles what makes packages, and gives what it exports. */
export async function buildPackager() {
  await build({
    ...programConfig(),
    entryPoints: [fileURLToPath(new URL('run.ts', import.meta.url))],
    outdir: bundle,
    sourcemap: 'inline',
  })
  try {
    // Without `await` here, the folder would go before the import had read it.
    return await import(pathToFileURL(`${bundle}/run.js`).href)
  } finally {
    await rm(bundle, { recursive: true, force: true })
  }
}
