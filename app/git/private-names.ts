import { asMapping } from '../../core/base/mapping'
import type { Workspace } from '../../core/kernel/model/workspace'
import { holdsNames } from '../../core/quant/datasets/columns/guess-columns'
import type { AskedWord } from '../../core/sharing/git/private/asked-words'
import { nobodyIn, withAnswers } from '../../core/sharing/git/private/nobody'
import type { PrivateOptions } from '../../core/sharing/git/private/private-check'
import { privateValues } from '../../core/sharing/git/private/private-values'
import type { PrivateWord } from '../../core/sharing/model/git-sync'
import { fileStarts, ownTexts } from '../../core/skills/own-texts'
import { readOrStop } from './lost-answers'

/** What Syncs found that may name respondents, by Workspace: only the window learns the words. */
const found = new WeakMap<Workspace, readonly AskedWord[]>()

/** What a Sync of the Workspace looks for. Stops it while some of that can't be read. */
export async function privateOptions(workspace: Workspace): Promise<PrivateOptions> {
  const store = await workspace.privateStore()
  const documents = await readOrStop(workspace, store)
  const answers = await store.answers()
  found.delete(workspace)
  return {
    ...privateValues(documents, holdsNames),
    nobody: nobodyIn(answers),
    ownTexts: ownTexts(workspace.registry),
    fileStarts: fileStarts(workspace.registry),
    signature: await workspace.researcher(),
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
