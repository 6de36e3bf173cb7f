import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'

/**
 * The built file of a program that runs beside the app (`…-worker.ts`, `…-engine.ts`, the tool).
 * Built, this code lies in `dist/` or in a folder of it; run from its sources, beside `dist/`.
 */
export function ownProgram(name: string, ending: '.js' | '.cjs' = '.js'): string {
  const here = dirname(fileURLToPath(import.meta.url))
  const places = [here, dirname(here), join(here, '../../dist')]
  const files = places.map((folder) => join(folder, name + ending))
  return files.find((file) => existsSync(file)) ?? join(here, name + ending)
}
