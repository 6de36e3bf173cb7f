import type { ResearchQuestion } from '../../documents/model/plan'
import type { SourceRecord } from '../../documents/model/source'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { SourceError } from '../model/errors'

/** Stands in for `core/documents/` until it is there. */
export const readResearchQuestions = async (
  _workspace: ReadOnlyWorkspace,
  _study: string,
): Promise<ResearchQuestion[]> => []
export const planDocPaths = async (
  _workspace: ReadOnlyWorkspace,
  _study: string,
): Promise<string[]> => []
export const planFile = async (
  workspace: ReadOnlyWorkspace,
  study: string,
): Promise<string | null> =>
  (await workspace.exists(`${study}/plan/plan.md`)) ? `${study}/plan/plan.md` : null
export const listSources = async (
  _workspace: ReadOnlyWorkspace,
  _study: string,
): Promise<SourceRecord[]> => []
export const readSource = async (
  _workspace: ReadOnlyWorkspace,
  ref: string,
): Promise<SourceRecord> => {
  throw new SourceError(`No such Document: ${ref}`)
}
