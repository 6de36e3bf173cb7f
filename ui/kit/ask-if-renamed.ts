import { errorText, isKind } from '../../core/base/errors'

/**
 * For a prompt that gives something another name. When somebody else gave it one meanwhile, the
 * prompt says which; what is typed there holds once it is confirmed again.
 */
export function askIfRenamed(
  name: string,
  rename: (to: string, from: string) => Promise<void>,
  readName: () => Promise<string>,
): (to: string) => Promise<void> {
  let from = name
  return async (to) => {
    try {
      await rename(to, from)
    } catch (problem) {
      if (!isKind(problem, 'same-words')) throw problem
      from = await readName().catch(() => Promise.reject(new Error(errorText(problem))))
      throw new Error(`Somebody else named it “${from}” meanwhile. Confirm again to use your name.`)
    }
  }
}
