import { useState } from 'react'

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
      setGone(true)
      throw problem
    }
  }
  return [isGone, watched]
}
