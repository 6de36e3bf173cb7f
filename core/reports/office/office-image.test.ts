import { expect, test } from 'vitest'
import { dataUrl } from '../html/elements'
import { officeImage } from './office-image'

test('a picture is drawn no larger than a browser can, and one that came out empty isn’t used', async () => {
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg" width="30000" height="15000"><path d="M0 0h9v9z"/></svg>'
  const asked: number[][] = []
  const toPng = async (_: string, width: number, height: number) => {
    asked.push([width, height])
    return new Uint8Array()
  }
  const image = await officeImage(dataUrl('image/svg+xml', svg), 'It', { toPng, problems: [] })
  expect(asked).toEqual([[4096, 2048]])
  expect(image).toMatchObject({ type: 'svg', width: 30_000, height: 15_000 })
})
