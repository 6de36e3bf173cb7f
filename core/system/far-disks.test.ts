/*
 * Checks which paths count as far after a look at their disk, and that steps which hang take up no
 * more than two turns.
 */
import { existsSync } from 'node:fs'
import { expect, test } from 'vitest'
import { temporaryFolder } from '../../test/temporary-workspace'
import { inFarTurn, isFar, lookForDisk } from './far-disks'

/** Linux keeps a disk in memory. */
const OTHER = '/dev/shm'

test.runIf(existsSync(OTHER))('another disk than the researcher’s own is far', async () => {
  const own = await temporaryFolder()
  await lookForDisk(own)
  await lookForDisk(`${OTHER}/.`)
  expect([isFar(own), isFar(`${OTHER}/./a.md`)]).toEqual([false, true])
})

test('a disk that doesn’t answer leaves room for the others', async () => {
  let begun = 0
  const answers: (() => void)[] = []
  const looks = Array.from({ length: 5 }, () =>
    inFarTurn(() => {
      begun++
      return new Promise<void>((answer) => answers.push(answer))
    }),
  )
  await Promise.resolve()
  expect(begun).toBe(2)
  // Each answer hands its turn to the next step in the queue. The pause lets that step begin and
  // add its own answer before the loop looks at the length again.
  for (; answers.length > 0; await new Promise(setImmediate)) answers.shift()?.()
  await Promise.all(looks)
  expect(begun).toBe(5)
})
