import { existsSync } from 'node:fs'
import { connect } from 'node:net'
import { tmpdir, userInfo } from 'node:os'
import { join } from 'node:path'
import { FAILED, NO_APP } from '../core/base/command-line'
import { messageOf, ReadableError } from '../core/base/errors'
import {
  type AppReply,
  type AppRequest,
  SOCKET_ENV,
  SOCKET_FILE,
} from '../core/kernel/model/app-request'
import { defaultDataRoot } from '../core/kernel/state-folder'
import type { Environment } from './environment'

/** Only a busy app takes long: one that isn't running is known at once. */
const ANSWER_MS = 30_000

/** Nobody listens for the tool. */
class AppNotRunningError extends ReadableError {
  constructor() {
    super("The Quillmoor app isn't running. Open it on this Workspace, then try again.")
  }
}

/** Where the running app listens. */
function socketPath(env: Environment['env']): string {
  if (env[SOCKET_ENV]) return env[SOCKET_ENV]
  // A tool that the app didn't start, such as the one in its own folder.
  const usual = join(defaultDataRoot(env), SOCKET_FILE)
  return existsSync(usual) ? usual : join(tmpdir(), `quillmoor-${userInfo().username}.sock`)
}

/** Sends one request to the app that listens at the socket. */
function sendToApp(socket: string, request: AppRequest, timeoutMs = ANSWER_MS): Promise<AppReply> {
  return new Promise((resolve, reject) => {
    let reply = ''
    const client = connect(socket, () => client.write(`${JSON.stringify(request)}\n`))
    const timer = setTimeout(() => {
      client.destroy()
      reject(new ReadableError("The app didn't answer in time."))
    }, timeoutMs)
    client.setEncoding('utf8').on('data', (piece) => {
      reply += piece
    })
    client.on('error', (problem: NodeJS.ErrnoException) => {
      clearTimeout(timer)
      const nobody = problem.code === 'ENOENT' || problem.code === 'ECONNREFUSED'
      reject(nobody ? new AppNotRunningError() : problem)
    })
    client.on('end', () => {
      clearTimeout(timer)
      try {
        resolve(JSON.parse(reply))
      } catch {
        reject(new ReadableError('The app sent an unreadable reply.'))
      }
    })
  })
}

interface Asking {
  timeoutMs?: number
  /** What to say when there is no app, in place of the usual. */
  withoutApp?: string
}

/** Sends a command's request, says what came of it and gives the exit code. */
export async function askApp(
  { env, out, err }: Environment,
  request: AppRequest,
  { timeoutMs, withoutApp }: Asking = {},
): Promise<number> {
  try {
    const reply = await sendToApp(socketPath(env), request, timeoutMs)
    if (reply.ok) out(reply.message)
    else err(reply.error)
    return reply.ok ? 0 : FAILED
  } catch (problem) {
    const isClosed = problem instanceof AppNotRunningError
    err((isClosed && withoutApp) || messageOf(problem))
    return isClosed ? NO_APP : FAILED
  }
}
