import { Random } from '../../scripts/endurance/random'
import { LANGUAGES, type Language } from './languages'
import { asWord, FORMS, type Turn, withHours, withMinutes } from './written-forms'

export interface AnyTranscript {
  /** What was chosen, for messages. */
  about: string
  file: string
  content: string | Uint8Array
  said: { speaker: string; text: string }[]
}

const TURNS = 80

/** A transcript as somebody may bring it, and what was said in it: the same for the same seed. */
export function anyTranscript(seed: number): AnyTranscript {
  const random = new Random(seed)
  const chosen = random.pick(Object.keys(LANGUAGES))
  const language = LANGUAGES[chosen]!
  const formName = random.pick(Object.keys(FORMS))
  const form = FORMS[formName]!
  const names = anyNames(random, language)
  const turns = turnsOf(random, language, names)
  const odd = new Set<string>()
  for (let count = 1 + random.below(3); count > 0; count--) {
    const name = random.pick(
      Object.keys(ODD).filter((name) => form.hasParagraphs || !ODD[name]!.isParagraph),
    )
    if (odd.has(name)) continue
    odd.add(name)
    ODD[name]!.change(turns, { random, language, names })
  }
  const isWide = ['japanese', 'chinese'].includes(chosen) && random.below(2) > 0
  const written = form.write(turns, {
    colon: isWide ? '：' : chosen === 'french' ? ' : ' : ': ',
    gap: random.pick(['\n', '\n\n']),
    header: language.header,
    time: random.pick([withHours, withMinutes]),
  })
  const format = form.only ?? random.pick(['txt', 'txt', 'md', 'docx'])
  const header = random.below(2) > 0
  const cells =
    typeof written === 'string'
      ? written
      : header
        ? [headerOf(written, turns, language), ...written]
        : written
  return {
    about: `${chosen}, ${formName}, ${names.join(' + ')}, ${[...odd].join(', ')}, ${format}${isWide ? ', wide' : ''}${header ? ', header' : ''}`,
    file: `talk-${seed}.${format}`,
    content:
      format === 'docx'
        ? asWord(cells)
        : format === 'vtt'
          ? `WEBVTT\n\n${asCues(cells)}`
          : format === 'srt'
            ? asCues(cells)
            : String(cells),
    said: turns.map(({ speaker, paragraphs }) => ({ speaker, text: paragraphs.join(' ') })),
  }
}

/** Between two of them stands an empty line. */
const asCues = (written: unknown) =>
  String(written).replace(/\n+(?=\d\d:\d\d:\d\d[.,]\d+ -->)/g, '\n\n')

/** A column's name, found by what stands in it. */
const headerOf = ([first = []]: string[][], [turn]: readonly Turn[], { header }: Language) =>
  first.map((cell) =>
    cell === turn!.speaker ? header[0] : /^\d+:[\d:]+$/.test(cell) ? header[1] : header[2],
  )

function anyNames(random: Random, { asks, answers, people }: Language): string[] {
  const [first, last] = random.pick(people)
  const other = random.pick(people)[0]
  const guests = [
    first,
    `${first} ${last}`,
    `${last}, ${first}`,
    `${first} & ${other}`,
    `P3 – ${first}`,
    `P3 - ${first}`,
    `${answers} #3`,
    `${answers} 1`,
    `${answers}_1`,
    `${first} (${answers})`,
    `${first} (${answers}, 34)`,
    `Dr. ${last}`,
    `${first[0]}. ${last}`,
    `${first} ${last} | UX`,
    first.toUpperCase(),
    'B1',
    'SPEAKER_01',
    'Speaker 2',
  ]
  return [
    random.pick([random.pick(asks), asks[0]!, 'I', 'SPEAKER_00', 'Speaker 1']),
    random.pick(guests),
  ]
}

function turnsOf(random: Random, { questions, words }: Language, names: string[]): Turn[] {
  let start = random.below(3)
  return Array.from({ length: TURNS }, (_, index) => {
    const said = index % 2 ? [random.pick(words), random.pick(words)] : [random.pick(questions)]
    const turn = { speaker: names[index % 2]!, start, paragraphs: [said.join(' ')] }
    start += 3 + random.below(40)
    return turn
  })
}

interface Odd {
  isParagraph?: true
  change(turns: Turn[], by: { random: Random; language: Language; names: string[] }): void
}

/** An answer, never the last. */
const anAnswer = (turns: Turn[], random: Random, names: string[]): Turn =>
  random.pick(turns.slice(0, -1).filter(({ speaker }) => speaker === names[1]))

/** What happens once or twice in an interview. */
const ODD: Record<string, Odd> = {
  'a paragraph that begins with a colon': {
    isParagraph: true,
    change(turns, { random, language, names }) {
      for (const opener of language.openers.slice(0, 1 + random.below(3)))
        anAnswer(turns, random, names).paragraphs.push(
          `${opener}: ${random.pick(language.words)}`,
          random.pick(language.words),
        )
    },
  },
  'a question that comes again': {
    isParagraph: true,
    change(turns, { random, language, names }) {
      const asked = turns.filter(({ speaker }) => speaker === names[0])
      for (const turn of [asked[3 + random.below(9)]!, asked[20 + random.below(9)]!])
        turn.paragraphs.push(language.scale)
    },
  },
  'a sign of laughter': {
    change(turns, { random, names }) {
      for (let count = 2; count > 0; count--) {
        const turn = anAnswer(turns, random, names)
        turn.paragraphs[0] = `[laughs] ${turn.paragraphs[0]}`
      }
    },
  },
  'a time that is said': {
    change(turns, { random, names }) {
      anAnswer(turns, random, names).paragraphs = [random.pick(['18:30.', 'Um 18:30', '7:15'])]
    },
  },
  'somebody who comes in': {
    change(turns, { random, language, names }) {
      const third = random.pick(['Eva', 'Partner', language.people[0]![1]])
      if (names.includes(third)) return
      for (const place of [60, 41, 22, 9])
        turns.splice(place, 0, {
          speaker: third,
          start: turns[place - 1]!.start,
          paragraphs: [random.pick(language.words)],
        })
    },
  },
  'a second recording': {
    change(turns) {
      const begins = turns[40]!.start
      for (const turn of turns.slice(40)) turn.start -= begins
    },
  },
  'a wrong time': {
    change(turns, { random }) {
      // The same as above, so that the line stays in its place.
      const place = 20 + random.below(18)
      turns[place]!.start = turns[place - 1]!.start
    },
  },
}
