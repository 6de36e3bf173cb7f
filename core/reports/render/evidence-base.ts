import { basename } from '../../base/text'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile, readPass } from '../../kernel/parsed-files'
import { NOTES_FILE } from '../../records/model/paths'
import { countsAsSession } from '../../sessions/model/session'
import { TRANSCRIPT_FILE } from '../../sessions/model/transcript'
import {
  duplicateSessions,
  sessionFolders,
  sessionMeta,
  transcriptFacts,
} from '../../sessions/session-records'
import type { EvidenceBase } from '../model/report-model'

const hasNotes: Parser<boolean> = {
  name: 'has-notes',
  parse: (text) => /^\s*-\s+id:\s*note-/m.test(text),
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
        if (transcript?.language) languages.set(meta.name ?? basename(folder), transcript.language)
        const session = { ...meta, duplicateOf: duplicates.get(folder) ?? null }
        if (noted && countsAsSession(session)) ids.add(session.id)
      }),
    )
    return { ids, languages }
  })
