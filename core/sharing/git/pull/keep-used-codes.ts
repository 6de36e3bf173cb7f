import { asMapping, type Mapping, readMapping, writeYaml } from '../../../base/yaml'
import { idOf } from '../../merge/lists'
import { mergeWork } from '../../merge/merge-work'
import { readBlobs } from '../read-blobs'
import type { Repository } from '../repository'
import type { Merged } from './merge-sides'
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
  const isChanged = (path: string) => files.has(path) && files.get(path) !== base.get(path)
  const codebooks = [...base.keys()].filter((path) => CODEBOOK.test(path) && isChanged(path))
  if (codebooks.length === 0) return merged
  const changed = [...files.keys()].filter((path) => TAGGED.test(path) && isChanged(path))
  const versions = [
    ...codebooks.map((path) => base.get(path)!),
    ...changed.map((path) => files.get(path)!),
  ]
  const texts = await readBlobs(repo, [...new Set(versions.map(blobOf))])
  const textOf = (side: Files, path: string) => `${texts.get(blobOf(side.get(path)!)) ?? ''}`
  const now = changed
    .filter((path) => CODEBOOK.test(path))
    .flatMap((path) => codesIn(readMapping(textOf(files, path))))
  const words = new Set(
    changed.flatMap((path) => textOf(files, path).match(/\bcode-[\w-]+/g) ?? []),
  )
  const isLost = (code: unknown) =>
    words.has(idOf(code)!) && !now.some((each) => idOf(each) === idOf(code))

  const kept = new Map<string, string>()
  for (const path of codebooks) {
    const { codes, dimensions } = readMapping(textOf(base, path))
    const lost = {
      codes: listOf(codes).filter(isLost),
      dimensions: listOf(dimensions).flatMap((dimension) => {
        const values = codesIn({ dimensions: [dimension] }).filter(isLost)
        return values.length > 0 ? [{ ...asMapping(dimension), values }] : []
      }),
    }
    if (lost.codes.length + lost.dimensions.length === 0) continue
    const { text } = await mergeWork('mergeText', path, null, textOf(files, path), writeYaml(lost))
    kept.set(path, text)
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

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

/** Its codes, and the values of its general tags. */
const codesIn = ({ codes, dimensions }: Mapping): unknown[] => [
  ...listOf(codes),
  ...listOf(dimensions).flatMap((dimension) => listOf(asMapping(dimension)?.values)),
]
