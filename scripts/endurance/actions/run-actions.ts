import { messageOf } from '../../../core/base/errors'
import { differences } from './facts'
import { type Action, actions } from './plays'
import { Stage } from './stage'
import { type Done, factsOf, STEPS, TEAM_STEPS } from './steps'

export interface ActionPlan {
  /** Names of actions, and of what comes after them; all of them without. */
  only?: readonly string[]
  steps?: readonly string[]
  /** With a teammate, to whom each is sent. */
  isShared?: boolean
  stop?: AbortSignal
  /** With the faults of the last pair. */
  onProgress?(pairs: number, faults: readonly string[]): void
}

export interface ActionFindings {
  /** Actions, each with what came after it. */
  pairs: number
  faults: string[]
}

/** Each action, then each step: what was there before is there again, and nothing is broken between. */
export async function playActions(plan: ActionPlan = {}): Promise<ActionFindings> {
  const found: ActionFindings = { pairs: 0, faults: [] }
  const { isShared = false } = plan
  let stage = await Stage.open(isShared)
  let begun = await factsOf(stage)
  try {
    for (const action of actions(plan.only))
      for (const [step, then] of Object.entries(isShared ? TEAM_STEPS : STEPS)) {
        if (plan.steps && !plan.steps.includes(step)) continue
        if (plan.stop?.aborted) return found
        const faults = (await play(action, then)).map((each) => `${action.name}, ${step}: ${each}`)
        found.pairs++
        plan.onProgress?.(found.pairs, faults)
        if (faults.length === 0) continue
        found.faults.push(...faults)
        await stage.close()
        stage = await Stage.open(isShared)
        begun = await factsOf(stage)
      }
    return found
  } finally {
    await stage.close()
  }

  async function play(action: Action, then: (done: Done) => Promise<string[]>) {
    try {
      const [known, before] = [await stage.known(), await stage.files()]
      await stage.act(action)
      const after = await stage.files()
      const faults = await then({ action, stage, known, before, after, begun })
      if (faults.length > 0) return faults
      await stage.undo(...(await stage.since(known)))
      return differences(before, await stage.files()).map((each) => `once undone, ${each}`)
    } catch (problem) {
      return [messageOf(problem)]
    }
  }
}
