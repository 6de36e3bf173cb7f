/*
 * Turns the YAML text of a brand preset into a complete brand and a list of what is wrong with it.
 * The brand starts as a copy of the built-in one, and each reader overwrites a setting only once
 * its value has passed the checks. The readers share that brand and the `tell` callback, so one
 * bad value costs its own setting and the rest are still read.
 */
import { extensionOf } from '../../base/text'
import { isMapping, type Mapping, readYaml } from '../../base/yaml'
import { type BrandPreset, COLOUR, LOGO_TYPES } from './brand-preset'
import { BUILT_IN_BRAND } from './default-brand'

export interface BrandProblem {
  /** Leads to the setting: `['colours', 'accent']`; empty for the whole file. */
  key: string[]
  message: string
  fix?: string
}

/**
 * `as const` keeps the key names as literal types, which lets the callbacks of `readGroup` index
 * `brand.colours` and `brand.fonts`.
 */
export const BRAND_GROUPS = { colours: ['primary', 'accent'], fonts: ['heading', 'body'] } as const
export const BRAND_SETTINGS = ['name', 'colours', 'fonts', 'logo', 'cover', 'footer']

/** Never fails: what is wrong keeps its default and is told. */
export function parseBrand(
  id: string,
  text: string,
): { brand: BrandPreset; problems: BrandProblem[] } {
  // Colours and fonts are copied too, since the readers write into them: with the outer spread
  // alone, one preset's accent would change `BUILT_IN_BRAND` for every brand after it.
  const brand: BrandPreset = {
    ...BUILT_IN_BRAND,
    id,
    name: id,
    colours: { ...BUILT_IN_BRAND.colours },
    fonts: { ...BUILT_IN_BRAND.fonts },
  }
  const problems: BrandProblem[] = []
  const tell: Tell = (key, message, fix) => {
    problems.push({ key, message, ...(fix && { fix }) })
  }
  const file = readYaml(text)
  // Undefined stands for text that can't be parsed; null keeps the defaults without a problem.
  if (file === undefined)
    tell(
      [],
      "This brand preset doesn't parse as YAML.",
      'Fix the YAML; the default brand is used until then.',
    )
  else if (isMapping(file)) readSettings(file, brand, tell)
  else if (file !== null)
    tell([], 'A brand preset is a mapping of name, colours, fonts, logo, cover and footer.')
  return { brand, problems }
}

type Tell = (key: string[], message: string, fix?: string) => void

/**
 * A null `name` is told as a problem, while a null logo, cover or footer counts as left out.
 */
function readSettings(file: Mapping, brand: BrandPreset, tell: Tell): void {
  if ('name' in file) {
    if (isText(file.name)) brand.name = file.name.trim()
    else
      tell(['name'], 'name must be a non-empty text.', 'Set `name:` to what the Brand menu shows.')
  }
  readGroup(file, 'colours', tell, (key, value) => readColour(brand, key, value, tell))
  readGroup(file, 'fonts', tell, (key, value) => readFont(brand, key, value, tell))
  if (isSet(file.logo)) brand.logo = readLogo(file.logo, tell)
  for (const key of ['cover', 'footer'] as const) {
    const value = file[key]
    // Numbers pass because YAML reads `footer: 2025` as one. A text over several lines is joined
    // by single spaces.
    if (typeof value === 'string' || typeof value === 'number')
      brand[key] = String(value)
        .trim()
        .replace(/\s*[\r\n]+\s*/g, ' ')
    else if (isSet(value)) tell([key], `${key} must be a line of text.`)
  }
}

const isText = (value: unknown): value is string => typeof value === 'string' && value.trim() !== ''
const isSet = (value: unknown): boolean => value !== undefined && value !== null

function readGroup<G extends keyof typeof BRAND_GROUPS>(
  file: Mapping,
  group: G,
  tell: Tell,
  read: (key: (typeof BRAND_GROUPS)[G][number], value: unknown) => void,
): void {
  if (!(group in file)) return
  const [first, second] = BRAND_GROUPS[group]
  const settings = file[group]
  if (!isMapping(settings)) {
    tell([group], `${group} must be a mapping of ${first} and ${second}.`)
    return
  }
  // Goes by the known keys, not the file's, so an unknown key in a group is passed over silently.
  for (const key of BRAND_GROUPS[group]) if (key in settings) read(key, settings[key])
}

function readColour(
  brand: BrandPreset,
  key: keyof BrandPreset['colours'],
  value: unknown,
  tell: Tell,
): void {
  // An unquoted `#2b4c7e` arrives as null, so the message ends in "not null".
  const colour = typeof value === 'string' ? value.trim() : ''
  if (COLOUR.test(colour)) brand.colours[key] = colour.toLowerCase()
  else
    tell(
      ['colours', key],
      `colours.${key} must be a hex colour like "#2b4c7e", not ${JSON.stringify(value)}.`,
      'Quote it, since YAML reads `#` as a comment: `accent: "#2b4c7e"`.',
    )
}

function readFont(
  brand: BrandPreset,
  key: keyof BrandPreset['fonts'],
  value: unknown,
  tell: Tell,
): void {
  // Takes one quote mark off each end, then trims what stood inside: `"Gill Sans "` gives `Gill
  // Sans`.
  const name =
    typeof value === 'string'
      ? value
          .trim()
          .replace(/^["']|["']$/g, '')
          .trim()
      : ''
  if (!name) {
    tell(['fonts', key], `fonts.${key} must be a font name.`)
    return
  }
  brand.fonts[key] = name
}

/**
 * `..` counts only as a whole path segment: `../logo.png` is refused, `img/logo.png` is kept.
 * Whether the image exists isn't checked here.
 */
function readLogo(value: unknown, tell: Tell): string | null {
  const logo = typeof value === 'string' ? value.trim() : ''
  if (!logo) tell(['logo'], 'logo must be the name of an image file next to the preset.')
  else if (/^(?:[/\\]|[a-z]:)/i.test(logo) || logo.split(/[/\\]/).includes('..'))
    tell(
      ['logo'],
      `The logo ${logo} is outside the brands folder.`,
      'Put the image in reports/brands/ and give its file name.',
    )
  else if (!(extensionOf(logo) in LOGO_TYPES))
    tell(['logo'], `The logo ${logo} is not a PNG, JPEG, SVG or WebP image.`)
  else return logo
  return null
}
