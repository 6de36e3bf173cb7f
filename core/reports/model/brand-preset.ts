/** One look for every report that names it, and for the charts of a Study's Analyses. */
export interface BrandPreset {
  /** Its file's name without the ending. */
  id: string
  /** What menus show. */
  name: string
  colours: {
    /** Headings and the cover title. */
    primary: string
    /** Cover, chapter slides, quote marks, Finding counts and links. */
    accent: string
  }
  fonts: { heading: string; body: string }
  /** An image file, from `reports/brands/`. */
  logo: string | null
  /** A line on the cover; empty for none. */
  cover: string
  /** A line at the foot of every slide or page; empty for none. */
  footer: string
}

/** A preset as lists show it. */
export interface ListedBrand {
  id: string
  name: string
  /** Its file. */
  path: string
}

/** The brand a report is drawn in. */
export interface ResolvedBrand {
  brand: BrandPreset
  /** As a data URL. */
  logo: string | null
  problems: string[]
}

/** Letters, digits and single dashes. */
export const BRAND_ID = /^[a-z0-9]+(?:-[a-z0-9]+)*$/
export const COLOUR = /^#(?:[0-9a-f]{3}|[0-9a-f]{6})$/i

/** Extension → MIME type. */
export const LOGO_TYPES: Readonly<Record<string, string>> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.svg': 'image/svg+xml',
  '.webp': 'image/webp',
}
export const LOGO_MAX_BYTES = 2 * 1024 * 1024
