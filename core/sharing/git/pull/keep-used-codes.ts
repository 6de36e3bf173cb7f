import { asMapping, type Mapping, readMapping, writeYaml } from '../../../base/yaml'
import { idOf } from '../../merge/lists'
import { mergeWork } from '../../merge/merge-work'
import { readBlobs } from '../read-blobs'
import type { Repository } from '../repository'
import type { Merged, Waiting } from './merge-sides'
import { writeTexts } from './merge-texts'
import { blobOf, type Files } from './record-folders'

const CODEBOOK = /(?:^|\/)(?:codebook|studies\/[^/]+)\/codebook\.yaml$/
/** Notes, summaries, Findings and Insights; a code may also stand below another one. */
const TAGGED =
  /(?:^|\/)(?:notes\.yaml|codebook\.yaml|summary\.md|(?:findings|insights)\/[^/]+\.md)$/

/**
 * The same merge, with the codes that one side deleted or merged into others while the other side tagged
 * with them: no other file knows what they are called.
 */
export async function keepUsedCodes(
  repo: Repository,
  base: Files,
  merged: Merged,
): Promise<Merged> {
  const { files } = merged
  const changed = [...files.keys()].filter(
    (path) => TAGGED.test(path) && files.get(path) !== base.get(path),
  )
  const codebooks = changed.filter((path) => CODEBOOK.test(path))
  if (codebooks.length === 0) return merged
  const texts = await textsOf(repo, merged, changed)
  const used = new Set([...texts.values()].flatMap((text) => text.match(/\bcode-[\w-]+/g) ?? []))
  const now = new Set(codebooks.flatMap((path) => codesIn(readMapping(texts.get(path)!)).map(idOf)))
  const isLost = (code: unknown) => used.has(idOf(code)!) && !now.has(idOf(code))

  const kept = new Map<string, string>()
  for (const [path, text] of await textsOf(repo, { files: base, waiting: [] }, codebooks)) {
    const { codes, dimensions } = readMapping(text)
    const lost = {
      codes: listOf(codes).filter(isLost),
      dimensions: listOf(dimensions).flatMap((dimension) => {
        const values = codesIn({ dimensions: [dimension] }).filter(isLost)
        return values.length > 0 ? [{ ...asMapping(dimension), values }] : []
      }),
    }
    if (lost.codes.length + lost.dimensions.length === 0) continue
    const sides = [texts.get(path)!, writeYaml(lost)] as const
    kept.set(path, (await mergeWork('mergeText', path, null, ...sides)).text)
  }
  const written = await writeTexts(repo, kept)
  return {
    ...merged,
    files: new Map([
      ...files,
      ...written.map(([path, blob]): [string, string] => [path, `100644 ${blob}`]),
    ]),
  }
}

/** What files hold once the merge is done. No pick takes a tag away: what waits has those of both. */
async function textsOf(
  repo: Repository,
  { files, waiting }: { files: Files; waiting: readonly Waiting[] },
  paths: readonly string[],
): Promise<Map<string, string>> {
  const versions = paths.map((path) => {
    const sides = waiting.filter((each) => each.path === path)
    const [old, our, their] = [1, 2, 3].map((at) => sides.find(({ side }) => side === at)?.version)
    return our && their ? [old, our, their] : [files.get(path)]
  })
  const ids = versions.flat().flatMap((version) => (version ? [blobOf(version)] : []))
  const blobs = await readBlobs(repo, [...new Set(ids)])
  const found = new Map<string, string>()
  for (const [at, path] of paths.entries()) {
    const sides = versions[at]!.map((version) => version && `${blobs.get(blobOf(version)) ?? ''}`)
    const [old = null, our = '', their] = sides
    const text =
      their === undefined ? old : (await mergeWork('mergeText', path, old, our, their)).text
    found.set(path, text ?? '')
  }
  return found
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

/** Its codes, and the values of its general tags. */
const codesIn = ({ codes, dimensions }: Mapping): unknown[] => [
  ...listOf(codes),
  ...listOf(dimensions).flatMap((dimension) => listOf(asMapping(dimension)?.values)),
]
