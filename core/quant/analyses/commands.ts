/*
 * Binds the command names for Analyses and for setting up R to the functions that carry them out.
 * Only runAnalysis leads to a function of another name, runAnalysisJob.
 */
import type { CommandsOf } from '../../kernel/model/module'
import type { AnalysisCommands } from '../model/analysis-commands'
import type { RSetupCommands } from '../model/r-setup'
import { installRPackages, rSetup } from '../r/set-up'
import { analysisPage, studyAnalyses } from './analysis-page'
import { describeOutput } from './describe-output'
import { exportOutput } from './export-output'
import { newAnalysis } from './new-analysis'
import { runAnalysisJob } from './run-analysis'

export const analysisCommands: CommandsOf<AnalysisCommands & RSetupCommands> = {
  studyAnalyses,
  analysisPage,
  newAnalysis,
  runAnalysis: runAnalysisJob,
  describeOutput,
  exportOutput,

  rSetup,
  installRPackages,
}
