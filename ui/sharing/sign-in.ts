export const SIGN_IN_TOOL =
  'Your host may have its own tool for it, such as `gh auth login` for GitHub.'

/** Only there does git ask for a name and a password. */
export const isWebAddress = (address: string): boolean => /^\s*https?:/i.test(address)

/** Where a key signs in that git reads by itself, also in its short form `git@host:team/research.git`. */
export const isSshAddress = (address: string): boolean => /^ssh:|^[^/:]+:(?!\/\/)/i.test(address)

/** An address as somebody would paste it with their sign-in. */
export const addressWith = (address: string, name: string, password: string): string =>
  address.replace(
    /^(\s*https?:\/\/)(?:[^/@]*@)?/i,
    (_, start) =>
      `${start}${encodeURIComponent(name.trim())}:${encodeURIComponent(password.trim())}@`,
  )
