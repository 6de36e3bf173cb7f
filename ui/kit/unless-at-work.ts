const atWork = new Set<string>()

/**
 * Who presses again because nothing seems to happen, as on a slow drive, means the same once more: what
 * is still at work isn't begun again.
 */
export async function unlessAtWork(what: string, work: () => unknown): Promise<void> {
  if (atWork.has(what)) return
  atWork.add(what)
  try {
    await work()
  } finally {
    atWork.delete(what)
  }
}
