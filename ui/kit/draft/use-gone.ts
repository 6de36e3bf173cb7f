import { useState } from 'react'
import { isKind } from '../../../core/base/errors'

/** Watches how a record is read: whether somebody deleted it, or merged it into another. */
export function useGone<Args extends unknown[], T>(
  read: (...args: Args) => Promise<T>,
): [isGone: boolean, read: (...args: Args) => Promise<T>] {
  const [isGone, setGone] = useState(false)
  const watched = async (...args: Args) => {
    try {
      const found = await read(...args)
      setGone(false)
      return found
    } catch (problem) {
      // With the whole folder away, nobody deleted anything.
      if (!isKind(problem, 'workspace-gone')) setGone(true)
      throw problem
    }
  }
  return [isGone, watched]
}
