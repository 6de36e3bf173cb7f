/*
 * Edits a list of turns in place so that an interview gets one irregular feature, such as a list,
 * page numbers or a third speaker. Each case pairs such a change with flags that describe it. The
 * first of the names is the one who asks, and whoever else speaks counts as answering. Choices are
 * drawn from the random source that is handed in, and the changes return nothing, so a caller who
 * still needs the old turns has to copy them first.
 */
import type { Random } from '../../scripts/endurance/random'
import type { Language } from './languages'
import type { Turn } from './written-forms'

export interface Odd {
  /** Told by the turns around it: two say nearly everything. */
  needsTwo?: true
  /** Stands on a line of its own. */
  isParagraph?: true
  /** Nobody says it. Between subtitles and in tables it stands otherwise. */
  isAside?: true
  /** A third person speaks. */
  comesIn?: true
  change(turns: Turn[], by: { random: Random; language: Language; names: string[] }): void
}

/** An answer before the next question: only there is a paragraph known as one. */
const anAnswer = (turns: Turn[], random: Random, names: string[]): Turn =>
  random.pick(
    turns.filter(({ speaker }, at) => speaker !== names[0] && turns[at + 1]?.speaker === names[0]),
  )

/** Puts a line that nobody says before that turn. */
function putAside(turns: Turn[], place: number, words: string): void {
  // The line takes the start of the turn before it, so times don't run backwards. The place must
  // therefore be at least 1; the length of the list is allowed and appends.
  const { start } = turns[place - 1]!
  turns.splice(place, 0, { speaker: '', start, paragraphs: [words] })
}

/** What happens once or twice in an interview. */
export const ODD_TURNS: Record<string, Odd> = {
  'an answer in parts': {
    isParagraph: true,
    change(turns, { random, language, names }) {
      const answers = turns.filter(({ speaker }) => speaker !== names[0])
      for (const opener of language.openers)
        for (let count = 1 + random.below(3); count > 0; count--)
          random
            .pick(answers)
            .paragraphs.push(`${opener}: ${random.pick(language.words)}`, language.words[0]!)
    },
  },
  'a thing named before a colon': {
    needsTwo: true,
    isParagraph: true,
    change(turns, { random, language, names }) {
      // "Excel: Yes." would be somebody's answer.
      const sentences = [...language.words].sort((a, b) => b.length - a.length).slice(0, 2)
      // Cuts from the front: 0 leaves all three, 1 leaves 'Amazon Prime' and 'Excel', 2 leaves one
      // 'Excel'. With all three, one name comes twice, as a speaker's would.
      for (const thing of ['Excel', 'Amazon Prime', 'Excel'].slice(random.below(3)))
        anAnswer(turns, random, names).paragraphs.push(`${thing}: ${random.pick(sentences)}`)
    },
  },
  'a question that comes again': {
    needsTwo: true,
    isParagraph: true,
    change(turns, { random, language, names }) {
      const asked = turns.filter(({ speaker }) => speaker === names[0])
      const half = Math.floor(asked.length / 2)
      // One turn from each half, so the two are never the same. With ten questions half is 5: the
      // first comes from 0 to 4, the second from 5 to 8. There must be at least four questions, or
      // the second draw has nothing to choose from.
      for (const turn of [asked[random.below(half)]!, asked[half + random.below(half - 1)]!])
        turn.paragraphs.push(language.scale)
    },
  },
  'a list in an answer': {
    isParagraph: true,
    change(turns, { random, language, names }) {
      const items = [1, 2, 3].map((number) => `${number}. ${random.pick(language.words)}`)
      anAnswer(turns, random, names).paragraphs.push(...items)
    },
  },
  'pages with numbers': {
    isParagraph: true,
    change(turns, { random }) {
      const write = random.pick([(page: number) => `${page}`, (page: number) => `– ${page} –`])
      // Every tenth turn ends a page: index 9 gets page 1, index 19 page 2. Fewer than ten turns
      // get no number.
      for (let at = 9; at < turns.length; at += 10)
        turns[at]!.paragraphs.push(write(1 + Math.floor(at / 10)))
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
    comesIn: true,
    // Inserts from the back to the front, so that one insertion doesn't shift the places still to
    // come: 40 turns give 32, 20, 12 and 4. A name that already takes part would be no third
    // person, so nothing changes then.
    change(turns, { random, language, names }) {
      const third = random.pick(['Eva', 'Partner', language.people[0]![1]])
      if (names.includes(third)) return
      for (const place of [0.8, 0.5, 0.3, 0.1].map((share) => Math.ceil(share * turns.length)))
        turns.splice(place, 0, {
          speaker: third,
          start: turns[place - 1]!.start,
          paragraphs: [random.pick(language.words)],
        })
    },
  },
  'a second recording': {
    change(turns) {
      // The slice holds the same turn objects, so the list itself changes. Its first start is kept
      // beforehand because the loop sets that one to 0: 600 and 620 become 0 and 20.
      const half = turns.slice(turns.length / 2)
      const begins = half[0]!.start
      for (const turn of half) turn.start -= begins
    },
  },
  'a wrong time': {
    change(turns, { random }) {
      // The same as above, so that the line stays in its place.
      const place = 2 + random.below(turns.length / 2 - 3)
      turns[place]!.start = turns[place - 1]!.start
    },
  },
  'a heading between turns': {
    isAside: true,
    change: (turns, { language }) =>
      putAside(turns, Math.ceil(turns.length / 2), language.asides[0]),
  },
  'what happens meanwhile': {
    isAside: true,
    change: (turns, { language }) =>
      putAside(turns, Math.ceil(turns.length / 3), language.asides[1]),
  },
  'a last line': {
    isAside: true,
    change: (turns, { language }) => putAside(turns, turns.length, language.asides[2]),
  },
}
