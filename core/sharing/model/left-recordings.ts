/** What is still on this machine of a Session that a teammate deleted. */
export interface LeftSession {
  folder: string
  /** What it was called. */
  name: string
  by: string
  recordings: string[]
  /** Somebody has written in its folder since: it is a Session again, if one without a name. */
  isUsed: boolean
}
