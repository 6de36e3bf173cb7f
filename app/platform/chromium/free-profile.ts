import { readlink, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { isRunning } from '../../../core/system/is-running'
import { runProgram } from '../../../core/system/run-program'

/** A link to `<computer>-<process>`, by which a browser claims its profile. */
const LOCK = 'SingletonLock'
const SIGNS = [LOCK, 'SingletonSocket', 'SingletonCookie']
/** One whose app was killed ends by itself, though not always at once. */
const GOES_MS = 3000
const AGAIN_MS = 50

/**
 * Makes a profile ready for a new browser. Nobody else uses it, as the app runs once; yet a browser
 * would heed what one that was killed left behind, for good if the computer's name has changed since.
 */
export async function freeProfile(profile: string): Promise<void> {
  const holder = await readlink(join(profile, LOCK)).catch(() => '')
  const browser = Number(/-(\d+)$/.exec(holder)?.[1])
  if (browser) await end(browser, profile)
  for (const sign of SIGNS) await rm(join(profile, sign), { force: true })
}

async function end(browser: number, profile: string): Promise<void> {
  for (let waited = 0; await runs(browser, profile); waited += AGAIN_MS) {
    if (waited === GOES_MS) process.kill(browser, 'SIGKILL')
    await wait(AGAIN_MS)
  }
}

/** Another program may have the browser's number by now. */
async function runs(browser: number, profile: string): Promise<boolean> {
  if (!isRunning(browser)) return false
  const { out } = await runProgram('ps', ['-ww', '-o', 'args=', '-p', String(browser)])
  return out.toString().includes(`--user-data-dir=${profile}`)
}
