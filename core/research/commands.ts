import type { CommandsOf } from '../kernel/model/module'
import type { StudyCommands } from './model/commands'
import { archiveStudy, createStudy, renameStudy } from './studies/study-commands'
import { listStudies } from './studies/study-file'

export const recordCommands: CommandsOf<StudyCommands> = {
  listStudies,
  createStudy,
  renameStudy,
  archiveStudy,
}
