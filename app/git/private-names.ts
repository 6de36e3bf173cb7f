import { asMapping } from '../../core/base/mapping'
import { dirname } from '../../core/base/text'
import type { PrivateStore, Workspace } from '../../core/kernel/model/workspace'
import { holdsNames } from '../../core/quant/datasets/guess-variables'
import { datasetIdIn } from '../../core/quant/datasets/import-dataset'
import { textInDocument } from '../../core/reading/convert/read-source-file'
import type { FoundWord } from '../../core/sharing/git/private/found-words'
import { nobodyIn, withAnswers } from '../../core/sharing/git/private/nobody'
import type { PrivateOptions } from '../../core/sharing/git/private/private-check'
import { privateValues } from '../../core/sharing/git/private/private-values'
import { SyncStopped } from '../../core/sharing/git/sync-stopped'
import type { LostAnswers, PrivateWord } from '../../core/sharing/model/git-sync'
import { ownTexts } from '../../core/skills/own-texts'

/** What Syncs found that may name respondents, by Workspace: only the window learns the words. */
const found = new WeakMap<Workspace, readonly FoundWord[]>()

/** What a Sync of the Workspace looks for. Stops it while some of that can't be read. */
export async function privateOptions(workspace: Workspace): Promise<PrivateOptions> {
  const store = await workspace.privateStore()
  const { documents, unreadable } = await store.readAll()
  const answers = await store.answers()
  const without = await goneOnWithout(store, answers, unreadable)
  const lost = unreadable.filter((namespace) => !without.includes(namespace))
  if (lost.length > 0)
    stopWithout(await Promise.all(lost.map((each) => surveyOf(workspace, store, each))))
  found.delete(workspace)
  return {
    ...privateValues(documents, holdsNames),
    nobody: nobodyIn(answers),
    ownTexts: ownTexts(workspace.registry),
    signature: await workspace.researcher(),
    readDocument: textInDocument,
    onFound: (words) => found.set(workspace, words),
  }
}

/** The words that the last Sync stopped at, with their places. */
export const privateWords = (workspace: Workspace): PrivateWord[] =>
  (found.get(workspace) ?? []).map(({ sentences: _, ...word }) => word)

/** The researcher has looked at these words' places: they name nobody there. */
export async function nameNobody(workspace: Workspace, values: readonly string[]): Promise<void> {
  const store = await workspace.privateStore()
  const answers = await store.answers()
  const asked = found.get(workspace) ?? []
  const said = asked.filter(({ value }) => values.includes(value))
  await store.setAnswers({ ...asMapping(answers), ...withAnswers(nobodyIn(answers), said) })
  found.set(
    workspace,
    asked.filter((word) => !said.includes(word)),
  )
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
  answers: unknown,
  unreadable: readonly string[],
): Promise<string[]> {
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
