/** Recordings that only another Mac can bring into the Workspace. */
export const elsewhereText = (count: number): string =>
  count === 1
    ? 'One recording is linked on another Mac: whoever has it can copy it in.'
    : `${count} recordings are linked on another Mac: whoever has them can copy them in.`

export const SIGN_IN_TOOL =
  'Your host may have its own tool for it, such as `gh auth login` for GitHub.'

/**
 * Makes git ask for the sign-in. Nothing in the address is more than text to the shell, and its
 * password isn't shown there, nor kept in the shell's history.
 */
export function signInCommand(address: string): string {
  const shown = address.replace(/^([a-z][a-z\d+.-]*:\/\/[^/:@]*):[^/]*@/i, '$1@')
  return `git ls-remote ${shown ? `'${shown.replaceAll("'", "'\\''")}'` : 'origin'}`
}
