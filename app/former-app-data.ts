import { existsSync, readdirSync, renameSync, rmSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { messageOf } from '../core/base/errors'
import type { Platform } from './platform/platform'

interface MoveResult {
  moved: boolean
  /** The former folder, when a move was tried. */
  from?: string
  /** Why it stopped part-way. */
  error?: string
}

const FORMER_NAME = 'tolvane'
const FORMER_SOCKET = 'tolvane.sock'
const FORMER_LAUNCHER = join('bin', 'tolvane')
/** What only an app that has been in use leaves behind. */
const OWN_DATA = ['state.json', 'private', 'models']

/** Takes over the data that the app kept under its former name, before anything reads the folder. */
export function moveLegacyAppData(appData: string, current: string): MoveResult {
  const from = join(appData, FORMER_NAME)
  const elsewhere = dirname(current) !== appData || from === current
  if (elsewhere || !existsSync(from)) return { moved: false }
  if (OWN_DATA.some((name) => existsSync(join(current, name)))) return { moved: false }
  try {
    if (!existsSync(current)) renameSync(from, current)
    else
      for (const name of readdirSync(from))
        if (name !== FORMER_SOCKET && !existsSync(join(current, name)))
          renameSync(join(from, name), join(current, name))
    for (const name of [FORMER_SOCKET, FORMER_LAUNCHER])
      rmSync(join(current, name), { force: true })
    return { moved: true, from }
  } catch (problem) {
    return { moved: false, from, error: messageOf(problem) }
  }
}

export const tellFailedMove = (
  platform: Platform,
  { from, error }: MoveResult,
  dataFolder: string,
) =>
  platform.ask(
    {
      kind: 'warning',
      message: "Couldn't move your app data over from Tolvane",
      detail: `Your private details (survey answers kept privately), transcription models and recent Workspaces that weren't moved are still in ${from}; nothing was deleted. Move what is left to ${dataFolder} with Quillmoor closed.\n\n${error}`,
    },
    { window: false },
  )
