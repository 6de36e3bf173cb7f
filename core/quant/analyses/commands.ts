import type { CommandsOf } from '../../kernel/model/module'
import type { AnalysisCommands } from '../model/analysis-commands'
import { analysisPage, studyAnalyses } from './analysis-page'
import { describeOutput } from './describe-output'
import { exportOutput } from './export-output'
import { newAnalysis } from './new-analysis'
import { runAnalysisJob } from './run-analysis'

export const analysisCommands: CommandsOf<AnalysisCommands> = {
  studyAnalyses,
  analysisPage,
  newAnalysis,
  runAnalysis: runAnalysisJob,
  describeOutput,
  exportOutput,
}
