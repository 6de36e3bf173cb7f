import { onDisk } from './on-disk'
import { runProgram } from './run-program'

/** Waits until all that was written to a folder's disk is on it: for thousands of files at once. */
export async function flushDisk(folder: string): Promise<void> {
  const { code, err } = await runProgram('sync', process.platform === 'linux' ? ['-f', folder] : [])
  if (code !== 0) throw new Error(err || `${folder} couldn’t be written to the disk`)
  // On macOS the disk may still hold it in a memory of its own.
  await onDisk(folder)
}
