/*
 * Keeps one R process alive for an Analysis and answers console requests with it. Creating a
 * session at once begins filling a run folder and then starts R there. Each request waits its
 * turn, then for R to be ready, has the datasets renewed, and goes to R as text. The reply, the
 * saved outputs and standard error together make the answer. When R ends, by stop() or on its own,
 * its folder is removed and the session can't be used again.
 */
import { randomUUID } from 'node:crypto'
import { mkdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { createChain } from '../../../base/chain'
import type { Workspace } from '../../../kernel/model/workspace'
import { textOrEmpty } from '../../../records/files/read-text'
import { AnalysisError } from '../../../records/model/errors'
import { nullIfMissing } from '../../../system/null-if-missing'
import { chartBrand } from '../../analyses/chart-brand'
import { SCRIPT_FILE } from '../../model/analysis-records'
import type { ConsoleRequest, RSessionReply, RSessionState } from '../../model/r-console'
import { findRscript, NO_R } from '../rscript'
import { fillRunFolder, makeRunFolder, type RunFolder, renewDatasets } from '../run-folder'
import { drawsCharts } from '../script'
import { RProcess } from './r-process'
import { readReply } from './read-reply'
import { takePreviews } from './saved-previews'

/**
 * What a successful start yields. The process exists by then, but may not be ready for requests
 * yet.
 */
interface Running {
  process: RProcess
  run: RunFolder
  plots: string
}

const note = (text: string): RSessionReply => ({
  items: [{ kind: 'note', text }],
  range: null,
  ok: false,
  missing: [],
})

/** One Analysis's console: an R that keeps what it holds until it is stopped. */
export class RSession {
  /**
   * Only reported through `state`; it is the queue that keeps requests apart.
   */
  private busy = false
  private process: RProcess | null = null
  /** Also while its folder is still being removed. */
  stopped = false
  /**
   * RProcess holds one pending reply and one output buffer, so two requests at once would mix
   * their answers.
   */
  private readonly queue = createChain()
  private readonly running: Promise<Running>
  /** Resolves once R is gone with its folder, also when it never started. */
  readonly ended: Promise<void>

  constructor(
    private readonly workspace: Workspace,
    private readonly folder: string,
  ) {
    this.running = this.start(workspace, folder)
    // Handling a failed start here lets `ended` resolve anyway. The failure itself reaches whoever
    // calls ask(), which awaits `running` too.
    this.ended = this.running.then(
      async ({ process, run }) => {
        await process.ended
        this.stopped = true
        await removeFolder(run)
      },
      () => {
        this.stopped = true
      },
    )
  }

  get state(): RSessionState {
    // Checked first because the process keeps its version after it has ended.
    if (this.stopped) return { state: 'off', version: null }
    const version = this.process?.version ?? null
    return { state: version === null ? 'starting' : this.busy ? 'busy' : 'ready', version }
  }

  /** Requests are answered one after another. */
  ask(request: ConsoleRequest): Promise<RSessionReply> {
    return this.queue.run(async () => {
      const running = await this.running
      if (this.stopped) return note('R stopped.')
      // Rejects with R's own complaint if it ended before it was ready.
      await running.process.ready
      this.busy = true
      try {
        // Its folder goes with R, which the answer then tells.
        await renewDatasets(this.workspace, this.folder, running.run).catch(nullIfMissing)
        // The await keeps `busy` set until the answer is complete; a bare return would clear it at
        // once.
        return await answer(running, request)
      } finally {
        this.busy = false
      }
    })
  }

  async stop(): Promise<void> {
    // Set before anything is awaited: while there is no process to stop yet, this flag is what
    // start() can notice.
    this.stopped = true
    await this.process?.stop()
    await this.ended
  }

  private async start(workspace: Workspace, folder: string): Promise<Running> {
    const rscript = findRscript()
    if (!rscript) throw new AnalysisError(NO_R)
    const script = await textOrEmpty(workspace, `${folder}/${SCRIPT_FILE}`)
    const run = await makeRunFolder('session')
    const plots = join(run.path, 'plots')
    // R's side and RProcess get the same marker. Its letters, digits and hyphens have no special
    // meaning in the patterns it is built into.
    const marker = `QM-${randomUUID()}`
    try {
      await mkdir(plots)
      await fillRunFolder(workspace, folder, run, {
        brand: await chartBrand(workspace, folder),
        // A line that is still a comment may be the next to run.
        charts: drawsCharts(script),
        needs: [],
        plots,
        marker,
        scratch: true,
        count: 0,
      })
      // stop() may have been called during the awaits above. Throwing removes the folder and
      // settles `running`, which `ended` waits for.
      if (this.stopped) throw new AnalysisError('R was stopped before it was ready.')
      this.process = new RProcess(rscript, run, await workspace.absolutePath(folder), marker)
      return { process: this.process, run, plots }
    } catch (problem) {
      // After a failed start `ended` gets no run folder to remove, so it has to happen here.
      await removeFolder(run)
      throw problem
    }
  }
}

const removeFolder = ({ path }: RunFolder): Promise<void> =>
  rm(path, { recursive: true, force: true, maxRetries: 3 })

async function answer(
  { process, run, plots }: Running,
  request: ConsoleRequest,
): Promise<RSessionReply> {
  const reply = await process.ask(requestText(request))
  if (reply === null)
    return note('R stopped: what the session held is gone. Run again to start a new one.')
  const { items, range } = await readReply(reply, process.marker, plots)
  items.push(...(await takePreviews(run)))
  // Standard error has its own stream and no place among the items, so it comes last. It doesn't
  // make the answer fail: only items of kind 'error' do.
  const complaints = process.complaints.trim()
  if (complaints) items.push({ kind: 'message', text: complaints })
  const errors = items.flatMap((item) => (item.kind === 'error' ? [item.text] : []))
  return { items, range, ok: errors.length === 0, missing: missingPackages(errors) }
}

/** A header that says how many lines follow, and the lines. */
function requestText(request: ConsoleRequest): string {
  const text = 'code' in request ? request.code : request.doc
  const lines = text.replace(/\r\n?/g, '\n').split('\n')
  const header =
    'code' in request ? 'QM-CODE 0' : `QM-LINE ${Math.max(1, Math.round(request.line) || 1)}`
  return `${header} ${lines.length}\n${lines.join('\n')}\n`
}

/**
 * Takes the name after any one quote character, so a message ending in ‘dplyr’ gives dplyr. A
 * package named in several errors is listed once.
 */
const missingPackages = (errors: readonly string[]): string[] => [
  ...new Set(
    errors.flatMap(
      (text) =>
        Array.from(
          text.matchAll(/there is no package called [^A-Za-z]([A-Za-z][A-Za-z0-9.]*)/g),
          ([, name]) => name!,
        ).filter((name) => name !== 'quillmoor'), // the helper, which is there
    ),
  ),
]
