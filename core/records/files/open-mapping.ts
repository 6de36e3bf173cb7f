import { openYaml, topMap, type YamlDocument } from '../../base/yaml'
import { StudyError } from '../model/errors'

/**
 * A record file to change. One that doesn't parse, or holds something else, is
 * refused: reading it as empty and writing that back would lose it all.
 */
export function openMapping(text: string, file: string): YamlDocument {
  const document = openYaml(text)
  if (!document || !topMap(document)) {
    throw new StudyError(`${file} doesn't parse. Fix it first (quillmoor validate).`)
  }
  return document
}
