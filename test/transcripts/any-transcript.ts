/*
 * Makes up an interview from a seed, both as a file in one of many written forms and as the plain
 * list of what was said, so that whatever reads the file can be checked against the list. A
 * language, a form, names and turns are drawn first; then a few odd changes are made to the turns,
 * and only after that are they written out and wrapped for their file format. File and expected
 * result both come from the same array of turns, which keeps them in agreement. One generator
 * serves every draw, so adding, removing or moving a draw changes what the existing seeds yield.
 */
import { Random } from '../../scripts/endurance/random'
import { LANGUAGES, type Language } from './languages'
import { ODD_TURNS } from './odd-turns'
import {
  asWord,
  type Cells,
  FORMS,
  RARE_TIMES,
  type Turn,
  withHours,
  withMinutes,
} from './written-forms'

/**
 * The file's name and content go to the reader under test; `facts` and `said` are what it should
 * find there.
 */
export interface AnyTranscript {
  /** What was chosen, for messages. */
  about: string
  /**
   * Its ending is the format that `content` is in, as in `talk-7.docx` for seed 7.
   */
  file: string
  /**
   * What `asWord` makes for docx, and a string for the other formats.
   */
  content: string | Uint8Array
  /** Above all that is said. */
  facts: string
  /**
   * One for each turn, in order, after the odd changes. The speaker is null where the turn has an
   * empty name, and several paragraphs are joined by a space. Names are without the asterisks that
   * a bold md file puts around them.
   */
  said: { speaker: string | null; text: string }[]
}

/** Some try it with a few lines first. In those of a group, somebody may speak once. */
const TURNS = [80, 80, 20]

/** A transcript as somebody may bring it, and what was said in it: the same for the same seed. */
export function anyTranscript(seed: number): AnyTranscript {
  // Handed on to the names, the turns and the odd changes rather than made anew there, so that
  // they don't repeat each other's draws.
  const random = new Random(seed)
  // The key is kept beside its language, because the sign after a name depends on it further down.
  const chosen = random.pick(Object.keys(LANGUAGES))
  const language = LANGUAGES[chosen]!
  const formName = random.pick(Object.keys(FORMS))
  const form = FORMS[formName]!
  // The first name is whoever asks; `turnsOf` relies on that place. Two names mean an interview
  // with one guest, more mean a group.
  const names = anyNames(random, language)
  const turns = turnsOf(random, language, names, form.hasParagraphs)
  // Only what this talk can bear: a change to paragraphs needs a form that has them, one for two
  // people needs exactly two names, and an aside needs paragraphs and a form that isn't tied to
  // one file format.
  const odd = Object.entries(ODD_TURNS).filter(
    ([, { isParagraph, needsTwo, isAside }]) =>
      (form.hasParagraphs || !isParagraph) &&
      (names.length === 2 || !needsTwo) &&
      (!isAside || (form.hasParagraphs && !form.only)),
  )
  // One to three draws, but the Set keeps a change only once, so three draws may leave two changes
  // or a single one.
  const picked = new Set(Array.from({ length: 1 + random.below(3) }, () => random.pick(odd)))
  // In a short talk, whoever comes in makes it a group.
  const isGroup = turns.length < TURNS[0]! && [...picked].some(([, { comesIn }]) => comesIn)
  // The check on `needsTwo` is made again here, because a talk that began with two names may have
  // become a group through another change that was picked with it. The sort is stable: asides go
  // last, and the rest stay in the order they were drawn.
  const changes = [...picked]
    .filter(([, { needsTwo }]) => !isGroup || !needsTwo)
    // What nobody says stands between turns as they are in the end.
    .sort(([, one], [, other]) => Number(one.isAside ?? 0) - Number(other.isAside ?? 0))
  // The result of a change isn't used, so it counts only as far as it alters this very array. All
  // that follows reads the array, so the changes have to be done by now.
  for (const [, { change }] of changes) change(turns, { random, language, names })

  // A form tied to one format gets it without a draw. Otherwise txt, listed twice, comes up half
  // the time, and md and docx a quarter each.
  const format = form.only ?? random.pick(['txt', 'txt', 'md', 'docx'])
  // The draw happens only for these two languages, as `&&` stops before it for the others. The
  // same goes for bold names outside md.
  const isWide = ['japanese', 'chinese'].includes(chosen) && random.below(2) > 0
  const isBold = format === 'md' && random.below(2) > 0
  const gap = random.pick(['\n', '\n\n'])
  // Copies, so that the asterisks reach the file but not `said`, which is read from `turns`. A
  // turn without a name keeps its empty one instead of becoming `****`.
  const shown = isBold
    ? turns.map((turn) => ({ ...turn, speaker: turn.speaker && `**${turn.speaker}**` }))
    : turns
  // Depending on the form, this is one text or a table of cells. Seven times in eight the time is
  // written in one of the two usual ways, else in a rare one. French has a space before its colon,
  // too.
  const written = form.write(shown, {
    colon: isWide ? '：' : chosen === 'french' ? ' : ' : ': ',
    gap,
    time: random.pick(random.below(8) ? [withHours, withMinutes] : RARE_TIMES),
  })
  // The draw comes out as 1 or 2 two times in three, which means no facts. A form with a fixed
  // format gets none either, so nothing is put in front of the first cue of a subtitle file.
  const facts = random.below(3) || form.only ? '' : random.pick(FACTS)
  // Only a table gets the row of column names. It goes above the first row, whose cells tell
  // `headerOf` which column is which.
  const hasHeader = random.below(2) > 0
  // Parts that are false or empty drop out of the message. The length of the gap is 1 or 2, so it
  // is shown each time.
  const details = [isWide && 'wide', isBold && 'bold', hasHeader && 'header', facts, gap.length]
  return {
    about: [chosen, formName, names.join(' + '), changes.map(([name]) => name), ...details]
      .filter(Boolean)
      .join(', '),
    file: `talk-${seed}.${format}`,
    content: saved(
      typeof written !== 'string'
        ? [...(hasHeader ? [headerOf(written, turns, language)] : []), ...written]
        : `${facts && facts + gap}${written}`,
      format,
    ),
    facts: facts.replace(/[\n\t]/g, ' '),
    said: turns.map(({ speaker, paragraphs }) => ({
      speaker: speaker || null,
      text: paragraphs.join(' '),
    })),
  }
}

/**
 * Lines that are easily mistaken for talk: `Interviewer: Max` looks like a turn, and `45:12` like
 * the time of one. They are drawn whatever the language of the talk. In the expected result a line
 * break or tab becomes a space: `Datum: 3. Mai 2024 Dauer: 45 min`.
 */
const FACTS = [
  'Interview 5',
  'Datum: 3. Mai 2024\nDauer: 45 min',
  'Interviewer: Max\nDate: 2024-05-03',
  'Date:\t12 March 2024\nPlace:\tLeeds\nLength:\t45:12',
]

/**
 * Turns what a form wrote into the content of a file of that format.
 */
function saved(written: string | Cells, format: string): string | Uint8Array {
  // Cells have to leave here: as a string, a table would run together with commas and lose its
  // rows.
  if (format === 'docx') return asWord(written)
  // The line breaks before a cue's time, one or more, become exactly two, so a gap of a single
  // break still gives separate cues. The lookbehind spares the break after an identifier such as
  // `12 "Anna"`, which has to stay directly above its time.
  const text = String(written)
  // Between two cues stands an empty line; some have an identifier.
  const cues = text.replace(/(?<!^\d+ ".*)\n+(?=\d\d:\d\d:\d\d[.,]\d+ -->)/gm, '\n\n')
  // A vtt file has to begin with its signature and an empty line. In txt and md the text goes out
  // as it was written, without the new spacing.
  return format === 'vtt' ? `WEBVTT\n\n${cues}` : format === 'srt' ? cues : text
}

/** Each column's name, found by what stands in it. */
const headerOf = ([first = []]: Cells, [turn]: readonly Turn[], { header }: Language) =>
  first.map((cell) =>
    cell === turn!.speaker ? header[0] : /^\d+[:.'][\d:."]+$/.test(cell) ? header[1] : header[2],
  )

/** Whoever asks, and one who answers or a group. */
function anyNames(random: Random, { asks, answers, people }: Language): string[] {
  // Numbers count from 1. `SPEAKER_0` and `Speaker` are numbered so that the first guest is
  // `SPEAKER_01` or `Speaker 2`, because whoever asks may be `SPEAKER_00` or `Speaker 1`. Several
  // styles contain a comma, a bar, a hash or brackets, which a reader might take for the end of a
  // name.
  const styles: ((person: readonly [string, string], number: number) => string)[] = [
    ([first]) => first,
    ([first, last]) => `${first} ${last}`,
    ([first, last]) => `${last}, ${first}`,
    ([first, last]) => `${first} & ${last}`,
    ([first], number) => `P${number} – ${first}`,
    ([first], number) => `P${number} - ${first}`,
    ([first], number) => `${number} ${first}`,
    (_, number) => `${answers} #${number}`,
    (_, number) => `${answers} ${number}`,
    (_, number) => `${answers}_${number}`,
    ([first]) => `${first} (${answers})`,
    ([first], number) => `${first} (${answers}, ${30 + number})`,
    ([first]) => `${first}, ${answers.toLowerCase()}`,
    ([, last]) => `Dr. ${last}`,
    ([first, last]) => `${first[0]}. ${last}`,
    ([first, last]) => `${first} ${last} | UX`,
    ([first]) => first.toUpperCase(),
    (_, number) => `B${number}`,
    (_, number) => `SPEAKER_0${number}`,
    (_, number) => `Speaker ${number + 1}`,
  ]
  // Drawn once, so all the guests of a talk are named in the same way.
  const style = random.pick(styles)
  // Two times in three there is one guest, the first of the people; otherwise all of them come.
  const guests = people
    .slice(0, random.below(3) ? 1 : people.length)
    .map((person, at) => style(person, at + 1))
  // The inner pick is made even if the outer one then takes another entry, so this line uses two
  // draws each time.
  return [random.pick([random.pick(asks), asks[0]!, 'I', 'SPEAKER_00', 'Speaker 1']), ...guests]
}

/**
 * Puts questions and answers in turn, with times that only go up. The first name asks, the rest
 * answer.
 */
function turnsOf(
  random: Random,
  { questions, words }: Language,
  [asks = '', ...guests]: string[],
  hasParagraphs: boolean,
): Turn[] {
  // The talk begins at 0, 1 or 2, not always at zero.
  let start = random.below(3)
  // A group gets the full 80 turns, so that its guests have room to speak more than once. With one
  // guest, a third of the talks have only 20.
  const count = guests.length > 1 ? TURNS[0]! : random.pick(TURNS)
  return Array.from({ length: count }, (_, index) => {
    // Nobody begins five times with the same words and a colon.
    const own = random.below(20) ? words.filter((each) => !/[:：]/.test(each)) : words
    // With one guest, question and answer strictly alternate. In a group, a question after the
    // first is replaced by an answer one time in three, so several answers may follow each other.
    // Turn 0 is a question in either case.
    const isAnswer = index % 2 > 0 || (guests.length > 1 && random.below(3) === 0 && index > 0)
    // An answer is two draws from the same list, so it may say the same thing twice.
    const said = isAnswer ? [random.pick(own), random.pick(own)] : [random.pick(questions)]
    // One answer in four keeps its two parts as separate paragraphs. The expected text is the same
    // either way, since `said` joins paragraphs with the same space.
    const isLong = isAnswer && hasParagraphs && random.below(4) === 0
    const turn: Turn = {
      speaker: isAnswer ? guests[(index + random.below(2)) % guests.length]! : asks,
      start,
      paragraphs: isLong ? said : [said.join(' ')],
    }
    // Moves on by 3 to 42 once the turn has taken its own start, so no two turns share a time. The
    // last of 80 starts at 2 + 79 × 42 = 3320 at most.
    start += 3 + random.below(40)
    return turn
  })
}
