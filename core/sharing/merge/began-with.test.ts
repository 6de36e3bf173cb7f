/*
 * Lets two writers change the same records from one start, 400 times for each kind of file, and
 * judges the text that results. Every play has its own seed, so the number in a failure is enough
 * to repeat it.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../scripts/endurance/random'
import { RECORD_FILES } from '../../../scripts/endurance/shared-records'
import { judge, Writer } from '../../../scripts/endurance/two-writers'
import { beganWith } from './began-with'
import { mergeText } from './merge-text'

test.each(RECORD_FILES)(
  '$path: what a researcher saves stays when a program writes what it read before',
  (file) => {
    for (let seed = 1; seed <= 400; seed++) {
      const random = new Random(seed)
      const old = new Writer(0, random).begin(file, 5)
      const [ours, theirs] = [1, 2].map((n) => new Writer(n, random).change(file, old))
      const sides = [old, ours!, theirs!] as const
      const [before, saved, written] = sides.map(file.write) as [string, string, string]
      // Place 1 is `saved`: the program's text was made from it and stands as written. At 0, or -1
      // for no match, it is merged from `before`.
      const hadSeen = beganWith(file.path, written, [before, saved]) === 1
      const text = hadSeen ? written : mergeText(file.path, before, saved, written).text
      const { faults } = judge(file, sides, file.read(text), 'either')
      expect(faults, `Play ${seed}:\n${before}\n${saved}\n${written}`).toEqual([])
    }
  },
)
