import { type CutClip, keepClips } from '../clips/export-clips'
import type { ReportModel } from '../model/report-model'
import type { OfficeFormat } from '../model/report-summary'
import { documentSlides } from '../slides/document-slides'
import { clipMedia } from './clip-media'
import { officeImage, type ToPng } from './office-image'
import { reportPptx } from './pptx/report-pptx'
import { visualImages } from './visual-images'

/** The report as a file's bytes; what shows otherwise than on the page joins its problems. */
export async function reportOffice(
  model: ReportModel,
  format: OfficeFormat,
  { toPng, clips: cut = new Map() }: { toPng?: ToPng; clips?: ReadonlyMap<number, CutClip> } = {},
): Promise<Uint8Array> {
  const { problems } = model
  const options = { toPng, problems }
  const logo = model.logo ? await officeImage(model.logo, 'The logo', options) : null
  const clips = await clipMedia(cut, format, problems)
  keepClips(model, clips)
  const visuals = await visualImages(model, options)
  if (format === 'pptx') {
    const media = { clips, visuals }
    // A deck was fitted on its slides before.
    const sections = model.form === 'deck' ? model.sections : documentSlides(model, media)
    return reportPptx({ ...model, sections }, logo, media)
  }
  const { reportDocx } = await import('./docx/report-docx')
  return reportDocx(model, logo, { clips, visuals })
}
