/*
 * Joins the texts of the research commands with their functions by name, in the order of the
 * texts.
 */
import type { CliCommand } from '../../kernel/model/module'
import { run as analysis } from './analysis'
import { run as codes } from './codes'
import { RESEARCH_COMMANDS } from './command-texts'
import { run as exportStudy } from './export'
import { run as insights } from './insights'
import { run as next } from './next'
import { run as query } from './query'
import { run as questions } from './questions'
import { run as report } from './report'
import { run as studies } from './studies'
import { run as summary } from './summary'

// All share the module's code, so files loaded one by one would only start slower.

type Name = (typeof RESEARCH_COMMANDS)[number]['name']

/**
 * Checked against the names in the texts, so none can be left out or misspelt. `export` is a
 * reserved word in TypeScript, which is why its function is imported under another name.
 */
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
