/** What a repository's own files, and not the researcher's, have git do. */
export interface GitDemand {
  /**
   * `program` runs on this machine; `connection` changes where git connects to, or how;
   * `recordings` are sent to another host than everything else.
   */
  kind: 'program' | 'connection' | 'recordings'
  /** The setting or the hook: `core.fsmonitor`, `hooks`. */
  name: string
  /** The command line, the hook's file, or the address. */
  value: string
  /** Tells what a hook does from what it did when the researcher was asked. */
  content?: string
}

/** Waits for the researcher's yes; until then git doesn't run there. */
export interface GitQuestion {
  /** Tells this very list, in this very place, from any other. */
  id: string
  demands: GitDemand[]
}
