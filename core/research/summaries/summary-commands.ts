/*
 * Writes summaries and marks them as matching the Notes. Both commands run through `serially`,
 * since each reads the file, works out a new text and writes it over the old one. They end by
 * reading the summary again, so the caller gets the state as stored.
 */
import { today } from '../../base/time'
import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { joinFront, openFront, splitSummary } from '../../records/files/front-matter'
import { textOrEmpty } from '../../records/files/read-text'
import { setFields } from '../../records/files/yaml-edits'
import { SummaryError } from '../../records/model/errors'
import { joinedText } from '../../records/model/joined-fields'
import type { SummaryRecord } from '../../records/model/summary-records'
import { readSession } from '../../sessions/list-sessions'
import { notesFileOf, notesInFile } from '../notes/notes-file'
import { notesHash } from './notes-hash'
import { readSummary, summaryFileOf } from './session-summary'

const currentHash = async (workspace: Workspace, folder: string): Promise<string> =>
  notesHash(await notesInFile(workspace, notesFileOf(folder)))

/**
 * Only line breaks go from the start, so the indentation of the first line survives; at the end
 * all white space goes.
 */
const bare = (text: string): string => text.replace(/^[\r\n]+/, '').trimEnd()

/** The front matter that is there stays as it is: saving a text doesn't make it current. */
export const writeSummary = (
  workspace: Workspace,
  ref: string,
  body: string,
  from?: string,
): Promise<SummaryRecord> =>
  serially(workspace, async () => {
    // The type isn't checked at run time, so a caller without it could pass something else.
    if (typeof body !== 'string') throw new SummaryError('A summary is Markdown text.')
    const { folder } = await readSession(workspace, ref)
    const file = summaryFileOf(folder)
    const old = await textOrEmpty(workspace, file)
    const there = splitSummary(old)
    // `from` is the text the edit started from, and `there` is what the file holds now. All are
    // stripped alike, so blank lines around the body don't count as a difference.
    const joined = joinedText(from && bare(from), bare(body), bare(there.body))
    const hasFront = there.front !== null
    const document = hasFront ? null : openFront(null, file, SummaryError)
    // Only a summary without front matter gets these fields, with the hash of the Notes as they
    // are now, so it starts out current.
    if (document)
      setFields(document, {
        source: 'manual',
        author: await workspace.researcher(),
        written: today(),
        notesHash: await currentHash(workspace, folder),
      })
    await workspace.writeFile(file, joinFront(old, document, `\n${joined}\n`), { over: old })
    return readSummary(workspace, ref)
  })

export const markSummaryCurrent = (workspace: Workspace, ref: string): Promise<SummaryRecord> =>
  serially(workspace, async () => {
    const { folder, name } = await readSession(workspace, ref)
    const file = summaryFileOf(folder)
    if (!(await workspace.exists(file))) throw new SummaryError(`${name} has no summary yet.`)
    const old = await workspace.readFile(file)
    const document = openFront(splitSummary(old).front, file, SummaryError)
    // Changes this one field; author, source and comments stay, and so does the body, as
    // `joinFront` gets no new one.
    setFields(document, { notesHash: await currentHash(workspace, folder) })
    await workspace.writeFile(file, joinFront(old, document), { over: old })
    return readSummary(workspace, ref)
  })
