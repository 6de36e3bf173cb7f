import { isMapping } from '../../base/mapping'
import { helperProcess } from '../../kernel/helper-process'

/** Parsing so much YAML takes longer than a frame. */
const SMALL = 200_000

const lengthOf = (args: unknown[]): number =>
  args.flat().reduce<number>((sum, arg) => {
    const text = isMapping(arg) ? arg.text : arg
    return sum + (typeof text === 'string' ? text.length : 0)
  }, 0)

/** Compares and merges texts without holding up the window. */
export const mergeWork = helperProcess('merge-worker', {
  tasks: async () => (await import('./merge-tasks')).mergeTasks,
  isQuick: (args) => lengthOf(args) <= SMALL,
})
