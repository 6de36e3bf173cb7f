interface ImageKind {
  /** Its first bytes, as text. */
  begins: RegExp
  isWhole(data: Uint8Array): boolean
}

const KINDS: readonly ImageKind[] = [
  { begins: /^.PNG/, isWhole: isWholePng },
  { begins: /^\xff\xd8\xff/, isWhole: isWholeJpeg },
  { begins: /^GIF8/, isWhole: (data) => data.findLast((byte) => byte !== 0) === 0x3b },
  {
    begins: /^RIFF....WEBP/s,
    isWhole: (data) =>
      data.length >= 8 + viewOf(data).getUint32(4, true) &&
      data.subarray(-16).some((byte) => byte !== 0),
  },
  {
    begins: /^\s*</,
    isWhole: (data) => /<\/(?:\w+:)?svg\s*>|<svg\b[^>]*\/>/.test(asText(data.subarray(-1000))),
  },
]

/**
 * Whether an image's file is there to its end. A sync that stopped halfway leaves
 * its beginning, which still tells how large the image is.
 */
export function isWholeImage(data: Uint8Array): boolean {
  const start = asText(data.subarray(0, 16))
  return KINDS.find(({ begins }) => begins.test(start))?.isWhole(data) ?? true
}

const asText = (data: Uint8Array): string => String.fromCharCode(...data)

const viewOf = ({ buffer, byteOffset, byteLength }: Uint8Array): DataView =>
  new DataView(buffer, byteOffset, byteLength)

const IEND = 0x49454e44

function isWholePng(data: Uint8Array): boolean {
  const view = viewOf(data)
  for (let at = 8; at + 12 <= data.length; at += 12 + view.getUint32(at))
    if (view.getUint32(at + 4) === IEND) return true
  return false
}

/** The preview that a camera puts into the header ends too: only what follows the header counts. */
function isWholeJpeg(data: Uint8Array): boolean {
  const view = viewOf(data)
  let at = 2
  while (at + 4 <= data.length && data[at] === 0xff) {
    if (data[at + 1] === 0xda) return endsAfter(data, at)
    at += 2 + view.getUint16(at + 2)
  }
  // Anything but what a sync leaves is the browser's to read.
  return at + 4 <= data.length && data[at] !== 0
}

function endsAfter(data: Uint8Array, from: number): boolean {
  for (let at = data.indexOf(0xff, from); at >= 0; at = data.indexOf(0xff, at + 1))
    if (data[at + 1] === 0xd9) return true
  return false
}
