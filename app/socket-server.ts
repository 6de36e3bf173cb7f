/*
 * Listens on a socket file and passes each readable request to the `handle` it was given. A
 * connection gathers text up to the first line break, and the answer or the error goes back as one
 * line of JSON before the connection ends.
 */
import { mkdir, rm } from 'node:fs/promises'
import { createServer, type Server, type Socket } from 'node:net'
import { dirname } from 'node:path'
import { messageOf, ReadableError } from '../core/base/errors'
import { asMapping, isMapping } from '../core/base/mapping'
import type { AppReply, AppRequest } from '../core/kernel/model/app-request'

type Handle = (request: AppRequest) => Promise<string>

/** Answers the tool: one request and one reply a connection, each a line of JSON. */
export async function serveApp(file: string, handle: Handle): Promise<Server> {
  await mkdir(dirname(file), { recursive: true }) // nothing stands there at the very first start
  await rm(file, { force: true }) // left behind by an app that was killed
  const server = createServer((connection) => {
    let text = ''
    let answered = false
    connection.on('error', () => undefined) // whoever asked has gone
    connection.setEncoding('utf8').on('data', (piece) => {
      text += piece
      const end = text.indexOf('\n')
      // A request may arrive in several pieces, so nothing happens until its line is complete.
      // What follows the first line is ignored.
      if (end < 0 || answered) return
      answered = true
      void reply(connection, text.slice(0, end), handle)
    })
  })
  // The socket alone doesn't keep the process running.
  server.unref()
  return new Promise((resolve, reject) => {
    server.once('error', reject)
    server.listen(file, () => resolve(server))
  })
}

async function reply(connection: Socket, line: string, handle: Handle): Promise<void> {
  // A rejected request becomes an answer too, so the tool gets a reason and isn't left waiting.
  const answer: AppReply = await answerTo(line, handle).then(
    (message) => ({ ok: true, message }),
    (problem) => ({ ok: false, error: messageOf(problem) }),
  )
  // JSON escapes line breaks within the message, so the one at the end is the only one.
  connection.end(`${JSON.stringify(answer)}\n`)
}

async function answerTo(line: string, handle: Handle): Promise<string> {
  const request = readRequest(line)
  if (!request) throw new ReadableError('The app could not read the request.')
  return handle(request)
}

function readRequest(line: string): AppRequest | null {
  try {
    const request = asMapping(JSON.parse(line))
    // With a `target` present, `sync` isn't looked at, even if the target turns out to be no
    // mapping.
    const asked = request && ('target' in request ? request.target : request.sync)
    return typeof request?.workspace === 'string' && isMapping(asked)
      ? (request as unknown as AppRequest)
      : null
  } catch {
    return null
  }
}
