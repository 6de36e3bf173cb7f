import { homedir } from 'node:os'
import { join } from 'node:path'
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

/** What the repository's own file says itself: git can only change it there. */
export function inOwnFile(settings: readonly GitSetting[]): GitSetting[] {
  // What it takes in from another file comes behind the line that names that one.
  const file = settings.find(({ scope }) => scope === 'local')?.file
  return settings.filter((setting) => setting.scope === 'local' && setting.file === file)
}

/** The researcher's own files: git reads them as soon as they are there. */
export function ownSettingsFiles(): string[] {
  const { GIT_CONFIG_GLOBAL, GIT_CONFIG_SYSTEM, XDG_CONFIG_HOME } = process.env
  const home = homedir()
  const others = join(XDG_CONFIG_HOME || join(home, '.config'), 'git/config')
  return [
    ...(GIT_CONFIG_GLOBAL ? [GIT_CONFIG_GLOBAL] : [join(home, '.gitconfig'), others]),
    ...(GIT_CONFIG_SYSTEM ? [GIT_CONFIG_SYSTEM] : SYSTEM_FILES),
  ]
}

/** Where a git has its own, by who built it. */
const SYSTEM_FILES = ['', '/usr/local', '/opt/homebrew'].map((place) => `${place}/etc/gitconfig`)

export const isForeign = ({ scope }: GitSetting): boolean =>
  scope === 'local' || scope === 'worktree'
