import { CHART_FONTS, embeddedFontFaces } from '../../records/brands/carried-fonts'
import type { BrandPreset } from '../../reports/model/brand-preset'
import { chartColours } from '../../reports/model/report-colours'

/** What the R helper draws charts with. R reads the carried fonts where the app keeps them. */
export function chartTheme(brand: BrandPreset) {
  const { heading, body } = brand.fonts
  const names = [...new Set([body, heading].map((name) => name.toLowerCase()))]
  return {
    ...chartColours(brand),
    font: body,
    heading,
    fonts: names.flatMap((name) =>
      CHART_FONTS.filter(({ family }) => family.toLowerCase() === name).map(
        ({ family, plain, bold }) => ({ family, plain, bold }),
      ),
    ),
    faces: embeddedFontFaces([body, heading]),
  }
}
