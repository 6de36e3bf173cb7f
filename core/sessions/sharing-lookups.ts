import type { Sharing } from '../sharing/model/sharing'

/** Stands in for `core/sharing/` until it is there. */
export const findGit = async (): Promise<string | null> => null
export const isLfsPointer = async (_path: string, _size: number): Promise<boolean> => false
export const recordingOwner = async (
  _git: string,
  _root: string,
  _file: string,
): Promise<string | null> => null
export const repoOf = async (_folder: string, _home: string): Promise<string | null> => null
export const teamDrive = (_folder: string): string | null => null
export const downloadLfsFile = async (_git: string, _root: string, _path: string): Promise<void> =>
  undefined
export const sharingOf = async (_folder: string): Promise<Sharing | null> => null
