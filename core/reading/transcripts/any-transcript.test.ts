/*
 * Checks `parseTranscriptFile` against generated transcripts whose speakers and words are known.
 * For each seed, `faultIn` writes a file into a temporary folder, parses it and compares the turns
 * with those expected. The one test gathers the faults of all seeds before it fails.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type AnyTranscript, anyTranscript } from '../../../test/transcripts/any-transcript'
import { parseTranscriptFile } from './parse-transcript-file'

/** `FILES=5000` reads so many, and `SEED=17 FILES=1` one of them again. */
const FILES = Number(process.env.FILES ?? 200)
const SEED = Number(process.env.SEED ?? 1)

let folder: string
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'quillmoor-transcripts-'))
})
afterAll(() => rm(folder, { recursive: true }))

/** Each turn on a line, however many pieces it was read in. */
function turnsOf(said: readonly { speaker: string | null; text: string }[]): string[] {
  const turns: { speaker: string | null; text: string }[] = []
  // Only neighbours with the same speaker are joined: Ana, Ana, Ben, Ana gives three turns. The
  // pushed objects are new, so adding text leaves the input as it was.
  for (const { speaker, text } of said)
    if (turns.at(-1)?.speaker === speaker) turns.at(-1)!.text += ` ${text}`
    else turns.push({ speaker, text })
  return turns.map(({ speaker, text }) => `${speaker}: ${text}`)
}

const isAbove = (turn: string, facts: string) => turn === `null: ${facts || 'Interview'}`

async function faultIn({
  about,
  file,
  content,
  facts,
  said,
}: AnyTranscript): Promise<string | null> {
  const path = join(folder, file)
  await writeFile(path, content)
  // A parser that throws gives its message as the only turn, so the file is reported as a fault
  // and the other seeds still run.
  const heard = await parseTranscriptFile(path).then(
    ({ segments }) => turnsOf(segments).filter((turn) => !isAbove(turn, facts)),
    (problem: Error) => [problem.message],
  )
  const expected = turnsOf(said)
  const place = expected.findIndex((turn, index) => turn !== heard[index])
  // Turns heard beyond the last expected one show only in the length, as `findIndex` walks the
  // expected ones.
  if (place < 0 && heard.length === expected.length) return null
  const at = Math.max(0, place)
  return `${file} (${about})\n  is       ${heard[at]?.slice(0, 150)}\n  expected ${expected[at]?.slice(0, 150)}`
}

test('each word stands at whoever said it, in any language and form', async () => {
  const faults: string[] = []
  for (let seed = SEED; seed < SEED + FILES; seed++) {
    const fault = await faultIn(anyTranscript(seed))
    if (fault) faults.push(fault)
  }
  // Comparing texts puts the count and the first 20 faults into the failure message. Without
  // faults the join is empty, which leaves just the first line and its line break.
  expect(`${faults.length} of ${FILES} files\n${faults.slice(0, 20).join('\n')}`).toBe(
    `0 of ${FILES} files\n`,
  )
})
