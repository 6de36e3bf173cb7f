import type { Validator } from '../kernel/model/module'
import { BRAND_PATH, brandIdOf, brandLogo } from '../records/brands/brand-files'
import { BRAND_ID } from '../reports/model/brand-preset'
import { parseBrand } from '../reports/model/parse-brand'

export const brandPreset: Validator = {
  id: 'research.brand',
  matches: (path) => BRAND_PATH.test(path),
  async check(file) {
    const id = brandIdOf(file.path)
    if (!BRAND_ID.test(id))
      file.warning(`The preset name ${id} is hard to write in a report's \`brand:\`.`, {
        line: 1,
        fix: 'Name the file in lowercase letters, digits and dashes, e.g. acme-blue.yaml.',
      })
    const yaml = file.yaml()
    if (!yaml) return
    const { brand, problems } = parseBrand(id, file.text)
    for (const { level, key, message, fix } of problems)
      file[level](message, { line: (key.length > 0 && yaml.lineOf(key)) || 1, fix })
    const logo = brand.logo ? await brandLogo(file.ws, brand.logo) : null
    if (logo?.problem)
      file.error(logo.problem, {
        line: yaml.lineOf(['logo']),
        fix: 'Put the image next to the preset in reports/brands/, or remove the line.',
      })
  },
}
