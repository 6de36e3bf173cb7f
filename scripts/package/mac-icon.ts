import { readFile } from 'node:fs/promises'
import { Resvg } from '@resvg/resvg-js'

/** macOS's names for a square picture of so many points. */
const SIZES = {
  icp4: 16,
  icp5: 32,
  ic12: 64,
  ic07: 128,
  ic08: 256,
  ic09: 512,
  ic10: 1024,
}

/** An SVG file as macOS wants an app's icon: PNG pictures, each behind its name and length. */
export async function macIcon(file: string): Promise<Buffer> {
  const drawing = await readFile(file, 'utf8')
  const pictures = Object.entries(SIZES).map(([name, value]) => {
    const picture = new Resvg(drawing, { fitTo: { mode: 'width', value } }).render().asPng()
    return part(name, picture)
  })
  return part('icns', Buffer.concat(pictures))
}

function part(name: string, content: Uint8Array): Buffer {
  const head = Buffer.alloc(8)
  head.write(name, 'latin1')
  head.writeUInt32BE(head.length + content.length, 4)
  return Buffer.concat([head, content])
}
