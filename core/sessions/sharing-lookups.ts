/** Stands in for `core/sharing/lfs.ts` until it is there. */
export const isLfsPointer = async (_path: string, _size: number): Promise<boolean> => false
export const recordingOwner = async (
  _git: string,
  _root: string,
  _file: string,
): Promise<string | null> => null
export const downloadLfsFile = async (_git: string, _root: string, _path: string): Promise<void> =>
  undefined
