import { dirname } from '../../../base/text'
import { readMapping } from '../../../base/yaml'
import { ANALYSIS_FILE } from '../../../quant/model/analysis-records'
import { ranLast } from '../../merge/runs'
import { readBlobs } from '../read-blobs'
import type { Repository } from '../repository'
import { blobOf, type Files } from './record-folders'
import type { Three } from './record-places'

/**
 * The same sides, but where both ran an Analysis, all that one run saved is in both, as in its record.
 * Nobody could choose between two charts of the same data, one file at a time.
 */
export async function lastRuns(
  repo: Repository,
  [base, our, their]: Three<Files>,
): Promise<Three<Files>> {
  const [ours, theirs] = [new Map(our), new Map(their)]
  for (const [path, version] of our) {
    if (!path.endsWith(`/${ANALYSIS_FILE}`)) continue
    const versions = [base.get(path) ?? '', version, their.get(path) ?? ''].map(blobOf)
    if (!versions[2] || new Set(versions).size < 3) continue // at most one side ran it
    const texts = await readBlobs(repo, versions.filter(Boolean))
    const [was, one, other] = versions.map((blob) => readMapping(texts.get(blob)?.toString() ?? ''))
    const isTheirs = ranLast(was, one, other)
    if (isTheirs === null) continue
    const [yielding, counting] = isTheirs ? [ours, theirs] : [theirs, ours]
    const outputs = `${dirname(path)}/outputs/`
    for (const file of new Set([...our.keys(), ...their.keys()])) {
      if (!file.startsWith(outputs)) continue
      if (counting.has(file)) yielding.set(file, counting.get(file)!)
      else yielding.delete(file)
    }
  }
  return [base, ours, theirs]
}
