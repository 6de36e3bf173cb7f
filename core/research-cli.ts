/*
 * Pairs what the tool says of each research command with the function that runs it. The texts set
 * the order, and the name in each picks its function.
 */
import type { CliCommand } from './kernel/model/module'
import { runQuantCommand } from './quant/cli'
import { runReport } from './reports/cli'
import { runCodes } from './research/cli/codes'
import { RESEARCH_COMMANDS } from './research/cli/command-texts'
import { runExport } from './research/cli/export'
import { runInsights } from './research/cli/insights'
import { runNext } from './research/cli/next'
import { runQuery } from './research/cli/query'
import { runQuestions } from './research/cli/questions'
import { runStudies } from './research/cli/studies'
import { runSummary } from './research/cli/summary'

// All share the module's code, so files loaded one by one would only start slower.

type Name = (typeof RESEARCH_COMMANDS)[number]['name']

/**
 * The Record type keeps both sides in step: a command named in the texts without an entry here, or
 * an entry without a text, doesn't compile.
 */
const runs: Record<Name, CliCommand['run']> = {
  analysis: runQuantCommand,
  query: runQuery,
  next: runNext,
  studies: runStudies,
  questions: runQuestions,
  codes: runCodes,
  export: runExport,
  report: runReport,
  insights: runInsights,
  summary: runSummary,
}

export const researchCli: CliCommand[] = RESEARCH_COMMANDS.map((texts) => ({
  ...texts,
  run: runs[texts.name],
}))
