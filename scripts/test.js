/*
 * Runs the project's checks and tests as child processes and adds their results up in total, which
 * decides the exit code. The style, type and build checks run side by side; the sample files, if
 * given, and the two test projects follow one after another. check counts a script as one result
 * by its exit code, while tests takes its counts from a JSON report. A failed check doesn't stop
 * the rest, and its output is printed.
 */
import { spawn } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { setUp } from './setup.js'

if (!setUp()) process.exit(1)

// `npm test -- <folder>` also runs every reader on a folder of sample files.
const samples = process.argv[2]
const root = fileURLToPath(new URL('..', import.meta.url))
const reports = mkdtempSync(join(tmpdir(), 'quillmoor-test-'))
const total = { passed: 0, failed: 0 }

const run = (script, args) =>
  new Promise((resolve) => {
    const child = spawn(process.execPath, [join(root, script), ...args], { cwd: root })
    let output = ''
    for (const stream of [child.stdout, child.stderr])
      stream.on('data', (piece) => {
        output += piece
      })
    // The close event comes after both streams have ended, so the output is whole; exit could come
    // earlier. A killed child has the code null, which counts as failed.
    child.on('close', (code) => resolve({ code, output }))
  })

const seconds = (start) => `${((performance.now() - start) / 1000).toFixed(1)} s`

/** One thing that holds or doesn't. */
async function check(name, script, ...args) {
  const start = performance.now()
  const { code, output } = await run(script, args)
  total[code === 0 ? 'passed' : 'failed']++
  console.log(`${code === 0 ? '✓' : '✗'} ${name} (${seconds(start)})`)
  if (code !== 0) console.log(output)
}

async function tests(project) {
  const start = performance.now()
  const report = join(reports, `${project}.json`)
  const { code, output } = await run('node_modules/vitest/vitest.mjs', [
    'run',
    `--project=${project}`,
    '--reporter=dot',
    '--reporter=json',
    `--outputFile.json=${report}`,
  ])
  const { passed, failed } = readReport(report)
  total.passed += passed
  // A run can also fail outside of any test, as when a file doesn't load.
  const alsoFailed = code !== 0 && !failed ? 1 : failed
  // With exit code 1 and a report of 0 failed tests this adds 1, so the whole run can't end as a
  // success.
  total.failed += alsoFailed
  console.log(`${code === 0 ? '✓' : '✗'} ${project} tests: ${passed} passed (${seconds(start)})`)
  if (code !== 0) console.log(output)
}

function readReport(file) {
  try {
    const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(file, 'utf8'))
    return { passed: numPassedTests, failed: numFailedTests }
  } catch {
    // Without a readable report nothing is counted here; tests then adds one failure if the exit
    // code isn't 0.
    return { passed: 0, failed: 0 }
  }
}

const types = (config) => ['node_modules/typescript/bin/tsc', '-p', config]
await Promise.all([
  check('style', 'node_modules/@biomejs/biome/bin/biome', 'check', '.'),
  check('types', ...types('tsconfig.json')),
  check('types of the pure folders', ...types('tsconfig.pure.json')),
  check('types of the page', ...types('tsconfig.page.json')),
  check('types of the tests', ...types('tsconfig.tests.json')),
  check('build', 'scripts/build.js'),
])
if (samples) await check('samples', 'scripts/corpus.js', samples)
await tests('unit')
await tests('window')
rmSync(reports, { recursive: true })
console.log(`${total.passed} passed, ${total.failed} failed`)
process.exitCode = total.failed ? 1 : 0
