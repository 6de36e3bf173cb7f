import { userInfo } from 'node:os'
import type { SharingNeighbour } from '../kernel/neighbours'

/** Nothing is shared yet. */
export const sharing: SharingNeighbour = {
  driveOf: () => null,
  teamDrive: () => null,
  repoOf: async () => null,
  authorName: async () => userInfo().username,
  readMe: async () => ({ name: '', email: '' }),
  presenceId: async () => '000000000000',
  recentWrites: async () => [],
  presenceFor: (who, _target, focus, at, changes) => ({
    ...who,
    view: focus?.view ?? '',
    title: focus?.name ?? '',
    path: focus?.path ?? '',
    target: null,
    study: null,
    at,
    changes,
  }),
  writePresence: async () => undefined,
  removePresence: async () => undefined,
  readPresence: async () => [],
}
