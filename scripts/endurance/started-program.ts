import { type ChildProcess, fork } from 'node:child_process'
import { once } from 'node:events'
import { closeSync, openSync, readFileSync } from 'node:fs'

/** On a busy machine a start takes half a minute. */
export const LONGEST_WAIT_MS = 300_000

interface Place {
  root: string
  data: string
  journal: string
  number: number
  seed: number
}

const errorsOf = (journal: string) => `${journal}-errors`
/** What a program said when it crashed. */
export const lastWords = (journal: string): string =>
  readFileSync(errorsOf(journal), 'utf8').trim().slice(-3000)

/** Starts a built `program.ts`. Fails if that ends, or waits for ever, before it is at work. */
export async function startProgram(program: string, place: Place): Promise<ChildProcess> {
  const { root, data, journal, number, seed } = place
  const errors = openSync(errorsOf(journal), 'a')
  const child = fork(program, [root, data, journal, `${number}`, `${seed}`], {
    stdio: ['ignore', 'ignore', errors, 'ipc'],
    // Whoever stops the run at the keyboard stops only that, and hears what it found.
    detached: true,
  })
  closeSync(errors)
  const ended = once(child, 'exit').then(() => {
    throw new Error(`Program ${number} didn't start: ${lastWords(journal)}`)
  })
  const ready = once(child, 'message', inTime()).catch(() => giveUp(child, number))
  await Promise.race([ready, ended])
  return child
}

/** Waits until all that a program saved so far is on the disk, however much that has to do. */
export const allWrittenBy = (child: ChildProcess): Promise<void> =>
  new Promise((resolve, reject) => {
    const ended = () => reject(new Error('A program ended before its files were on the disk'))
    child.once('exit', ended)
    child.on('message', (told) => {
      if (told !== 'written') return
      child.off('exit', ended)
      resolve()
    })
    child.send('written?')
  })

/** Lets a program end what it is at. */
export async function endProgram(child: ChildProcess, number: number): Promise<void> {
  const exit = once(child, 'exit', inTime()).catch(() => giveUp(child, number))
  child.send('end', () => undefined) // it may have crashed at this moment
  await exit
}

const inTime = () => ({ signal: AbortSignal.timeout(LONGEST_WAIT_MS) })

function giveUp(child: ChildProcess, number: number): never {
  child.kill('SIGKILL')
  throw new Error(`Program ${number} waits for something for ever`)
}
