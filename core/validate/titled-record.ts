/*
 * Shared checks for records whose file name is their id. `checkId` takes the wording and form of
 * the id from its caller and goes from missing to malformed to misplaced to duplicate, where the
 * first two end it. `checkProvenance` covers source, skill and confidence, and `checkSkill` can be
 * used alone by records that have no confidence.
 */
import { basename } from '../base/text'
import type { FileCheck } from '../kernel/model/module'
import { textOf } from '../records/files/record-fields'
import { CONFIDENCE, SOURCES } from '../records/model/provenance'
import { asJson, type Checked, checkChoice } from './record'

/**
 * What Findings and Insights have in common: an id that is the file's name,
 * general tags and an author.
 */

interface IdRules {
  noun: string
  form: RegExp
  /**
   * Has to read well both in brackets and after "must be", since the messages use it in both ways.
   */
  help: string
  prefix: string
  /** Other files that carry an id. */
  others(id: string): Promise<string[]>
}

export async function checkId(
  { path }: FileCheck,
  { record, place }: Checked,
  { noun, form, help, prefix, others }: IdRules,
): Promise<void> {
  const { id } = record
  const name = basename(path).replace(/\.md$/, '')
  if (id === undefined) {
    // Suggests the file's own name if it would do as an id, and otherwise just the prefix with an
    // ellipsis to fill in.
    const suggestion = form.test(name) ? name : `${prefix}…`
    place.error(
      'id',
      `This ${noun} has no id.`,
      `Add \`id: ${suggestion}\` (${help}), the same as the file name.`,
    )
    return
  }
  if (typeof id !== 'string' || !form.test(id)) {
    place.error('id', `${noun} id ${asJson(id)} must be ${help}.`)
    return
  }
  // A mismatch is a warning and doesn't end the check, so the id is still compared with those of
  // other files.
  if (id !== name)
    place.warning(
      'id',
      `The id ${id} differs from the file name ${name}.md.`,
      `Name the file ${id}.md; never change an existing id.`,
    )
  for (const file of await others(id))
    place.error(
      'id',
      `${noun} id ${id} is also used by ${file}.`,
      `Give the new ${noun} its own id; ids are unique across the Workspace.`,
    )
}

export function checkProvenance(checked: Checked, noun: string, skill: string): void {
  checkChoice(checked, 'source', SOURCES, `source must be ${SOURCES.join(', ')}.`)
  checkSkill(checked, noun, skill)
  checkChoice(checked, 'confidence', CONFIDENCE, `confidence must be ${CONFIDENCE.join(', ')}.`)
}

/** `skill` is the one that writes such records. */
export function checkSkill({ record, place }: Checked, noun: string, skill: string): void {
  // Reported at `source`, a key that is certain to be there, while `skill` may have no line to
  // point at.
  if (record.source === 'agent' && !textOf(record.skill))
    place.warning(
      'source',
      `An agent-written ${noun} should name the \`skill\` it used.`,
      `e.g. \`skill: ${skill}\`.`,
    )
}
