import { asMapping } from '../../core/base/mapping'
import { dirname } from '../../core/base/text'
import type { PrivateStore, Workspace } from '../../core/kernel/model/workspace'
import { datasetIdIn } from '../../core/quant/datasets/import-dataset'
import { SyncStopped } from '../../core/sharing/git/sync-stopped'
import type { LostAnswers } from '../../core/sharing/model/git-sync'

/** What surveys keep private on this Mac. Stops the Sync while some of it can't be read. */
export async function readOrStop(workspace: Workspace, store: PrivateStore): Promise<unknown[]> {
  const { documents, unreadable } = await store.readAll()
  const without = await goneOnWithout(store, unreadable)
  const lost = unreadable.filter((namespace) => !without.includes(namespace))
  if (lost.length > 0)
    stopWithout(await Promise.all(lost.map((each) => surveyOf(workspace, store, each))))
  return documents
}

/** Syncs no longer look for what these documents held. */
export async function goOnWithout(workspace: Workspace, lost: readonly string[]): Promise<void> {
  const store = await workspace.privateStore()
  const answers = await store.answers()
  const without = [...new Set([...withoutIn(answers), ...lost])]
  await store.setAnswers({ ...asMapping(answers), without })
}

const withoutIn = (answers: unknown): string[] => {
  const { without } = asMapping(answers) ?? {}
  return Array.isArray(without) ? without : []
}

/** A document that could be read again and is damaged anew is another question. */
async function goneOnWithout(
  store: PrivateStore,
  unreadable: readonly string[],
): Promise<string[]> {
  const answers = await store.answers()
  const known = withoutIn(answers)
  const without = known.filter((namespace) => unreadable.includes(namespace))
  if (without.length < known.length) await store.setAnswers({ ...asMapping(answers), without })
  return without
}

async function surveyOf(
  workspace: Workspace,
  store: PrivateStore,
  namespace: string,
): Promise<LostAnswers> {
  const id = datasetIdIn(namespace)
  const dataset = id === null ? null : workspace.entity(id)
  return {
    namespace,
    dataset: dataset && { folder: dirname(dataset.path), name: dataset.label ?? dataset.path },
    hasExport: (await store.keptFiles(namespace)).length > 0,
  }
}

function stopWithout(surveys: LostAnswers[]): never {
  const names = surveys.map(({ dataset }) =>
    dataset ? `“${dataset.name}”` : 'a survey that is no longer here',
  )
  throw new SyncStopped({
    kind: 'lost-answers',
    surveys,
    message: `The private answers of ${names.join(', ')} can't be read on this Mac, so Sync can't look for real names: nothing was committed or sent. In the app’s window, import the survey again or go on without its names.`,
  })
}
