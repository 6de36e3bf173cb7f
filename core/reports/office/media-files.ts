import { readZipEntry, type ZipEntry } from '../../reading/zip'

interface MediaFile {
  data: Uint8Array
  /** What shows instead of an SVG picture. */
  png?: Uint8Array
}

/**
 * Pictures and videos in a PowerPoint or Word file. The libraries that write those
 * copy and pack a file's data over and over, which takes seconds for a few clips:
 * they get a name in its place.
 */
export class MediaFiles {
  private readonly files = new Map<string, MediaFile>()

  /** The bytes that stand for a file. */
  standIn({ data, png }: MediaFile): Buffer {
    const name = `file ${this.files.size}`
    this.files.set(name, { data, png })
    return Buffer.from(name)
  }

  /** An entry of the written package, with the file itself. */
  entry(written: Uint8Array, name: string): ZipEntry {
    const data = readZipEntry(written, name)!
    if (!name.includes('/media/')) return { name, data }
    const file = this.files.get(Buffer.from(data).toString())
    // PowerPoint's writer puts an SVG in twice, the first time as the PNG that it isn't.
    const shown = name.endsWith('.png') ? (file?.png ?? file?.data) : file?.data
    return { name, data: shown ?? data, asItIs: true }
  }
}
