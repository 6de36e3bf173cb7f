const QUOTED = /^(["'`“”„‘’«»<])(.+)["'`“”‘’«»>]$/s

/** A repository's address as pasted, without the quotes that a chat or a manual put around it. */
export const pastedAddress = (pasted: string): string => {
  const text = pasted.trim()
  return QUOTED.exec(text)?.[2]?.trim() ?? text
}
