import type { Repository } from './repository'
import { complaintOf } from './run-git'

const LINE_FEED = 10
const LIMIT_MS = 60_000

/** Many versions of files in one go, by their ids; what git lacks is left out. */
export async function readBlobs(
  repo: Repository,
  ids: readonly string[],
): Promise<Map<string, Buffer>> {
  const found = new Map<string, Buffer>()
  if (ids.length === 0) return found
  const input = ids.map((id) => `${id}\n`).join('')
  const { code, out, err } = await repo.bytes(['cat-file', '--batch'], {
    input,
    timeoutMs: LIMIT_MS,
  })
  if (code !== 0) throw new Error(complaintOf({ err, out: '' }) || 'git cat-file failed')
  for (let at = 0; at < out.length; ) {
    const end = out.indexOf(LINE_FEED, at)
    const [id = '', , size] = out.toString('utf8', at, end).split(' ')
    at = end + 1
    if (size === undefined) continue // "<id> missing"
    found.set(id, out.subarray(at, at + Number(size)))
    at += Number(size) + 1
  }
  return found
}

/** A file as a commit or, with an empty `of`, the index has it; null when it hasn't. */
export async function readVersion(
  repo: Repository,
  of: string,
  path: string,
): Promise<Buffer | null> {
  const { code, out } = await repo.git(['rev-parse', '-q', '--verify', `${of}:./${path}`])
  const id = out.trim()
  return code === 0 ? ((await readBlobs(repo, [id])).get(id) ?? null) : null
}
