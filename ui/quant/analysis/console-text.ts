import type { ConsoleText } from '../../../core/quant/model/r-console'

/** A line as the console shows it: input behind R's own prompts. */
export const shownLine = ({ kind, text }: ConsoleText): string =>
  kind === 'input'
    ? text
        .split('\n')
        .map((line, index) => `${index === 0 ? '>' : '+'} ${line}`)
        .join('\n')
    : text

export const consoleText = (lines: readonly ConsoleText[]): string =>
  lines.map(shownLine).join('\n')

/** What went wrong in the latest input; null when nothing did. */
export function lastError(lines: readonly ConsoleText[]): string | null {
  const from = Math.max(
    0,
    lines.findLastIndex(({ kind }) => kind === 'input'),
  )
  return lines.slice(from).find(({ kind }) => kind === 'error')?.text ?? null
}
