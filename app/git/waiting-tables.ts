import { asMapping } from '../../core/base/mapping'
import type { Workspace } from '../../core/kernel/model/workspace'
import { importedIn } from '../../core/quant/datasets/imported-tables'
import { surveyWork } from '../../core/quant/datasets/survey-work'
import type { TableOptions } from '../../core/sharing/git/waiting-tables'
import {
  canBeImported,
  type SyncResult,
  type WaitingTable,
} from '../../core/sharing/model/git-sync'

/** What Syncs ask of survey exports that nobody has imported yet. */
export async function tableOptions(workspace: Workspace): Promise<TableOptions> {
  const answers = await (await workspace.privateStore()).answers()
  return {
    privateColumns: (file) => surveyWork('privateColumnsOf', file),
    sentAsTheyAre: new Set(sentIn(answers)),
    imported: new Set(importedIn(answers)),
  }
}

const sentIn = (answers: unknown): string[] => {
  const { sentAsTheyAre } = asMapping(answers) ?? {}
  return Array.isArray(sentAsTheyAre) ? sentAsTheyAre : []
}

/** Those of the last Sync that are still there, and of which nothing was said since. */
export async function waitingTables(
  workspace: Workspace,
  last: SyncResult | null,
): Promise<WaitingTable[]> {
  if (!last || last.ok || last.kind !== 'exports') return []
  const answers = await (await workspace.privateStore()).answers()
  const [sent, imported] = [sentIn(answers), importedIn(answers)]
  const isSettled = (table: WaitingTable) =>
    sent.includes(table.hash) || (imported.includes(table.hash) && canBeImported(table))
  const isThere = await Promise.all(last.tables.map(({ path }) => workspace.exists(path)))
  return last.tables.filter((table, at) => isThere[at] && !isSettled(table))
}

/** Syncs send these tables whole, as long as they hold what they do now. */
export async function sendAsTheyAre(
  workspace: Workspace,
  hashes: readonly string[],
): Promise<void> {
  const store = await workspace.privateStore()
  const answers = await store.answers()
  const sentAsTheyAre = [...new Set([...sentIn(answers), ...hashes])]
  await store.setAnswers({ ...asMapping(answers), sentAsTheyAre })
}
