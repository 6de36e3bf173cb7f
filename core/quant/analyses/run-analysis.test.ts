/*
 * Runs short R scripts through `runAnalysis` in throwaway workspaces and checks where a run leaves
 * its mark: the returned outcome, the `analysis.yaml` record and the files in `outputs`.
 * `situation` lays down a Study with one `analysis.R`; a test then runs it, and may change the
 * script, record or data before it runs or reads again to see what carried over. `refusal` gives
 * the text of an expected rejection. Calls through `runResearch` also cover exporting, the job
 * with its log, and undoing. Where a run is stopped midway, the test first waits for a sign of
 * life from R.
 */
import { once } from 'node:events'
import { existsSync } from 'node:fs'
import { readdir, readFile, rm, symlink, writeFile } from 'node:fs/promises'
import { type AddressInfo, createServer } from 'node:net'
import { dirname, join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { refusal } from '../../../test/refusal'
import { temporaryFolder, temporaryWorkspace } from '../../../test/temporary-workspace'
import { runResearch } from '../../records/run-research'
import { readAnalysis } from './analysis-folder'
import { readOutput } from './read-output'
import { runAnalysis } from './run-analysis'

// Each test starts R, which takes its time on a busy machine.
const FOLDER = 'studies/größe a/analyses/sums'
const SCRIPT = `${FOLDER}/analysis.R`

/**
 * `files` is spread last, so an entry for the same path wins over the defaults.
 */
const situation = (script: string, files: Record<string, string> = {}) =>
  temporaryWorkspace({
    files: { 'studies/größe a/study.yaml': 'id: study-a\nname: A\n', [SCRIPT]: script, ...files },
  })

test('outputs keep their ids, descriptions and captions for as long as they keep their names', async () => {
  const { workspace, read, write } = await situation(`
sums <- data.frame("Free; Basic" = 1:2, check.names = FALSE)
qm_table(sums, "Sums", id = "sums")
qm_table(sums, "Only now")
qm_value("Größe “x” 😀", 0.5, base = 12)
print("Done")
`)
  const lines: string[] = []
  const first = await runAnalysis(workspace, FOLDER, { onOutput: (line) => lines.push(line) })
  expect([first.ok, lines, first.removed, first.analysis.stale]).toEqual([
    true,
    ['[1] "Done"'],
    [],
    [],
  ])
  const [sums, onlyNow, share] = first.analysis.outputs
  expect(first.added).toEqual([sums?.id, onlyNow?.id, share?.id])
  // The file is named after the title: ö and ß become o and ss, while the quotes and the emoji
  // leave no trace. `base = 12` arrives as `n`.
  expect(share).toMatchObject({ title: 'Größe “x” 😀', n: 12, files: ['outputs/grosse-x.json'] })

  await runResearch(workspace, 'describeOutput', FOLDER, sums!.id, 'Two sums', '')
  const record = await read(`${FOLDER}/analysis.yaml`)
  // `$&` puts the matched title line back, so the caption lands right under it, indented as a
  // field of the same output.
  await write(
    `${FOLDER}/analysis.yaml`,
    record.replace('title: Sums\n', '$&    caption: By hand\n'),
  )
  // Same id, but another title and other contents: the match with the earlier output has to rest
  // on the id.
  await write(SCRIPT, 'qm_table(data.frame(a = 3), "All sums", id = "sums")')
  expect((await readAnalysis(workspace, FOLDER)).stale).toEqual([
    'analysis.R changed since the last run',
  ])

  const second = await runAnalysis(workspace, FOLDER)
  // `described` keeps the hash that the output had when its description was written. Since the new
  // `hash` differs, the text can be told to be about older contents.
  expect(second.analysis.outputs).toEqual([
    expect.objectContaining({
      id: sums?.id,
      title: 'All sums',
      caption: 'By hand',
      description: 'Two sums',
      described: sums?.hash,
    }),
  ])
  expect(second.analysis.outputs[0]?.hash).not.toBe(sums?.hash)
  // `sums` was known before and is still saved, so it is neither added nor removed.
  expect([second.added, second.removed.map(({ id }) => id)]).toEqual([[], [onlyNow?.id, share?.id]])
  expect(await readdir(join(workspace.root, FOLDER, 'outputs'))).toEqual(['sums.csv'])
})

test('an output that a link fetches from outside is neither shown nor written over', async () => {
  const { workspace, read } = await situation('qm_table(data.frame(a = 1), "Sums")')
  const [sums] = (await runAnalysis(workspace, FOLDER)).analysis.outputs
  const file = join(workspace.root, FOLDER, 'outputs/sums.csv')
  const outside = join(await temporaryFolder(), 'answers.csv')
  await writeFile(outside, 'Answer\nPrivate\n')
  await rm(file)
  await symlink(outside, file)
  expect(await readOutput(workspace, FOLDER, sums!, 9)).toBeNull()
  const saving = runResearch(workspace, 'exportOutput', FOLDER, sums!.id, 'csv')
  expect(await refusal(saving)).toContain('Run the Analysis again')

  // The new run has to replace the link itself. Writing through it would overwrite `answers.csv`,
  // and the last check would fail.
  await runAnalysis(workspace, FOLDER)
  expect(await read(`${FOLDER}/outputs/sums.csv`)).toContain('1')
  expect(await readFile(outside, 'utf8')).toContain('Private')
})

test('a script may load the helper by name, and do without a package it asks for', async () => {
  // `runAnalysis` takes `quillmoor` off the list of needed packages. `requireNamespace` answers
  // FALSE for an absent package, and `ok` shows that a script may deal with that itself.
  const { workspace } = await situation(
    'library(quillmoor)\nif (requireNamespace("notthere", quietly = TRUE)) notthere::x() else cat("without")',
  )
  expect(await runAnalysis(workspace, FOLDER)).toMatchObject({ ok: true, console: 'without' })
})

test.each([
  [
    'f <- function() {\n  1 + "a"\n}\nf()',
    'Error at line 2: non-numeric argument to binary operator',
  ],
  ['warning("Careful")\nstop("Größe")', 'Error at line 2: Größe'],
  ['try(stop("harmless"))\nstop("Größe")', 'Error at line 2: Größe'],
  [
    '\nread.csv("gone.csv")',
    "Error at line 2: cannot open file 'gone.csv': No such file or directory",
  ],
  ['x <- 1\ny <- )', "Error: analysis.R line 2:6: unexpected ')'\n1: x <- 1\n2: y <- )\n        ^"],
  ['quit(status = 4)', 'R stopped with exit code 4.'],
  [
    'd <- data.frame(a = 1)\nfix(d)',
    "Error at line 2: R can't wait for typing here. Write it into the code instead.",
  ],
  [
    'quillmoor::qm_data("x")',
    'Error at line 1: qm_data() and the others have no quillmoor:: before their names',
  ],
  [
    'stop("never")\nlibrary(notthere)',
    'This Analysis needs an R package that isn\'t installed: notthere. In R: install.packages("notthere")',
  ],
  [
    'for (p in "nor.this") library(p, character.only = TRUE)',
    'This Analysis needs an R package that isn\'t installed: nor.this. In R: install.packages("nor.this")',
  ],
])('the script %j fails with its reason, and what was saved stays', async (script, error) => {
  // `then` can't be the hash of any of these scripts, so a failed run that wrongly stored its own
  // would show.
  const before = `id: an-k3v9x2m4qa\nscript: then\noutputs: [{ id: qr-1, title: T, hash: h }]\n`
  const { workspace } = await situation(script, { [`${FOLDER}/analysis.yaml`]: before })
  const outcome = await runAnalysis(workspace, FOLDER)
  expect([outcome.ok, outcome.error]).toEqual([false, error])
  // Only `run` may change on failure: the id, the hash of the last good script and the one output
  // have to outlive it.
  const { id, script: ran, run, outputs } = outcome.analysis
  expect([id, ran, run?.error, outputs.length]).toEqual(['an-k3v9x2m4qa', 'then', error, 1])
})

test('what R warns of shows in the log with its line, once', async () => {
  const { workspace } = await situation(`
for (each in 1:3) as.numeric("a")
message("Almost")
texts <- capture.output(warning("Inside"), try(stop("Inside")))
length(c(texts, capture.output(message("Inside"), type = "message")))
qm_table(as.data.frame.matrix(table(c("a", "b"), c("x", "y"))), "Cross")`)
  expect((await runAnalysis(workspace, FOLDER)).console.trimEnd().split('\n')).toEqual([
    'Warning at line 2: NAs introduced by coercion',
    'Almost',
    '[1] 1',
    'Warning at line 6: "Cross" is saved without its row names (a …): make them a column',
  ])
})

test('without R the researcher learns how to get it', async () => {
  const { workspace } = await situation('1')
  // This `env` stands in for the whole of `process.env` and isn't merged with it, so no other
  // setting of the machine gets through.
  const { analysis, error } = await runAnalysis(workspace, FOLDER, {
    env: { QUILLMOOR_RSCRIPT: '/nowhere' },
  })
  expect(error).toMatch(/^R isn't installed, or .* set QUILLMOOR_RSCRIPT to its Rscript\.$/)
  // No `seconds` here, as R never started. The record gets its id all the same, because failures
  // are saved through the same step as successes.
  expect(analysis.run).toEqual({ at: expect.any(String), outcome: 'no-r', error })
  expect(analysis.id).toMatch(/^an-/)
})

test('a locale that the system lacks keeps no script from running', async () => {
  // Five characters, but seven bytes in UTF-8, since ö and ß take two each: a 5 shows that R read
  // the script as UTF-8.
  const { workspace } = await situation('cat("Größe", nchar("Größe"))')
  const env = { ...process.env, LC_ALL: 'en_DE.UTF-8' }
  expect(await runAnalysis(workspace, FOLDER, { env })).toMatchObject({ console: 'Größe 5' })
})

test('outputs are out of date once their data or its dictionary changed, also while R worked', async () => {
  const data = 'studies/größe a/surveys/plans/data.csv'
  const schema = 'studies/größe a/surveys/plans/schema.yaml'
  // The script adds a row to its own data file after reading it, which stands for somebody editing
  // the data during a long run.
  const { workspace } = await situation(
    'd <- qm_data("plans"); cat("R0002,3\\n", file = .qm$datasets[[1]]$file, append = TRUE)',
    {
      [data]: 'respondent,n\nR0001,2\n',
      [schema]: 'variables: [{ id: var-1, name: n, type: numeric }]',
    },
  )
  const { analysis } = await runAnalysis(workspace, FOLDER)
  // Out of date straight after the run: the stamps are taken before R starts, so the added row
  // counts as a later change.
  expect(analysis.stale).toEqual([`${data} changed since the last run`])
  await workspace.writeFile(SCRIPT, 'd <- qm_data("plans")')
  expect((await runAnalysis(workspace, FOLDER)).analysis.stale).toEqual([])
  // Only the dictionary changes here. Declaring 2 as missing alters what the same `data.csv`
  // means.
  await workspace.writeFile(
    schema,
    'variables: [{ id: var-1, name: n, type: numeric, missing: [2] }]',
  )
  expect((await readAnalysis(workspace, FOLDER)).stale).toEqual([
    `${schema} changed since the last run`,
  ])
})

test('a record with a slip in it is neither run nor described over', async () => {
  const broken = 'outputs:\n  - { id: qr-1, title: T }\n    caption: Plans: all\n'
  const { workspace, read } = await situation('1', { [`${FOLDER}/analysis.yaml`]: broken })
  const refused = `${FOLDER}/analysis.yaml doesn't parse. Fix it first (quillmoor validate).`
  // Both ways of changing the record refuse with the same text, and the file stays as typed, so
  // that the slip can be mended by hand.
  expect(await refusal(runAnalysis(workspace, FOLDER))).toBe(refused)
  expect(await refusal(runResearch(workspace, 'describeOutput', FOLDER, 'qr-1', 'T', ''))).toBe(
    refused,
  )
  expect(await read(`${FOLDER}/analysis.yaml`)).toBe(broken)
})

test('two runs at once agree on the ids', async () => {
  const { workspace } = await situation('qm_value("A", 1, base = 1)')
  // Without a record at the start, neither run has an id to hold on to. The one that saves second
  // has to take over the ids that the first wrote instead of making new ones.
  const runs = await Promise.all([1, 2].map(() => runAnalysis(workspace, FOLDER)))
  const [first, second] = runs.map(({ analysis }) => [analysis.id, analysis.outputs[0]?.id])
  expect(first).toEqual(second)
})

test('a run is a job: undoing takes back all it saved, and stopping it leaves nothing', async () => {
  const { workspace, read, write } = await situation('cat("Hi\\n"); qm_value("A", 1, base = 1)')
  // A file that no script saved. It has to be there still after the run and the undoing.
  await write(`${FOLDER}/outputs/marked.pdf`, 'By hand')
  await runResearch(workspace, 'runAnalysis', FOLDER)
  const [job] = workspace.jobs.list()
  expect(job).toMatchObject({ title: 'Running sums', subject: FOLDER, state: 'done' })
  expect(workspace.jobs.logs(job!.id)).toEqual(['Hi', 'Saved 1 output.'])
  const [entry] = await workspace.history.list()
  expect(entry?.label).toBe('Run analysis')
  await workspace.undo(entry!.id)
  expect(await workspace.exists(`${FOLDER}/analysis.yaml`)).toBe(false)
  expect(await workspace.exists(`${FOLDER}/outputs/a.json`)).toBe(false)
  expect(await read(`${FOLDER}/outputs/marked.pdf`)).toBe('By hand')

  // The script prints its temporary outputs folder, so that the test can look for it, and then
  // hangs in a child process.
  await workspace.writeFile(SCRIPT, 'cat(.qm$outputs, "\\n"); system("sleep 60")')
  // `refusal` takes hold of the promise at once, so the rejection is handled whenever it comes.
  const stopped = refusal(runResearch(workspace, 'runAnalysis', FOLDER))
  // The first logged line proves that R is running; cancelling earlier would test something else.
  await expect.poll(() => workspace.jobs.list().at(-1)?.logLines).toBe(1)
  const [folder] = workspace.jobs.logs(workspace.jobs.list().at(-1)!.id)
  expect(existsSync(folder!.trim())).toBe(true)
  workspace.jobs.cancelAll()
  expect(await stopped).toBe('Cancelled')
  expect(await workspace.exists(`${FOLDER}/analysis.yaml`)).toBe(false)
  // `cat` leaves a space after the path, hence `trim` above. Here `dirname` cuts it off with the
  // last part, which leaves the run's own folder.
  expect(existsSync(dirname(folder!))).toBe(false)
})

test('a run saves nothing where its Analysis was renamed or deleted meanwhile', async () => {
  const moved = `${FOLDER} now`
  const { workspace } = await situation('qm_value("A", 1, base = 1)')
  const runAway = async (leave: () => Promise<void>) => {
    // R waits in the loop until its script is gone from the old place, so saving is bound to come
    // after the rename or deletion.
    await workspace.writeFile(
      SCRIPT,
      'cat("Begun\\n"); while (file.exists(.qm$script)) Sys.sleep(0.01); qm_value("A", 2, base = 1)',
    )
    let left = Promise.resolve()
    const onOutput = () => {
      left = leave()
    }
    const reason = await refusal(runAnalysis(workspace, FOLDER, { onOutput }))
    // Waits for the rename or deletion itself, so that a failure of it surfaces here.
    await left
    expect(await workspace.exists(FOLDER)).toBe(false)
    return reason
  }
  const reason = 'sums was renamed or deleted while R worked. Run it again where it is now.'
  expect(await runAway(() => workspace.rename(FOLDER, moved))).toBe(reason)
  // `runAway` writes the script anew, which makes a second Analysis under the old name; the
  // renamed one stays for the check below.
  expect(await runAway(() => workspace.remove(FOLDER))).toBe(reason)
  expect(await workspace.exists(`${moved}/outputs`)).toBe(false)
})

test('what R does in parallel stops with the run', async () => {
  // Port 0 lets the system pick a free one.
  const calls = createServer().listen(0, '127.0.0.1')
  onTestFinished(() => void calls.close())
  await once(calls, 'listening')
  const { port } = calls.address() as AddressInfo
  // Two forked processes each connect and then loop for ever, so they end only if stopping reaches
  // R's children too.
  const { workspace } = await situation(`parallel::mclapply(1:2, mc.cores = 2, function(each) {
    line <- socketConnection(port = ${port})
    repeat {}
  })`)
  const stopping = new AbortController()
  const run = refusal(runAnalysis(workspace, FOLDER, { signal: stopping.signal }))
  const [line] = await once(calls, 'connection')
  stopping.abort()
  // The socket closes when the process holding it ends. `resume` lets the stream flow, without
  // which `close` might not come; a surviving child would make the test time out.
  await Promise.all([run, once(line.resume(), 'close')])
})
