import type { Job } from '../../../core/kernel/model/jobs'

export const isActive = ({ state }: Pick<Job, 'state'>): boolean =>
  state === 'queued' || state === 'running'

/** `42%` while it runs with a measure, else the state itself. */
export const stateText = ({ state, progress }: Pick<Job, 'state' | 'progress'>): string =>
  state === 'running' && progress !== null ? `${Math.round(progress * 100)}%` : state

/** How much of its bar is filled, from 0 to 1; null for work under way without a measure. */
export const barShare = ({ state, progress }: Pick<Job, 'state' | 'progress'>): number | null =>
  state === 'queued' ? 0 : (progress ?? (state === 'running' ? null : 0))
