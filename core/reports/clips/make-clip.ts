import { whileInUse } from '../../kernel/cloud-files'
import { cutClip, framePicture, waveformPicture } from '../../sessions/media/cut-clip'
import type { Clip } from './note-clip'

export const clipExtension = ({ kind }: Pick<Clip, 'kind'>): 'mp4' | 'mp3' =>
  kind === 'video' ? 'mp4' : 'mp3'

/** The recording stays on this machine meanwhile. */
export const cutTo = ({ media, start, end, kind }: Clip, file: string): Promise<void> =>
  whileInUse(media, 'clipping', () => cutClip(media, start, end, file, kind))

/** A video's middle frame, or the sound's waveform in the colour, as PNG. */
export const clipPicture = (
  { media, start, end, at, kind }: Clip,
  colour: string,
): Promise<Uint8Array | null> =>
  whileInUse(media, 'clipping', () =>
    kind === 'video' ? framePicture(media, at) : waveformPicture(media, start, end, colour),
  )
