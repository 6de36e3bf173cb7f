import { rm, symlink } from 'node:fs/promises'
import { join } from 'node:path'
import { writeFileAtomic } from './atomic-file'

/** Whether the disk under a folder does: a USB stick's doesn't, nor do some drives. */
export async function knowsLinks(folder: string): Promise<boolean> {
  const file = join(folder, `quillmoor-link-${process.pid}`)
  // Only where a file can be written does it mean anything that a link can't.
  await writeFileAtomic(file, '')
  await rm(file)
  const knows = await symlink('nowhere', file).then(
    () => true,
    () => false,
  )
  await rm(file, { force: true })
  return knows
}
