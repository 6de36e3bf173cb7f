/*
 * Refuses labels whose key asks for a person's name or contact details, going by the key alone,
 * whatever its value is.
 */
import type { Mapping } from '../base/mapping'
import type { Place } from './place'

/**
 * Anchored at both ends and blind to case: `Email` and `first_name` match, `company_name` doesn't.
 */
const PERSONAL =
  /^(?:name|(?:full|first|last)_?name|surname|e-?mail|email_address|phone(?:_number)?|mobile|address|contact)$/i

/** Keys that say who took part. */
export function checkPersonalData(labels: Mapping, place: Place): void {
  for (const key of Object.keys(labels)) {
    if (!PERSONAL.test(key)) continue
    place.error(
      key,
      `\`${key}\` puts personal data into the Workspace, which is never allowed.`,
      `Remove the \`${key}\` field. Describe who took part with labels such as segment or role, never who they are.`,
    )
  }
}
