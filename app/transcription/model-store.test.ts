/*
 * Tests the model store against a small server on this machine, where each test decides how the
 * server answers. The cases go from resuming and sharing a download to cancelling, failures and
 * silence. What one attempt leaves to the next is the partial file beside the model, so several
 * tests watch its size to learn how far a download has come before they take the next step.
 */
import { createHash } from 'node:crypto'
import { mkdir, readFile, stat, writeFile } from 'node:fs/promises'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import { temporaryFolder } from '../../test/temporary-workspace'
import { ModelStore } from './model-store'
import type { Model } from './model-table'

/**
 * 19 characters a hundred times make 1900 bytes, the 1.9 KB of a message further down.
 */
const CONTENT = Buffer.from('weights and biases '.repeat(100))

async function published(
  answer: (request: IncomingMessage, response: ServerResponse, content: Buffer) => void,
) {
  // One entry for each request, undefined when it asked for the whole file. The entry is added
  // before the answer is given, so an answer can count its own request.
  const ranges: (string | undefined)[] = []
  const server = createServer((request, response) => {
    ranges.push(request.headers.range)
    answer(request, response, CONTENT)
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  // Some tests leave a response open, and `close` alone would not end its connection.
  onTestFinished(() => {
    server.closeAllConnections()
    server.close()
  })
  const model: Model = {
    file: 'model.bin',
    label: 'speech model',
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/model.bin`,
    sha256: createHash('sha256').update(CONTENT).digest('hex'),
    bytes: CONTENT.length,
  }
  const store = new ModelStore(`${await temporaryFolder('models')}/models`)
  return { store, model, ranges, part: `${store.path(model)}.part` }
}

/**
 * With 1900 bytes of content, `bytes=1000-` gets 206 and the last 900, `bytes=1900-` gets 416
 * because nothing is left, and a request without a range gets 200 and everything.
 */
const inRanges = ({ headers }: IncomingMessage, response: ServerResponse, content: Buffer) => {
  const from = Number(/bytes=(\d+)-/.exec(headers.range ?? '')?.[1] ?? 0)
  if (from >= content.length) response.writeHead(416).end()
  else response.writeHead(from > 0 ? 206 : 200).end(content.subarray(from))
}

test.each([
  ['goes on where it stopped', 1000, inRanges],
  [
    'starts anew when the server has no ranges',
    1000,
    (_: unknown, r: ServerResponse) => r.end(CONTENT),
  ],
  ['takes what is already whole', CONTENT.length, inRanges],
  ['drops what is longer than the model', CONTENT.length + 1, inRanges],
])('a download %s', async (_, have, answer) => {
  const { store, model, ranges, part } = await published(answer)
  await mkdir(store.dir)
  // The content is doubled so that a partial file can also be one byte longer than the model.
  await writeFile(part, Buffer.concat([CONTENT, CONTENT]).subarray(0, have))
  // A partial file does not lower the figure: a model counts in full until it is complete.
  expect(await store.missingBytes([model])).toBe(CONTENT.length)
  const seen: number[] = []
  const path = await store.ensure(model, { onProgress: ({ received }) => seen.push(received) })
  expect(await readFile(path)).toEqual(CONTENT)
  // A partial file that is too long cannot be continued, so the request must ask for the whole
  // model.
  expect(ranges[0]).toBe(have > CONTENT.length ? undefined : `bytes=${have}-`)
  // When the partial file is already whole, there may be no progress to report, hence the
  // fallback.
  expect(seen.at(-1) ?? CONTENT.length).toBe(CONTENT.length)
  await expect(stat(part)).rejects.toThrow('ENOENT')
})

test('callers share one download, and the last one to leave stops it', async () => {
  let finish: () => void = () => undefined
  const { store, model, ranges, part } = await published((request, response, content) => {
    // Only the first request is held back after 500 bytes; the second is served as usual.
    if (ranges.length > 1) return inRanges(request, response, content)
    response.writeHead(200)
    response.write(content.subarray(0, 500))
    finish = () => response.end(content.subarray(500))
  })
  const callers = [new AbortController(), new AbortController()]
  const waiting = callers.map(({ signal }) => store.ensure(model, { signal }))
  await until(async () => (await stat(part).catch(() => null))?.size === 500)
  // The first caller leaves at once, while the download goes on for the second. Only when that one
  // leaves too does the store stop it.
  callers[0]?.abort()
  await expect(waiting[0]).rejects.toThrow('aborted')
  callers[1]?.abort()
  await expect(waiting[1]).rejects.toThrow('aborted')

  // The next attempt doesn't join the one that is being stopped.
  await store.ensure(model)
  // Two requests for three calls: the first two shared one, and the third went on from the 500
  // bytes it had left.
  expect(ranges).toEqual([undefined, 'bytes=500-'])
  finish()
  // A signal that is aborted beforehand rejects before any download starts; the empty folder makes
  // sure that the model is missing.
  const late = AbortSignal.abort()
  const other = new ModelStore(await temporaryFolder('models'))
  await expect(other.ensure(model, { signal: late })).rejects.toThrow('aborted')
})

async function until(isTrue: () => Promise<boolean>): Promise<void> {
  while (!(await isTrue())) await wait(5)
}

test('a download that fails says why and what to do', async () => {
  const broken = await published((_, response) => response.writeHead(503).end())
  await expect(broken.store.ensure(broken.model)).rejects.toThrow(
    'Could not download the speech model: the server answered 503. Try again later.',
  )
  const damaged = await published((_, response) => response.end('something else'))
  await expect(damaged.store.ensure(damaged.model)).rejects.toThrow(
    'The downloaded speech model is damaged (checksum mismatch). Try again.',
  )
  // Bytes with the wrong checksum are no use to a next attempt, so the partial file has to go.
  await expect(stat(damaged.part)).rejects.toThrow('ENOENT')
  const cut = await published((_, response) => {
    // Promises 1900 bytes and sends 500. The connection is cut only once those are on the disk, so
    // the size checked below is certain.
    response.writeHead(200, { 'content-length': CONTENT.length }).write(CONTENT.subarray(0, 500))
    const arrived = async () => (await stat(cut.part).catch(() => null))?.size === 500
    void until(arrived).then(() => response.destroy())
  })
  await expect(cut.store.ensure(cut.model)).rejects.toThrow(
    /^The download of the speech model broke off: .*\. Try again; it continues where it stopped\.$/,
  )
  expect((await stat(cut.part)).size).toBe(500)
  const nobody = { ...cut.model, url: 'http://127.0.0.1:1/' }
  await expect(cut.store.ensure(nobody)).rejects.toThrow(
    'Could not download the speech model (1.9 KB): ',
  )
})

test('a server that falls silent is given up after a minute', async () => {
  const { store, model, part } = await published((_, response, content) => {
    response.writeHead(200).write(content.subarray(0, 500))
  })
  // Only these two timers are faked, so the network and the disk go on working in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const outcome = store.ensure(model).catch(String)
  await until(async () => (await stat(part).catch(() => null))?.size === 500)
  await vi.advanceTimersByTimeAsync(50_000)
  // `outcome` comes first in the race and would win if it had settled, so `waits` proves that the
  // download is still on after 50 seconds.
  expect(await Promise.race([outcome, 'waits'])).toBe('waits')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(await outcome).toContain(
    'broke off: the server has fallen silent. Try again; it continues where it stopped.',
  )
  expect((await stat(part)).size).toBe(500)
})

test('a download cancelled at its very end is no hindrance to the next', async () => {
  const { store, model } = await published(inRanges)
  // All has come but the word that it was all.
  const body = () => new ReadableStream({ start: (pieces) => pieces.enqueue(CONTENT) })
  // The first body hands over all 1900 bytes but never closes, so the download cannot tell that it
  // is done. The second request goes to the real server.
  const answers = [async () => new Response(body()), fetch]
  const next = new ModelStore(store.dir, (...asked) => answers.shift()!(...asked))
  const leaves = new AbortController()
  const first = next.ensure(model, {
    signal: leaves.signal,
    // Cancels at the moment the last byte is counted, between having everything and finishing.
    onProgress: ({ received }) => received === model.bytes && leaves.abort(),
  })
  await expect(first).rejects.toThrow('aborted')
  expect(await readFile(await next.ensure(model))).toEqual(CONTENT)
})
