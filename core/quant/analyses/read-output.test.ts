/*
 * Checks what readOutput gives for tables, charts and figures, and that it copes with files that
 * are missing, too large or broken. Each test goes through content, which puts the files in a
 * temporary Workspace and has recordOf parse the output's YAML, so the reading of the record is
 * exercised too.
 */
import { expect, test } from 'vitest'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { embeddedFontFaces } from '../../records/brands/carried-fonts'
import { recordOf } from './analysis-record'
import { readOutput } from './read-output'

const FOLDER = 'studies/a/analyses/plans'

/**
 * The keys of files are names below outputs/, while the YAML in output has to spell out that
 * prefix in its own files list.
 */
const content = async (output: string, files: Record<string, string>, rows = 200) => {
  const { workspace } = await temporaryWorkspace({
    files: Object.fromEntries(
      Object.entries(files).map(([name, text]) => [`${FOLDER}/outputs/${name}`, text]),
    ),
  })
  // The text lands inside a YAML flow mapping. Without a kind the output reads as a table, which
  // the first test relies on.
  const record = recordOf(FOLDER, `outputs: [{ id: qr-1, ${output} }]`)
  return readOutput(workspace, FOLDER, record.outputs[0]!, rows)
}

test('a table keeps the names its script gave, whatever they hold', async () => {
  // Semicolons must not split cells, and the upper-case extension must still be found. Three rows
  // with a limit of 2 leave more at 1.
  const csv = '"Free; Basic; Pro "," n"\n"a;b",1\n"c",2\n"d",3\n'
  const columns = ['Free; Basic; Pro ', ' n']
  const output = `files: [outputs/t.CSV], columns: ${JSON.stringify(columns)}`
  expect(await content(output, { 't.CSV': csv }, 2)).toEqual({
    table: {
      columns,
      rows: [
        ['a;b', '1'],
        ['c', '2'],
      ],
      more: 1,
    },
  })
  // One recorded name against two header cells is no match, so the file's own header shows,
  // trimmed by the reading.
  expect(
    (await content('files: [outputs/t.csv], columns: [other]', { 't.csv': csv }))?.table,
  ).toEqual({ columns: ['Free; Basic; Pro', 'n'], rows: expect.any(Array), more: 0 })
})

test('a chart too large to show keeps its picture', async () => {
  const output = 'kind: chart, files: [outputs/c.svg, outputs/c.png]'
  // This is exactly MAX_SVG_BYTES, 4194304 bytes, and still shows. The blank added below makes it
  // one byte too many, and only the picture is left.
  const files = { 'c.svg': ' '.repeat(4 * 1024 * 1024), 'c.png': 'png' }
  expect(Object.keys((await content(output, files))!)).toEqual(['svg', 'png'])
  expect(await content(output, { ...files, 'c.svg': `${files['c.svg']} ` })).toEqual({
    png: Buffer.from('png'),
  })
  expect(await content(output, {})).toBeNull()
})

test('a chart brings along only the fonts that its texts are in', async () => {
  const text = (style: string) => `<text x='1' style='font-size: 12px; ${style};'>Yes</text>`
  // Both families are embedded. The text without a weight should keep the 400 face, and the bold
  // one the 600 face.
  const svg = `<svg><style>${embeddedFontFaces(['IBM Plex Sans', 'Newsreader'])}</style>${
    text('font-family: "IBM Plex Sans"') + text('font-weight: bold; font-family: "Newsreader"')
  }</svg>`
  const shown = await content('kind: chart, files: [outputs/c.svg]', { 'c.svg': svg })
  const rules = shown!.svg!.matchAll(/@font-face \{ font-family: "(\w+).*?font-weight: (\d+)/g)
  expect(Array.from(rules, ([, family, weight]) => [family, weight])).toEqual([
    ['IBM', '400'],
    ['Newsreader', '600'],
  ])
})

// The lone brace makes JSON.parse throw, which readOutput turns into null, so the optional chain
// ends in undefined.
test.each([
  ['{"value": 0.5}', 0.5],
  ['{"value": "x"}', undefined],
  ['{', undefined],
])('the figure file %s gives %s', async (json, value) => {
  const found = await content('kind: value, files: [outputs/v.json]', { 'v.json': json })
  expect(found?.value?.value).toBe(value)
})
