import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))

/** All that the program is built from, without its tests: each file's path and text. */
export const programFiles = (): { file: string; text: string }[] =>
  ['core', 'app', 'cli', 'ui'].flatMap((top) =>
    readdirSync(join(root, top), { recursive: true, encoding: 'utf8' })
      .filter((name) => /(?<!\.test)\.tsx?$/.test(name))
      .map((name) => ({
        file: `${top}/${name}`,
        text: readFileSync(join(root, top, name), 'utf8'),
      })),
  )
