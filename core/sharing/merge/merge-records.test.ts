/*
 * Plays out random edits for each kind of record file: one writer begins a text, two others each
 * change it, and mergeText joins the results. `judge` then compares the merged records with what
 * either side held.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../scripts/endurance/random'
import { RECORD_FILES } from '../../../scripts/endurance/shared-records'
import { judge, Writer } from '../../../scripts/endurance/two-writers'
import { mergeText } from './merge-text'

test.each(RECORD_FILES)(
  '$path: whatever two people do to its records, each has what they meant, and only clashes are asked',
  (file) => {
    for (let seed = 1; seed <= 400; seed++) {
      const random = new Random(seed)
      const [first, ann, ben] = [0, 1, 2].map((n) => new Writer(n, random)) as [
        Writer,
        Writer,
        Writer,
      ]
      const old = first.begin(file, 1 + random.below(6))
      const sides = [old, ann.change(file, old), ben.change(file, old)] as const
      const texts = sides.map(file.write) as [string, string, string]
      const picked = random.pick(['ours', 'theirs'] as const)
      const { open, conflicts } = mergeText(file.path, ...texts)
      // The keys of clashes are known only after a merge, so the same texts are merged twice, the
      // second time with one answer for all questions.
      const picks = Object.fromEntries(conflicts.map(({ key }) => [key, picked]))
      const { text, open: left } = mergeText(file.path, ...texts, picks)
      const { faults, isClash } = judge(file, sides, file.read(text), picked)
      const shown = `Play ${seed}, ${picked}:\n${texts.join('\n')}\n${text}`
      expect(faults, shown).toEqual([])
      // A question is a fault only where judge sees no clash; with the picks given, none may be
      // left open.
      if (!isClash) expect(open, shown).toBe(0)
      expect(left, shown).toBe(0)
    }
  },
)
