/*
 * Tests how brand presets are parsed, resolved with their logos, picked by the latest report and
 * given fonts. Tests that need files work in a temporary workspace, and the one on resolving
 * rewrites the same preset between calls, so its steps depend on their order.
 */
import { symlink, utimes } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder, temporaryWorkspace } from '../../../test/temporary-workspace'
import { parseBrand } from '../../reports/model/parse-brand'
import { latestReportBrand } from '../files/list-reports'
import { resolveBrand } from './brand-files'
import { CHART_FONTS, embeddedFontFaces } from './carried-fonts'

/**
 * Two values here change in parsing: `#F80` comes out as `#f80`, and the font loses its inner
 * quotes.
 */
const ACME = `name: Acme
colours:
  accent: "#F80"
fonts:
  heading: '"Garamond"'
logo: acme.png
`

// Each row lists all problems in order, joined by `|`, so one too many fails as well. In the third
// row YAML takes the unquoted `#2b4c7e` for a comment, which leaves null.
test.each([
  ['# nothing yet', ''],
  ['- a list', ': A brand preset is a mapping of name, colours, fonts, logo, cover and footer.'],
  [
    'colours:\n  accent: #2b4c7e',
    'colours.accent: colours.accent must be a hex colour like "#2b4c7e", not null.',
  ],
  ['logo: ../outside.png', 'logo: The logo ../outside.png is outside the brands folder.'],
  ['cover: 2025\nfooter: true', 'footer: footer must be a line of text.'],
  [
    'name: " "\nfonts:',
    'name: name must be a non-empty text.|fonts: fonts must be a mapping of heading and body.',
  ],
])('the preset "%s" tells "%s"', (text, told) => {
  const { problems } = parseBrand('acme', text)
  expect(problems.map((each) => `${each.key.join('.')}: ${each.message}`).join('|')).toBe(told)
})

test('a report is drawn in the preset it names, else in the default one', async () => {
  const { workspace, root, write } = await temporaryWorkspace({
    files: { 'reports/brands/acme.yml': ACME },
  })
  // The slashes keep this id from matching a preset's path. With no default preset in the
  // workspace either, the built-in brand is what's left.
  expect(await resolveBrand(workspace, '../../studies/x')).toMatchObject({
    brand: { id: 'default', fonts: { heading: 'Newsreader' } },
    problems: [
      'There is no brand preset ../../studies/x in reports/brands/, so the default brand is used.',
    ],
  })
  expect(await resolveBrand(workspace, 'acme')).toMatchObject({
    brand: {
      name: 'Acme',
      colours: { primary: '#1d1c1a', accent: '#f80' },
      fonts: { heading: 'Garamond' },
    },
    logo: null,
    problems: ['Brand acme: The logo reports/brands/acme.png is missing.'],
  })
  // The logo's path has no `..` and looks as if it lay in the folder; only following the link
  // shows that the file is elsewhere.
  const secret = await temporaryFolder()
  await symlink(secret, join(root, 'reports/brands/logos'))
  await write('reports/brands/acme.yml', ACME.replace('acme.png', 'logos/id.png'))
  await write('reports/brands/logos/id.png', 'private')
  const linked = await resolveBrand(workspace, 'acme')
  expect(linked.logo).toBeNull()
  expect(linked.problems[0]).toContain('leads outside')
  // The next call must see the rewritten preset, though the parser for its id is kept.
  await write('reports/brands/acme.yml', ACME)
  await write('reports/brands/acme.png', 'image')
  expect((await resolveBrand(workspace, 'acme')).logo).toBe('data:image/png;base64,aW1hZ2U=')
})

// Both dated reports name the same day, so the hour in the first doesn't count. Its file time is
// set back to 1970, and the second wins; the undated one loses, however late it was saved.
test('Analyses draw in the brand of the latest report, the one saved last on its day', async () => {
  const report = (rest: string) => `---\n${rest}---\n`
  const { workspace, root } = await temporaryWorkspace({
    files: {
      'studies/a/reports/one/report.md': report('date: 2026-09-20T10:00\nbrand: early\n'),
      'studies/a/reports/two/report.md': report('written: 2026-09-20\nbrand: late\n'),
      'studies/a/reports/undated/report.md': report('brand: undated\n'),
    },
  })
  await utimes(join(root, 'studies/a/reports/one/report.md'), 1, 1)
  expect(await latestReportBrand(workspace, 'studies/a')).toBe('late')
  expect(await latestReportBrand(workspace, 'studies/none')).toBeNull()
})

// A family counts once in whatever case it is written, and Georgia, which isn't carried, adds
// nothing. Accents and curly quotes still fit the two Latin faces; `Ł` brings two more.
test('the fonts the app carries come along, other alphabets when the text needs them', () => {
  const latin = embeddedFontFaces(['newsreader', 'Georgia', 'Newsreader'], 'Café “5/8” …')
  expect(latin.match(/@font-face/g)).toHaveLength(2)
  expect(embeddedFontFaces(['Newsreader'], 'Łódź').match(/@font-face/g)).toHaveLength(4)
  expect(embeddedFontFaces(['Georgia'])).toBe('')
  expect(CHART_FONTS.map(({ bold }) => bold.endsWith('-latin-600-normal.woff'))).toEqual([
    true,
    true,
  ])
})
