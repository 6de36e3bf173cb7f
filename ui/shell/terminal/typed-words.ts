const CONTROL = /[\0-\x1f\x7f-\x9f\u2028\u2029]+/g

/**
 * A text as it may be typed into a terminal. Names and texts from files can hold control
 * characters, which would end the line or run as commands of their own: each run of them becomes a blank.
 */
export const typeable = (text: string): string => text.replace(CONTROL, ' ')

const PLAIN_WORD = /^[\w@%+=:,./-]+$/

const shellWord = (path: string): string =>
  PLAIN_WORD.test(path) ? path : `'${path.replaceAll("'", "'\\''")}'`

/** Paths as words on a shell's command line. One that can't be typed as it is would name another file. */
export const pathWords = (paths: readonly string[]): string =>
  paths
    .filter((path) => path === typeable(path))
    .map((path) => `${shellWord(path)} `)
    .join('')
