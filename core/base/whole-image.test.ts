/*
 * Checks that an image sample of each format passes whole, then fails both cut short and with
 * zeros where its end was.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { isWholeImage } from './whole-image'

const png = readFileSync(new URL('../../resources/window.png', import.meta.url))
/**
 * The 0xff before a 0 is picture data, not a marker.
 */
const scan = [0xff, 0xda, 0, 2, 7, 0xff, 0, 7]
const end = [0xff, 0xd9]
// Its header holds a small picture of its own.
const photo = [0xff, 0xd8, 0xff, 0xe1, 0, 12, ...scan, ...end, ...scan, 0xff, 0xd0, 7, ...end]

test.each([
  ['PNG', png],
  ['JPEG', Buffer.from(photo)],
  ['GIF', Buffer.from('GIF89a\u0010\0\u0008\0 a picture;')],
  ['WebP', Buffer.from(`RIFF\u0014\0\0\0WEBP${'VP8 '.repeat(4)}`)],
  ['SVG', Buffer.from('<svg width="9"><path d="M0 0"/></svg>\n')],
])('a %s image without its end is no whole one, nor one whose end is still empty', (_, image) => {
  expect(isWholeImage(image)).toBe(true)
  const half = image.subarray(0, image.length - 8)
  expect(isWholeImage(half)).toBe(false)
  // Forty zeros lift the WebP from 20 bytes past the 8 + 20 it needs, so only its blank tail gives
  // it away.
  expect(isWholeImage(Buffer.concat([half, Buffer.alloc(40)]))).toBe(false)
})
