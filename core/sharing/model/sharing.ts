export interface SharingWarning {
  id: 'icloud' | 'git'
  text: string
}

/** How a Workspace folder is shared, read from where it lies and stored nowhere. */
export type Sharing =
  | { via: 'drive'; drive: string; warnings: SharingWarning[] }
  | {
      via: 'git'
      /** The repository's folder, at or above the Workspace. */
      repo: string
      host: string | null
      /** Whether a git program was found. */
      git: boolean
      warnings: SharingWarning[]
    }

/** A folder picked as the place to share a Workspace in. */
export interface ShareChoice {
  folder: string
  target: string | null
  via?: 'drive'
  drive: string | null
  warnings: SharingWarning[]
  /** Why the folder can't be used. */
  problem: string | null
}

/** Ends a sentence about what is shared. */
export const sharedWhere = (sharing: Sharing): string =>
  sharing.via === 'drive' ? `in ${sharing.drive}` : 'via git'
