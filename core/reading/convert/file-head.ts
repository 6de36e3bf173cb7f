import { openFile } from '../../system/read-file'

/** Enough to tell what kind of file it is. */
export const HEAD_BYTES = 512

/** A file's size and its first bytes. */
export async function readHead(path: string): Promise<{ head: Uint8Array; size: number }> {
  const { file, size } = await openFile(path)
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(HEAD_BYTES), 0, HEAD_BYTES, 0)
    return { head: buffer.subarray(0, bytesRead), size }
  } finally {
    await file.close()
  }
}
