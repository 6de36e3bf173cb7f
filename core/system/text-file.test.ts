/*
 * Gives `textOfBytes` one byte more than the longest string has characters, and expects a readable
 * refusal.
 */
import { constants } from 'node:buffer'
import { expect, test } from 'vitest'
import { textOfBytes } from './text-file'

test('a file longer than any text is refused, where decoding it would end the program', () => {
  const bytes = new Uint8Array(constants.MAX_STRING_LENGTH + 1)
  expect(() => textOfBytes(bytes)).toThrow('too long for this app')
})
