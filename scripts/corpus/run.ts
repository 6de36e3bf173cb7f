/*
 * Reads each sample with the reader for its folder and compares the result with two sources: the
 * facts in `known` and, if there is one, the expected file beside it. Each reader turns its own
 * output into a Reading, which carries comparable facts and a function that checks the expected
 * text. A problem is a line of text and null means no difference, so the checks can be put in one
 * list and filtered. Errors from a reader become problems too, unless the sample is known to be
 * refused. The folder run() is given must hold the samples in subfolders named like the keys of
 * READERS.
 */
import { readdir, readFile } from 'node:fs/promises'
import { basename, dirname, extname, join } from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import { readDocument } from '../../core/reading/convert/read-document'
import { readTable } from '../../core/reading/tables/table-file'
import { parseTranscriptFile } from '../../core/reading/transcripts/parse-transcript-file'
import { probeMedia } from '../../core/sessions/media/probe'
import type { ParsedTranscript } from '../../core/sessions/model/transcript'
import { type Known, known } from './known'

/** What a reader gives, in the terms of `known` and as its `.expected` file writes it. */
interface Reading extends Known {
  /** Null when it holds what the expected text says. */
  differsFrom(expected: string): string | null
}

/**
 * The keys are both the subfolders that run() visits and the way problemsOf() finds the reader, so
 * a new key is enough to have another folder read.
 */
const READERS: Record<string, (file: string) => Promise<Reading>> = {
  transcripts: async (file) => transcriptReading(await parseTranscriptFile(file)),
  documents: async (file) => {
    const { markdown } = await readDocument(file)
    return {
      says: [markdown],
      differsFrom: (expected) => difference(markdown.trim(), ourMarkdown(expected).trim()),
    }
  },
  recordings: async (file) => {
    const { video, audio, duration } = await probeMedia(file)
    const says = `${video ? 'video' : 'audio'} of ${duration} s${audio ? ' with sound' : ''}`
    // What is said in them takes the real speech model.
    return { says: [says], differsFrom: () => null }
  },
  tables: async (file) => {
    // An empty table has no first row; the default then gives an empty header and no records.
    const [header = [], ...rows] = await readTable(file)
    // Cells are keyed by column name, as in the expected JSON: header A, B and row 1, 2 give A: 1,
    // B: 2. If two columns share a name, the last one wins.
    const records = rows.map((row) => Object.fromEntries(header.map((name, n) => [name, row[n]])))
    return {
      header,
      rows: rows.length,
      differsFrom: (expected) => difference(records, JSON.parse(expected)),
    }
  },
}

function transcriptReading({ segments, timed }: ParsedTranscript): Reading {
  return {
    lines: segments.length,
    speakers: [...new Set(segments.map(({ speaker }) => speaker))],
    starts: segments.map(({ start }) => start),
    timed,
    differsFrom(expected) {
      const cues = JSON.parse(expected) as { cue?: string; text: string; end?: number }[]
      // Without times of its own, cue n starts at second n; one that only holds blanks is left out.
      const problems = cues.map(({ cue, text, end }, index) => {
        // Blank cues have no segment, so positions shift. If the third of four cues is blank, the
        // fourth has index 3 but is the third segment; its start, 3, still finds it.
        const segment =
          cue === undefined ? segments[index] : segments.find((s) => s.start === index)
        // A cue without a segment counts as empty text, which is right for a blank one and a
        // difference for any other.
        const ours = segment?.text ?? ''
        // Where the raw cue is given, a text that kept it unchanged is accepted as well.
        const isSame = ours === withoutMarks(text) || (cue !== undefined && ours === cue)
        if (isSame && (end === undefined || segment?.end === end)) return null
        return `cue ${index + 1}: ${difference(ours, text) ?? `it ends at ${segment?.end}`}`
      })
      return problems.filter(Boolean).join('\n') || null
    },
  }
}

/** Direction marks go, no-break spaces become ordinary ones. */
const withoutMarks = (text: string) => text.replace(/[\u200e\u200f]/g, '').trim()

/** Nested items are indented by two blanks here, and rules have three hyphens. */
const ourMarkdown = (markdown: string): string =>
  markdown
    .replace(/^ +(?=[-\d])/gm, (indent) => ' '.repeat(indent.length / 2))
    .replace(/^\|(?: -+ \|)+$/gm, (rule) => rule.replace(/-+/g, '---'))

const difference = (ours: unknown, expected: unknown): string | null =>
  isDeepStrictEqual(ours, expected)
    ? null
    : `is       ${JSON.stringify(ours)}\n  expected ${JSON.stringify(expected)}`

function knownDifferences(reading: Known, facts: Known): (string | null)[] {
  // These two are taken out because they are compared in part: starts only as far as the list
  // goes, says as pieces of the text. The rest has to match whole.
  const { starts, says, ...rest } = facts
  const text = reading.says?.[0] ?? ''
  return [
    ...Object.entries(rest).map(([name, value]) => {
      const found = difference(reading[name as keyof Known], value)
      return found && `${name}: ${found}`
    }),
    starts ? difference(reading.starts?.slice(0, starts.length), starts) : null,
    ...(says ?? []).map((words) => (text.includes(words) ? null : `it doesn't say “${words}”`)),
  ]
}

async function problemsOf(file: string, expected: string | null): Promise<string[]> {
  const facts = known[basename(file)] ?? {}
  try {
    const reading = await READERS[basename(dirname(file))]!(file)
    // A file that should be refused but was read is a problem in itself, so its content isn't
    // compared.
    if (facts.refused) return [`it was read, though: ${facts.refused}`]
    const problems = [
      ...knownDifferences(reading, facts),
      expected === null ? null : reading.differsFrom(await readFile(expected, 'utf8')),
    ]
    return problems.filter((problem) => problem !== null)
  } catch (problem) {
    const message = problem instanceof Error ? problem.message : String(problem)
    // Only the expected refusal counts as a pass. Any other error, also one from reading or
    // parsing the expected file, is reported as the problem of this sample.
    return facts.refused && message.includes(facts.refused) ? [] : [message]
  }
}

/** True when nothing differs. */
export async function run(samples: string): Promise<boolean> {
  let read = 0
  let different = 0
  for (const kind of Object.keys(READERS)) {
    const folder = join(samples, kind)
    // A kind without a folder has no samples, which is no error. Sorting keeps the output in the
    // same order from run to run.
    const names = (await readdir(folder).catch(() => [])).sort()
    const results = new Map(
      names
        .filter((name) => name.includes('.expected.'))
        .map((name) => [name.slice(0, name.indexOf('.expected.')), join(folder, name)]),
    )
    for (const name of names) {
      // SPSS files are read by R.
      if (name.includes('.expected.') || extname(name) === '.sav') continue
      // Samples that differ only in their ending share one expected file: a.docx and a.pdf both
      // look for a.expected.*.
      const stem = basename(name, extname(name))
      const problems = await problemsOf(join(folder, name), results.get(stem) ?? null)
      read++
      if (problems.length === 0) continue
      different++
      console.log(`${kind}/${name}\n  ${problems.join('\n  ')}`)
    }
  }
  console.log(`${read} samples read, ${different || 'none'} different`)
  // A mistyped or empty folder reads nothing and must not pass as a success.
  return read > 0 && different === 0
}
