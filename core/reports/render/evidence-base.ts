import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile, readPass } from '../../kernel/parsed-files'
import { NOTES_FILE } from '../../records/model/paths'
import {
  duplicateSessions,
  sessionFolders,
  sessionLanguages,
  sessionMeta,
} from '../../sessions/list-sessions'
import { countsAsSession } from '../../sessions/model/session'
import type { EvidenceBase } from '../model/report-model'

/** Parsing every Session's Notes would take long; by hand, an id may stand anywhere in its entry. */
const hasNotes: Parser<boolean> = {
  name: 'has-notes',
  parse: (text) => /^[ \t]*(?:-[ \t]+)?(?:\{.*?)?["']?id["']?:[ \t]*["']?note-/m.test(text),
}

/**
 * What a report's "n of M sessions" counts on. A Session that nobody has worked
 * through yet can't speak for or against anything, so it isn't counted here,
 * other than in the synthesis.
 */
export const evidenceBase = (workspace: ReadOnlyWorkspace, study: string): Promise<EvidenceBase> =>
  readPass(workspace, async () => {
    const ids = new Set<string>()
    const [folders, duplicates] = await Promise.all([
      sessionFolders(workspace, study),
      duplicateSessions(workspace),
    ]).catch(() => [[], new Map<string, string>()] as const)
    const languages = await sessionLanguages(workspace, study).catch(() => new Map())
    await Promise.all(
      folders.map(async (folder) => {
        const [meta, noted] = await Promise.all([
          sessionMeta(workspace, folder),
          parsedFile(workspace, `${folder}/${NOTES_FILE}`, hasNotes),
        ])
        const session = { ...meta, folder, duplicateOf: duplicates.get(folder) ?? null }
        if (noted && countsAsSession(session)) ids.add(session.id)
      }),
    )
    return { ids, languages }
  })
