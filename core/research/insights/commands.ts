/*
 * Gathers the functions for Insights and their board views in one table, under the names that
 * InsightCommands declares; most are passed on unchanged.
 */
import type { CommandsOf } from '../../kernel/model/module'
import type { InsightCommands } from '../../records/model/insight-records'
import { deleteBoardView, listBoardViews, saveBoardView } from './board-views'
import { boardContents, insightBoard } from './insight-board'
import {
  createInsight,
  deleteInsight,
  linkFinding,
  mergeInsights,
  promoteFinding,
  updateInsight,
} from './insight-commands'
import { citedFindings, listInsights, readInsight } from './insight-file'

export const insightCommands: CommandsOf<InsightCommands> = {
  listInsights,
  // Spread into an array, so callers get a plain list rather than the collection the function
  // returns.
  citedFindings: async (workspace) => [...(await citedFindings(workspace))],
  readInsight,
  createInsight,
  updateInsight,
  deleteInsight,
  linkFinding,
  promoteFinding,
  mergeInsights,
  insightBoard,
  boardContents,
  listBoardViews,
  saveBoardView,
  deleteBoardView,
}
