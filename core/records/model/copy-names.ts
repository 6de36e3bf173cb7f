import { inOneForm, withoutExtension } from '../../base/text'

/** What a drive keeps beside a file that two machines changed, told by its name. */

export interface CopyName {
  /** The name of the file that the drive made the copy of. */
  original: string
  drive: string
  /** Who or which machine made it, where the name tells. */
  from: string | null
  /** No person would name a file so. */
  isCertain: boolean
}

/** What Dropbox calls a copy that it keeps, in the languages of its app. */
const CONFLICTED_COPY = [
  'conflicted copy',
  'in Konflikt stehende Kopie',
  'Konfliktkopie',
  'copie en conflit',
  'copia en conflicto',
  '競合コピー',
].join('|')
const DROPBOX = new RegExp(
  `^(.+) \\(((?:(?!\\) \\().)*?(?:${CONFLICTED_COPY}).*?)(?: \\d{4}-\\d{2}-\\d{2})?(?: \\(\\d+\\))?\\)$`,
  'i',
)
/** `Ben's …`, `… von Ben`, `Benの…`, or nobody. */
const MAKER = new RegExp(
  `^(?:(.+?)(?:['’]?s |さん| )?の?)?(?:${CONFLICTED_COPY})$|(?:${CONFLICTED_COPY}) (?:von |de |d['’])(.+)$`,
  'i',
)
const GOOGLE_CONFLICT = /^(.+?) ?[[(]conflict[\])](?: \(\d+\))?$/i
const GOOGLE_NUMBER = /^(.+) \(\d+\)$/
const ICLOUD_NUMBER = /^(.+) (\d+)$/
/** In a computer's name, but not in "pharmacy". */
const MAC = /(?<![a-z])i?mac(?![a-z])|mac(?:book|mini|pro|studio)/i

/** Only the app gives files such names: whatever else begins with one is a copy of that file. */
const RECORD = /^(?:f|ins)-[0-9a-z]{10}(?![0-9a-z])/
const NOTES = /^notes(?= \d+$| \(\d+\)$| ?\(conflict\)|-.*mac)/i

/**
 * Whether a file is what a drive kept beside the original, by the way each drive
 * names such copies. `exists` says whether the folder holds a name.
 */
export function conflictCopyName(
  name: string,
  exists: (name: string) => boolean,
  computerName: string,
  drive: string | null,
): CopyName | null {
  const stem = withoutExtension(name)
  const ending = name.slice(stem.length)
  const copyOf = (stem: string, by: string, from: string | null = null, isCertain = false) => {
    const original = stem + ending
    if (exists(original)) return { original, drive: by, from, isCertain }
    // A copy of a copy, which was merged meanwhile, belongs to the same file.
    const copy = conflictCopyName(original, exists, computerName, drive)
    return copy && { ...copy, drive: by, from, isCertain: isCertain && copy.isCertain }
  }

  const record = RECORD.exec(stem)?.[0]
  const dropbox = DROPBOX.exec(stem)
  const maker = dropbox && MAKER.exec(dropbox[2]!)
  if (maker) return copyOf(dropbox[1]!, 'Dropbox', maker[1] ?? maker[2] ?? null, true)
  if (record && record !== stem)
    return copyOf(record, drive ?? '', machineIn(stem.slice(record.length), drive), true)
  const conflict = GOOGLE_CONFLICT.exec(stem)
  // Somebody may well write a guide about a conflict, but not in square brackets.
  if (conflict) return copyOf(conflict[1]!, 'Google Drive', null, /\[conflict\]/i.test(stem))
  const numbered = drive === 'Google Drive' && GOOGLE_NUMBER.exec(stem)
  if (numbered) return copyOf(numbered[1]!, 'Google Drive')
  const second = drive === 'iCloud Drive' && ICLOUD_NUMBER.exec(stem)
  if (second && Number(second[2]) >= 2) return copyOf(second[1]!, 'iCloud Drive')
  if (drive !== 'OneDrive') return null

  for (let at = stem.lastIndexOf('-'); at > 0; at = stem.lastIndexOf('-', at - 1)) {
    const machine = stem.slice(at + 1).replace(/-\d+$/, '')
    const isMachine = sameMac(machine, computerName) || MAC.test(machine)
    const copy = isMachine && copyOf(stem.slice(0, at), 'OneDrive', machine)
    if (copy) return copy
  }
  return null
}

const machineIn = (rest: string, drive: string | null): string | null =>
  (drive === 'OneDrive' && /^-(.+?)(?:-\d+)?$/.exec(rest)?.[1]) || null

/** Where a drive's copy of a record's file belongs, whatever the drive; null for other files. */
function originalOf(path: string): string | null {
  const at = path.lastIndexOf('/') + 1
  const name = path.slice(at)
  const stem = withoutExtension(name)
  const copy = conflictCopyName(name, () => true, '', null)
  if (copy?.isCertain) return path.slice(0, at) + copy.original
  const notes = NOTES.exec(stem)?.[0]
  return notes ? path.slice(0, at) + notes + name.slice(stem.length) : null
}

export const isConflictCopy = (path: string): boolean => originalOf(path) !== null

/** A record stands once, also while a copy of its file waits to be merged. */
export function withoutCopies(files: readonly string[]): string[] {
  const there = new Set(files)
  return files.filter((file) => !there.has(originalOf(file) ?? ''))
}

/** Drives write a machine's name without some of its signs. */
export function sameMac(a: string, b: string): boolean {
  const [one, other] = [a, b].map((name) =>
    inOneForm(name)
      .toLowerCase()
      .replace(/[^\p{L}\p{N}]/gu, ''),
  )
  return one !== '' && one === other
}
