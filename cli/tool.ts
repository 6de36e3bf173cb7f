import { fstatSync, readSync } from 'node:fs'
import { inspect } from 'node:util'
import { main, printable } from './main'

const PIECE = 65_536

/** Whoever reads the output may have seen enough, as `head` does; the command ends its work. */
function write(stream: NodeJS.WriteStream, text: string): void {
  if (stream.listenerCount('error') === 0) stream.on('error', () => undefined)
  stream.write(`${text}\n`)
}

async function stdin(): Promise<string> {
  if (fstatSync(0).isCharacterDevice()) return ''
  const pieces: Buffer[] = []
  try {
    // Faster than the stream, but it can't wait on every pipe.
    for (let length = 1; length > 0; ) {
      const piece = Buffer.alloc(PIECE)
      length = readSync(0, piece)
      pieces.push(piece.subarray(0, length))
    }
  } catch {
    for await (const piece of process.stdin) pieces.push(piece)
  }
  return Buffer.concat(pieces).toString()
}

/** The shell's folder may have been moved or deleted meanwhile. */
function cwd(): string {
  try {
    return process.cwd()
  } catch {
    process.chdir('/') // Node loads nothing more from a folder that is gone
    return process.env.PWD || '/'
  }
}

main(process.argv.slice(2), {
  cwd: cwd(),
  env: process.env,
  columns: () => process.stdout.columns,
  stdin,
  out: (text) => write(process.stdout, text),
  err: (text) => write(process.stderr, text),
}).then(
  (code) => {
    process.exitCode = code
  },
  (problem) => {
    write(process.stderr, printable(inspect(problem)))
    process.exitCode = 1
  },
)
