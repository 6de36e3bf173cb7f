import { basename } from '../../base/text'
import { readMapping } from '../../base/yaml'
import { entriesInside } from '../../kernel/inside'
import { SESSION_FILE } from '../../sessions/model/session'
import { RECORD_YAML } from '../record-title'
import type { ConflictHost } from './conflict-host'
import { copiesBeside } from './find-copy'
import { readSmallText } from './small-text'

/**
 * Ana and Ben each imported an interview "Kim" before their drive had synced. It makes one folder of both,
 * and puts his files beside hers: merged, they would be one transcript of two people.
 */
export async function holdsTwoRecords(
  host: ConflictHost,
  folder: string,
  machine: string,
): Promise<boolean> {
  const files = (await entriesInside(host.root, folder)).filter(({ name }) =>
    RECORD_YAML.test(name),
  )
  for (const { name } of files) {
    const path = `${folder}/${name}`
    const records = new Set<string>()
    for (const each of [path, ...(await copiesBeside(host, path, machine))]) {
      const text = await readSmallText(host.root, each)
      if (text !== null) records.add(recordIn(path, text))
    }
    if (records.size > 1) return true
  }
  return false
}

/** Both may have given theirs the same number, and one of them another since. */
function recordIn(path: string, text: string): string {
  const { id, imported } = readMapping(text)
  return `${(basename(path) === SESSION_FILE && imported) || id}`
}
