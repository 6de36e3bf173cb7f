/*
 * Turns what was typed into a target in the Workspace and sends it to the running app, whose
 * answer decides the exit code. Arguments are checked first, then the place is located, then
 * `seek` makes sure it has a moment to jump to. The app is asked only once all of that has passed.
 */
import { existsSync } from 'node:fs'
import { resolve } from 'node:path'
import { positional, UsageError } from '../../core/base/command-line'
import { messageOf } from '../../core/base/errors'
import { parseTime } from '../../core/base/time'
import type { Target } from '../../core/kernel/model/navigation'
import type { Workspace } from '../../core/kernel/model/workspace'
import { askApp } from '../app-client'
import type { TypedInWorkspace } from '../environment'
import { placeIn } from '../workspace-place'

const USAGES: Record<string, string> = {
  open: 'Usage: quillmoor open <id or path>, e.g. `quillmoor open S01`.',
  seek: 'Usage: quillmoor seek <session or note> [time] [--play], e.g. `quillmoor seek S01 12:34`.',
}

/** `open` and `seek`: shows a place of the Workspace in the running app. */
export async function navigateCommand(
  workspace: Workspace,
  call: TypedInWorkspace,
): Promise<number> {
  const { name, args, root } = call
  const [what, time, ...others] = positional(args)
  if (what === undefined || others.length > 0 || (name === 'open' && time !== undefined))
    throw new UsageError(USAGES[name]!)
  // Whatever goes wrong while locating is rethrown as a usage error, so it counts as a mistyped
  // command and keeps its message.
  const target = await locate(workspace, call, what, time).catch((problem: unknown) => {
    throw new UsageError(messageOf(problem))
  })
  // Not every target has a view, and only one with a view can carry a moment.
  const at = 'view' in target ? target.at : undefined
  if (name === 'seek' && !at)
    throw new UsageError(`Say when: \`quillmoor seek ${what} 12:34\`, or seek to a Note by its id.`)
  // `--play` only matters when there is a moment; otherwise the spread below adds nothing.
  const play = at && args.includes('--play') && { at: { ...at, play: true } }
  return askApp(call, { workspace: root, target: { ...target, ...play } })
}

async function locate(
  workspace: Workspace,
  { cwd, root }: TypedInWorkspace,
  what: string,
  time: string | undefined,
): Promise<Target> {
  // Undefined means that no time was typed, null that it couldn't be read.
  const seconds = time === undefined ? undefined : parseTime(time)
  if (seconds === null)
    throw new UsageError(
      `“${time}” isn't a time; use seconds (754), mm:ss (12:34) or h:mm:ss (1:02:03).`,
    )
  const file = resolve(cwd, what)
  // An existing file, seen from the shell's folder, comes before an id of the same name. If it
  // lies outside the Workspace, the text is looked up as typed.
  const path = existsSync(file) ? await placeIn(root, file) : null
  return workspace.locate(path || what, seconds)
}
