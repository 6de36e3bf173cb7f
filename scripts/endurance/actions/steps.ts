import { ReadableError } from '../../../core/base/errors'
import { sourceNoteRef, transcriptNoteRef } from '../../../core/kernel/model/evidence'
import { runResearch } from '../../../core/records/run-research'
import { citedIn, differences, errorsIn } from './facts'
import { STUDY } from './files'
import { type Action, INSIGHT } from './plays'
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

/** So it is said of what cites something that was deleted. */
const TELLS_THAT_GONE = / is not an? [^"]+ in the Workspace\.$/

/** Who deletes something has no other errors than those. */
const newErrorsAfter = ({ deletes }: Action, old: Facts, now: Facts): string[] =>
  newErrors(old, now).filter((error) => !deletes || !TELLS_THAT_GONE.test(error))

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
    return [...newErrorsAfter(action, begun, now), ...(action.deletes ? [] : lost(begun, now))]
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
    return newErrorsAfter(action, begun, await factsOf(stage))
  },
  'use what it made, and undo it': async ({ stage, known, before, after, begun }) => {
    const done = await stage.since(known)
    const old = [...before.values()].join('\n')
    const made = new Set([...after.values()].join('\n').match(MADE))
    for (const id of made) if (!old.includes(id)) await use(stage, id)
    const used = await factsOf(stage)
    // Either the researcher is asked, or nothing needs it.
    if (!(await stage.canUndo(done))) return []
    const errors = new Set([...begun.errors, ...used.errors])
    return newErrors({ ...used, errors }, await factsOf(stage))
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

/** Recordings stay where they are: one that came is another's fault. */
const inGit = (...sides: [Map<string, string>, Map<string, string>]): string[] =>
  differences(...sides).filter((each) => !/\.(?:mp4|wav) is gone$/.test(each))

const MADE = /\b(?:code|note|f)-[0-9a-z]{10}\b/g

/** As an agent does meanwhile: a Note has the new code, a Finding cites the new Note. */
async function use({ workspace }: Stage, id: string): Promise<void> {
  if (id.startsWith('code-')) {
    const anchor = { kind: 'transcript' as const, start: 5, end: 9 }
    await runResearch(workspace, 'createNote', 'S02', { anchor, text: 'Uses it', tags: [id] })
  } else if (id.startsWith('f-')) await runResearch(workspace, 'linkFinding', INSIGHT, id)
  else {
    const [found] = await workspace.resolveEvidence([transcriptNoteRef(id)])
    const ref = found?.status === 'available' ? found.ref : sourceNoteRef(id)
    const evidence = [{ ref, role: 'supports' as const }]
    await runResearch(workspace, 'createFinding', STUDY, { headline: 'Uses it', evidence })
  }
}

const RECORD = /^studies\/[^/]+\/(?:sessions|sources|surveys|analyses|reports)\/[^/]+(?=\/)/

/** The folder of a record that it changed, else the Study's; files of their own have fixed names. */
function recordIn(before: Map<string, string>, after: Map<string, string>): string | undefined {
  const changed = [...after].find(([path, text]) => before.get(path) !== text)?.[0] ?? ''
  return (RECORD.exec(changed) ?? /^studies\/[^/]+/.exec(changed))?.[0]
}
