import { ReadableError } from '../../../core/base/errors'
import { citedIn, differences, errorsIn } from './facts'
import type { Action } from './plays'
import type { Stage } from './stage'

/** An action that was just done. */
export interface Done {
  action: Action
  stage: Stage
  /** Entries from before it. */
  known: ReadonlySet<string>
  before: Map<string, string>
  after: Map<string, string>
  begun: Facts
}

interface Facts {
  errors: ReadonlySet<string>
  cited: ReadonlyMap<string, string | null>
}

export const factsOf = async ({ workspace }: Stage): Promise<Facts> => ({
  errors: await errorsIn(workspace),
  cited: await citedIn(workspace),
})

const newErrors = (old: Facts, now: Facts): string[] =>
  [...now.errors].filter((error) => !old.errors.has(error)).map((error) => `new error: ${error}`)

const lost = (old: Facts, now: Facts): string[] =>
  [...now.cited].flatMap(([id, label]) =>
    label === null && old.cited.get(id) ? `${id} is cited, but gone` : [],
  )

/** For what changes no words: each citation shows the same as before. */
const misled = (old: Facts, now: Facts): string[] =>
  [...old.cited].flatMap(([id, label]) =>
    now.cited.get(id) === label ? [] : `${id} was “${label}”, and is “${now.cited.get(id)}”`,
  )

/** What may come after an action: each tells what is wrong then. All that it did is undone at the end. */
export const STEPS: Record<string, (done: Done) => Promise<string[]>> = {
  validate: async ({ action, stage, begun }) => {
    const now = await factsOf(stage)
    return action.deletes ? [] : [...newErrors(begun, now), ...lost(begun, now)]
  },
  'undo, and undo that': async ({ stage, known, before, after }) => {
    const entries = await stage.since(known)
    if (entries.length === 0 && differences(before, after).length > 0)
      return ['there is nothing to undo']
    const undone = await stage.undoAndRedo(entries, () => stage.files())
    const again = differences(after, await stage.files())
    return [
      ...differences(before, undone),
      ...again.map((difference) => `once that is undone, ${difference}`),
    ]
  },
  'the same again': async ({ action, stage, begun }) => {
    await stage.act(action).catch((problem) => {
      if (!(problem instanceof ReadableError || problem.code === 'ENOENT')) throw problem
    })
    return action.deletes ? [] : newErrors(begun, await factsOf(stage))
  },
  'rename what it touched': async ({ stage, known, before, after }) => {
    const record = recordIn(before, after)
    if (!record) return []
    const done = await stage.since(known)
    const old = await factsOf(stage)
    await stage.workspace.rename(record, `${record}-renamed`)
    const now = await factsOf(stage)
    const faults = [...newErrors(old, now), ...misled(old, now)]
    // Undone first, though the other came later. What was renamed itself may be asked about.
    const [renaming] = await stage.since(new Set([...known, ...done]))
    if (!(await stage.canUndo(done))) return faults
    const undone = [...(await stage.files())].map(
      ([path, text]) => [path.replace('-renamed/', '/'), text] as const,
    )
    // Of what is gone by then, nothing is left to rename.
    await stage.workspace.undo(renaming!, { force: true })
    return [...faults, ...differences(before, new Map(undone))]
  },
  'delete what it touched': async ({ stage, before, after }) => {
    const record = recordIn(before, after)
    if (record) await stage.workspace.remove(record, { keep: true })
    await factsOf(stage)
    return []
  },
  'open it again': async ({ stage, after }) => {
    await stage.reopen()
    return differences(after, await stage.files())
  },
}

/** Each takes some seconds, as git starts a hundred times. */
export const TEAM_STEPS: typeof STEPS = {
  'Sync it': async ({ stage, known, before, after }) => {
    const entries = await stage.since(known)
    const sent = await stage.sent()
    const undone = await stage.undoAndRedo(entries, () => stage.share())
    const isSent = sent !== (await stage.sent())
    const shared = await stage.share()
    await stage.undo(...(await stage.since(known)))
    const back = await stage.share()
    return [
      ...(isSent ? ['what was undone goes to the team'] : []),
      ...inGit(before, undone).map((each) => `undone before the Sync, ${each}`),
      ...inGit(after, shared).map((each) => `for the teammate, ${each}`),
      ...inGit(before, back).map((each) => `undone after the Sync, ${each}`),
    ]
  },
}

const inGit = (...sides: [Map<string, string>, Map<string, string>]): string[] =>
  differences(...sides).filter((each) => !/\.(?:mp4|wav) /.test(each))

const RECORD = /^studies\/[^/]+\/(?:sessions|sources|surveys|analyses|reports)\/[^/]+(?=\/)/

/** The folder of a record that it changed, else the Study's; files of their own have fixed names. */
function recordIn(before: Map<string, string>, after: Map<string, string>): string | undefined {
  const changed = [...after].find(([path, text]) => before.get(path) !== text)?.[0] ?? ''
  return (RECORD.exec(changed) ?? /^studies\/[^/]+/.exec(changed))?.[0]
}
