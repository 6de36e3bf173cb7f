/*
 * Prints the listed entries of the History, each as a heading with its files below, and cuts the
 * output to a fixed number unless `--all` is given.
 */
import { plural, withoutBreaks } from '../../core/base/text'
import { type HistoryEntry, isListed } from '../../core/kernel/model/history'
import type { Workspace } from '../../core/kernel/model/workspace'
import type { TypedInWorkspace } from '../environment'

const SHOWN = 20

export async function historyCommand(
  { history }: Workspace,
  { args, out }: TypedInWorkspace,
): Promise<number> {
  // Filtered before the cut, so hidden entries neither use up places nor count as older.
  const entries = (await history.list()).filter(isListed)
  const shown = args.includes('--all') ? entries : entries.slice(0, SHOWN)
  if (entries.length === 0)
    out('The History is empty: nothing was changed through the app, quillmoor or an agent yet.')
  for (const entry of shown) for (const line of entryLines(entry)) out(withoutBreaks(line))
  // With 27 listed entries, 20 are shown and 7 reported as older; with `--all` this is 0 and the
  // last line is left out.
  const older = entries.length - shown.length
  if (older > 0) out(`\n${older} older; \`quillmoor history --all\` lists them.`)
  return 0
}

function entryLines({ id, at, label, files, moves, undoneBy }: HistoryEntry): string[] {
  // Keeps the time up to the minute, without converting it to the local time zone.
  const time = at.slice(0, 16).replace('T', ' ')
  const count = plural(files.length + moves.length, 'file')
  return [
    `${id}  ${time}  ${label}  ${count}${undoneBy ? '  (undone)' : ''}`,
    ...files.map(({ kind, path }) => `    ${kind.padEnd(7)} ${path}`),
    ...moves.map(({ from, to }) => `    moved   ${from} → ${to}`),
  ]
}
