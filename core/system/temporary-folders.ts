import { mkdtemp, readdir, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { isRunning } from './is-running'

/** A folder of the system's for passing content; whoever makes it removes it. */
export const temporaryFolderFor = (purpose: string): Promise<string> =>
  mkdtemp(join(tmpdir(), `quillmoor-${purpose}-${process.pid}-`))

/** Removes those of programs that were killed: one may hold a whole interview. */
export async function removeLeftTemporaryFolders(): Promise<void> {
  for (const name of await readdir(tmpdir()).catch(() => [])) {
    const program = /^quillmoor-[a-z]+-(\d+)-/.exec(name)?.[1]
    if (program && !isRunning(Number(program)))
      await rm(join(tmpdir(), name), { recursive: true, force: true }).catch(() => undefined)
  }
}
