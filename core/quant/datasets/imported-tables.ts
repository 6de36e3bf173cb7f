import { asMapping } from '../../base/mapping'
import type { Workspace } from '../../kernel/model/workspace'
import { sha256OfFile } from '../../system/hash'

/**
 * Notes that a survey export in the Workspace was imported. It stays where the researcher has it, as a
 * script may read it, and Syncs leave it out by this.
 */
export async function noteImported(workspace: Workspace, file: string): Promise<void> {
  const store = await workspace.privateStore().catch(() => null)
  if (!store) return // no Sync either
  const answers = await store.answers()
  const imported = [...new Set([...importedIn(answers), await sha256OfFile(file)])]
  await store.setAnswers({ ...asMapping(answers), imported })
}

/** What these exports held. */
export function importedIn(answers: unknown): string[] {
  const { imported } = asMapping(answers) ?? {}
  return Array.isArray(imported) ? imported : []
}
