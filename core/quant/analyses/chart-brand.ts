import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { sharedInPass } from '../../kernel/parsed-files'
import { resolveBrand } from '../../records/brands/brand-files'
import { latestReportBrand } from '../../records/files/list-reports'
import { studyOfPath } from '../../records/model/paths'
import type { BrandPreset } from '../../reports/model/brand-preset'
import { shortHash } from '../../system/hash'

/** The brand that a Study's Analyses draw their charts in: its latest report's. */
export function chartBrand(workspace: ReadOnlyWorkspace, folder: string): Promise<BrandPreset> {
  const study = studyOfPath(folder)
  return sharedInPass(workspace, `chart-brand\0${study}`, async () => {
    const id = await latestReportBrand(workspace, study)
    return (await resolveBrand(workspace, id)).brand
  })
}

/** Changes with what charts take from a brand. */
export const lookOf = ({ colours, fonts }: BrandPreset): string =>
  shortHash(
    JSON.stringify([
      { primary: colours.primary, accent: colours.accent },
      { heading: fonts.heading, body: fonts.body },
    ]),
  )
