import { lstatSync } from 'node:fs'
import { nullIfMissing } from './null-if-missing'

/** Tells whether a file is the one it was; null where there is none. */
export function fileState(file: string): string | null {
  try {
    const { ino, size, mtimeMs, ctimeMs } = lstatSync(file)
    return `${ino} ${size} ${mtimeMs} ${ctimeMs}`
  } catch (problem) {
    // The folder around it may still be a file, whose place it takes.
    return nullIfMissing(problem as NodeJS.ErrnoException)
  }
}
