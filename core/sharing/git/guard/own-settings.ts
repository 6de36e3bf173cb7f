import { join } from 'node:path'
import { shellQuote } from '../../../system/shell-quote'

/** The `quillmoor` command that the app writes at each start. */
export const launcherIn = (dataRoot: string): string => join(dataRoot, 'bin', 'quillmoor')

/** The command line that git runs for each text file both sides changed. */
export const mergeDriverCommand = (launcher: string): string =>
  `${shellQuote(launcher)} merge-driver %O %A %B %P`

/** Keeps passwords where git has no place for them; only the researcher can read the file. */
export const credentialHelper = (dataRoot: string): string =>
  `store --file ${shellQuote(join(dataRoot, 'git-credentials'))}`
