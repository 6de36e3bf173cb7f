import { useState } from 'react'
import type { MergeConflict, MergePick } from '../../../core/kernel/model/team'

export type Choice = 'ours' | 'theirs' | 'both' | 'combine'

/** What was decided about one clash so far; the combined text stays while another choice holds. */
export interface ClashPick {
  choice?: Choice
  text: string
}

type Clash = MergeConflict & { resolution?: MergePick | null }

const stored = (pick: MergePick | null | undefined): Partial<ClashPick> => {
  if (!pick) return {}
  return typeof pick === 'string' ? { choice: pick } : { choice: 'combine', text: pick.text }
}

/** The researcher's decisions in one dialog, over those kept from earlier. */
export function useClashPicks() {
  const [made, setMade] = useState<ReadonlyMap<string, Partial<ClashPick>>>(new Map())
  return {
    of: (file: string, clash: Clash): ClashPick => ({
      text: `${clash.ours}\n${clash.theirs}`,
      ...stored(clash.resolution),
      ...made.get(`${file}\0${clash.key}`),
    }),
    change: (file: string, { key }: Clash, to: Partial<ClashPick>) =>
      setMade((before) => {
        const id = `${file}\0${key}`
        return new Map(before).set(id, { ...before.get(id), ...to })
      }),
  }
}

export type ClashPicks = ReturnType<typeof useClashPicks>

/** By clash, as the merge takes them; null while one is undecided. */
export function mergePicks(
  picks: ClashPicks,
  file: string,
  clashes: readonly Clash[],
): Record<string, MergePick> | null {
  const entries: [string, MergePick][] = []
  for (const clash of clashes) {
    const { choice, text } = picks.of(file, clash)
    if (!choice) return null
    entries.push([clash.key, choice === 'combine' ? { text } : choice])
  }
  return Object.fromEntries(entries)
}
