import { asMapping, jsonText } from '../../base/mapping'
import { isNewer, isVersion } from '../../base/release-number'
import { comparePlain } from '../../base/text'

/** Which skills the app installed in a Workspace; it travels with the Workspace. */
export const SKILLS_RECORD = '.quillmoor/skills.json'

export interface SkillsRecord {
  /** Installed at least once. One that is gone was deleted by the researcher. */
  installed: Set<string>
  /** Digest of the text the app last wrote, or found equal to its own. */
  versions: Map<string, string>
  /** Which release wrote the skills and the block in AGENTS.md; undefined where none said so. */
  release: unknown
}

/**
 * Whether a teammate's newer app looks after the texts. An older one that put its own back would
 * change them for everybody, and the two would go on so for ever. What isn't a number that this
 * release knows was written by a later one.
 */
export const isOfNewerRelease = ({ release }: SkillsRecord, own: string): boolean =>
  release !== undefined && !(isVersion(`${release}`) && !isNewer(`${release}`, own))

/** What can't be read counts as an empty record. */
export function parseRecord(text: string | null): SkillsRecord {
  let written: unknown
  try {
    written = JSON.parse(text ?? '')
  } catch {
    written = null
  }
  const { installed, versions, release } = asMapping(written) ?? {}
  const names = Array.isArray(installed) ? installed : []
  const digests = Object.entries(asMapping(versions) ?? {})
  return {
    installed: new Set(names.filter((name) => typeof name === 'string')),
    versions: new Map(
      digests.filter((entry): entry is [string, string] => typeof entry[1] === 'string'),
    ),
    release,
  }
}

export const printRecord = ({ installed, versions, release }: SkillsRecord): string =>
  jsonText({
    installed: [...installed].sort(comparePlain),
    versions: Object.fromEntries([...versions].sort(([a], [b]) => comparePlain(a, b))),
    release,
  })
