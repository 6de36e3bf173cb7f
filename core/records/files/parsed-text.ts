import { asMapping, type Mapping, readYaml } from '../../base/yaml'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile } from '../../kernel/parsed-files'
import { type FrontSplit, splitSummary } from './front-matter'

/** Read-only, like all that `parsedFile` keeps. */
export interface YamlText {
  parses: boolean
  /** Undefined when it doesn't parse. */
  value: unknown
}

const yamlText = (text: string): YamlText => {
  const value = readYaml(text)
  return { parses: value !== undefined, value }
}

export const yamlFile: Parser<YamlText> = { name: 'yaml', parse: yamlText }

/** A YAML record file's mapping; empty when it is missing, broken or something else. */
export const readMappingFile = async (
  workspace: ReadOnlyWorkspace,
  path: string,
): Promise<Mapping> => asMapping((await parsedFile(workspace, path, yamlFile))?.value) ?? {}

export interface FrontText extends FrontSplit {
  parses: boolean
  /** Empty when there is no front matter, or none that reads as a mapping. */
  map: Mapping
}

/** Findings, Insights and other Markdown files that open with YAML. */
export const frontFile: Parser<FrontText> = {
  name: 'front-matter',
  parse(text) {
    const split = splitSummary(text)
    const { parses, value } = yamlText(split.front ?? '')
    return { ...split, parses, map: asMapping(value) ?? {} }
  },
}
