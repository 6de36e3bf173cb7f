import { rm } from 'node:fs/promises'
import { connect, createServer, type Server } from 'node:net'
import { whileLocked } from '../../../core/system/file-lock'

/** What the app does when it is started again: it shows its window, unless it is ending. */
export type SecondStart = () => 'shown' | 'ending'

const ANSWER_MS = 2000

/** Another app on the same data folder; one that is ending says when it has. */
type Other = 'none' | 'running' | { end: Promise<void> }

/** One that is busy or suspended takes the call too, and shows its window once it goes on. */
const callOther = (socket: string): Promise<Other> =>
  new Promise((resolve) => {
    let connected = false
    const client = connect(socket)
    const end = new Promise<void>((ended) => client.on('close', () => ended()))
    client.setTimeout(ANSWER_MS, () => client.destroy())
    client.on('data', (answer) => {
      if (!answer.toString().startsWith('ending')) return client.destroy()
      client.setTimeout(0)
      resolve({ end })
    })
    client.on('connect', () => {
      connected = true
      client.write('show\n')
    })
    client.on('error', () => undefined)
    client.on('close', () => resolve(connected ? 'running' : 'none'))
  })

const listen = (socket: string, onSecondStart: SecondStart): Promise<Server | null> =>
  new Promise((resolve) => {
    const server = createServer((client) => {
      client.on('error', () => undefined)
      client.once('data', () => {
        // The connection of one that waits for the end is closed by that.
        if (onSecondStart() === 'ending') client.write('ending\n')
        else client.end('shown\n')
      })
    })
    server.on('error', () => resolve(null))
    server.listen(socket, () => resolve(server))
    server.unref()
  })

/**
 * Gives the way to let go, or null when the app already runs on this data folder: that one is
 * asked to show its window.
 */
export async function beOnlyInstance(
  socket: string,
  onSecondStart: SecondStart,
): Promise<(() => void) | null> {
  for (;;) {
    // Two starts at once would each take the other's new socket for one left behind.
    const taken = await whileLocked(`${socket}.lock`, () => takeSocket(socket, onSecondStart))
    if (taken === null || typeof taken === 'function') return taken
    await taken.end
  }
}

async function takeSocket(
  socket: string,
  onSecondStart: SecondStart,
): Promise<(() => void) | null | { end: Promise<void> }> {
  for (let attempt = 0; attempt < 3; attempt++) {
    const server = await listen(socket, onSecondStart)
    if (server) return () => server.close()
    const other = await callOther(socket)
    if (other === 'running') return null
    if (other !== 'none') return other
    // Left behind by an app that was killed.
    await rm(socket, { force: true })
  }
  return () => undefined
}
