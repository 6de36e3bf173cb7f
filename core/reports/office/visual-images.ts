import { uprightPhoto } from '../../sessions/media/upright-photo'
import { dataUrl, imageData } from '../html/elements'
import type { ImagePart, OutputPart, ReportModel } from '../model/report-model'
import { heldAs, sizeOf } from '../render/images'
import { type ImageOptions, officeImage } from './office-image'
import type { OfficeImage, Visuals } from './office-media'

/** The report's images and charts as Office shows them. */
export async function visualImages(
  { sections }: Pick<ReportModel, 'sections'>,
  options: ImageOptions,
): Promise<Visuals> {
  const visuals = new Map<string, OfficeImage>()
  for (const part of sections.flat()) {
    const key = part.kind === 'image' ? part.path : part.kind === 'output' ? part.id : null
    if (key === null || visuals.has(key)) continue
    const image =
      part.kind === 'image'
        ? await reportImage(part, options)
        : part.kind === 'output' && part.output === 'chart'
          ? await chartImage(part, options)
          : null
    if (image) visuals.set(key, image)
  }
  return visuals
}

async function reportImage(part: ImagePart, options: ImageOptions): Promise<OfficeImage | null> {
  const { type, data, width, height, caption, path } = part
  if (type === 'svg' || type === 'webp')
    return officeImage(imageData(part), `The image “${caption || path}”`, options)
  if (type !== 'jpg') return { type, data, width, height }
  // PowerPoint and Word show it as it is stored.
  const held = heldAs(data)
  const upright = await uprightPhoto(data, held)
  if (upright) return { type, data: upright, width, height }
  return held > 4 ? { type, data, width: height, height: width } : { type, data, width, height }
}

async function chartImage(
  { id, title, png, svg }: OutputPart,
  options: ImageOptions,
): Promise<OfficeImage | null> {
  const size = png && sizeOf(png)
  if (png && size) return { type: 'png', data: png, ...size }
  if (svg) return officeImage(dataUrl('image/svg+xml', svg), `The chart “${title}”`, options)
  options.problems.push(
    `The chart “${title}” (${id}) has no picture to put in, so only its title shows: run its Analysis again.`,
  )
  return null
}
