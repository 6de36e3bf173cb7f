/** What is still on this machine of a Session that somebody else deleted. */
export interface LeftSession {
  folder: string
  /** What it was called. */
  name: string
  /** Null where nobody says who it was. */
  by: string | null
  recordings: string[]
  /** Somebody has written in its folder since: it is a Session again, if one without a name. */
  isUsed: boolean
}
