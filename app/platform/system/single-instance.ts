import { rm } from 'node:fs/promises'
import { connect, createServer, type Server } from 'node:net'

const answers = (socket: string): Promise<boolean> =>
  new Promise((resolve) => {
    const client = connect(socket)
    client.setTimeout(2000, () => client.destroy())
    client.on('data', () => client.destroy())
    client.on('connect', () => client.write('show\n'))
    client.on('error', () => undefined)
    client.on('close', () => resolve(client.bytesRead > 0))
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
export async function beOnlyInstance(
  socket: string,
  onSecondStart: () => void,
): Promise<(() => void) | null> {
  for (let attempt = 0; attempt < 3; attempt++) {
    const server = await listen(socket, onSecondStart)
    if (server) return () => server.close()
    if (await answers(socket)) return null
    // Left behind by an app that was killed.
    await rm(socket, { force: true })
  }
  return () => undefined
}
