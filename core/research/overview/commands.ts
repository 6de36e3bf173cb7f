/*
 * Binds the overview commands to the functions that carry them out. Keys are the functions' own
 * names, and the type has the compiler check them against `OverviewCommands`.
 */
import type { CommandsOf } from '../../kernel/model/module'
import type { OverviewCommands } from '../../records/model/overview-records'
import { planView } from '../navigation/plan-view'
import { journey, skillFacts } from './journey-facts'
import { reportList, sessionList, sourceList } from './study-lists'
import { studyOverview } from './study-overview'
import { workspaceHome } from './workspace-home'

export const overviewCommands: CommandsOf<OverviewCommands> = {
  workspaceHome,
  sessionList,
  sourceList,
  reportList,
  planView,
  studyOverview,
  skillFacts,
  journey,
}
