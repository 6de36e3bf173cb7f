/*
 * Runs the report and brand commands by name, each test in a temporary workspace of its own. The
 * tests compare the written files as exact text, because comments, line ends and key order in
 * files that people edit have to survive a change. They also check that a refused change leaves
 * the file as it was.
 */
import { mkdir, readdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder, temporaryWorkspace } from '../../test/temporary-workspace'
import { runResearch } from '../records/run-research'

/**
 * Gives one file entry to spread into a workspace. The questions go between the brackets as they
 * are, so an empty string makes an empty list.
 */
const finding = (id: string, questions: string, headline: string) => ({
  [`studies/a/synthesis/findings/${id}.md`]: `---\nid: ${id}\nquestions: [${questions}]\n---\n\n# ${headline}\n`,
})
/**
 * The order here matters: chapters follow the plan, and the ids in the comments are what Findings
 * refer to.
 */
const PLAN =
  '# Plan\n\n## Research questions\n\n- Why? <!-- rq-why -->\n- Who? <!-- rq-who -->\n- When? <!-- rq-when -->\n'

test('a new report holds the synthesis, each Finding in the chapter of its first question', async () => {
  const { workspace, root, read } = await temporaryWorkspace({
    files: {
      'studies/a/study.yaml': 'name: "Say: hi"\n',
      'studies/a/plan/plan.md': PLAN,
      ...finding('f-aaaaaaaaaa', 'rq-who, rq-why', 'They leave'),
      ...finding('f-bbbbbbbbbb', '', 'They smile'),
      'studies/a/reports/Report-2/keep.txt': '',
    },
  })
  // An empty folder takes the name report, and Report-2 takes report-2 despite its capital, so the
  // new report has to become report-3.
  await mkdir(join(root, 'studies/a/reports/report'))
  const { path, title } = await runResearch(workspace, 'createReport', 'studies/a')
  expect(path).toBe('studies/a/reports/report-3/report.md')
  // The text before the first --- line is empty and is skipped; the limit of 3 drops whatever
  // follows the first section.
  const [, front, body] = (await read(path)).split(/^---$/m, 3)
  expect(front).toMatch(/^\ntitle: "Say: hi"\nform: document\ndate: \d{4}-\d\d-\d\d\n$/)
  expect(body).toContain('## What we found\n\nThe Key takeaway, in a few sentences.')
  // First means first in the plan: the Finding lists rq-who before rq-why, yet stands in the
  // chapter of rq-why. rq-who still gets a chapter, while rq-when, which no Finding answers, goes
  // to the end. The slice drops the front matter with the first section, so seven entries here
  // make eight sections.
  expect((await read(path)).split('\n\n---\n\n').slice(1)).toEqual([
    '## What we wanted to know\n\n[[rq-why rq-who rq-when]]',
    '[[rq-why]]',
    '## They leave\n\n[[f-aaaaaaaaaa]]',
    '[[rq-who]]',
    '## Also found\n\nWhat we learned beyond the research questions.',
    '## They smile\n\n[[f-bbbbbbbbbb]]',
    '## What we could not answer yet\n\n[[rq-when]]\n',
  ])
  expect(await runResearch(workspace, 'listReports', 'studies/a')).toMatchObject([{ path, title }])
  expect(await runResearch(workspace, 'readReport', path)).toMatchObject({
    title: 'Say: hi',
    sections: 8,
    chapters: 2,
    problems: [],
  })
})

test('form and brand are set beside what else the front matter says', async () => {
  const path = 'studies/a/reports/r/report.md'
  const { workspace, read, write } = await temporaryWorkspace({
    files: {
      [path]: '---\n# ours\ntitle: T # t\n---\n\n# Hi\r\n',
      'reports/brands/acme.yaml': 'name: Acme',
    },
  })
  const set = (options: object) =>
    runResearch(workspace, 'setReportOptions', 'studies/a/reports/r', options)
  expect(await set({ form: 'deck', brand: 'acme' })).toMatchObject({
    form: 'deck',
    brand: { id: 'acme', name: 'Acme' },
  })
  // The new keys go below the old ones; both comments and the Windows line end of the body stay.
  const written = '---\n# ours\ntitle: T # t\nform: deck\nbrand: acme\n---\n\n# Hi\r\n'
  expect(await read(path)).toBe(written)
  // Choosing the same brand again writes nothing, so the History still holds one change.
  await set({ brand: 'acme' })
  expect(await workspace.history.list()).toHaveLength(1)
  await expect(set({ form: 'slides' })).rejects.toThrow(
    'A report is a deck or a document, not slides.',
  )
  // The form is valid and the brand is not, so this shows that neither is written.
  await expect(set({ form: 'document', brand: '../x' })).rejects.toThrow('no brand preset ../x.')
  expect(await read(path)).toBe(written)
  // Without front matter a block is made, and the blank lines at the top shrink to one.
  await write(path, '\n\n# Hi\n')
  await set({ form: 'document' })
  expect(await read(path)).toBe('---\nform: document\n---\n\n# Hi\n')
  await write(path, '---\n- a list\n---\n')
  await expect(set({ form: 'deck' })).rejects.toThrow("doesn't parse as settings")
})

test('a brand is changed as a whole or not at all, and keeps its comments', async () => {
  const { workspace, read } = await temporaryWorkspace({
    files: {
      'reports/brands/acme.yaml':
        '# ours\nname: Acme\ncolours:\n  accent: "#f80" # loud\nfooter: Internal\nlogo: gone.png\n',
      'reports/brands/broken.yaml': 'name: [',
    },
  })
  const update = (change: object, id = 'acme') =>
    runResearch(workspace, 'updateBrand', id, change, {})
  // Each value takes a different path: the colour is put in lower case, the font gets its listed
  // spelling, the cover needs quotes to stay text in YAML, and the blank footer and the null logo
  // remove their keys.
  const { brand, problems } = await update({
    accent: '#0A0',
    heading: 'iowan old style',
    cover: '2025',
    footer: ' ',
    logo: null,
  })
  expect(problems).toEqual([])
  expect(brand).toMatchObject({
    cover: '2025',
    footer: '',
    logo: null,
    fonts: { heading: 'Iowan Old Style' },
  })
  const written =
    '# ours\nname: Acme\ncolours:\n  accent: "#0a0" # loud\nfonts:\n  heading: Iowan Old Style\ncover: "2025"\n'
  expect(await read('reports/brands/acme.yaml')).toBe(written)
  await expect(update({ name: 'New', accent: 'blue' })).rejects.toThrow(
    '"blue" is not a colour: use a hex colour like #2b4c7e.',
  )
  // Every plain object inherits a constructor, so a check that looked beyond own keys would let
  // this name through.
  await expect(update({ constructor: 'x' })).rejects.toThrow('constructor is not a brand setting.')
  await expect(update({ name: 'New' }, 'broken')).rejects.toThrow('broken.yaml is not valid YAML')
  expect(await read('reports/brands/acme.yaml')).toBe(written)
})

test('a new brand starts from another; the same logo is copied once', async () => {
  const { workspace, root, read } = await temporaryWorkspace({
    files: {
      'reports/brands/acme.yaml':
        'fonts:\n  heading: "Acme: Sans"\nfooter: "a: b"\nlogo: "a #1.png"\n',
    },
  })
  const create = async (name: string) =>
    (await runResearch(workspace, 'createBrand', name, 'acme')).path
  // Accents and capitals are dropped for the file name. The second name then comes out the same
  // and gets a number, and a name with no letters at all falls back to brand.
  expect(await create('Café Ünïon')).toBe('reports/brands/cafe-union.yaml')
  expect(await create('Cafe union')).toBe('reports/brands/cafe-union-2.yaml')
  expect(await create('!')).toBe('reports/brands/brand.yaml')
  // These values hold a colon or a space and #, which YAML would misread without quotes, so they
  // show that copying quotes them again.
  expect((await runResearch(workspace, 'readBrand', 'brand')).brand).toMatchObject({
    name: '!',
    fonts: { heading: 'Acme: Sans', body: 'IBM Plex Sans' },
    logo: 'a #1.png',
    footer: 'a: b',
  })
  expect(await read('reports/brands/brand.yaml')).toContain('  body: IBM Plex Sans\n')

  const image = join(await temporaryFolder(), 'Acme Logo.PNG')
  const setLogo = async (content: string) => {
    await writeFile(image, content)
    return (await runResearch(workspace, 'setBrandLogo', 'acme', image)).brand.logo
  }
  // The calls run one after another on the same path. Equal content keeps the file; changed
  // content gets a new name instead of overwriting the first.
  expect([await setLogo('one'), await setLogo('one'), await setLogo('two')]).toEqual([
    'acme-logo.png',
    'acme-logo.png',
    'acme-logo-2.png',
  ])
  expect(
    (await readdir(join(root, 'reports/brands'))).filter((name) => name.endsWith('png')),
  ).toHaveLength(2)
  await expect(runResearch(workspace, 'setBrandLogo', 'acme', '/tmp')).rejects.toThrow(
    'A logo is a PNG',
  )
})
