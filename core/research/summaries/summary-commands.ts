import { today } from '../../base/time'
import { openYaml, setKey, topMap } from '../../base/yaml'
import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { readSession } from '../../sessions/session-records'
import { joinFront, openFront, splitSummary } from '../files/front-matter'
import { textOrEmpty } from '../files/read-text'
import { SummaryError } from '../model/errors'
import type { SummaryRecord } from '../model/summary-records'
import { notesFileOf, notesIn } from '../notes/notes-file'
import { notesHash } from './notes-hash'
import { readSummary, summaryFileOf } from './session-summary'

const withoutLeadingBreaks = (text: string): string => text.replace(/^[\r\n]+/, '')

const currentHash = async (workspace: Workspace, folder: string): Promise<string> =>
  notesHash(await notesIn(workspace, notesFileOf(folder)))

/** The front matter that is there stays as it is: saving a text doesn't make it current. */
export async function writeSummary(
  workspace: Workspace,
  ref: string,
  body: string,
): Promise<SummaryRecord> {
  if (typeof body !== 'string') throw new SummaryError('A summary is Markdown text.')
  const { folder } = await readSession(workspace, ref)
  const file = summaryFileOf(folder)
  const text = withoutLeadingBreaks(`${body.trimEnd()}\n`)
  await serially(workspace, async () => {
    const { front } = splitSummary(await textOrEmpty(workspace, file))
    if (front !== null) {
      const lineBreak = front.endsWith('\n') ? '' : '\n'
      return workspace.writeFile(file, `---\n${front}${lineBreak}---\n\n${text}`)
    }
    const document = openYaml('')!
    const fields = {
      source: 'manual',
      author: await workspace.researcher(),
      written: today(),
      notesHash: await currentHash(workspace, folder),
    }
    for (const [key, value] of Object.entries(fields))
      setKey(document, topMap(document)!, key, value)
    return workspace.writeFile(file, joinFront(document, `\n${text}`))
  })
  return readSummary(workspace, ref)
}

export async function markSummaryCurrent(
  workspace: Workspace,
  ref: string,
): Promise<SummaryRecord> {
  const { folder, name } = await readSession(workspace, ref)
  const file = summaryFileOf(folder)
  await serially(workspace, async () => {
    if (!(await workspace.exists(file))) throw new SummaryError(`${name} has no summary yet.`)
    const { front, body } = splitSummary(await workspace.readFile(file))
    const document = openFront(front, file, SummaryError)
    setKey(document, topMap(document)!, 'notesHash', await currentHash(workspace, folder))
    await workspace.writeFile(file, joinFront(document, `\n${withoutLeadingBreaks(body)}`))
  })
  return readSummary(workspace, ref)
}
