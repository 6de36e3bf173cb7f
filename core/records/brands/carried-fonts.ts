import { createRequire } from 'node:module'
import { readFileNow } from '../../system/read-file'

/**
 * The built-in brand's fonts travel with the app, so that reports and charts
 * look the same where they aren't installed.
 */
interface CarriedFont {
  family: string
  package: string
  faces: { weight: 400 | 600; style: 'normal' | 'italic' }[]
}

const EMBEDDED: readonly CarriedFont[] = [
  {
    family: 'Newsreader',
    package: 'newsreader',
    faces: [
      { weight: 400, style: 'normal' },
      { weight: 600, style: 'normal' },
    ],
  },
  {
    family: 'IBM Plex Sans',
    package: 'ibm-plex-sans',
    faces: [
      { weight: 400, style: 'normal' },
      { weight: 400, style: 'italic' },
      { weight: 600, style: 'normal' },
    ],
  },
]

const fontFile = (name: string, file: string): string =>
  createRequire(import.meta.url).resolve(`@fontsource/${name}/${file}`)

const face = (name: string, alphabet: string, weight: number, style: string, type: string) =>
  fontFile(name, `files/${name}-${alphabet}-${weight}-${style}.${type}`)

/** For the R charts of Analyses: R reads WOFF files, from these absolute paths. */
export const CHART_FONTS: readonly { family: string; plain: string; bold: string }[] = EMBEDDED.map(
  ({ family, package: name }) => ({
    family,
    get plain() {
      return face(name, 'latin', 400, 'normal', 'woff')
    },
    get bold() {
      return face(name, 'latin', 600, 'normal', 'woff')
    },
  }),
)

const kept = new Map<string, string>()

/** Read when first used, then kept: reports are drawn again at every change. */
function once(file: string, encoding: 'base64' | 'utf8'): string {
  const text = kept.get(file) ?? readFileNow(file).toString(encoding)
  kept.set(file, text)
  return text
}

/**
 * Font-face rules for a page in these fonts. Western European letters always come
 * along; those of other alphabets only when the `text` on the page has any.
 */
export function embeddedFontFaces(names: readonly string[], text = ''): string {
  const wanted = new Set(names.map((name) => name.toLowerCase()))
  const fonts = [...wanted].flatMap((name) =>
    EMBEDDED.filter(({ family }) => family.toLowerCase() === name),
  )
  return fonts
    .flatMap(({ family, package: name, faces }) => {
      const alphabets = otherAlphabets(name, text)
      return faces.flatMap(({ weight, style }) =>
        [{ alphabet: 'latin', range: '' }, ...alphabets].map(({ alphabet, range }) => {
          const data = once(face(name, alphabet, weight, style, 'woff2'), 'base64')
          const limit = range && ` unicode-range: ${range};`
          return `@font-face { font-family: "${family}"; font-weight: ${weight}; font-style: ${style}; font-display: block; src: url(data:font/woff2;base64,${data}) format("woff2");${limit} }`
        }),
      )
    })
    .join('\n')
}

function otherAlphabets(name: string, text: string): { alphabet: string; range: string }[] {
  if (/^[\0-\u00ff\u2010-\u2026]*$/.test(text)) return []
  const { latin = '', ...others } = JSON.parse(
    once(fontFile(name, 'unicode.json'), 'utf8'),
  ) as Record<string, string>
  const isLatin = inRange(latin)
  const rest = [...new Set(text)].filter((letter) => !isLatin.test(letter)).join('')
  return Object.entries(others)
    .map(([alphabet, range]) => ({ alphabet, range }))
    .filter(({ range }) => inRange(range).test(rest))
}

/** `U+0100-02BA,U+2113` as an expression that finds such a letter. */
const inRange = (range: string): RegExp =>
  new RegExp(
    `[${range.replace(/U\+([0-9A-F]+)(?:-([0-9A-F]+))?,?/g, (_, from: string, to = from) => `\\u{${from}}-\\u{${to}}`)}]`,
    'u',
  )
