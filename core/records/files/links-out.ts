import { linksOutIn } from '../../kernel/inside'
import { LeadsOutError } from '../../kernel/model/errors'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { tellIfOutside } from '../../kernel/unreadable-files'

/** A list of a Study's records says above it which of their folders are links that nobody follows. */
export async function tellOfLinksOut(workspace: ReadOnlyWorkspace, area: string): Promise<void> {
  for (const link of await linksOutIn(workspace.root, area)) tellIfOutside(new LeadsOutError(link))
}
