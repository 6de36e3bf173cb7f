import { runProgram } from './run-program'

const ANSWER_MS = 5000

/** Whether a disk is plugged into this machine: to one in a network, others write as well. */
export async function isPluggedIn(folder: string): Promise<boolean> {
  const { out } = await runProgram('df', ['-P', folder], { timeoutMs: ANSWER_MS })
  return /^\/dev\/(?!\w*fuse)/m.test(String(out))
}
