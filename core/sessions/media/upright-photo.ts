import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { readFile } from '../../system/read-file'
import { temporaryFolderFor } from '../../system/temporary-folders'
import { QUIET, runFfmpeg } from './ffmpeg'

/** By how a JPEG says that its camera was held; 1 is upright. */
const TURNS: Readonly<Record<number, string>> = {
  2: 'hflip',
  3: 'hflip,vflip',
  4: 'vflip',
  5: 'transpose=0',
  6: 'transpose=1',
  7: 'transpose=3',
  8: 'transpose=2',
}

/** The photo with its own pixels turned, for programs that don't ask how it was held; null when it can't be. */
export async function uprightPhoto(jpeg: Uint8Array, held: number): Promise<Uint8Array | null> {
  const turn = TURNS[held]
  if (!turn) return jpeg
  const folder = await temporaryFolderFor('photo')
  try {
    const [from, to] = [join(folder, 'held.jpg'), join(folder, 'upright.jpg')]
    await writeFile(from, jpeg)
    const input = [...QUIET, '-noautorotate', '-i', from, '-map_metadata', '-1']
    const { code } = await runFfmpeg([...input, '-vf', turn, '-q:v', '2', to])
    return code === 0 ? await readFile(to) : null
  } catch {
    return null
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}
