/*
 * Times one search of an index of 50,000 paths, built once outside the clock, for letters whose
 * last, x, stands in no path.
 */
import { findEntries, indexFiles } from '../../ui/shell/palette/find-entries'
import type { Bench } from './measure'

export default async function palette({ measure }: Bench): Promise<void> {
  const files = indexFiles(
    Array.from({ length: 50_000 }, (_, n) => `studies/why-teams-stall-${n}/sessions/s/notes.yaml`),
  )
  await measure('a palette query over 50,000 paths, none matching', 30, () =>
    findEntries('stallsessionsyamlx', { commands: [], files, onOpenFile() {} }),
  )
}
