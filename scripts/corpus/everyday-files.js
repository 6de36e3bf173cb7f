// Makes files that are hard to read with the programs researchers use, as far as they are
// installed: `node scripts/corpus/everyday-files.js <folder>`. `npm run corpus <folder>` reads them;
// what they should give is in `known.ts`.
import { spawnSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'

// The check comes before any folder is made, because resolve() would turn a missing argument into
// an error instead of this hint.
if (!process.argv[2]) {
  console.error('Which folder? node scripts/corpus/everyday-files.js <folder>')
  process.exit(1)
}
const folder = resolve(process.argv[2])
const documents = join(folder, 'documents')
const tables = join(folder, 'tables')
for (const each of [documents, tables]) mkdirSync(each, { recursive: true })
const scratch = mkdtempSync(join(tmpdir(), 'quillmoor-everyday-'))

function run(program, ...args) {
  // A program that isn't installed sets error, one that fails gives a status other than 0. Either
  // is only printed, so the remaining files are still made.
  const { error, status } = spawnSync(program, args, { stdio: 'ignore' })
  if (error || status) console.log(`${program} made nothing of ${args.at(-1)}`)
}

/**
 * The profile lies in the scratch folder, so the user's own LibreOffice settings stay out of the
 * result. The output keeps the name of the input and takes the ending of the format: everyday.html
 * becomes everyday.docx in the folder given by into.
 */
const office = (into, file, ...options) =>
  run(
    'soffice',
    `-env:UserInstallation=${pathToFileURL(join(scratch, 'office'))}`,
    '--headless',
    ...options,
    '--outdir',
    into,
    file,
  )

const LONG =
  'Weekly, or whenever something on the site does not work as it should, which may well be the case'
const PAGE = `<!doctype html><html><head><meta charset="iso-8859-1"></head><body>
<p>Before the title</p><h1>Customer survey</h1>
<p>It takes 5&#8209;10 minutes, <b>M&uuml;ller</b> &amp; S\xf6hne.</p>
<ol><li>How often do you call?<ul><li>Daily</li><li>${LONG} in your country</li></ul></li>
<li>Please describe your role.</li></ol>
<table border=1><tr><th rowspan=2>Item<th colspan=2>Rating<tr><th>Good<th>Bad
<tr><td colspan=2>Both<td>2</table><p>&#9744; not done &#9745; done</p></body></html>`
const page = join(documents, 'everyday.html')
// The page declares iso-8859-1, so ö has to be the single byte F6. Written as UTF-8 it would be
// two bytes, and Söhne would be read as SÃ¶hne.
writeFileSync(page, PAGE, 'latin1')
office(documents, page, '--convert-to', 'docx:MS Word 2007 XML')
const word = join(documents, 'everyday.docx')
// This and the pandoc call read the Word file made just before, so that conversion has to come
// first.
office(documents, word, '--convert-to', 'pdf')
run('pandoc', '-o', join(documents, 'everyday-again.docx'), word)
run(
  'chromium',
  '--headless',
  '--disable-gpu',
  '--disable-background-networking',
  ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
  `--user-data-dir=${join(scratch, 'browser')}`,
  '--no-pdf-header-footer',
  `--print-to-pdf=${join(documents, 'everyday-printed.pdf')}`,
  pathToFileURL(page).href,
)

const ANSWERS = `"ID";"How often, if ever, do you call?";"Größe"\r\n"1";"often, very";"1,5 €"\r\n"2";"never; ""really""";"–"\r\n`
/**
 * It lies in scratch because the last conversion writes a file of the same name into the tables
 * folder.
 */
const answers = join(scratch, 'everyday.csv')
writeFileSync(answers, ANSWERS)
// Semicolons (59) between the cells, quotes (34) around them, in UTF-8 (76) or Windows' own letters.
const csv = 'Text - txt - csv (StarCalc)'
office(tables, answers, `--infilter=${csv}:59,34,76,1`, '--convert-to', 'xlsx')
office(tables, join(tables, 'everyday.xlsx'), '--convert-to', `csv:${csv}:59,34,ANSI,1`)

rmSync(scratch, { recursive: true, force: true })
