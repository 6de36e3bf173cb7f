import type { Mapping, YamlDocument } from '../../base/yaml'
import type { Workspace } from '../../kernel/model/workspace'
import type { StudyError } from '../model/errors'
import { frontMap, joinFront, openFront, splitSummary } from './front-matter'

/** A Markdown record that is being changed in place. */
export interface OpenRecord {
  /** Its front matter, to edit. */
  document: YamlDocument
  /** The same as it was read. */
  front: Mapping
  body: string
  /** Saves the edited front matter, and another body if one is given. */
  write(body?: string): Promise<void>
}

/** `text` is what the file holds. Fails when its front matter doesn't parse. */
export function openRecord(
  workspace: Workspace,
  file: string,
  text: string,
  Failure: new (message: string) => StudyError,
): OpenRecord {
  const { front, body } = splitSummary(text)
  const document = openFront(front, file, Failure)
  return {
    document,
    front: frontMap(front),
    body,
    write(changed) {
      const rest = changed === body ? undefined : changed
      return workspace.writeFile(file, joinFront(text, document, rest), { over: text })
    },
  }
}
