import { messageOf } from '../../base/errors'
import type { Answer, Request } from './in-background'
import { readers } from './readers'

/** A process that reads one file after another for `inBackground`. */
process.on('message', async ({ reader, file }: Request) => {
  let answer: Answer
  try {
    answer = { result: await readers[reader](file) }
  } catch (problem) {
    const { name, code } = Object(problem) as NodeJS.ErrnoException
    answer = { failure: name, message: messageOf(problem), code }
  }
  process.send?.(answer)
})
