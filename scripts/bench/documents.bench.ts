/*
 * Measures reading files of other programs (tables, a PDF, Word files), then finding things in a
 * Workspace of 50 Studies with 20 Documents each, and last the work on transcripts and their
 * Notes. The inputs are made by fixed formulas, without real randomness, so one run can be
 * compared with the next. Most are made before the clock starts, and each part stands by itself,
 * except that the last ones share their segments.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { PDFDocument, StandardFonts } from 'pdf-lib'
import { readYaml, writeYaml } from '../../core/base/yaml'
import { pinResearchQuestions } from '../../core/documents/plan/research-questions'
import { movedNotes } from '../../core/documents/sources/move-notes'
import { inBackground } from '../../core/reading/convert/in-background'
import { detectDrop } from '../../core/reading/sorting/sort-dropped-files'
import { tableOf } from '../../core/reading/tables/table-file'
import { xlsxOf } from '../../core/reading/tables/xlsx-writer'
import { writeZip } from '../../core/reading/zip'
import { listStudies } from '../../core/records/studies/list-studies'
import { formatTranscript, parseTranscript } from '../../core/sessions/transcript/transcript-file'
import type { Bench } from './measure'

const WORDS =
  'the participant said that setting up their team took longer than they had expected'.split(' ')
/**
 * Goes round at the end of the list: `words(12, 3)` gives “had expected the”.
 */
const words = (from: number, count: number) =>
  Array.from({ length: count }, (_, n) => WORDS[(from + n) % WORDS.length]).join(' ')

async function pdf(pages: number): Promise<Uint8Array> {
  const document = await PDFDocument.create()
  const font = await document.embedFont(StandardFonts.Helvetica)
  for (let number = 0; number < pages; number++) {
    const page = document.addPage([595, 842])
    // On an A4 page, in points: the 45 lines go down from 790 to 790 - 44 × 16 = 86, so none falls
    // off the page.
    for (let line = 0; line < 45; line++)
      page.drawText(words(number * 7 + line * 3, 12), { x: 50, y: 790 - line * 16, size: 10, font })
  }
  return document.save()
}

/** About 100 KB: words as varied as people's, an hour and more of them. */
function docx(seed: number): Uint8Array {
  // One more than the seed, because this generator would stay at zero forever if it began there.
  let random = seed + 1
  // A Lehmer generator: the same seed gives the same document. The product stays far below 2^53,
  // so plain numbers hold it exactly.
  const next = (below: number) => {
    random = (random * 48271) % 2_147_483_647
    return random % below
  }
  // Numbers from 40,000 to 42,999 have three digits in base 36. What is still a digit becomes an
  // “e”: 40,000 is `uv4` and gives `uve`.
  const word = () => (next(3000) + 40_000).toString(36).replace(/\d/g, 'e')
  const runs = Array.from({ length: 2500 }, (_, n) => {
    const text = Array.from({ length: 18 }, word).join(' ')
    return `<w:p w:rsidR="00${n}"><w:pPr><w:rPr><w:sz w:val="22"/></w:rPr></w:pPr><w:r><w:rPr><w:sz w:val="22"/></w:rPr><w:t>${text}</w:t></w:r></w:p>`
  })
  const xml = `<w:document><w:body>${runs.join('')}</w:body></w:document>`
  // Just the part that holds a Word file's text, without styles or other parts.
  return writeZip([{ name: 'word/document.xml', data: Buffer.from(xml) }])
}

/** Reading what other programs wrote, and finding Documents and research questions. */
export default async function documents({ measure, open, folder }: Bench): Promise<void> {
  const files = await folder('files')
  // Holds what makes CSV slow to read: a comma and doubled quotes inside a quoted cell, and an
  // empty cell. Its nine cells fit the header.
  const row = '"Hello, ""you""",some words here,12.5,2026-01-02,"x",,yes,no,maybe\n'
  // `repeat` drops the fraction of its count, so this ends just short of 30 MB.
  const csv = Buffer.from(`a,b,c,d,e,f,g,h,i\n${row.repeat(30_000_000 / row.length)}`)
  await measure('30 MB of CSV', 1500, () => tableOf('a.csv', csv), { times: 3 })
  // Columns take turns: text in the even ones, numbers written as text in the odd ones.
  const cells = Array.from({ length: 100_000 }, (_, r) =>
    Array.from({ length: 20 }, (_, c) => (c % 2 ? String(r * c) : `text ${r} ${c}`)),
  )
  const xlsx = xlsxOf(cells)
  await measure('an Excel sheet of 100,000 × 20 cells', 3000, () => tableOf('a.xlsx', xlsx), {
    times: 3,
  })

  const report = join(files, 'report.pdf')
  await writeFile(report, await pdf(300))
  await measure('a PDF of 300 pages', 3000, () => inBackground('readDocument', report), {
    times: 3,
  })

  const drop = await folder('drop')
  // The number is the seed as well, so the files differ in their text and not just in their names.
  for (let n = 0; n < 200; n++) await writeFile(join(drop, `interview ${n}.docx`), docx(n))
  await measure('sorting 200 dropped Word files of 100 KB', 5000, () => detectDrop([drop]), {
    times: 3,
  })

  const root = await folder('workspace')
  for (let study = 0; study < 50; study++) {
    const at = join(root, `studies/study-${study}`)
    await mkdir(join(at, 'plan'), { recursive: true })
    // Each question already carries its ID in a comment, so the measurement below is of finding
    // them, not of adding IDs.
    const questions = Array.from(
      { length: 8 },
      (_, n) => `- ${words(n * 3, 8)}? <!-- rq-${n}-${study} -->`,
    )
    await writeFile(join(at, 'plan/plan.md'), `## Research questions\n\n${questions.join('\n')}\n`)
    for (let n = 0; n < 20; n++) {
      await mkdir(join(at, `sources/doc-${n}`), { recursive: true })
      // Counted on across the Studies: the last Document of the last one is 49 × 20 + 19 = 999,
      // the very id looked up below.
      const id = `src-${String(study * 20 + n).padStart(10, '0')}`
      await writeFile(
        join(at, `sources/doc-${n}/source.yaml`),
        `id: ${id}\ntitle: Document ${n}\nkind: field-notes\nformat: md\nimported: 2026-01-02T10:00:00.000Z\n`,
      )
    }
  }
  const workspace = await open(root, { watch: false })
  const read = (ref: string) => workspace.run('research', 'readSource', ref)
  await measure('a Document by its id, among 1,000', 100, () => read('src-0000000999'), {
    warmUps: 1,
  })
  await measure('a Document by its folder', 20, () => read('studies/study-7/sources/doc-7'), {
    warmUps: 1,
  })
  await measure(
    'research questions of 50 Studies, all with IDs',
    100,
    async () => {
      for (const { path } of await listStudies(workspace))
        await pinResearchQuestions(workspace, path)
    },
    { warmUps: 1 },
  )

  // 2400 segments of 3 seconds make the 2 hours. The number at the end keeps each text unique,
  // though the words repeat.
  const segments = Array.from({ length: 2400 }, (_, n) => ({
    start: n * 3,
    end: n * 3 + 3,
    speaker: `Speaker ${1 + (n % 2)}`,
    text: `${words(n, 11)} ${n}`,
  }))
  const markdown = segments.map(({ text }) => text).join('\n\n')
  // Every fifth quote occurs nowhere, so 100 of the 500 Notes can't be found by their words. A
  // segment with its blank line takes about 70 characters, so the anchors lie only near their
  // quotes.
  const notes = segments.slice(0, 500).map(({ text }, n) => ({
    id: `note-${String(n).padStart(10, '0')}`,
    anchor: { kind: 'source', source: 'src-0000000000', start: n * 70, end: n * 70 + 40 },
    quote: n % 5 ? text : 'said nowhere at all',
    text: 'A note',
    tags: [],
  }))
  const file = { file: 'notes.yaml', text: writeYaml({ notes }) }
  await measure('moving 500 Notes to a transcript of 2 hours', 1000, () =>
    movedNotes(file, markdown, segments),
  )

  // The 2400 segments are used again and again, with new times, so that these still rise from line
  // to line.
  const lines = Array.from({ length: 6000 }, (_, n) => ({
    ...segments[n % 2400]!,
    start: n,
    end: n + 1,
  }))
  const transcript = formatTranscript('S01', { segments: lines })
  await measure('a transcript of 6,000 lines', 100, () => parseTranscript(readYaml(transcript)), {
    warmUps: 1,
  })
}
