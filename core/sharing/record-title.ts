import { basename } from '../base/text'
import { readMapping } from '../base/yaml'
import { readInside } from '../kernel/inside'

/** The file that says what a Study, Session, Document, Dataset or Analysis is. */
export const RECORD_YAML = /(?:^|\/)(?:study|session|source|dataset|analysis)\.yaml$/

/** What the record is called whose own files these are: of a Study, its Sessions are a part. */
export async function recordTitle(
  root: string,
  files: readonly string[],
): Promise<{ name?: string }> {
  const depth = (file: string) => file.split('/').length
  const [record] = files
    .filter((file) => RECORD_YAML.test(file))
    .sort((a, b) => depth(a) - depth(b))
  return record ? { name: await recordName(root, record, { spaced: true }) } : {}
}

/** What a Session or Study is called in its file, else its folder's name. */
export async function recordName(
  root: string,
  file: string,
  /** Old Sessions are named as files are, with "_" between the words. */
  { spaced = false }: { spaced?: boolean } = {},
): Promise<string> {
  const text = await readInside(root, file, 'utf8').catch(() => '')
  const { name, title } = readMapping(text)
  const given = [name, title].find(
    (each): each is string => typeof each === 'string' && each.trim() !== '',
  )
  if (!given) return basename(file.slice(0, file.lastIndexOf('/')))
  return spaced ? given.trim().replaceAll('_', ' ') : given.trim()
}
