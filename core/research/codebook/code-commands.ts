/*
 * Reads the Codebook with its usage counts, and creates, changes, merges and deletes codes. Each
 * change runs through `serially` and reads the Codebook files anew inside its step, so it builds
 * on what the one before wrote. Merging and deleting meet in `removeCode`, which takes the rule
 * for where the remaining entries go as a function. There the tags are rewritten before the
 * Codebook is, and the Codebook is read again in between.
 */
import type { Workspace } from '../../kernel/model/workspace'
import { readPass } from '../../kernel/parsed-files'
import { serially, untilWritten } from '../../kernel/serially'
import { trimmed } from '../../records/files/record-fields'
import { rewriteTags, tagUsage } from '../../records/files/tag-lists'
import { TASK_CODES } from '../../records/model/built-in-codes'
import type {
  Codebook,
  CodeInput,
  CodePatch,
  Rewritten,
} from '../../records/model/codebook-records'
import { StudyError } from '../../records/model/errors'
import { joinedFields } from '../../records/model/joined-fields'
import { type Code, type CountedCode, studyRef } from '../../records/model/records'
import { findStudy } from '../../records/studies/list-studies'
import {
  CODE_WAYS,
  checkCodeName,
  checkColour,
  checkParent,
  codeEntry,
  nextColour,
} from './code-rules'
import { type CodeEntry, codeOf } from './codebook-entries'
import { type CodebookFile, checkWritable, readCodebookFiles, writeCodebook } from './codebook-file'

export const readCodebook = (workspace: Workspace): Promise<Codebook> =>
  readPass(workspace, async () => {
    // The shared Codebook comes first in the list; the rest belong to Studies.
    const [shared, ...studies] = await readCodebookFiles(workspace)
    const usage = await tagUsage(workspace)
    const ids = [shared!, ...studies].flatMap(({ codes }) => codes.map(({ id }) => id))
    // An id is a twin if it was met earlier in the list: in a, b, a the third entry finds itself
    // at 0. As the set holds ids, both codes get the mark.
    const twins = new Set(ids.filter((id, at) => ids.indexOf(id) < at))
    const counted = (codes: readonly Code[]): CountedCode[] =>
      codes.map((code) => ({
        ...code,
        usage: usage.get(code.id) ?? 0,
        ...(twins.has(code.id) && { isTwin: true as const }),
      }))
    return {
      global: counted(shared!.codes),
      reserved: counted(TASK_CODES),
      extensions: studies.flatMap(({ study, codes }) =>
        study && !study.archived && codes.length > 0
          ? {
              study: { id: study.id, name: study.name, path: study.path },
              codes: counted(codes),
            }
          : [],
      ),
      dimensions: shared!.dimensions.map((dimension) => ({
        ...dimension,
        values: counted(dimension.values),
      })),
    }
  })

/** One step for each change: a second one at the same time would drop the first. */
export const createCode = (workspace: Workspace, input: CodeInput): Promise<Code> =>
  serially(workspace, async () => {
    const files = await readCodebookFiles(workspace)
    const study = input.study ? await findStudy(workspace, input.study) : null
    // The shared Codebook has no Study, so without `input.study` both sides are null and it is the
    // one found.
    const file = files.find((each) => (each.study?.path ?? null) === (study?.path ?? null))!
    const code: Code = {
      name: checkCodeName(input.name, file, files),
      parent: input.parent ? checkParent(input.parent, file, files) : null,
      colour: input.colour ? checkColour(input.colour) : nextColour(file.codes),
      id: workspace.newId('research.code'),
      definition: trimmed(input.definition),
      study: study && studyRef(study),
    }
    // The new entry goes behind the existing ones, which are passed on as they were read.
    await writeCodebook(workspace, file, { entries: [...file.entries, codeEntry(code)] })
    return code
  })

/**
 * `position` is the code's place in `file.codes` and also picks its entry from `file.entries`, so
 * the two lists have to stay in step.
 */
interface FoundCode {
  file: CodebookFile
  position: number
  code: Code
}

/**
 * Finds the one code that a change is meant for. Reserved codes are refused, and so is an id that
 * stands more than once, since a change couldn't tell which code it is about.
 */
function findCode(files: readonly CodebookFile[], id: string): FoundCode {
  if (TASK_CODES.some((code) => code.id === id)) {
    throw new StudyError('Reserved task codes are built in and cannot be changed')
  }
  const found = files.flatMap((file) =>
    file.codes.flatMap((code, position) => (code.id === id ? { file, position, code } : [])),
  )
  if (found.length > 1) {
    const names = found.map(({ file, code }) => `${code.name} (${file.path})`).join(' and ')
    throw new StudyError(`${names} have the same id, ${id}. Give one of them another first.`)
  }
  // With no match, an unwritable file is reported ahead of “No code”.
  if (found[0]) return found[0]
  // It may well stand in a file that can't be read.
  for (const file of files) checkWritable(file)
  throw new StudyError(`No code ${id}`)
}

export const updateCode = (
  workspace: Workspace,
  id: string,
  changes: CodePatch,
  from: CodePatch = {},
): Promise<Code> =>
  serially(workspace, async () => {
    const files = await readCodebookFiles(workspace)
    const { file, position, code } = findCode(files, id)
    const patch = joinedFields(CODE_WAYS, from, changes, code)
    // A copy, so the entry that was read stays as it is; fields the patch doesn't name are kept.
    const entry: CodeEntry = { ...file.entries[position]! }
    if (patch.name !== undefined) entry.name = checkCodeName(patch.name, file, files, id)
    if (patch.definition !== undefined) entry.definition = trimmed(patch.definition)
    if (patch.colour !== undefined) entry.colour = checkColour(patch.colour)
    // Three cases: an id sets the parent, null takes it away so that the code stands at the top,
    // and undefined leaves it alone.
    if (patch.parent) entry.parent = checkParent(patch.parent, file, files, id)
    else if (patch.parent !== undefined) delete entry.parent
    await writeCodebook(workspace, file, { entries: file.entries.with(position, entry) })
    return codeOf(entry, position, code.study)
  })

export const mergeCodes = (workspace: Workspace, from: string, into: string): Promise<Rewritten> =>
  serially(workspace, async () => {
    if (from === into) throw new StudyError('Choose two different codes to merge')
    const files = await readCodebookFiles(workspace)
    const { file, code } = findCode(files, from)
    if (TASK_CODES.some(({ id }) => id === into)) {
      throw new StudyError('Codes cannot be merged into a reserved task code')
    }
    const target = findCode(files, into)
    // A shared target is open to codes from anywhere; one that belongs to a Study takes codes from
    // its own file only.
    if (target.file.study && target.file !== file) {
      throw new StudyError(
        `${code.name} can only be merged into a shared code or a code of the same Study`,
      )
    }
    // Below `from`, `into` takes its place in the tree: what stood between them
    // moves under `into`, which would otherwise hang below itself.
    const lifted = isBelow(into, from, files) ? into : null
    return removeCode(workspace, files, from, into, (entry) => {
      // This has to be asked first. Take P > A > B > C and merge A into C: C gets A's parent P, B
      // moves under C, and the result is P > C > B. If C stood directly below A, the next line
      // would make it its own parent.
      if (entry.id === lifted) return code.parent
      return entry.parent === from ? into : undefined
    })
  })

/**
 * Walks up from `id` through the parents, across all files, as a Study's code may hang below a
 * shared one. `id` itself doesn't count as below itself.
 */
function isBelow(id: string, ancestor: string, files: readonly CodebookFile[]): boolean {
  const codes = files.flatMap((file) => file.codes)
  const parents = new Map(codes.map((code) => [code.id, code.parent]))
  // Parents that form a circle would keep the walk going forever; a code met twice ends it.
  const met = new Set<string>()
  for (let at = parents.get(id); at && !met.has(at); at = parents.get(at)) {
    if (at === ancestor) return true
    met.add(at)
  }
  return false
}

export const deleteCode = (workspace: Workspace, id: string): Promise<Rewritten> =>
  serially(workspace, async () => {
    const files = await readCodebookFiles(workspace)
    const { parent } = findCode(files, id).code
    // Children move up one level: deleting B in A > B > C leaves A > C, and if B stood at the top,
    // so does C.
    return removeCode(workspace, files, id, null, (entry) =>
      entry.parent === id ? parent : undefined,
    )
  })

/**
 * Tags first, Codebook last: if a file can't be changed, the code is still
 * there and the command can be given again.
 */
async function removeCode(
  workspace: Workspace,
  files: readonly CodebookFile[],
  id: string,
  replacement: string | null,
  /** Undefined leaves an entry where it is. */
  newParent: (entry: CodeEntry) => string | null | undefined,
): Promise<Rewritten> {
  // Works out a file's entries without the removed code, or nothing if the file stays the same. It
  // is used twice, on the files first read and on those read again later, so it must depend on
  // nothing but the file it is given.
  const changesIn = (file: CodebookFile) => {
    const entries = file.entries
      .filter((entry) => entry.id !== id)
      .map((entry) => {
        const parent = newParent(entry)
        if (parent === undefined) return entry
        // For a null parent the key is left out altogether, instead of being written as null.
        const { parent: _, ...rest } = entry
        return parent ? { ...entry, parent } : (rest as CodeEntry)
      })
    // Untouched entries are passed on as the same objects, so comparing by identity is enough to
    // tell that nothing moved.
    const same =
      entries.length === file.entries.length &&
      entries.every((entry, position) => entry === file.entries[position])
    return same ? [] : { file, entries }
  }
  // Every Codebook file that will change is checked before the first tag is, so one that can't be
  // written stops the command with the tags untouched.
  for (const { file } of files.flatMap(changesIn)) checkWritable(file)
  // A null replacement, as deleting gives, stands for no tag in place of the old one; other tags
  // are returned unchanged.
  const rewritten = await rewriteTags(workspace, (tag) => (tag === id ? replacement : tag))
  // That took a while, in which the agent may have added codes.
  await untilWritten(workspace, async () => {
    // The changes are worked out from the files as they are now; writing the entries read at the
    // start would lose codes added since.
    for (const { file, entries } of (await readCodebookFiles(workspace)).flatMap(changesIn))
      await writeCodebook(workspace, file, { entries })
  })
  return { rewritten }
}
