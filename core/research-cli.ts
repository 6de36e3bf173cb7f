import type { CliCommand } from './kernel/model/module'
import { run as analysis } from './quant/cli'
import { run as report } from './reports/cli'
import { run as codes } from './research/cli/codes'
import { RESEARCH_COMMANDS } from './research/cli/command-texts'
import { run as exportStudy } from './research/cli/export'
import { run as insights } from './research/cli/insights'
import { run as next } from './research/cli/next'
import { run as query } from './research/cli/query'
import { run as questions } from './research/cli/questions'
import { run as studies } from './research/cli/studies'
import { run as summary } from './research/cli/summary'

// All share the module's code, so files loaded one by one would only start slower.

type Name = (typeof RESEARCH_COMMANDS)[number]['name']

const runs: Record<Name, CliCommand['run']> = {
  analysis,
  query,
  next,
  studies,
  questions,
  codes,
  export: exportStudy,
  report,
  insights,
  summary,
}

export const researchCli: CliCommand[] = RESEARCH_COMMANDS.map((texts) => ({
  ...texts,
  run: runs[texts.name],
}))
