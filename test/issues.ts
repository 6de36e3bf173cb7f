import { expect } from 'vitest'
import type { TemporaryWorkspace } from './temporary-workspace'

/**
 * Writes a file and compares what is wrong with it: `4! Study id 12` is an error
 * on line 4 that begins so, `?` marks a warning and line 0 none.
 */
export async function expectIssues(
  { workspace, write }: TemporaryWorkspace,
  path: string,
  text: string,
  expected: readonly string[],
): Promise<void> {
  await write(path, text)
  const { issues } = await workspace.validate([path])
  const shown = issues.map(
    ({ line = 0, severity, message }) => `${line}${severity === 'error' ? '!' : '?'} ${message}`,
  )
  expect(
    shown.map((issue, index) =>
      issue.startsWith(expected[index] ?? ' ') ? expected[index] : issue,
    ),
  ).toEqual(expected)
}
