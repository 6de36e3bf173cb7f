import { isatty } from 'node:tty'
import { main } from './main'

/** Whoever reads the output may have seen enough, as `head` does; the command ends its work. */
function write(stream: NodeJS.WriteStream, text: string): void {
  if (stream.listenerCount('error') === 0) stream.on('error', () => undefined)
  stream.write(`${text}\n`)
}

async function stdin(): Promise<string> {
  if (isatty(0)) return ''
  let text = ''
  for await (const piece of process.stdin.setEncoding('utf8')) text += piece
  return text
}

try {
  process.exitCode = await main(process.argv.slice(2), {
    cwd: process.cwd(),
    env: process.env,
    stdin,
    out: (text) => write(process.stdout, text),
    err: (text) => write(process.stderr, text),
  })
} catch (problem) {
  console.error(problem)
  process.exitCode = 1
}
