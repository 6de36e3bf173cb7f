/*
 * Judges by the text of a path alone: an ignored name rules it out at any depth, a listed folder
 * only where the path begins with it.
 */
import { isTempName } from '../system/atomic-file'
import { APP_FOLDER, LOCAL_FOLDERS, ORIGINS_FOLDER, PRESENCE_FOLDER } from './workspace-path'

const IGNORED_NAMES = new Set(['.git', 'node_modules', '.DS_Store'])
/**
 * Matched whole or with a slash after it, so a sibling whose name merely begins alike stays
 * content.
 */
const IGNORED_FOLDERS = [
  ...LOCAL_FOLDERS.map((name) => `${APP_FOLDER}/${name}`),
  PRESENCE_FOLDER,
  ORIGINS_FOLDER,
]

export const isIgnoredName = (name: string): boolean => IGNORED_NAMES.has(name) || isTempName(name)

/** Paths that are no part of a Workspace's content. */
export const isIgnored = (path: string): boolean =>
  path.split('/').some(isIgnoredName) ||
  (path.startsWith(APP_FOLDER) &&
    IGNORED_FOLDERS.some((folder) => path === folder || path.startsWith(`${folder}/`)))
