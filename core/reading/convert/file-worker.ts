import { parentPort } from 'node:worker_threads'
import { messageOf } from '../../base/errors'
import type { Answer, Request } from './in-background'
import { readers } from './readers'

/** A thread that reads one file after another for `inBackground`. */
parentPort?.on('message', async ({ reader, file }: Request) => {
  let answer: Answer
  try {
    answer = { result: await readers[reader](file) }
  } catch (problem) {
    const { name, code } = Object(problem) as NodeJS.ErrnoException
    answer = { failure: name, message: messageOf(problem), code }
  }
  parentPort?.postMessage(answer)
})
