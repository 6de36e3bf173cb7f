import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import { programFiles } from './program-files'

/**
 * Which areas each may import, beside itself. All may import `core/base/` and whatever lies in a
 * `model/` folder: what two areas share belongs there, or on a floor below both.
 */
const FLOORS: Record<string, string> = {
  'core/base': '',
  'core/system': '',
  'core/kernel': 'core/system',
  'core/reading': 'core/system core/kernel',
  'core/records': 'core/system core/kernel',
  'core/sharing': 'core/system core/kernel core/reading core/records',
  'core/skills': 'core/system core/kernel core/sharing',
  'core/sessions': 'core/system core/kernel core/reading core/records core/sharing',
  'core/documents': 'core/system core/kernel core/reading core/records core/sessions',
  'core/quant': 'core/system core/kernel core/reading core/records',
  'core/research':
    'core/system core/kernel core/records core/sharing core/sessions core/documents core/quant',
  'core/reports':
    'core/system core/kernel core/reading core/records core/sessions core/research core/quant',
  core: 'core',
  app: 'core',
  cli: 'core',
  // The page reaches the main process through the bridge, and knows its table and its commands.
  'ui/kit': 'ui/bridge ui/desktop app/bridge',
  // The window knows no view: `ui/views.ts` and `ui/slots.ts` hand them in.
  'ui/shell': 'ui/bridge ui/desktop ui/editor ui/kit app/bridge',
  'ui/imports': 'ui/bridge ui/desktop ui/editor ui/kit ui/shell app/bridge',
  'ui/sharing': 'ui/bridge ui/desktop ui/editor ui/kit ui/shell app/bridge',
  'ui/onboarding': 'ui/bridge ui/desktop ui/editor ui/kit ui/shell ui/sharing app/bridge',
  ui: 'ui app/bridge',
}

/** They stand below all research, its models included. */
const GROUND = ['core/base', 'core/system', 'core/kernel']

const IMPORT = /(?:\bfrom|\bimport)\s*\(?\s*'(\.[^']+)'/g

/** The most specific area that a file lies in. */
const areaOf = (file: string): string =>
  Object.keys(FLOORS)
    .filter((area) => file.startsWith(`${area}/`))
    .sort((a, b) => b.length - a.length)[0]!

const isAllowed = (from: string, to: string): boolean =>
  to.startsWith('core/base/') ||
  (/^core\/(?:.+\/)?model\//.test(to) && !GROUND.includes(areaOf(from))) ||
  [areaOf(from), ...FLOORS[areaOf(from)]!.split(' ')].some(
    (area) => area && `${to}/`.startsWith(`${area}/`),
  )

test('imports lead to the floors below only', () => {
  const wrong = programFiles().flatMap(({ file, text }) =>
    [...text.matchAll(IMPORT)]
      .map(([, to]) => join(dirname(file), to!))
      .filter((to) => !isAllowed(file, to))
      .map((to) => `${file} imports ${to}`),
  )
  expect(wrong).toEqual([])
})
