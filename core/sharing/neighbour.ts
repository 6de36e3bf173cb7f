/*
 * Gathers functions for shared drives, git, identity and presence into one object of the kernel's
 * `SharingNeighbour` type; conflict copies and team changes are handed over as their create
 * functions, not as something already running.
 */
import type { SharingNeighbour } from '../kernel/neighbours'
import { createConflictCopies } from './drive/conflict-copies'
import { driveOf, teamDrive } from './drive/drives'
import { createTeamChanges } from './drive/team-changes'
import { repoOf } from './git/git'
import { authorName, presenceId, readMe } from './identity'
import { presenceFor, readPresence, recentWrites, removePresence, writePresence } from './presence'

export const sharing: SharingNeighbour = {
  driveOf,
  teamDrive,
  repoOf,
  authorName,
  readMe,
  presenceId,
  recentWrites,
  presenceFor,
  writePresence,
  removePresence,
  readPresence,
  conflictCopies: createConflictCopies,
  teamChanges: createTeamChanges,
}
