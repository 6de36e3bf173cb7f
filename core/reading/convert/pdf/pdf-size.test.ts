/*
 * Builds tiny PDFs whose stream unpacks to a million blanks, and checks on which side of a limit
 * checkPdfSize throws.
 */
import { deflateSync } from 'node:zlib'
import { expect, test } from 'vitest'
import { checkPdfSize } from './pdf-size'

test('a small PDF that unpacks to too much is refused, but for its pictures', () => {
  const twice = deflateSync(deflateSync(Buffer.alloc(1_000_000, ' ')))
  const pdf = (about: string) =>
    Buffer.concat([
      Buffer.from(`%PDF-1.7\n1 0 obj\n<<${about}/Filter[/FlateDecode /FlateDecode]>>\nstream\r\n`),
      twice,
      Buffer.from('\nendstream\nendobj\n'),
    ])
  expect(twice.length).toBeLessThan(1000)
  expect(() => checkPdfSize(pdf(''), 999_999)).toThrow(RangeError)
  // The first stream leaves 500,000 bytes of the limit, which the second exceeds: the sum counts,
  // not each stream.
  expect(() => checkPdfSize(Buffer.concat([pdf(''), pdf('')]), 1_500_000)).toThrow(RangeError)
  expect(() => checkPdfSize(pdf(''), 1_000_000)).not.toThrow()
  expect(() => checkPdfSize(pdf('/Subtype /Image'), 1000)).not.toThrow()
})
