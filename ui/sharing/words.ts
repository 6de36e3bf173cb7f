import { type Sharing, sharedWhere } from '../../core/sharing/model/sharing'

/** On the sharing chip, and above what it opens. */
export const sharedLabel = (sharing: Sharing): string =>
  `Shared ${sharedWhere(sharing)}${sharing.via === 'git' && sharing.host ? ` · ${sharing.host}` : ''}`

/** Recordings that only another Mac can bring into the Workspace. */
export const elsewhereText = (count: number): string =>
  count === 1
    ? 'One recording is linked on another Mac: whoever has it can copy it in.'
    : `${count} recordings are linked on another Mac: whoever has them can copy them in.`

export const SIGN_IN_TOOL =
  'Your host may have its own tool for it, such as `gh auth login` for GitHub.'

/** Only there does git ask for a name and a password. */
export const isWebAddress = (address: string): boolean => /^\s*https?:/i.test(address)

/** An address as somebody would paste it with their sign-in. */
export const addressWith = (address: string, name: string, password: string): string =>
  address.replace(
    /^(\s*https?:\/\/)(?:[^/@]*@)?/i,
    (_, start) =>
      `${start}${encodeURIComponent(name.trim())}:${encodeURIComponent(password.trim())}@`,
  )
