import type { Workspace } from '../../kernel/model/workspace'
import { readPass } from '../../kernel/parsed-files'
import { serially } from '../../kernel/serially'
import { referenceFiles } from '../../records/files/record-files'
import { rewriteTags, tagsIn } from '../../records/files/tag-lists'
import { studyOfPath } from '../../records/model/paths'
import { sha256 } from '../../system/hash'
import { sameName } from './code-rules'
import type { CodeEntry } from './codebook-entries'
import { type CodebookFile, readCodebookFiles, writeCodebook } from './codebook-file'

/**
 * Somebody moved a Session to another Study, in the Finder as a rule. Its Notes keep their tags: the Study gets
 * those of its old Study's own codes that they have, or they take its own code of that name.
 */
export async function takeCodesAlong(workspace: Workspace): Promise<void> {
  const moved = await readPass(workspace, async () => {
    const codebooks = await readCodebookFiles(workspace)
    const found: string[] = []
    for (const file of await referenceFiles(workspace)) {
      const { foreign } = codesSeenFrom(codebooks, file)
      if (foreign.size > 0 && (await tagsIn(workspace, file)).some((tag) => foreign.has(tag)))
        found.push(file)
    }
    return found
  })
  for (const file of moved) await serially(workspace, () => takeAlongTo(workspace, file))
}

interface SeenCodes {
  /** Null while the Study's own can't be written. */
  own: CodebookFile | null
  /** What the Study's Notes can be tagged with, but for general tags. */
  usable: CodeEntry[]
  /** Other Studies' own codes, by id. */
  foreign: Map<unknown, CodeEntry>
}

export function codesSeenFrom(codebooks: readonly CodebookFile[], file: string): SeenCodes {
  const study = studyOfPath(file)
  const isUsable = (each: CodebookFile) => !each.study || each.study.path === study
  const usable = codebooks.filter(isUsable).flatMap(({ entries }) => entries)
  const known = new Set(usable.map(({ id }) => id))
  const others = codebooks.filter((each) => !isUsable(each)).flatMap(({ entries }) => entries)
  const foreign = new Map<unknown, CodeEntry>(
    others.filter(({ id }) => !known.has(id)).map((code) => [code.id, code]),
  )
  const own = codebooks.find((each) => each.study?.path === study && !each.broken) ?? null
  return { own, usable, foreign }
}

async function takeAlongTo(workspace: Workspace, file: string): Promise<void> {
  const { own, usable, foreign } = codesSeenFrom(await readCodebookFiles(workspace), file)
  if (!own) return
  const entries = [...own.entries]
  const taken = new Map<string, string>()
  const take = (id: string): string => {
    const code = foreign.get(id)
    if (!code || taken.has(id)) return taken.get(id) ?? id
    const same = usable.find(({ name }) => sameName(`${name}`, `${code.name}`))
    // Two teammates' apps may do this at once: both give it the same id.
    const next = same?.id ?? `code-${sha256(`${id} ${own.study!.id}`).slice(0, 10)}`
    taken.set(id, next)
    if (same) return next
    const { parent, ...entry } = code
    entries.push({
      ...entry,
      id: next,
      ...(typeof parent === 'string' && { parent: take(parent) }),
    })
    return next
  }
  for (const tag of await tagsIn(workspace, file)) take(tag)
  // Cut short after this, it finds the codes by their names.
  if (entries.length > own.entries.length) await writeCodebook(workspace, own, { entries })
  await rewriteTags(workspace, (tag) => taken.get(tag) ?? tag, file)
}
