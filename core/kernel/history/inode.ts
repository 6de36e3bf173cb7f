import type { Stats } from 'node:fs'

/** What a file or folder is on its disk, whatever its name. */
export const inodeOf = ({ ino, birthtimeMs }: Stats): string => `${ino}-${Math.round(birthtimeMs)}`
