/*
 * Joins the synthesis functions, which live in separate files, into one table of commands.
 */
import type { CommandsOf } from '../../kernel/model/module'
import type { SynthesisCommands } from '../../records/model/synthesis-records'
import { exportSynthesis } from './export-synthesis'
import {
  createFinding,
  deleteFinding,
  moveFinding,
  updateFinding,
  writeKeyTakeaway,
} from './finding-commands'
import { readFinding } from './finding-file'
import { synthesisMatrix } from './matrix'
import { readSynthesis } from './synthesis-file'
import { uncitedEvidence } from './uncited-notes'

/**
 * The shorthand makes each function's name its command name, so renaming a function renames the
 * command; the type holds the table to the declared set.
 */
export const synthesisCommands: CommandsOf<SynthesisCommands> = {
  readSynthesis,
  readFinding,
  writeKeyTakeaway,
  createFinding,
  updateFinding,
  moveFinding,
  deleteFinding,
  synthesisMatrix,
  uncitedEvidence,
  exportSynthesis,
}
