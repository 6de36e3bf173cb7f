import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile, readPass } from '../../kernel/parsed-files'
import { NOTES_FILE } from '../../records/model/paths'
import { countsAsSession, sessionRef } from '../../sessions/model/session'
import { TRANSCRIPT_FILE } from '../../sessions/model/transcript'
import {
  duplicateSessions,
  sessionFolders,
  sessionMeta,
  transcriptFacts,
} from '../../sessions/session-records'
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
    const languages = new Map<string, string>()
    const [folders, duplicates] = await Promise.all([
      sessionFolders(workspace, study),
      duplicateSessions(workspace),
    ]).catch(() => [[], new Map<string, string>()] as const)
    await Promise.all(
      folders.map(async (folder) => {
        const [meta, transcript, noted] = await Promise.all([
          sessionMeta(workspace, folder),
          parsedFile(workspace, `${folder}/${TRANSCRIPT_FILE}`, transcriptFacts),
          parsedFile(workspace, `${folder}/${NOTES_FILE}`, hasNotes),
        ])
        const session = { ...meta, folder, duplicateOf: duplicates.get(folder) ?? null }
        if (transcript?.language) languages.set(sessionRef(session), transcript.language)
        if (noted && countsAsSession(session)) ids.add(session.id)
      }),
    )
    return { ids, languages }
  })
