import { setTimeout as wait } from 'node:timers/promises'

const DISK_MS = 1000
const AGAIN_MS = 50

const waitsForDisk = (): boolean =>
  process.getActiveResourcesInfo().some((name) => name.startsWith('FSReq'))

/** Ends the app. The usual way waits for every look at a disk, also at a drive that never answers. */
export async function endProcess(): Promise<void> {
  for (let waited = 0; waitsForDisk() && waited < DISK_MS; waited += AGAIN_MS) await wait(AGAIN_MS)
  if (!waitsForDisk()) process.exit()
  process.emit('exit', 0)
  process.kill(process.pid, 'SIGKILL')
}
