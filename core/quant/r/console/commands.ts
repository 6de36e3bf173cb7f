/*
 * Gives each Analysis folder an R session of its own and ends it after a time without use. A
 * request takes the folder's open session or starts one, waits for the reply and then sets the
 * idle timer anew. The sessions, their timers and the folders whose session ran out are kept per
 * Workspace, and closing the Workspace stops them all. A session can end by a command, by its
 * timer or on its own, so the steps below check that it is still the folder's open one before they
 * touch shared state.
 */
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { CommandsOf } from '../../../kernel/model/module'
import type { Workspace } from '../../../kernel/model/workspace'
import { AnalysisError } from '../../../records/model/errors'
import { writeFileAtomic } from '../../../system/atomic-file'
import { analysisFolder } from '../../analyses/analysis-folder'
import type { ConsoleCommands } from '../../model/r-console'
import { RSession } from './session'

const IDLE_MINUTES = 30

/**
 * A session belongs in `open` from before its R is up until it is stopped or ends. `idle` outlives
 * the session, so that the next request can tell what happened.
 */
interface Sessions {
  /** By Analysis folder. */
  open: Map<string, RSession>
  /**
   * By session and not by folder, so that an old session that ends late can't clear the timer of
   * the one that took its place.
   */
  timers: Map<RSession, NodeJS.Timeout>
  /** Analyses whose session was stopped because nobody used it. */
  idle: Set<string>
}

/**
 * Keyed weakly, so that this map alone doesn't keep a Workspace in memory.
 */
const sessions = new WeakMap<Workspace, Sessions>()

function sessionsOf(workspace: Workspace): Sessions {
  const known = sessions.get(workspace)
  if (known) return known
  const made: Sessions = { open: new Map(), timers: new Map(), idle: new Set() }
  sessions.set(workspace, made)
  // Reached once for a Workspace, when its state is made, so the handler isn't registered again by
  // later requests.
  workspace.onClose(() => stopSessions(workspace))
  return made
}

/** Ends every console's R; requests under way are answered at once. */
export async function stopSessions(workspace: Workspace): Promise<void> {
  // Looks without `sessionsOf`, which would make state and register a handler for a Workspace
  // whose console was never used.
  const open = sessions.get(workspace)?.open.keys() ?? []
  await Promise.all([...open].map((folder) => stop(workspace, folder)))
}

async function stop(workspace: Workspace, folder: string): Promise<void> {
  const { open, timers } = sessionsOf(workspace)
  const session = open.get(folder)
  if (!session) return
  // Before the wait below: a request that comes while R is still ending gets a new session, and
  // the state reads `off` at once.
  open.delete(folder)
  clearTimeout(timers.get(session))
  await session.stop()
}

function start(workspace: Workspace, folder: string): RSession {
  const { open, timers } = sessionsOf(workspace)
  const session = new RSession(workspace, folder)
  // At once, or a second request would start a second R.
  open.set(folder, session)
  // Covers the ends that `stop` didn't cause, such as `quit()` in the console.
  void session.ended.then(() => {
    clearTimeout(timers.get(session))
    timers.delete(session)
    // By now a newer session may hold the folder, and that one has to stay.
    if (open.get(folder) === session) open.delete(folder)
  })
  touch(workspace, folder, session)
  return session
}

/** Counts the idle time from now on. */
function touch(workspace: Workspace, folder: string, session: RSession): void {
  const { open, timers, idle } = sessionsOf(workspace)
  clearTimeout(timers.get(session))
  // A session stopped during a request still reaches this point once its reply is in. It gets no
  // new timer.
  if (open.get(folder) !== session) return
  const timer = setTimeout(() => {
    // Code that runs longer than the idle time isn't cut off: the time starts again while R is
    // starting or busy.
    if (session.state.state !== 'ready') return touch(workspace, folder, session)
    // Marked here and not in `stop`, so a session that the researcher stops brings no note about
    // idle time.
    idle.add(folder)
    void stop(workspace, folder)
  }, IDLE_MINUTES * 60_000)
  // Unreferenced, so a waiting timer doesn't keep the process from exiting.
  timers.set(session, timer.unref())
}

export const consoleCommands: CommandsOf<ConsoleCommands> = {
  async rSessionRun(workspace, ref, request) {
    const folder = analysisFolder(workspace, ref)
    const { open, idle } = sessionsOf(workspace)
    const known = open.get(folder)
    // `delete` tells whether the folder was marked and clears the mark in the same step, so the
    // note comes with one reply and not with later ones.
    const isNewAfterIdle = idle.delete(folder)
    // A session may have stopped while the handler in `start` hasn't yet taken it out of `open`.
    const session = known && !known.stopped ? known : start(workspace, folder)
    const reply = await session.ask(request)
    // Counted again from the reply, so the time that the code took to run isn't taken off the idle
    // time.
    touch(workspace, folder, session)
    if (!isNewAfterIdle) return reply
    const text = `R had stopped after ${IDLE_MINUTES} minutes without use. This is a new session: what the earlier one held is gone.`
    return { ...reply, items: [{ kind: 'note', text }, ...reply.items] }
  },

  rSessionState: (workspace, ref) =>
    sessionsOf(workspace).open.get(analysisFolder(workspace, ref))?.state ?? {
      state: 'off',
      version: null,
    },

  rSessionStop: (workspace, ref) => stop(workspace, analysisFolder(workspace, ref)),

  async saveConsole(workspace, ref, text) {
    // The folder `studies/a/analyses/nps` gives `a` and `nps`, and so the file `a--nps.txt`.
    // Saving again replaces the earlier text.
    const [, study, , name] = analysisFolder(workspace, ref).split('/')
    const stateDir = await workspace.stateDir()
    if (!stateDir) throw new AnalysisError('This folder is not a Workspace yet.')
    const folder = join(stateDir, 'state', 'r-console')
    await mkdir(folder, { recursive: true })
    const file = join(folder, `${study}--${name}.txt`)
    // Text ends with a line break in the file, but an empty console gives an empty file.
    await writeFileAtomic(file, text === '' || text.endsWith('\n') ? text : `${text}\n`)
    return file
  },
}
