/** For `catch`: no file or folder there reads as null, any other failure stays one. */
export function nullIfMissing(problem: NodeJS.ErrnoException): null {
  if (problem.code === 'ENOENT' || problem.code === 'ENOTDIR') return null
  throw problem
}
