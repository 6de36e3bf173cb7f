import { rm } from 'node:fs/promises'
import { connect, createServer, type Server } from 'node:net'
import { whileLocked } from '../../../core/system/file-lock'

/** One that is busy or suspended takes the call too, and shows its window once it goes on. */
const isRunning = (socket: string): Promise<boolean> =>
  new Promise((resolve) => {
    let connected = false
    const client = connect(socket)
    client.setTimeout(2000, () => client.destroy())
    client.on('data', () => client.destroy())
    client.on('connect', () => {
      connected = true
      client.write('show\n')
    })
    client.on('error', () => undefined)
    client.on('close', () => resolve(connected))
  })

const listen = (socket: string, onSecondStart: () => void): Promise<Server | null> =>
  new Promise((resolve) => {
    const server = createServer((client) => {
      client.on('error', () => undefined)
      client.once('data', () => {
        client.end('shown\n')
        onSecondStart()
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
export const beOnlyInstance = (
  socket: string,
  onSecondStart: () => void,
): Promise<(() => void) | null> =>
  // Two starts at once would each take the other's new socket for one left behind.
  whileLocked(`${socket}.lock`, () => takeSocket(socket, onSecondStart))

async function takeSocket(socket: string, onSecondStart: () => void): Promise<(() => void) | null> {
  for (let attempt = 0; attempt < 3; attempt++) {
    const server = await listen(socket, onSecondStart)
    if (server) return () => server.close()
    if (await isRunning(socket)) return null
    // Left behind by an app that was killed.
    await rm(socket, { force: true })
  }
  return () => undefined
}
