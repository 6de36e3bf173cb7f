import { join } from 'node:path'
import { ReadableError } from '../../../base/errors'
import { isThere } from '../../../kernel/workspace-path'
import type { GitDemand } from '../../model/git-question'
import { remoteHost } from '../git'
import { enclosingRepository, type GitPlace, LOOK_UP_LIMIT_MS, runGit } from '../run-git'
import { type GitSetting, isForeign, pairOf, settingsIn } from './settings'

export const LFS_FILE = '.lfsconfig'

/** Git may fetch what a list of files lacks, with a program that the settings name. */
export const OFFLINE = { GIT_ALLOW_PROTOCOL: 'none' }

/** Where recordings go, and where everything else does. */
export interface RecordingsPlace {
  recordings: string
  rest: string
  /** The researcher's own settings say so, and not what came with the repository. */
  isOwn: boolean
}

/** Remotes whose recordings git LFS sends to, or fetches from, another host than the rest. */
export async function recordingsElsewhere(
  place: GitPlace,
  known?: readonly GitSetting[],
): Promise<RecordingsPlace[]> {
  const settings = known ?? (await settingsIn(place))
  const shared = await sharedLfsSettings(place)
  // Git's own settings win over the file that comes with the repository.
  const find = (name: string) => [...shared, ...settings].findLast((each) => each.name === name)
  const remotes = settings.flatMap(({ name }) => /^remote\.(.+)\.url$/.exec(name)?.[1] ?? [])
  return [...new Set(remotes)].flatMap((remote) => {
    const address = (find(`remote.${remote}.pushurl`) ?? find(`remote.${remote}.url`))!.value
    const first = (...names: string[]) => names.map(find).find((found) => found !== undefined)
    const download = first('lfs.url', `remote.${remote}.lfsurl`)
    const upload = first('lfs.pushurl', 'lfs.url', `remote.${remote}.lfspushurl`) ?? download
    return [upload, download].flatMap((found) =>
      found && placeOf(found.value) !== placeOf(address)
        ? [{ recordings: placeOf(found.value), rest: placeOf(address), isOwn: !isForeign(found) }]
        : [],
    )
  })
}

export const demandsOfRecordings = (places: readonly RecordingsPlace[]): GitDemand[] => {
  const texts = places.flatMap(({ recordings, rest, isOwn }) =>
    isOwn ? [] : [`${recordings} (everything else: ${rest})`],
  )
  return [...new Set(texts)].map((value) => ({ kind: 'recordings', name: 'Recordings', value }))
}

/** The host; the folder for one on this machine. */
const placeOf = (address: string): string =>
  remoteHost(address) ?? address.replace(/^file:\/\//i, '').replace(/\/+$/, '')

/** Reading what is staged would run the program that watches the folder, before anybody was asked. */
const UNWATCHED = ['-c', 'core.fsmonitor=false']

/** Those of several versions that git has. */
async function inGit(place: GitPlace, versions: readonly string[]): Promise<string[]> {
  const options = { env: OFFLINE, timeoutMs: LOOK_UP_LIMIT_MS, input: `${versions.join('\n')}\n` }
  const { code, out } = await runGit(place, [...UNWATCHED, 'cat-file', '--batch-check'], options)
  const said = out.toString().split('\n')
  return versions.filter((_, at) => code !== 0 || !said[at]?.endsWith(' missing'))
}

/** As git LFS looks for it: in the folder, else as it is staged, else as it was committed. */
async function sharedLfsSettings(place: GitPlace): Promise<GitSetting[]> {
  const { top } = await enclosingRepository(place.root)
  if (!top) return []
  const file = join(top, LFS_FILE)
  const sources = (await isThere(file))
    ? [['-f', file]]
    : (await inGit(place, [`:${LFS_FILE}`, `HEAD:${LFS_FILE}`])).map((blob) => ['--blob', blob])
  for (const source of sources) {
    const asked = [...UNWATCHED, 'config', '--includes', ...source, '--list', '-z']
    const options = { env: OFFLINE, timeoutMs: LOOK_UP_LIMIT_MS }
    const { code, out } = await runGit(place, asked, options)
    if (code !== 0) continue
    const pieces = out.toString().split('\0').filter(Boolean)
    const settings = pieces.map((text) => ({ scope: 'local', file, ...pairOf(text) }))
    if (settings.some(({ name }) => /^include/.test(name)))
      throw new ReadableError(
        `${file} takes settings from another file, which may change at any time. Write them into it, then Sync again.`,
      )
    return settings
  }
  return []
}
