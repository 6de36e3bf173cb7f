/** A picture that PowerPoint and Word can hold. */
export type OfficeImage = {
  data: Uint8Array
  /** In pixels; for its proportions. */
  width: number
  height: number
} & (
  | { type: 'png' | 'jpg' | 'gif' }
  /** `png` is for programs that can't show SVG. */
  | { type: 'svg'; png: Uint8Array }
)

export interface ClipMedia {
  /** MP4; Word shows no video. */
  data: Uint8Array | null
  /** Its middle frame, or its waveform. */
  picture: OfficeImage | null
}

/** By the clip's number in the report. */
export type Clips = ReadonlyMap<number, ClipMedia>
/** By an image's path or a chart's id. */
export type Visuals = ReadonlyMap<string, OfficeImage>

export const MIME: Readonly<Record<OfficeImage['type'], string>> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  gif: 'image/gif',
  svg: 'image/svg+xml',
}

interface Size {
  width: number
  height: number
}

/** The largest size with the image's proportions. */
export function contain({ width, height }: Size, maxWidth: number, maxHeight: number): Size {
  const ratio = width > 0 && height > 0 ? width / height : 1
  return ratio > maxWidth / maxHeight
    ? { width: maxWidth, height: maxWidth / ratio }
    : { width: maxHeight * ratio, height: maxHeight }
}
