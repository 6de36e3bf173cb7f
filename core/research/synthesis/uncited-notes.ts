/*
 * Lists the Notes of a Study that its Findings don't cite: the synthesis and the Notes are read in
 * one pass, then handed to uncitedNotes to compare.
 */
import type { Workspace } from '../../kernel/model/workspace'
import { readPass } from '../../kernel/parsed-files'
import type { UncitedNotes } from '../../records/model/synthesis-records'
import { uncitedNotes } from '../../records/model/uncited-notes'
import { readStudyNotes } from '../notes/study-notes'
import { readSynthesis } from './synthesis-file'

export const uncitedEvidence = (workspace: Workspace, ref: string): Promise<UncitedNotes> =>
  readPass(workspace, async () =>
    uncitedNotes(await readSynthesis(workspace, ref), await readStudyNotes(workspace, ref)),
  )
