export interface Issue {
  path: string
  severity: 'error' | 'warning'
  message: string
  /** From 1; absent when it isn't known. */
  line?: number
  /** The next step, as a sentence. */
  fix?: string
}

export interface ValidationResult {
  checked: string[]
  issues: Issue[]
}

export type KeyPath = readonly (string | number)[]

export interface ParsedYaml {
  value: unknown
  /** The line of the nearest node that exists on this path. */
  lineOf(keyPath: KeyPath): number | undefined
}
