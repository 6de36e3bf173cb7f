export interface LinkedRecording {
  /** The Session's reference. */
  session: string
  name: string
  /** Absolute path of the recording. */
  path: string
  /** Bytes; 0 when it is missing. */
  size: number
}

/** Recordings referenced where they lie, which teammates can't play. */
export interface LinkedRecordings {
  here: LinkedRecording[]
  elsewhere: LinkedRecording[]
  missing: LinkedRecording[]
}

export interface CopiedIn {
  /** References of the Sessions whose recording was copied in. */
  copied: string[]
  /** References of those whose recording is on another machine. */
  elsewhere: string[]
}
