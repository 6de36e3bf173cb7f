import type { Workspace } from '../../kernel/model/workspace'
import type { ReportClip } from '../model/report-model'

/** Null when the Note is no clip; a problem says why one can't play. */
export type NoteClip = { clip: Omit<ReportClip, 'n'> } | { problem: string } | null

export const noteClip = async (_workspace: Workspace, _note: string): Promise<NoteClip> => null
