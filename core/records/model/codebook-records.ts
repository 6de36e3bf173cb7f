import type { Colour } from './code-colours'
import type { ItemType } from './general-tag-rules'
import type { Code, CountedCode, Dimension, HowMany, StudyName } from './records'

/** All codes and general tags, each with how many tag lists carry it. */
export interface Codebook {
  global: CountedCode[]
  reserved: CountedCode[]
  /** Studies with codes of their own, archived ones left out. */
  extensions: { study: StudyName; codes: CountedCode[] }[]
  /** Highlights comes last. */
  dimensions: Dimension<CountedCode>[]
}

/** Changes in a code; null or empty as `parent` puts it at the top. */
export interface CodePatch {
  name?: string
  definition?: string
  colour?: Colour
  parent?: string | null
}

export interface CodeInput extends CodePatch {
  name: string
  /** A Study's id or folder; a shared code without one. */
  study?: string | null
}

export interface DimensionPatch {
  name?: string
  definition?: string
  select?: HowMany
  appliesTo?: ItemType[]
}

export interface DimensionInput extends DimensionPatch {
  name: string
  /** Names of its first values. */
  values?: string[]
}

export type ValuePatch = Omit<CodePatch, 'parent'>

/** How many tag lists a merge or a deletion changed. */
export interface Rewritten {
  rewritten: number
}

export interface CodebookCommands {
  readCodebook(): Codebook
  createCode(input: CodeInput): Code
  updateCode(id: string, patch: CodePatch, from: CodePatch): Code
  mergeCodes(from: string, into: string): Rewritten
  deleteCode(id: string): Rewritten

  createDimension(input: DimensionInput): Dimension
  updateDimension(id: string, patch: DimensionPatch, from: DimensionPatch): Dimension
  /** `position` among the stored ones; past either end means there. */
  moveDimension(id: string, position: number): void
  mergeDimensions(from: string, into: string): Rewritten
  deleteDimension(id: string): Rewritten
  /** Those that were missing. */
  addStarterDimensions(): Dimension[]

  createDimensionValue(dimension: string, input: ValuePatch & { name: string }): Code
  updateDimensionValue(id: string, patch: ValuePatch, from: ValuePatch): Code
  moveDimensionValue(id: string, position: number): void
  mergeDimensionValues(from: string, into: string): Rewritten
  deleteDimensionValue(id: string): Rewritten
}
