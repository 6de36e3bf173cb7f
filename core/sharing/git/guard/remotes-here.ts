import { onDiskOf } from './ordinary-files'
import { pathFrom, withHome } from './paths'
import { type GitSetting, isForeign } from './settings'

/** `team` may be a folder with a repository in it, one itself, or either of them beside it as `team.git`. */
const ENDINGS = ['/.git', '', '.git/.git', '.git']

/**
 * Where git would look for repositories on this machine that the settings name to send to: that runs
 * their hooks here. A server's disk may not answer, and whoever sent the folder put nothing there.
 */
export const remotesHere = (place: string, settings: readonly GitSetting[]): string[] =>
  settings.filter(isForeign).flatMap(({ name, value }) => {
    if (!/^remote\..+\.(push)?url$/.test(name) || /^(?!file:)[^/]+:/i.test(value)) return []
    const path = value.replace(/^file:\/\/[^/]*/i, '')
    const named = pathFrom(place, path === value ? withHome(path) : decoded(path))
    const folder = named.replace(/\/+$/, '')
    return onDiskOf(place, folder) ? ENDINGS.map((ending) => folder + ending) : []
  })

function decoded(path: string): string {
  try {
    return decodeURIComponent(path)
  } catch {
    return path
  }
}
