import { rmSync } from 'node:fs'
import { mkdir, rm, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { createChain } from '../base/chain'
import { withoutBreaks } from '../base/text'
import { isRunning } from '../system/is-running'
import { readFile } from '../system/read-file'
import type { FocusRecord, Target } from './model/navigation'

/** In the state folder: what the app shows, for the tool and the agent. */
const FOCUS_FILE = 'state/focus.json'

export async function writeFocus(
  stateDir: string,
  record: FocusRecord | null,
  pid = process.pid,
): Promise<void> {
  const file = join(stateDir, FOCUS_FILE)
  if (!record) return rm(file, { force: true })
  const { view, name, path } = record
  await mkdir(dirname(file), { recursive: true })
  await writeFile(file, `${JSON.stringify({ view, name, path, pid })}\n`)
}

/** Null when nothing is open, or when the app that wrote it has ended. */
export async function readFocus(stateDir: string): Promise<FocusRecord | null> {
  try {
    const { view, name, path, pid } = JSON.parse(await readFile(join(stateDir, FOCUS_FILE), 'utf8'))
    const texts = [view, name, path].every((value) => typeof value === 'string')
    return texts && typeof pid === 'number' && isRunning(pid) ? { view, name, path } : null
  } catch {
    return null
  }
}

/** `Open in Quillmoor: Session 'Ana' (studies/checkout/sessions/ana)`. */
export const focusLine = ({ view, name, path }: FocusRecord): string =>
  withoutBreaks(
    `Open in Quillmoor: ${view}${name && name !== view ? ` '${name}'` : ''}${path ? ` (${path})` : ''}`,
  )

export interface FocusHost {
  stateDir(): Promise<string | null>
  describe(target: Target): Promise<FocusRecord>
  /** Told once the record is written. */
  focused(target: Target | null, record: FocusRecord | null): Promise<void>
}

/** Keeps the focus file in step with the front tab; the latest call wins. */
export function createFocusKeeper({ stateDir, describe, focused }: FocusHost) {
  const writes = createChain()
  let turn = 0
  let closed = false
  let written: string | null = null
  return {
    async set(target: Target | null): Promise<void> {
      if (closed) return
      const mine = ++turn
      const record = target && (await describe(target).catch(() => null))
      const isWritten = await writes.run(async () => {
        const dir = turn === mine && !closed ? await stateDir() : null
        if (!dir) return false
        written = record && dir
        await writeFocus(dir, record)
        return true
      })
      if (isWritten) await focused(target, record)
    },
    async close(): Promise<void> {
      closed = true
      await writes.idle()
      if (written) await writeFocus(written, null).catch(() => undefined)
    },
    leaveAtOnce(): void {
      closed = true
      if (written) rmSync(join(written, FOCUS_FILE), { force: true })
    },
  }
}
