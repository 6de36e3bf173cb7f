/*
 * Checks background reading with real processes. The test builds the worker and a small script
 * into one temporary folder, writes four files that each try another case, runs the script with
 * Node and compares the JSON it prints. The script's argument order must match the order in which
 * it unpacks process.argv.
 */
import { execFile } from 'node:child_process'
import { mkdtemp, rm, stat, truncate, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { promisify } from 'node:util'
import { build } from 'esbuild'
import { expect, test } from 'vitest'
// @ts-expect-error a script without types
import { programConfig } from '../../../scripts/program-config.js'
import { writeZip } from '../zip'

/**
 * Turning outcomes into names at once keeps the aborted job's rejection handled, though it is
 * awaited much later. CPU time is taken after the background reads and again after the same reads
 * done here, so the difference is the cost of the latter.
 */
const ASK = `
  import { inBackground } from '${fileURLToPath(new URL('in-background', import.meta.url))}'
  import { readers } from '${fileURLToPath(new URL('readers', import.meta.url))}'
  const [, , big, broken, packed, endless] = process.argv
  const name = (work) => work.then(() => 'read', (problem) => problem.constructor.name)
  const cancelling = new AbortController()
  const cancelled = name(inBackground('readDocument', big, cancelling.signal))
  setTimeout(() => cancelling.abort(), 50)
  const { markdown } = await inBackground('readDocument', big)
  await inBackground('readDocument', packed)
  const { user: beside } = process.cpuUsage()
  await readers.readDocument(big)
  await readers.readDocument(packed)
  console.log(JSON.stringify({
    length: markdown.length,
    beside,
    here: process.cpuUsage().user - beside,
    broken: await name(inBackground('readDocument', broken)),
    cancelled: await cancelled,
    endless: await inBackground('readDocument', endless).catch(({ message }) => message),
    missing: await inBackground('readDocument', 'gone.docx').catch(({ code }) => code),
  }))
`

test('a long file is read beside the window, told of and cancelled as if it were here', async () => {
  // Within the project, where the libraries are found.
  const folder = await mkdtemp(
    fileURLToPath(new URL('../../../node_modules/.qm-', import.meta.url)),
  )
  try {
    await build({
      ...programConfig(),
      entryPoints: { 'file-worker': fileURLToPath(new URL('file-worker.ts', import.meta.url)) },
      outdir: folder,
    })
    // The script comes from stdin, so the shared entry points are unset; esbuild takes no outdir
    // beside an outfile, and splitting needs an outdir.
    await build({
      ...programConfig(),
      entryPoints: undefined,
      stdin: { contents: ASK, resolveDir: folder },
      outfile: join(folder, 'ask.js'),
      outdir: undefined,
      splitting: false,
    })
    const big = join(folder, 'big.html')
    await writeFile(big, '<p>Some <b>bold</b> words'.repeat(400_000))
    const broken = join(folder, 'broken.docx')
    await writeFile(broken, 'x'.repeat(60_000))
    const packed = join(folder, 'packed.docx')
    // 200,000 paragraphs of 34 characters make 6.8 million, yet zipped they stay below the 50,000
    // bytes that count as small: only the file's extension sends them to the other process.
    const xml = `<w:document>${'<w:p><w:r><w:t>a</w:t></w:r></w:p>'.repeat(200_000)}`
    await writeFile(packed, writeZip([{ name: 'word/document.xml', data: Buffer.from(xml) }]))
    expect((await stat(packed)).size).toBeLessThan(30_000)
    const endless = join(folder, 'endless.csv')
    await writeFile(endless, '')
    // Lengthens the empty file with zeros, without building 100 MB in memory.
    await truncate(endless, 100_000_001)
    const { stdout } = await promisify(execFile)(process.execPath, [
      join(folder, 'ask.js'),
      big,
      broken,
      packed,
      endless,
    ])
    const told = JSON.parse(stdout)
    // Class names, message and code must all survive the way back from the other process; even the
    // missing file goes there, being a docx.
    expect(told).toMatchObject({
      broken: 'SourceFormatError',
      cancelled: 'JobCancelledError',
      endless: 'endless.csv is too large for this app to read.',
      missing: 'ENOENT',
    })
    expect(told.length).toBeGreaterThan(8_000_000)
    expect(told.beside).toBeLessThan(told.here / 2)
  } finally {
    await rm(folder, { recursive: true })
  }
})
