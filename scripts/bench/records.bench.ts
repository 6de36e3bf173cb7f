/*
 * Times the commands that read, take, change and merge Notes in the reference Workspace, and then
 * the Markdown parser and the placing of quotes on their own. The steps share one Workspace and
 * run in order: reads come first, while the files are as written, then the Notes taken and
 * changed, then the merges, which the undo steps need. The last part needs no Workspace and works
 * on a text built in memory.
 */
import { parseMarkdown } from '../../core/records/model/markdown-blocks'
import { Passages } from '../../core/records/model/passages'
import { type Bench, longestWait } from './measure'
import { codeId, noteId, sessionFolder } from './reference-workspace'

const MEGABYTE = 1_000_000

/** Taking and tagging Notes, and the counts over all of them. */
export default async function records({ measure, reference, open }: Bench): Promise<void> {
  const root = await reference()
  const workspace = await open(root, { watch: false })
  const run = (command: string, ...args: unknown[]) => workspace.run('research', command, ...args)
  const warm = { warmUps: 1 }

  const query = () => run('queryNotes', { by: 'tag' })
  await measure('counting 18,000 Notes by tag, the first time', 3000, query, { times: 1 })
  await measure('counting 18,000 Notes by tag', 500, query, warm)
  await measure('the Codebook with its counts', 500, () => run('readCodebook'), warm)
  const sessions = () => run('sessionList', 'studies/study-3')
  await measure('the Sessions of a Study', 150, sessions, warm)
  await measure('recordings linked from elsewhere', 150, () => run('linkedRecordings'), warm)
  await measure('the Notes of a Study', 150, () => run('readStudyNotes', 'studies/study-3'), warm)

  // Makes each text new, so that each run has something to write. Taking a Note runs six times
  // with its warm-up and uses 0 to 5, so the changes begin at 6.
  let n = 0
  const anchor = { kind: 'transcript', start: 5, end: 9 }
  const create = () => run('createNote', sessionFolder(9), { anchor, text: `New ${n++}` })
  await measure('taking a Note', 50, create, warm)
  const update = () => run('updateNote', noteId(12, 4), { text: `Changed ${n++}` })
  await measure('changing a Note', 50, update, warm)

  await measure('checking every file', 1500, () => workspace.validate(), warm)

  await longestWait(async () => {
    // Each run needs a code not yet merged, so seven runs with the warm-up take codes 0 to 6 into
    // code 199. The 180 is an average: 18,000 Notes with two tags each, over 200 codes.
    let code = 0
    const merge = () => run('mergeCodes', codeId(code++), codeId(199))
    await measure('merging a code that 180 Notes carry', 1000, merge, { times: 6, warmUps: 1 })
    const merges = (await workspace.history.list()).map(({ id }) => id)
    // Takes the next id off the list, so no run undoes the same entry twice.
    const undo = () => workspace.undo(merges.shift()!)
    await measure('taking the merge back', 1000, undo, { times: 6 })
  })

  const sentence = 'She looked for the *invoice* of last month and said that she would rather call'
  const paragraphs = Array.from({ length: MEGABYTE / 90 }, (_, line) => `${sentence} ${line}.\n\n`)
  const document = paragraphs.join('')
  const quotes = Array.from({ length: 100 }, (_, line) => `rather call ${line * 100}.`)
  await measure('reading 1 MB of Markdown', 200, () => parseMarkdown(document), warm)
  // Each asterisk has a blank before it and a letter after it, so it can open emphasis but not
  // close it, and none finds a partner.
  await measure('reading 1 MB of lone asterisks', 200, () => parseMarkdown('*a '.repeat(333_333)))
  await measure('placing 100 Notes in 1 MB that moved', 300, () => {
    // The 14 characters put in front leave each position, looked up in the old text, 14 too low
    // for the new one.
    const passages = new Passages(`Added above.\n\n${document}`)
    for (const quote of quotes) {
      const start = document.indexOf(quote)
      passages.place({ start, end: start + quote.length }, quote)
    }
  })
}
