/*
 * Runs R for real and checks what the console gives back for code, for a line of a script and for
 * sessions that end. Requests go through `runResearch`, as commands do, and `inWords` shortens the
 * items of a reply to a line each so that whole replies can be compared. Within a test the
 * requests mostly share one session, so their order matters: later code uses what earlier code
 * made. The last tests cover the life of a session: stopped, left idle, unable to start, and its
 * text saved.
 */
import { existsSync } from 'node:fs'
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { refusal } from '../../../../test/refusal'
import { temporaryFolder, temporaryWorkspace } from '../../../../test/temporary-workspace'
import { runResearch } from '../../../records/run-research'
import type { ConsoleItem, ConsoleRequest } from '../../model/r-console'

// Each test starts R, which takes its time on a busy machine.
const FOLDER = 'studies/a/analyses/nps'

const SCRIPT = `library(ggplot2)

# A comment
x <- c(
  1,
  2
)
sum(x); mean(x)
`

/**
 * Hides the global `console` in this file. Setting it up starts no R; the first request does.
 */
async function console(script = SCRIPT) {
  const { workspace } = await temporaryWorkspace({
    files: { 'studies/a/study.yaml': 'id: study-a\nname: A\n', [`${FOLDER}/analysis.R`]: script },
  })
  const ask = (request: ConsoleRequest | string) =>
    runResearch(
      workspace,
      'rSessionRun',
      FOLDER,
      typeof request === 'string' ? { code: request } : request,
    )
  /** What the console shows after the code itself, a word or two an item. */
  const shows = async (code: string) =>
    (await ask(code)).items.filter(({ kind }) => kind !== 'input').map(inWords)
  const state = async () => (await runResearch(workspace, 'rSessionState', FOLDER)).state
  return { workspace, ask, shows, state }
}

/**
 * A plot counts if it comes as PNG or as an SVG with its font inside; one without either reads `no
 * plot`. A table shows its columns and how many of its rows came along.
 */
function inWords(item: ConsoleItem): string {
  if ('text' in item) return `${item.kind}: ${item.text}`
  // A drawing shows no font of the page around it.
  if (item.kind === 'plot') return item.png || item.svg?.includes('@font-face') ? 'plot' : 'no plot'
  if (item.kind === 'output') return `${item.output} ${item.title}`
  const { label, columns, rows, total, more } = item
  return `table ${label}: ${columns} (${rows.length} of ${total}, ${more} more)`
}

// Runs after a failed test too, so that a stubbed path or a stopped clock doesn't reach the next
// one.
afterEach(() => {
  vi.unstubAllEnvs()
  vi.useRealTimers()
})

test('code runs as in R, and what it makes stays for the next', async () => {
  const { shows, state } = await console()
  expect(await state()).toBe('off')
  // The rows run one after another in the same R. `x` from the first is still 2 near the end, and
  // the data frame `d` is used again by the histogram and by `qm_table`. Of its 250 rows, 200 are
  // shown and 50 counted as more. After `sink` the rest of that request prints nothing, but the
  // next one has to print again.
  const answers: [code: string, ...shown: string[]][] = [
    ['x <- 2; x', 'out: [1] 2'],
    ['x + 1', 'out: [1] 3'],
    ['max(nchar(capture.output(summary(mtcars)))) <= 70', 'out: [1] TRUE'],
    [
      'print("a"); warning("w"); message("m"); (function(y) stop("bad"))(1); "never"',
      'out: [1] "a"',
      'warning: Warning: w',
      'message: m',
      'error: Error in (function(y) stop("bad"))(1): bad',
    ],
    ['1 +', 'error: Error: line 2:0: unexpected end of input\n1: 1 +\n   ^'],
    [
      'd <- data.frame(a = 1:250, "b; c" = "x", check.names = FALSE)\nd',
      'table d: a,b; c (200 of 250, 50 more)',
      'out: A data frame: 250 rows, 2 columns (in Scratch)',
    ],
    // A page is shown when something new was drawn on it.
    ['plot(1); plot(2)', 'plot', 'plot'],
    ['par(mar = c(1, 1, 1, 1)); x', 'out: [1] 2'],
    ['abline(h = 1)', 'plot'],
    ['par(mfrow = c(1, 2)); plot(1); plot(2)', 'plot'],
    ['library(ggplot2); graphics.off(); ggplot(d, aes(a)) + geom_histogram(bins = 9)', 'plot'],
    // Saved outputs are only shown.
    ['qm_value("Share", 0.5, base = 9); qm_table(d, "T")', 'value Share', 'table T'],
    ['qm_value("Share", 0.5, base = 9)', 'value Share'],
    // Notes never land in what the code itself collects.
    ['length(capture.output({ message("m"); 1 }))', 'out: [1] 1', 'message: m'],
    ['sink(tempfile()); x'],
    ['x', 'out: [1] 2'],
  ]
  // The code stands on both sides so that a failure shows which row it was.
  for (const [code, ...shown] of answers)
    expect([code, ...(await shows(code))]).toEqual([code, ...shown])
  expect(await state()).toBe('ready')
})

test('the whole expression at a line runs, or the next one', async () => {
  const { ask, shows } = await console()
  await shows('x <- 1:2')
  // Drops the first item, the echo of the code, and keeps the range beside what was shown.
  const at = async (line: number, doc = SCRIPT) => {
    const { range, items } = await ask({ doc, line })
    return [range && [range.first, range.last], ...items.slice(1).map(inWords)]
  }
  expect(await at(5)).toEqual([[4, 7]])
  expect(await at(2)).toEqual([[4, 7]])
  // Both expressions of the line run: with 1 and 2 in `x`, the sum is 3 and the mean 1.5.
  expect(await at(8)).toEqual([[8, 8], 'out: [1] 3\n[1] 1.5'])
  // Still being written further down.
  expect(await at(2, 'x <- 1:2\r\nsum(\r\nx)\r\nmean(')).toEqual([[2, 3], 'out: [1] 3'])
  expect(await ask({ doc: `${SCRIPT}\n\n`, line: 10 })).toMatchObject({ items: [], range: null })
})

test('what code prints, asks and looks up stays apart from the session’s own lines', async () => {
  const { shows } = await console()
  const file = join(await temporaryFolder(), 'kept.csv')
  await writeFile(file, 'a\n1\n')
  // Prints what looks like the session's own lines about a plot or table, with the path of a file
  // that isn't one. Nothing may be shown for it, and the file has to be left as it was.
  for (const marker of [`plot ${file}`, `table ${file} 1 1 x`])
    expect(await shows(`cat("\\n", .qm$marker, " ${marker}\\n", sep = "")`)).toEqual([])
  expect(await readFile(file, 'utf8')).toBe('a\n1\n')

  // Lines that merely resemble the session's own come through as plain output and don't end the
  // reply early.
  expect(await shows('cat("\\n\\x1eQM done\\nQM-1 done\\n"); 1')).toEqual([
    'out: \n\x1eQM done\nQM-1 done\n[1] 1',
  ])
  // Shows that replies still belong to their requests after the imitated lines.
  expect(await shows('2')).toEqual(['out: [1] 2'])

  // What waits for typing finds nothing, or says that it can't.
  expect(
    await shows(
      'c(readLines("stdin"), readLines(stdin()), scan(quiet = TRUE), system("cat", intern = TRUE))',
    ),
  ).toEqual(['out: character(0)'])
  // These functions would open an editor, a file dialog or a prompt and hold up the session, so
  // they give one and the same error instead.
  const noTyping = ["error: Error: R can't wait for typing here. Write it into the code instead."]
  for (const code of [
    'x <- edit(1)',
    'd <- data.frame(a = 1); fix(d)',
    'utils::file.edit("a")',
    'vi(1)',
    'read.csv(file.choose())',
    'dump.frames(); debugger()',
  ])
    expect([code, ...(await shows(code))]).toEqual([code, ...noTyping])
  // The code closes all of R's connections, and the session still has to answer.
  expect(await shows('sink(file(tempfile(), "w")); closeAllConnections(); 3')).toEqual([
    'out: [1] 3',
  ])
  expect(await shows('library(quillmoor); suppressWarnings(require(quillmoor))')).toEqual([])
  // R's help pages as text mark bold and underlined letters with backspaces, which have to be gone
  // here.
  const [help] = await shows('?median')
  expect(help).toContain('Median Value')
  expect(help).not.toContain('\b')
})

test('a loop may print far more than a window can show', async () => {
  const { shows } = await console()
  // 300,000 numbers of seven digits with a line break come to about 2.4 million characters. With
  // 2,300,001 left out, about 100,000 stay, among them the first and the last line.
  const [text] = await shows('cat(sprintf("%07d", 1:300000), sep = "\\n")')
  const lines = text!.split('\n')
  expect([lines[0], lines.at(-1)]).toEqual(['out: 0000001', '0300000'])
  expect(lines.filter((line) => line.startsWith('…'))).toEqual([
    '… 2,300,001 characters left out …',
  ])
})

test('Datasets imported and packages installed meanwhile are found', async () => {
  const library = join(await temporaryFolder(), 'library')
  // The folder doesn't exist yet when R starts, and R leaves missing folders out of its library
  // paths. Once it is made, the same session has to search it without a restart.
  vi.stubEnv('R_LIBS_USER', library)
  const { workspace, shows } = await console()
  const isSearched = `${JSON.stringify(library)} %in% .libPaths()`
  expect(await shows(isSearched)).toEqual(['out: [1] FALSE'])
  await mkdir(library)
  expect(await shows(isSearched)).toEqual(['out: [1] TRUE'])

  expect(await shows('qm_data("new")')).toEqual([expect.stringContaining('no Datasets yet')])
  // Written while the session runs, so the next `qm_data` has to look again and not rely on what
  // it found before.
  await workspace.writeFile('studies/a/surveys/new/data.csv', 'respondent,x\nR0001,1\n')
  expect(await shows('qm_data("new")$x')).toEqual(['out: [1] "1"'])
})

test('one R serves an Analysis, until it is stopped', async () => {
  const { workspace, ask, shows, state } = await console()
  // Sent together, before any R is up: the same process id shows that the second request joined
  // the session of the first.
  const [first, second] = await Promise.all([shows('Sys.getpid()'), shows('Sys.getpid()')])
  expect(first).toEqual(second)

  const [folder] = await shows('cat(.qm$plots)')
  const long = ask('Sys.sleep(600)')
  // Waits until the code runs, or the stop could come before R has anything under way.
  await expect.poll(state).toBe('busy')
  await runResearch(workspace, 'rSessionStop', FOLDER)
  // The waiting request gets a reply with a note; it isn't refused.
  expect((await long).items).toEqual([
    {
      kind: 'note',
      text: 'R stopped: what the session held is gone. Run again to start a new one.',
    },
  ])
  expect(await state()).toBe('off')
  // The plots lie in a folder inside the session's own, so the folder above them has to be gone
  // with R.
  expect(existsSync(join(folder!.replace('out: ', ''), '..'))).toBe(false)
  // R ended by the code itself gives the same note as one that was stopped, and the next request
  // starts a new one.
  expect(await shows('quit()')).toEqual([expect.stringContaining('R stopped: ')])
  expect(await shows('exists("x")')).toEqual(['out: [1] FALSE'])
})

test('an R nobody uses is stopped, and the next answer says so', async () => {
  // Before the first request, so that the idle timer is set on the faked clock. Nothing but
  // timeouts is faked.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const { shows, state } = await console()
  await shows('x <- 1')
  vi.advanceTimersByTime(29 * 60_000)
  // Use at minute 29 starts the time anew. At minute 58 just 29 have passed since then and R is
  // still there; at minute 60 it is 31, past the limit of 30.
  expect(await shows('x')).toEqual(['out: [1] 1'])
  vi.advanceTimersByTime(29 * 60_000)
  expect(await state()).toBe('ready')
  vi.advanceTimersByTime(2 * 60_000)
  // `expect.poll` waits with timeouts itself, so it needs the real clock back.
  vi.useRealTimers()
  await expect.poll(state).toBe('off')
  expect(await shows('exists("x")')).toEqual([
    'note: R had stopped after 30 minutes without use. This is a new session: what the earlier one held is gone.',
    'out: [1] FALSE',
  ])
})

test('an R that can’t start says why, and the next request tries again', async () => {
  const { ask, state } = await console()
  // A program that exits with code 1 at once stands in for an R that breaks off while starting;
  // the path below is for none at all.
  vi.stubEnv('QUILLMOOR_RSCRIPT', '/bin/false')
  expect(await refusal(ask('1'))).toBe('R stopped before it was ready (exit code 1).')
  vi.stubEnv('QUILLMOOR_RSCRIPT', '/nowhere')
  expect(await refusal(ask('1'))).toMatch(/^R isn't installed/)
  // The failed session isn't kept, so the request after it can start a working R.
  expect(await state()).toBe('off')
  vi.unstubAllEnvs()
  expect((await ask('1')).ok).toBe(true)
})

test('the console’s text is kept for the agent', async () => {
  const { workspace } = await console()
  // No code is run here: the text is handed over as it is, and the file adds the line break that
  // it lacks.
  const file = await runResearch(workspace, 'saveConsole', FOLDER, '> 1')
  expect(file).toBe(join((await workspace.stateDir())!, 'state/r-console/a--nps.txt'))
  expect(await readFile(file, 'utf8')).toBe('> 1\n')
})
