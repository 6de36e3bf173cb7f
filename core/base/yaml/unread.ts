/** Texts that didn't parse since a reader began; null while nobody asks. */
let unread: string[] | null = null

/** Runs a file's reader and gives the YAML that it couldn't read, and so took for empty. */
export function watchYaml<T>(read: () => T): { value: T; unread: string | undefined } {
  const outer = unread
  const found: string[] = []
  unread = found
  try {
    return { value: read(), unread: found[0] }
  } finally {
    unread = outer
  }
}

/** Every way of reading YAML gives its value through this one: undefined when it doesn't parse. */
export function noted<T>(text: string, value: T): T {
  if (value === undefined) unread?.push(text)
  return value
}
