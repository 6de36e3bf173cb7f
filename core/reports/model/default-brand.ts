import type { BrandPreset } from './brand-preset'

export const DEFAULT_BRAND = 'default'
export const DEFAULT_BRAND_FILE = 'reports/brands/default.yaml'

/** What a preset leaves open, and the look of all where no preset is. */
export const BUILT_IN_BRAND: BrandPreset = {
  id: DEFAULT_BRAND,
  name: 'Default',
  colours: { primary: '#1d1c1a', accent: '#2b4c7e' },
  fonts: { heading: 'Newsreader', body: 'IBM Plex Sans' },
  logo: null,
  cover: '',
  footer: '',
}

/** What every other preset begins with. */
export const BRAND_HEADER = "# A brand preset for Study reports; pick it in a report's Brand menu."

/** The look of every report until the researcher changes it here or picks another brand. */
export const DEFAULT_BRAND_STARTER = `# A brand preset for Study reports: its Brand view (under Report brands, or
# Edit brand in a report) changes it, or edit it here. New brand… there (or a
# copy of this file, e.g. acme.yaml) makes another, picked in a report's
# Brand menu.
name: Default
# logo: logo.png # an image next to this file (PNG, JPEG, SVG or WebP), shown on the cover
# cover: Research team · Internal # a line on the cover
# footer: Confidential # a line at the foot of every slide or page
colours:
  primary: "#1d1c1a" # headings and the cover title
  accent: "#2b4c7e" # the cover, chapter slides, quote marks, Finding counts and links
fonts:
  heading: Newsreader
  body: IBM Plex Sans
`
