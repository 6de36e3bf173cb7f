import { ReadableError } from '../../../base/errors'
import { type GitPlace, isTooOld, LOOK_UP_LIMIT_MS, runGit } from '../run-git'

export interface GitSetting {
  /** `local` and `worktree` are the repository's own, the others the researcher's. */
  scope: string
  /** The file that says so, as git names it. */
  file: string
  /** As `section.Name Of It.key`: only the part in the middle keeps its capitals. */
  name: string
  value: string
}

/** Every setting that holds in a folder, in the order in which later ones win. */
export async function settingsIn(place: GitPlace, env?: NodeJS.ProcessEnv): Promise<GitSetting[]> {
  const asked = ['config', '--list', '--show-scope', '--show-origin', '-z']
  const { code, out, err } = await runGit(place, asked, {
    env,
    timeoutMs: LOOK_UP_LIMIT_MS,
  })
  // Whoever can't tell what they say must not let git act on them.
  if (isTooOld(err))
    throw new ReadableError(
      'Your git is too old for this: Quillmoor needs git 2.26 or newer. Install one, then try again.',
    )
  if (code !== 0)
    throw new ReadableError(`Git can't read its settings for this folder: ${err || 'it gave up.'}`)
  const pieces = out.toString().split('\0')
  const settings: GitSetting[] = []
  for (let at = 0; at + 2 < pieces.length; at += 3) {
    const [scope = '', origin = '', text = ''] = pieces.slice(at, at + 3)
    settings.push({ scope, file: origin.replace(/^file:/, ''), ...pairOf(text) })
  }
  return settings
}

/** A name, and below it what it is set to. */
export function pairOf(text: string): { name: string; value: string } {
  const cut = text.indexOf('\n')
  // `[core] fsmonitor` alone means yes.
  return cut < 0
    ? { name: text, value: 'true' }
    : { name: text.slice(0, cut), value: text.slice(cut + 1) }
}

export const isForeign = ({ scope }: GitSetting): boolean =>
  scope === 'local' || scope === 'worktree'
