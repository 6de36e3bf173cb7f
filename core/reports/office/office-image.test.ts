/*
 * Checks how pictures are made ready for Office files. The first test gives `officeImage` an SVG
 * and a drawing function that only notes the size it is asked for; the second takes a JPEG made by
 * ffmpeg through `visualImages`.
 */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { imageSize } from 'image-size'
import { expect, test } from 'vitest'
import { temporaryFolder } from '../../../test/temporary-workspace'
import { runFfmpeg } from '../../sessions/media/ffmpeg'
import { dataUrl } from '../html/elements'
import { sizeOf } from '../render/images'
import { officeImage } from './office-image'
import { visualImages } from './visual-images'

test('a picture is drawn no larger than a browser can, and one that came out empty isn’t used', async () => {
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg" width="30000" height="15000"><path d="M0 0h9v9z"/></svg>'
  const asked: number[][] = []
  // An empty result has no size to read, so it must count as not drawn.
  const toPng = async (_: string, width: number, height: number) => {
    asked.push([width, height])
    return new Uint8Array()
  }
  const image = await officeImage(dataUrl('image/svg+xml', svg), 'It', { toPng, problems: [] })
  // The scale is 4096 / 30000, as the longer side decides: 30000 becomes 4096 and 15000 becomes
  // 2048.
  expect(asked).toEqual([[4096, 2048]])
  expect(image).toMatchObject({ type: 'svg', width: 30_000, height: 15_000 })
})

/** What a phone writes into a JPEG taken with the phone upright. */
const LYING = 'ffe1002245786966000049492a0008000000010012010300010000000600000000000000'

test('a photo taken with the phone upright stands upright', async () => {
  const folder = await temporaryFolder()
  const file = join(folder, 'a.jpg')
  await runFfmpeg(['-f', 'lavfi', '-i', 'color=red:s=64x32', '-frames:v', '1', file])
  const stored = await readFile(file)
  const lying = Buffer.from(LYING, 'hex')
  // The segment goes right behind the two bytes that open every JPEG.
  const data = Buffer.concat([stored.subarray(0, 2), lying, stored.subarray(2)])
  const size = sizeOf(data)!
  expect(size).toEqual({ width: 32, height: 64 })
  const photo = { kind: 'image', caption: '', path: 'a.jpg', type: 'jpg', data, ...size } as const
  const shown = (await visualImages({ sections: [[photo]] }, { problems: [] })).get('a.jpg')!
  expect(shown).toMatchObject(size)
  // Measured from the bytes again: swapping only the reported width and height would not pass.
  expect(imageSize(shown.data)).toMatchObject(size)
})
