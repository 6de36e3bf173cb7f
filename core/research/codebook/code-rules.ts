/*
 * Checks the name, colour and parent of a code and throws a StudyError when one is refused. A name
 * clash or a parent can sit in another codebook file, so those two checks take the file the code
 * goes into along with the list of files. `self` is the id of a code that is being changed and is
 * left out for a new one. Nothing is written here; the checks hand back the value to store.
 */
import { asChoice, asProse, type Ways } from '../../base/join/join-fields'
import { nameKey } from '../../base/text'
import { trimmed } from '../../records/files/record-fields'
import { TASK_CODES } from '../../records/model/built-in-codes'
import { type Colour, PALETTE } from '../../records/model/code-colours'
import type { CodePatch } from '../../records/model/codebook-records'
import { StudyError } from '../../records/model/errors'
import type { Code } from '../../records/model/records'
import { type CodeEntry, isColour } from './codebook-entries'
import type { CodebookFile } from './codebook-file'

/** Also of a general tag's value. */
export const CODE_WAYS: Ways<CodePatch> = {
  name: asProse,
  definition: asProse,
  colour: asChoice,
  parent: asChoice,
}

export const sameName = (a: string, b: string): boolean => nameKey(a) === nameKey(b)

/** The slot that the fewest codes use, so that neighbours look different. */
export function nextColour(codes: readonly Pick<Code, 'colour'>[]): Colour {
  // The strict `<` keeps the earlier slot on a tie: without codes it is the first of the palette,
  // and with cat-1 and cat-2 used once each it is cat-3.
  const uses = (slot: Colour) => codes.filter(({ colour }) => colour === slot).length
  return PALETTE.reduce((best, slot) => (uses(slot) < uses(best) ? slot : best))
}

export function checkColour(colour: unknown): Colour {
  if (!isColour(colour)) throw new StudyError(`Colour must be one of: ${PALETTE.join(', ')}`)
  return colour
}

/** Codes that somebody tagging in this file's Study could take for one another. */
function visibleFrom(file: CodebookFile, files: readonly CodebookFile[]): Code[] {
  // A shared code is compared with the codes of all files, a Study's code only with shared ones
  // and its own, so two Studies may each have a code of the same name.
  return files
    .filter((each) => !file.study || !each.study || each.path === file.path)
    .flatMap(({ codes }) => codes)
}

export function checkCodeName(
  name: unknown,
  file: CodebookFile,
  files: readonly CodebookFile[],
  self?: string,
): string {
  const checked = trimmed(name)
  if (!checked) throw new StudyError('A code needs a name')
  // Leaving out `self` lets a code keep its own name, or change only its case.
  const taken = [...TASK_CODES, ...visibleFrom(file, files)].find(
    (code) => code.id !== self && sameName(code.name, checked),
  )
  if (taken) throw new StudyError(`There is already a code named ${taken.name}`)
  return checked
}

export function checkParent(
  parent: string,
  file: CodebookFile,
  files: readonly CodebookFile[],
  self?: string,
): string {
  // Relies on the shared Codebook being first in `files`, the order in which readCodebookFiles
  // gives them.
  const shared = files[0]!.codes
  const candidates = new Map(
    (file.study ? [...shared, ...file.codes] : shared).map((code) => [code.id, code]),
  )
  if (!candidates.has(parent)) {
    throw new StudyError(
      file.study
        ? `No code ${parent} in the shared Codebook or this Study`
        : `No shared code ${parent}; a shared code can only nest under another shared code`,
    )
  }
  const met = new Set<string>()
  // Walks up from the new parent. With c under b and b under a, putting a under c visits c, b,
  // then a, which is `self`, and is refused. `met` ends the walk if the file already holds a
  // circle.
  for (
    let id: string | null = parent;
    id && !met.has(id);
    id = candidates.get(id)?.parent ?? null
  ) {
    if (id === self) {
      throw new StudyError('A code cannot be nested under itself or one of its children')
    }
    met.add(id)
  }
  return parent
}

/** A new entry with its keys in the order people read them. */
export const codeEntry = ({
  id,
  name,
  definition,
  colour,
  parent,
}: Omit<Code, 'study'>): CodeEntry => ({
  id,
  name,
  ...(definition && { definition }),
  colour,
  ...(parent && { parent }),
})
