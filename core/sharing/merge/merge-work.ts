import { helperProcess } from '../../kernel/helper-process'
import type { MergeTasks } from './merge-tasks'

export interface MergeRequest {
  task: keyof MergeTasks
  args: unknown[]
}

/** Parsing so much YAML takes longer than a frame. */
const SMALL = 200_000

const helper = helperProcess<MergeRequest>('merge-worker', {})

/** Compares and merges texts without holding up the window: beside it, unless they are small. */
export async function mergeWork<Name extends keyof MergeTasks>(
  task: Name,
  ...args: Parameters<MergeTasks[Name]>
): Promise<ReturnType<MergeTasks[Name]>> {
  type Result = ReturnType<MergeTasks[Name]>
  const size = args
    .flat()
    .reduce<number>((sum, arg) => sum + (typeof arg === 'string' ? arg.length : 0), 0)
  if (helper && size > SMALL) return (await helper({ task, args })) as Result
  const { mergeTasks } = await import('./merge-tasks')
  return (mergeTasks[task] as (...args: unknown[]) => Result)(...args)
}
