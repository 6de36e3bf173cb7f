/** What to show the researcher of anything that failed: the message alone. */
export function errorText(problem: unknown): string {
  const text = problem instanceof Error ? problem.message : String(problem)
  return text.replace(/^[A-Za-z]*Error: /, '')
}
