import { createWriteStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import { basename } from 'node:path'
import { Transform } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { ReadableError } from '../../base/errors'
import { formatBytes } from '../../base/text'
import type { LastStep } from '../../kernel/model/history'
import { replaceWith } from '../../system/atomic-file'
import { streamFile } from '../../system/read-file'
import { cloned } from '../../system/share-file'

export interface CopyOptions {
  /** Bytes of the source. */
  size: number
  signal: AbortSignal
  /** Fails when there is a file by then. */
  exclusive?: boolean
  /** Takes the step that gives the copy its name. */
  last: LastStep
  /** Called with the share copied, about 200 times at most; not at all for a clone. */
  onProgress(share: number): void
}

const REPORTS = 200

/** `12 MB of 150 MB`. */
export const bytesDone = (done: number, total: number): string =>
  `${formatBytes(done)} of ${formatBytes(total)}`

/** Copies a file to a place that shows it only once it is whole. */
export const copyWithProgress = (
  source: string,
  destination: string,
  options: CopyOptions,
): Promise<void> =>
  replaceWith(
    destination,
    {
      onDiskFirst: true,
      exclusive: options.exclusive,
      atLast: (replace) => options.last(() => void replace()),
    },
    async (temporary) => {
      await streamCopy(source, temporary, options)
      // Once it is copied, people throw the recording itself away.
      if ((await stat(temporary)).size !== options.size)
        throw new ReadableError(`${basename(source)} changed while it was copied. Try again.`)
    },
  )

async function streamCopy(
  source: string,
  destination: string,
  { size, signal, onProgress }: CopyOptions,
): Promise<void> {
  if (await cloned(source, destination)) return
  let copied = 0
  let reported = 0
  const counter = new Transform({
    transform(piece: Buffer, _encoding, done) {
      copied += piece.length
      if (copied - reported > size / REPORTS) {
        reported = copied
        onProgress(size === 0 ? 1 : copied / size)
      }
      done(null, piece)
    },
  })
  const from = await streamFile(source, { highWaterMark: 1024 * 1024 })
  const to = createWriteStream(destination, { flags: 'wx' })
  // Stopped as it begins, it would make the file after that was removed.
  const closed = new Promise<void>((done) => void to.once('close', done))
  await pipeline(from, counter, to, { signal }).finally(() => closed)
}
