/*
 * Checks how a diarizer's turns are joined into people and how transcript lines then get their
 * names. Turns come from a compact notation and voice prints are unit vectors at chosen angles, so
 * the likeness of two voices is simply the cosine between them and a case can sit just above or
 * below a threshold without any audio.
 */
import { expect, test } from 'vitest'
import { assignSpeakers, regroupSpeakers, type SpeakerTurn } from './speaker-groups'

/** `A 0-100 B 100-130`: who speaks when; the letters are the diarizer's voices. */
const turns = (notation: string): SpeakerTurn[] =>
  [...notation.matchAll(/(\w) (\S+)-(\S+)/g)].map(([, voice, start, end]) => ({
    start: Number(start),
    end: Number(end),
    speaker: voice!.charCodeAt(0) - 65,
  }))

/** Voices as angles: the nearer, the more alike. */
const voices = (degrees: Record<string, number>) => (of: readonly SpeakerTurn[]) => {
  // Turns keep their old numbers while groups merge, so a joined group takes the angle of its
  // longest turn, or of the earliest among equals.
  const angle = (degrees[String.fromCharCode(65 + of[0]!.speaker)]! * Math.PI) / 180
  return [Math.cos(angle), Math.sin(angle)]
}

const show = (list: SpeakerTurn[]) =>
  list.map(({ start, speaker }) => `${start}:${speaker}`).join(' ')

// 50° is a likeness of 0.64 and merges at once; 63° gives 0.45, enough only for a voice heard in a
// single run; 70° gives 0.34, too little even for that.
test.each<[string, string, Record<string, number>, number | null, string]>([
  [
    'alike voices are one',
    'B 0-100 A 100-200 C 200-300 A 300-400 C 400-500',
    { A: 0, B: 50, C: 140 },
    null,
    '0:0 100:0 200:1 300:0 400:1',
  ],
  [
    'a scrap of two joins the other',
    'A 0-300 B 300-312 A 312-600 B 600-613',
    { A: 0, B: 90 },
    null,
    '0:0 300:0 312:0 600:0',
  ],
  [
    'unless two are expected',
    'A 0-300 B 300-312 A 312-600 B 600-613',
    { A: 0, B: 90 },
    2,
    '0:0 300:1 312:0 600:1',
  ],
  [
    'a scrap of three joins its nearest',
    'A 0-150 B 150-300 C 300-310 A 310-450 B 450-590 C 590-600',
    { A: 0, B: 90, C: 80 },
    null,
    '0:0 150:1 300:1 310:0 450:1 590:1',
  ],
  [
    'one long stretch joins a voice that is alike enough',
    'A 0-300 B 300-600 A 600-900',
    { A: 0, B: 63 },
    null,
    '0:0 300:0 600:0',
  ],
  [
    'and stays alone otherwise',
    'A 0-300 B 300-600 A 600-900',
    { A: 0, B: 70 },
    null,
    '0:0 300:1 600:0',
  ],
  [
    'the quietest go until the count is met',
    'A 0-200 B 200-390 C 390-570 A 570-770 B 770-960 C 960-1140',
    { A: 0, B: 70, C: 140 },
    2,
    '0:0 200:1 390:1 570:0 770:1 960:1',
  ],
  ['nobody', '', {}, null, ''],
])('%s', (_, spoken, degrees, count, expected) => {
  const progress: number[] = []
  const grouped = regroupSpeakers(turns(spoken), voices(degrees), count, (done) =>
    progress.push(done),
  )
  expect(show(grouped)).toBe(expected)
  expect(progress).toEqual(progress.toSorted((a, b) => a - b))
})

test('a voice is known by its longest stretches, each asked for once', () => {
  const asked: string[] = []
  regroupSpeakers(
    turns('A 0-5 A 10-70 A 80-120 A 130-139 B 139-200 A 200-201 B 201-300'),
    (of) => {
      asked.push(of.map(({ start }) => start).join())
      return []
    },
    null,
  )
  // A's stretches of 60 s and 40 s pass the 90 s a print needs, so its shorter ones are left out;
  // B's 99 s are enough alone.
  expect(asked).toEqual(['10,80', '201'])
})

test('lines are named after the voice heard most, or one close by', () => {
  const lines = [
    { start: 10, end: 12, text: 'even: the first in the list' },
    { start: 0, end: 3, text: 'most of it' },
    { start: 20, end: 21, text: 'near' },
    { start: 20.2, end: 21, text: 'too far' },
    { start: 13, end: 13, text: 'a moment within the second' },
  ]
  // The first line hears H and B for one second each, and the tie goes to the turn listed first.
  // The last B ends 0.8 s before 20, which is near enough, but a full second before 20.2, which
  // isn't.
  const spoken = turns('H 9-11 B 11-13 H 12-14 B 0-2 H 2-3 B 15-19.2')
  expect(assignSpeakers(lines, spoken)).toEqual([
    { ...lines[0], speaker: 'Speaker 1' },
    { ...lines[1], speaker: 'Speaker 2' },
    { ...lines[2], speaker: 'Speaker 2' },
    { ...lines[3], speaker: null },
    { ...lines[4], speaker: 'Speaker 1' },
  ])
})
