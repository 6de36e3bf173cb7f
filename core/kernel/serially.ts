import { AsyncLocalStorage } from 'node:async_hooks'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { type Chain, createChain } from '../base/chain'
import { hold, whileLocked } from '../system/file-lock'
import { whileChanging } from './looks'
import { OvertakenError } from './model/errors'
import { dropPasses } from './parsed-files'

/** A Workspace; one without a state folder is written by nobody else. */
interface Shared {
  stateDir?(): Promise<string | null>
}

/** A step under way. Steps queued from inside it take turns here, not behind it. */
interface Frame {
  workspace: Shared
  inner: Chain
  running: boolean
  outer: Frame | undefined
}

const frames = new AsyncLocalStorage<Frame>()
const queues = new WeakMap<object, Chain>()

const MOST_TRIES = 20

/**
 * Runs a read-change-write of shared files after every step queued earlier for
 * this Workspace, here or in another program of ours, and again when somebody
 * else's program was faster. A step may call this again: waiting for itself
 * would hang it and every later save.
 */
export function serially<T>(workspace: Shared, step: () => T | Promise<T>): Promise<T> {
  const outer = runningStep(workspace)
  const queue = outer?.inner ?? queueOf(workspace)
  return new Promise<T>((resolve, reject) => {
    queue.run(async () => {
      const frame: Frame = {
        workspace,
        inner: createChain(),
        running: true,
        outer: frames.getStore(),
      }
      let endTurn = async () => {}
      try {
        if (!outer) endTurn = await takeTurn(workspace)
        resolve(await frames.run(frame, () => untilWritten(workspace, step)))
      } catch (problem) {
        reject(problem)
      } finally {
        frame.running = false
      }
      // Nested steps that nobody waited for still hold the files.
      await frame.inner.idle()
      await endTurn()
    })
  })
}

/**
 * The app, the tool and what the agent runs take turns from the first read on:
 * else one of them could lose every race under constant writing by the others.
 */
async function takeTurn(workspace: Shared): Promise<() => Promise<void>> {
  const state = await workspace.stateDir?.()
  if (!state) return async () => {}
  const turn = join(state, 'locks', 'turn')
  // Who had the last turn has to queue again, behind whoever waits for the next.
  return whileLocked(`${turn}.next`, () => hold(turn))
}

export const untilWritten = <T>(workspace: object, step: () => T | Promise<T>): Promise<T> =>
  untilNobodyIsFaster(() => {
    dropPasses(workspace) // what was looked up before the step's turn may be old
    return whileChanging(step)
  })

/** An agent's own editor waits for no turn. */
export async function untilNobodyIsFaster<T>(step: () => T | Promise<T>): Promise<T> {
  for (let tries = 1; ; tries++) {
    try {
      return await step()
    } catch (problem) {
      if (!(problem instanceof OvertakenError) || tries === MOST_TRIES) throw problem
      // Programs that try again at the same moment would go on overtaking each other.
      await wait(Math.random() * tries * 10)
    }
  }
}

/** Jobs inherit the frame of the step that started them, so an ended one doesn't count. */
function runningStep(workspace: object): Frame | undefined {
  let frame = frames.getStore()
  while (frame && !(frame.running && frame.workspace === workspace)) frame = frame.outer
  return frame
}

function queueOf(workspace: object): Chain {
  const queue = queues.get(workspace) ?? createChain()
  queues.set(workspace, queue)
  return queue
}
