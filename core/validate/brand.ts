/*
 * Checks a brand preset, first its file name, then its content. parseBrand supplies both the
 * problems and the parsed brand, whose fonts and logo are checked further. Unknown keys are looked
 * for in the raw YAML instead, where they still stand as written.
 */
import { asMapping, type Mapping } from '../base/mapping'
import type { Validator } from '../kernel/model/module'
import { BRAND_PATH, brandIdOf, brandLogo } from '../records/brands/brand-files'
import { BRAND_ID, type BrandPreset } from '../reports/model/brand-preset'
import { FONTS, knownFont } from '../reports/model/fonts'
import { BRAND_GROUPS, BRAND_SETTINGS, parseBrand } from '../reports/model/parse-brand'
import { CheckedPlace } from './checked-place'

export const brandPreset: Validator = {
  id: 'research.brand',
  matches: (path) => BRAND_PATH.test(path),
  async check(file) {
    const id = brandIdOf(file.path)
    // This comes before the YAML is read, so a poor file name is told even when the content can't
    // be parsed.
    if (!BRAND_ID.test(id))
      file.warning(`The preset name ${id} is hard to write in a report's \`brand:\`.`, {
        line: 1,
        fix: 'Name the file in lowercase letters, digits and dashes, e.g. acme-blue.yaml.',
      })
    const yaml = file.yaml()
    if (!yaml) return
    const { brand, problems } = parseBrand(id, file.text)
    for (const { key, message, fix } of problems)
      file.error(message, { line: (key.length > 0 && yaml.lineOf(key)) || 1, fix })
    const place = new CheckedPlace(file, yaml.lineOf)
    checkSettings(asMapping(yaml.value) ?? {}, place)
    checkFonts(brand.fonts, place)
    const logo = brand.logo ? await brandLogo(file.ws, brand.logo) : null
    if (logo?.problem)
      file.error(logo.problem, {
        line: yaml.lineOf(['logo']),
        fix: 'Put the image next to the preset in reports/brands/, or remove the line.',
      })
  },
}

function checkSettings(preset: Mapping, place: CheckedPlace): void {
  for (const key of Object.keys(preset))
    if (!BRAND_SETTINGS.includes(key))
      place.warning(
        key,
        `${key} is not a brand setting.`,
        'A brand has name, colours, fonts, logo, cover and footer.',
      )
  // Each group has two settings. A group that is missing or not a mapping has no keys to compare,
  // so it adds nothing here.
  for (const [group, [first, second]] of Object.entries(BRAND_GROUPS))
    for (const key of Object.keys(asMapping(preset[group]) ?? {}))
      if (key !== first && key !== second)
        place.warning(
          [group, key],
          `${group}.${key} is not a setting; a brand has ${first} and ${second}.`,
        )
}

const STAND_INS = { heading: 'serif', body: 'sans-serif' } as const

/**
 * The font names come from the parsed brand, but the line is found by the key's path in the YAML.
 */
function checkFonts(fonts: BrandPreset['fonts'], place: CheckedPlace): void {
  for (const key of ['heading', 'body'] as const)
    if (!knownFont(fonts[key]))
      place.warning(
        ['fonts', key],
        `${fonts[key]} is not a font the app knows; it shows only where it is installed, else a ${STAND_INS[key]} stands in.`,
        `Use one of: ${Object.keys(FONTS).join(', ')}.`,
      )
}
