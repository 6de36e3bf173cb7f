/*
 * Checks the transcript readers from the file to the finished segments. Most cases write a small
 * file into one temporary folder, read it back through `readTranscriptFile` and compare the
 * segments, flattened to lines such as `5-9 Ana: Hi`. Word files and workbooks are built in memory
 * by small helpers, and tests that need no file call the parsers directly. Beside the tables of
 * picked cases, one test goes through combinations of Word blocks and another writes drawn turns
 * in several layouts, to see that the words stay in order and with whoever said them. The folder
 * is shared, so the cases have to run one after another.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { Random } from '../../../scripts/endurance/random'
import { shortTexts } from '../../../test/short-texts'
import { xlsxOf } from '../tables/xlsx-writer'
import { writeZip } from '../zip'
import { parseDocx } from './docx'
import { readTranscriptFile } from './read-transcript-file'
import { parseTranscriptText } from './text'

/**
 * Set by `beforeAll`, thus before the first test body runs but after the tables of cases below are
 * built. Those are evaluated while the tests are being collected, so a case may carry a file name
 * and its content, but not a path made from this variable, which is still undefined then.
 */
let folder: string
// Vitest waits for the promise of an async hook, so no case can write before the folder exists.
// One folder serves the whole run: many cases reuse a name, such as `dashes.txt` or `parts.txt`,
// and simply overwrite what an earlier one left. That works because the cases of one file run one
// after another; making them concurrent would let two of them share a path.
beforeAll(async () => {
  // `mkdtemp` adds random characters behind the prefix and creates the folder, so two runs on one
  // machine at the same time don't write into each other's files. The prefix makes leftovers
  // recognisable when a run is broken off before the cleanup.
  folder = await mkdtemp(join(tmpdir(), 'quillmoor-transcripts-'))
})
// Returns the promise, so Vitest waits for the deletion. `recursive` is needed since `rm` refuses
// a directory without it, and this one still holds what the cases wrote.
afterAll(() => rm(folder, { recursive: true }))

/** Each segment as `start-end Speaker: words`; positions are written without a speaker as `-`. */
async function read(name: string, content: string | Uint8Array) {
  // The name is more than a label: its extension picks the reader in `parseTranscriptFile`, and
  // the name stands in error messages. The same text as `.txt`, `.md` or `.srt` takes a different
  // path, so changing a case's extension changes what it tests.
  const file = join(folder, name)
  // A string goes to disk as UTF-8 and a Uint8Array byte for byte. The case of subtitles in an
  // older encoding counts on that: its Buffer is made with latin1, where `ü` is a single byte that
  // UTF-8 would write as two, and the reader must still give back `Grüße`.
  await writeFile(file, content)
  // Goes through the background call rather than straight to `parseTranscriptFile`, so a result or
  // an error also has to survive the way back: the refusal cases compare the messages that arrive
  // here. `rest` keeps whatever else the transcript has, such as `format` and `link`, without
  // naming it, so a new field shows up in the test that compares the whole result.
  const { segments, timed, ...rest } = await readTranscriptFile(file)
  // Times are seconds, printed as JavaScript prints numbers: `01:02.000 --> 01:04.500` becomes
  // `62-64.5` and `75:30.5` becomes `4530.5`. Since the comparison is by text, a rounding error in
  // the last decimal place would fail a case. `??` swaps a null or undefined speaker for `-`; a
  // speaker that is an empty string would print as nothing before the colon and so differ from the
  // expected line.
  const lines = segments.map(
    ({ start, end, speaker, text }) => `${start}-${end} ${speaker ?? '-'}: ${text}`,
  )
  // In a transcript without times, start and end are places in the order: the first segment is
  // `0-1`, the next `1-2`. Printed alone they would look just like seconds, so the marker in front
  // tells the two apart. A case that lists its lines in full thereby checks `timed` as well; one
  // that uses `arrayContaining` without the marker does not.
  return { ...rest, lines: timed ? lines : ['untimed', ...lines] }
}

/**
 * Eight rounds of two make 16 lines, Ana at even indexes and Bo at odd ones. Without times the
 * last of them is `15-16 Bo: So it did.`, so what a case puts behind one TALK stands at `16-17`,
 * as `Lukas; Hello!` does, and a second TALK then begins at 17. The repetition gives two
 * well-established names against which a single odd line has to be judged. Changing the length
 * shifts the numbers expected in many cases.
 */
const TALK = Array.from({ length: 8 }, () => ['Ana: It rained.', 'Bo: So it did.']).flat()

// Each row holds a title, a file name, the content and the expected lines. Where a form gives
// starts without ends, a turn mostly lasts until the next start, and the last one has no length:
// `Ana 0:03`, `Bo 0:08`, `Ana 0:12` and `Bo 0:15` give `3-8`, `8-12`, `12-15` and `15-15`. Many
// rows pull against each other, such as a name that occurs once and a word before a colon that is
// no name, so a rule loosened for one is likely to break another.
test.each([
  [
    'voices, identifiers, notes and references',
    'call.vtt',
    'WEBVTT - call\nKind: captions\n\nNOTE a --> b\n\nid 1\n01:02.000 --> 01:04.500 align:start\n<v.loud Second Guest>Hi &amp;\n<i>wel<em>come</em></i></v>\n\n75:30.5 --> 75:31\nMod: {\\an8}Yes\n',
    ['62-64.5 Second Guest: Hi & welcome', '4530.5-4531 Mod: Yes'],
  ],
  [
    'names in the identifiers',
    'meeting.vtt',
    'WEBVTT\n\n1 "Ana Ruiz" (3402188)\n00:01.000 --> 00:02.000\nHi\nBo: you?\n\n2 ""\n00:02.000 --> 00:03.000\nHm',
    ['1-2 Ana Ruiz: Hi Bo: you?', '2-3 -: Hm'],
  ],
  [
    'a blank line within a cue, and as the only thing between two',
    'auto.vtt',
    'WEBVTT\n\n00:01.000 --> 00:02.000\n \n[Music]\n \n00:02.000 --> 00:03.000\n \n\n00:03.000 --> 00:04.000\nHello\n \n',
    ['1-2 -: [Music]', '3-4 -: Hello'],
  ],
  [
    'lines that roll up in automatic captions',
    'rolling.vtt',
    `WEBVTT\n\n${[
      ['one more', 'thing'],
      ['thing', 'to say'],
      ['to say', 'of it'],
      ['of it', 'all'],
    ]
      .map((lines, at) => `00:0${at}.000 --> 00:0${at + 1}.000\n${lines.join('\n')}`)
      .join('\n\n')}`,
    ['0-1 -: one more thing', '1-2 -: to say', '2-3 -: of it', '3-4 -: all'],
  ],
  [
    'the same, with the time before each word, and somebody who is told',
    'words.vtt',
    `WEBVTT\n\n${[
      ['It was late.', 'And<0:00.5><c> he</c><0:00.7><c> said:</c>'],
      ['And he said:', 'not<0:01.5><c> today.</c>'],
      ['not today.', 'So<0:02.5><c> I</c><0:02.7><c> left.</c>'],
      ['So I left.', 'That<0:03.5><c> was</c><0:03.7><c> it.</c>'],
    ]
      .map((lines, at) => `00:0${at}.000 --> 00:0${at + 1}.000\n${lines.join('\n')}`)
      .join('\n\n')}`,
    [
      '0-1 -: It was late. And he said:',
      '1-2 -: not today.',
      '2-3 -: So I left.',
      '3-4 -: That was it.',
    ],
  ],
  [
    'a time and somebody’s words that are told in subtitles without names',
    'film.srt',
    Array.from({ length: 90 }, (_, at) => {
      // Three of the 90 cues, at 9, 49 and 89, begin with `He said:`, and the reader must not take
      // that for a speaker although it comes again. Cue 4 begins with 18:30, which as minutes and
      // seconds lies within the span of the file and even equals the start of the cue at 17, so
      // its size alone can't show that it is said.
      const told = at === 4 ? '18:30 was late.' : at % 40 === 9 ? 'He said: go.' : `It is ${at}.`
      // Two cues fall into each minute, at 10 and 30 seconds. For 4 that is minute 10 + 2, so
      // 12:10 or 730 seconds; for 9 it is 14:30 or 870, as expected below. The minutes run from 10
      // to 54 and therefore need no padding; more than 100 cues would pass 59.
      const time = `00:${10 + (at >> 1)}:${at % 2 ? 30 : 10}`
      // The text ends with a line break and `join` adds another, which makes the empty line
      // between cues. Both ends use the same second, with 000 and 500 behind the comma, so a cue
      // lasts half a second, hence `730-730.5`. The number line counts from 1 and must not turn up
      // among the words.
      return `${at + 1}\n${time},000 --> ${time},500\n${told}\n`
    }).join('\n'),
    expect.arrayContaining(['730-730.5 -: 18:30 was late.', '870-870.5 -: He said: go.']),
  ],
  [
    'recognised speech without full stops, and names where somebody begins',
    'recognised.vtt',
    `WEBVTT\n\n${['Ana: and then', 'Bo: so i went', 'there again', 'Ana: right', 'Bo: yes']
      .map((line, at) => `00:0${at}.000 --> 00:0${at + 1}.000\n${line}`)
      .join('\n\n')}`,
    expect.arrayContaining(['2-3 Bo: there again', '3-4 Ana: right']),
  ],
  [
    'coloured names',
    'colours.srt',
    ['Dr. Ruiz: </font>Why?', 'Bo: </font>So.', 'Dr. Ruiz: </font>Ah.', 'Bo: </font>Yes.']
      .map(
        (said, at) =>
          `${at + 1}\n00:00:0${at},000 --> 00:00:0${at + 1},000\n<font color="#f00">${said}`,
      )
      .join('\n\n'),
    ['0-1 Dr. Ruiz: Why?', '1-2 Bo: So.', '2-3 Dr. Ruiz: Ah.', '3-4 Bo: Yes.'],
  ],
  [
    'two files, one below the other',
    'parts.vtt',
    `${'WEBVTT\n\n00:00.000 --> 00:20.000\n<v Ana>So\n\n00:20.000 --> 00:40.000\n<v Bo>Ah\n\n'.repeat(2)}`,
    ['0-20 Ana: So', '20-40 Bo: Ah', '40-60 Ana: So', '60-80 Bo: Ah'],
  ],
  [
    'no empty line behind the header',
    'tight.vtt',
    '\ufeffWEBVTT\r00:01.000 --> 00:02.000\rOne\r\r00:00.000 --> 00:01.000\rNought',
    ['0-1 -: Nought', '1-2 -: One'],
  ],
  [
    'no empty lines at all',
    'tight.srt',
    '1\n00:00:01,000 --> 00:00:02,000\nOne\n2\n00:00:02,000 --> 00:00:03,000\n3\n00:00:03,000 --> 00:00:04,000\n12\n4\n00:00:04,000 --> 00:00:05,000\nFour --> five',
    ['1-2 -: One', '3-4 -: 12', '4-5 -: Four --> five'],
  ],
  [
    'a number that is said, and a comment with times',
    'said.vtt',
    'WEBVTT\n00:01.000 --> 00:02.000\n12\n00:02.000 --> 00:03.000\nTwo\n\nNOTE\n00:03.000 --> 00:04.000\nno\n00:04.000 --> 00:05.000\nno',
    ['1-2 -: 12', '2-3 -: Two'],
  ],
  [
    'two who speak in one cue, and words beside its times',
    'both.vtt',
    'WEBVTT\n\n00:01.000 --> 00:02.000\n<v Ana>Hi <laughs></v> <v Bo>I chose a <bus</v>\n\n00:02.000 --> 00:03.000 line:0 size:50%\nAna: So\nBo: Yes\n\n00:03.000 --> 00:04.000 Bo: Well\nAna: Ah',
    [
      '1-2 Ana: Hi <laughs>',
      '1-2 Bo: I chose a <bus',
      '2-3 Ana: So',
      '2-3 Bo: Yes',
      '3-4 Bo: Well',
      '3-4 Ana: Ah',
    ],
  ],
  [
    'subtitles in an older encoding',
    'film.srt',
    Buffer.from(
      '1\r\n00:00:01,000 --> 00:00:02,000\r\nGrüße\r\n\r\n00:00:03,000 --> 00:00:04,000\r\n12',
      'latin1',
    ),
    ['1-2 -: Grüße', '3-4 -: 12'],
  ],
  [
    'every way to write a time and a name',
    'mixed.txt',
    [
      'Interview with two people',
      'Moderator 00:00:05',
      'Hello there.',
      'How are you?',
      'Guest (00:00:09): Hi',
      '[Guest 2] 0:12 And me',
      '[0:15] Moderator: Good',
      '0:20 – no name',
      '00:00:30',
      'Guest: under its time',
      '7',
      '1:02:03,5 --> 1:02:04',
      'the end',
    ],
    [
      '5-5 -: Interview with two people',
      '5-9 Moderator: Hello there. How are you?',
      '9-12 Guest: Hi',
      '12-15 Guest 2: And me',
      '15-20 Moderator: Good',
      '20-30 -: no name',
      '30-3723.5 Guest: under its time',
      '3723.5-3724 -: the end',
    ],
  ],
  [
    'two who talk over each other',
    'over.txt',
    ['Ana 0:05', 'Hi', 'Bo 0:04', 'Yes', 'Ana 0:08', 'So', 'Bo 0:07', 'Ah'],
    ['4-8 Bo: Yes', '5-8 Ana: Hi', '7-7 Bo: Ah', '8-8 Ana: So'],
  ],
  [
    'facts above it, and words before a colon',
    'facts.txt',
    ['Date: 3 May', 'Guest: Bo', '[0:05] Ana: Hi', 'So: when?', '[0:09] Bo: Hm', 'So: at 5'],
    ['5-5 -: Date: 3 May Guest: Bo', '5-9 Ana: Hi So: when?', '9-9 Bo: Hm So: at 5'],
  ],
  [
    'facts above times beside names',
    'headers.txt',
    ['Date: 3 May', 'Guest: Bo', 'Ana 0:05', 'Hi', 'Bo 0:09', 'Note: Hm'],
    ['5-5 -: Date: 3 May Guest: Bo', '5-9 Ana: Hi', '9-9 Bo: Note: Hm'],
  ],
  [
    'a time every few minutes',
    'meeting.txt',
    ['00:00:00', 'Ana: Hi', 'Bo: Ho', 'Ana: So', '00:05:00', 'Bo: Yes', 'Ana: Ok', 'Bo: Bye'],
    [
      '0-300 Ana: Hi',
      '0-300 Bo: Ho',
      '0-300 Ana: So',
      '300-300 Bo: Yes',
      '300-300 Ana: Ok',
      '300-300 Bo: Bye',
    ],
  ],
  [
    'times that begin anew',
    'parts.txt',
    [1, 2].flatMap((part) => [1, 2, 3, 4, 5, 6, 7].map((second) => `0:0${second} ${part}`)),
    expect.arrayContaining(['1-2 -: 1', '1-2 -: 2', '7-7 -: 1', '7-7 -: 2']),
  ],
  [
    'answers that begin with a time, below names',
    'answers.txt',
    ['Ana:', 'When?', 'Bo:', '18:30', 'Ana:', 'Why?', 'Bo:', '18:15 is fine, too'],
    ['untimed', '0-1 Ana: When?', '1-2 Bo: 18:30', '2-3 Ana: Why?', '3-4 Bo: 18:15 is fine, too'],
  ],
  [
    'speakers without times',
    'speakers.txt',
    ['Duration: 00:45:00', 'Moderator: Hi', '', 'Guest: Hello', 'and more', '', 'and more'],
    [
      'untimed',
      '0-1 Duration: 00:45:00',
      '1-2 Moderator: Hi',
      '2-3 Guest: Hello and more and more',
    ],
  ],
  [
    'paragraphs',
    'prose.txt',
    ['Note: see below', 'first', '', '', 'second'],
    ['untimed', '0-1 -: Note: see below first', '1-2 -: second'],
  ],
  [
    'names with signs, and a question that is asked twice',
    'signs.txt',
    [
      'Interviewer:in: Warum?',
      'Doe, John: Darum.',
      'On a scale from 1 to 10: how easy was it?',
      'Interviewer:in: Und dann?',
      'Doe, John: Nichts.',
      'On a scale from 1 to 10: how easy was it?',
    ],
    [
      'untimed',
      '0-1 Interviewer:in: Warum?',
      '1-2 Doe, John: Darum. On a scale from 1 to 10: how easy was it?',
      '2-3 Interviewer:in: Und dann?',
      '3-4 Doe, John: Nichts. On a scale from 1 to 10: how easy was it?',
    ],
  ],
  [
    'a time before each paragraph, and a name where somebody begins',
    'paragraphs.txt',
    [
      ...['[0:01] I: Why?', '[0:05] Ana: It broke.', '[0:09] So I left.', '[0:12] I: And?'],
      ...['[0:14] Ana: Well.', '[0:20] [Break]', '[0:30] I: Yes?'],
    ],
    expect.arrayContaining(['9-12 Ana: So I left.', '20-30 -: [Break]']),
  ],
  [
    'a partner who says one thing, where no answer has paragraphs',
    'late.txt',
    [...Array(7).fill('I: So?\nAna: Yes.'), 'Bo: We left.', 'I: Ah.'],
    expect.arrayContaining(['14-15 Bo: We left.']),
  ],
  [
    'an answer that is summed up below, where no other has paragraphs',
    'short.txt',
    [
      ...Array(4).fill('聞き手：今は？\n美咲：はい。'),
      '要するに：もう使いません。',
      '聞き手：なぜ？',
    ],
    expect.arrayContaining(['7-8 美咲: はい。 要するに：もう使いません。']),
  ],
  [
    'tasks that are read out, and who is who above',
    'tasks.txt',
    [
      ...['Present:', 'AR: Ana, 34', 'BK: Bo, 51', '', 'Task 1: Find a book.', 'AR: So?'],
      ...['BK: Ah.', 'Task 2: Renew it.', 'AR: And?', 'BK: Done.', 'AR: Good.', 'BK: Yes.'],
    ],
    expect.arrayContaining([
      '0-1 -: Present: AR: Ana, 34 BK: Bo, 51 Task 1: Find a book.',
      '2-3 BK: Ah. Task 2: Renew it.',
    ]),
  ],
  [
    'somebody who is called by name, and a time whose words follow on its line',
    'called.txt',
    [
      ...['Ana 0:01', 'Hi.', 'Bo 0:05', 'Ana: your microphone!', 'Ana 0:07', 'Ah.'],
      ...['Bo 0:09 So?', 'Ana 0:12', 'Yes.'],
    ],
    [
      ...['1-5 Ana: Hi.', '5-7 Bo: Ana: your microphone!', '7-9 Ana: Ah.'],
      ...['9-12 Bo: So?', '12-12 Ana: Yes.'],
    ],
  ],
  [
    'a time, a name and the words on three lines, where somebody speaks once',
    'three.txt',
    ['Ana', 'Bo', 'Ana', 'Bo', 'Cy', 'Ana'].flatMap((name, at) => [`0:0${at}`, name, 'Yes, I do.']),
    expect.arrayContaining(['4-5 Cy: Yes, I do.']),
  ],
  [
    'a bracket that is open over somebody who speaks at once',
    'open.txt',
    ['Ana: [oh no', 'Bo: and she said ]', 'Ana: What?', 'Bo: Nothing.'],
    expect.arrayContaining(['0-1 Ana: [oh no', '1-2 Bo: and she said ]']),
  ],
  [
    'headings with names, one of which comes once',
    'headings.md',
    ['# Talk', ...['Ana', 'Bo', 'Ana', 'Bo', 'Cy', 'Ana'].map((name) => `### ${name}\n\nYes.\n`)],
    expect.arrayContaining(['4-5 Cy: Yes.']),
  ],
  [
    'an answer in paragraphs, and a partner who adds to some',
    'answer.txt',
    [
      ...[
        'Datum: 3. Mai',
        'I: Und?',
        'Anna: Gut.',
        'Der Preis: hoch.',
        'I: Ja?',
        'Anna: Ja.',
        'Bo: Nein.',
      ],
      ...['I: So?', 'Anna: So.', 'Bo: Hm.', 'I: Ach?', 'Anna: Ja.', 'Bo: Ja.', 'I: Gut.'],
    ],
    expect.arrayContaining([
      '0-1 -: Datum: 3. Mai',
      '2-3 Anna: Gut. Der Preis: hoch.',
      '5-6 Bo: Nein.',
      '8-9 Bo: Hm.',
    ]),
  ],
  [
    'one of a group who speaks once',
    'group.txt',
    [
      ...['M: Und?', 'P1 – Ana: Gut.', 'P2 – Bo: Ja.', 'M: Und du?', 'P7 – Cy: Nein.'],
      ...['P1 – Ana: So.', 'M: Ja?', 'P2 – Bo: Hm.'],
    ],
    expect.arrayContaining(['4-5 P7 – Cy: Nein.']),
  ],
  [
    'somebody called by what they do',
    'role.txt',
    [
      ...[
        'I: So?',
        'Jo Weber: Yes.',
        'I: Ah?',
        'Jo Weber: Yes.',
        'Very.',
        'Note taker: Once more?',
      ],
      ...['I: Why?', 'Jo Weber: So.', 'Yes.', 'Note taker: Fine.', 'I: Yes?', 'Jo Weber: Yes.'],
    ],
    expect.arrayContaining(['4-5 Note taker: Once more?']),
  ],
  [
    'a Mia, who is no “mia sorella”',
    'mia.txt',
    [
      ...['I: Und?', 'Jo Weber: Gut.', 'I: Ach?', 'Jo Weber: Ja.', 'Sehr.', 'Mia Berger: Na ja.'],
      ...['I: So?', 'Jo Weber: Doch.', 'Ja.', 'Mia Berger: Gut.', 'I: Ja?', 'Jo Weber: Ja.'],
    ],
    expect.arrayContaining(['4-5 Mia Berger: Na ja.']),
  ],
  [
    'a word that begins answers of a group again and again',
    'honestly.txt',
    [
      ...[
        'M: Why?',
        'Ana: It was gone.',
        'Honestly: it was.',
        'Bo: Yes.',
        'M: And then?',
        'Cy: So.',
      ],
      ...[
        'Honestly: no idea.',
        'Ana: Same.',
        'M: Why?',
        'Bo: Ah.',
        'Honestly: it was.',
        'M: And you?',
      ],
      ...['Ana: Hm.', 'Cy: Well.', 'M: Why?', 'Cy: No.'],
    ],
    expect.arrayContaining([
      '1-2 Ana: It was gone. Honestly: it was.',
      '4-5 Cy: So. Honestly: no idea.',
    ]),
  ],
  [
    'the same where it comes as often as anybody, below who was there',
    'ehrlich.txt',
    [
      ...[
        'Datum: 3. Mai',
        'Anwesend: Max Groß, Anna Lang, Bo Ray, Cy Lee',
        '',
        'M: Und?',
        'Anna: Weg.',
      ],
      ...['Ehrlich: das war so.', 'Bo: Ja.', 'M: Und dann?', 'Cy: So.', 'Ehrlich: nie wieder.'],
      ...['M: Und du?', 'Bo: Nein.', 'Anna: Ach.', 'Ehrlich: doch.', 'M: Warum?', 'Bo: Darum.'],
    ],
    expect.arrayContaining([
      '0-1 -: Datum: 3. Mai Anwesend: Max Groß, Anna Lang, Bo Ray, Cy Lee',
      '2-3 Anna: Weg. Ehrlich: das war so.',
    ]),
  ],
  [
    'a meeting of less than five minutes, between whose lines a time stands every five',
    'brief.txt',
    ['00:00:00', '', 'Ana: Why?', 'Bo: It was gone.', 'Ana: Ah.', 'Bo: Yes.', 'Ana: So.'],
    [
      'untimed',
      '0-1 Ana: Why?',
      '1-2 Bo: It was gone.',
      '2-3 Ana: Ah.',
      '3-4 Bo: Yes.',
      '4-5 Ana: So.',
    ],
  ],
  [
    'a time every few minutes, and a line that tells when it ended',
    'marks.txt',
    [
      ...['0:01', 'Ana: Why?', 'Bo: It was gone.', 'Ana: Ah.', 'Bo: Yes.', '1:04', 'Ana: At 6:30?'],
      ...['Bo: So.', 'Transcription ended after 0:01:52', 'It may contain errors.'],
    ],
    [
      ...['1-64 Ana: Why?', '1-64 Bo: It was gone.', '1-64 Ana: Ah.', '1-64 Bo: Yes.'],
      '64-64 Ana: At 6:30?',
      '64-64 Bo: So.',
      ...['64-64 -: Transcription ended after 0:01:52', '64-64 -: It may contain errors.'],
    ],
  ],
  [
    'a time each minute, never above one of them',
    'each-minute.txt',
    [
      ...['0:01', 'Ana: Why?', 'Bo: So.', '1:04', 'Ana: And?', 'Bo: No.', '2:02', 'Ana: Ah.'],
      ...['3:07', 'Ana: And you?', '4:01', 'Cy: Yes.', '5:03', 'Ana: Why?', '6:02', 'Cy: Hm.'],
    ],
    expect.arrayContaining(['1-64 Bo: So.', '64-122 Bo: No.']),
  ],
  [
    'one time alone above the first turn, and one that is said',
    'soon.txt',
    ['0:04', 'Ana: When?', 'Bo:', '0:45', 'Ana: Ah.', 'Bo: Yes.'],
    ['untimed', '0-1 Ana: When?', '1-2 Bo: 0:45', '2-3 Ana: Ah.', '3-4 Bo: Yes.'],
  ],
  [
    'who was there, by what they are called',
    'present.txt',
    [
      ...['Participant: Participant 1, Participant 2', 'Moderator: Why?', 'Participant 1: So.'],
      ...['Moderator: And you?', 'Participant 2: No.', 'Moderator: Ah.', 'Participant 1: Yes.'],
    ],
    expect.arrayContaining([
      '0-1 -: Participant: Participant 1, Participant 2',
      '1-2 Moderator: Why?',
    ]),
  ],
  [
    'who asks once, where each turn ends with its time',
    'ends.txt',
    [
      ...['Interview 2', '', 'M: And? #0:00:03-1#', 'R1: It was late.', 'I left. #0:00:09-1#'],
      ...['Siew Ling: May I? #0:00:12-4#', 'R2: Yes.', 'Do. #0:00:15-2#', 'M: Why? #0:00:17-0#'],
      ...['R1: So. #0:00:19-0#', 'M: Ah. #0:00:21-0#', 'R2: No. #0:00:25-0#'],
    ],
    expect.arrayContaining(['0-3.1 M: And?', '9.1-12.4 Siew Ling: May I?']),
  ],
  [
    'Georgian names in brackets, by the clock',
    'clock.txt',
    ['[ლიზი] 10:02:03', 'რატომ?', '', '[გოჩა] 10:02:09', 'კი.', '', '[ლიზი] 10:02:15', 'კარგი.'],
    expect.arrayContaining(['36123-36129 ლიზი: რატომ?']),
  ],
  [
    'subtitles that begin with a sentence and a colon, without capital letters',
    'said.srt',
    [
      ...['1', '00:00:01,000 --> 00:00:03,000', '原因有两个：噪音和停车。', ''],
      ...['2', '00:00:03,000 --> 00:00:05,000', '还有什么？', ''],
      ...['3', '00:00:05,000 --> 00:00:07,000', '然后就没有了。'],
    ],
    ['1-3 -: 原因有两个：噪音和停车。', '3-5 -: 还有什么？', '5-7 -: 然后就没有了。'],
  ],
  [
    'who speaks once below a time, as all others do',
    'below.txt',
    [...TALK, 'Vytenis: Two points: rain and wind.', ...TALK].flatMap((said, at) => [
      `0:${10 + at}`,
      said,
    ]),
    expect.arrayContaining(['26-27 Vytenis: Two points: rain and wind.']),
  ],
  [
    'a cue of somebody who speaks once, where each has a name',
    'each.vtt',
    [
      'WEBVTT',
      '',
      ...[...TALK, 'Bo: Indeed.', 'Lachlan: Two points: rain and wind.', ...TALK].flatMap(
        (said, at) => [`00:${10 + at}.000 --> 00:${11 + at}.000`, said, ''],
      ),
    ],
    expect.arrayContaining(['27-28 Lachlan: Two points: rain and wind.']),
  ],
  [
    'names in brackets, and a sound that comes again',
    'rings.txt',
    [
      ...[
        '[Speaker 1] Why?',
        '[Speaker 2] So.',
        '[phone rings]',
        '[Speaker 1] And?',
        '[Speaker 2] No.',
      ],
      ...[
        '[phone rings]',
        '[Speaker 1] Ah.',
        '[Speaker 2] Yes.',
        '[Speaker 1] Hm.',
        '[Speaker 2] So.',
      ],
      ...['[Speaker 1] Oh.', '[Speaker 2] No.', '[Speaker 1] Well.', '[Speaker 2] Fine.'],
    ],
    expect.arrayContaining(['1-2 Speaker 2: So. [phone rings]']),
  ],
  [
    'a first question that ends with a remark, below facts',
    'laughs-first.txt',
    [
      ...['Date: 3 May', 'Moderator: Why did you come? (laughs)', 'Guest: It was late.'],
      ...['Moderator: And then?', 'Guest: I left at once.', 'Moderator: Why?', 'Guest: So.'],
    ],
    expect.arrayContaining(['1-2 Moderator: Why did you come? (laughs)']),
  ],
  [
    'who was there, in Thai, where nothing ends a sentence',
    'thai.txt',
    [
      ...[
        'สัมภาษณ์',
        'ผู้เข้าร่วม: Person B, Person C, Person D',
        'Person A: ปลูกอะไร',
        'Person B: มะเขือเทศ',
      ],
      ...['Person A: ที่ไหน', 'Person C: ที่บ้าน', 'Person A: ทำไม', 'Person D: ชอบ', 'Person A: ค่ะ'],
      'Person B: ใช่ค่ะ',
    ],
    expect.arrayContaining(['0-1 -: สัมภาษณ์ ผู้เข้าร่วม: Person B, Person C, Person D']),
  ],
  [
    'a small letter by mistake, and two who say something together',
    'small.txt',
    [
      ...['Speaker 1: Why?', 'Speaker 2: It was gone.', 'Speaker 1: And you?', 'Speaker 3: No.'],
      ...['speaker 1: Why?', 'Speaker 2 & Speaker 3: So.', 'Speaker 1: Ah.', 'Speaker 2: Yes.'],
    ],
    expect.arrayContaining(['4-5 Speaker 1: Why?', '5-6 Speaker 2 & Speaker 3: So.']),
  ],
  [
    'a time in brackets behind what somebody says',
    'met.txt',
    [
      ...['Ana  0:01', 'Why?', '', 'Bo  0:03', 'We met there. (15:30)', '', 'Ana  0:05', 'And?'],
      ...['', 'Bo  0:07', 'So it was. (15:40)'],
    ],
    [
      ...['1-3 Ana: Why?', '3-5 Bo: We met there. (15:30)', '5-7 Ana: And?'],
      '7-7 Bo: So it was. (15:40)',
    ],
  ],
  [
    'one person alone, named above each paragraph',
    'alone.txt',
    ['Hannah', 'Rain.', 'Hannah', 'Sun.', 'Hannah', 'Wind.', 'Hannah', 'Late.'],
    ['untimed', '0-1 Hannah: Rain.', '1-2 Hannah: Sun.', '2-3 Hannah: Wind.', '3-4 Hannah: Late.'],
  ],
  [
    'who speaks once, and a thing that is named before a colon',
    'once-or-never.txt',
    [
      ...[
        'Ana: Why?',
        'Bo: It was gone.',
        'Ana: And refunds?',
        'Bo: None.',
        'Refunds: Five weeks.',
      ],
      ...['Ana: Ah.', 'Bo: No.', 'Wouter: It was me.', 'Ana: So.', 'Bo: Yes.', 'Eva: “Never!”'],
    ],
    expect.arrayContaining([
      '3-4 Bo: None. Refunds: Five weeks.',
      '6-7 Wouter: It was me.',
      '8-9 Bo: Yes. Eva: “Never!”',
    ]),
  ],
  [
    'somebody who dictates alone, with the name behind each time',
    'dictated.txt',
    [
      ...['0:01 Speaker 1', 'Rain.', '0:04 Speaker 1', 'Sun.', '0:09 Speaker 1', 'Wind.'],
      ...['0:12 Speaker 1', 'Late.'],
    ],
    [
      '1-4 Speaker 1: Rain.',
      '4-9 Speaker 1: Sun.',
      '9-12 Speaker 1: Wind.',
      '12-12 Speaker 1: Late.',
    ],
  ],
  [
    'the same with dashes',
    'dictated-dashes.txt',
    ['Ana – Rain.', 'Ana – Sun.', 'Ana – Wind.', 'Ana – Late.'],
    ['untimed', '0-1 Ana: Rain.', '1-2 Ana: Sun.', '2-3 Ana: Wind.', '3-4 Ana: Late.'],
  ],
  [
    'the same below the date',
    'dictated-below.txt',
    ['Date: 3 May', '', 'Ana: Rain.', 'Ana: Sun.', 'Ana: Wind.', 'Ana: Late.'],
    expect.arrayContaining(['0-1 -: Date: 3 May', '1-2 Ana: Rain.']),
  ],
  [
    'who is who, above what they say',
    'who-is-who.txt',
    ['I: Interviewer:in', 'B1: Frau Held', 'I: Warum?', 'B1: Darum.', 'I: Und?', 'B1: Nichts.'],
    [
      ...['untimed', '0-1 -: I: Interviewer:in B1: Frau Held', '1-2 I: Warum?', '2-3 B1: Darum.'],
      ...['3-4 I: Und?', '4-5 B1: Nichts.'],
    ],
  ],
  [
    'who asks, named above their first question',
    'name-above.txt',
    [
      'Moderator: Ana Horvat',
      '',
      'Moderator: Why?',
      '',
      'Bo: So.',
      '',
      'Moderator: And?',
      '',
      'Bo: No.',
    ],
    expect.arrayContaining(['0-1 -: Moderator: Ana Horvat', '1-2 Moderator: Why?']),
  ],
  [
    'who speaks once, told by the notes above, or by how people are addressed',
    'once-in-notes.txt',
    [
      ...['Present: Ana, Xanthe and Bo', '', 'Ana: Why?', 'Bo: It was gone.', 'Xanthe: Yes, gone.'],
      ...['Ana: Ah.', 'Bo: No.', 'Tante Emma: It was me.', 'Ana: So.', 'Bo: Yes.', 'Ana: Good.'],
      ...['Bo: Right.', 'Ana: And then?', 'Bo: I left.', 'Ana: Thanks.', 'Bo: Bye.'],
    ],
    expect.arrayContaining(['3-4 Xanthe: Yes, gone.', '6-7 Tante Emma: It was me.']),
  ],
  [
    'facts above lines without any full stop',
    'bare.txt',
    [
      ...['Interviewer: Max', 'Ort: Berlin', '', 'Interviewer: warum', 'Ana: es war weg'],
      ...['Interviewer: und dann', 'Ana: nichts'],
    ],
    [
      'untimed',
      '0-1 -: Interviewer: Max Ort: Berlin',
      '1-2 Interviewer: warum',
      '2-3 Ana: es war weg',
    ].concat(['3-4 Interviewer: und dann', '4-5 Ana: nichts']),
  ],
  [
    'a few lines of a group, in which most speak once',
    'few.txt',
    [
      'M: Why?',
      'Doe, Ann: It was gone.',
      'Ray, Bo: Yes.',
      'M: And then?',
      'Doe, Ann: Ah.',
      'Lee, Cy: So.',
    ],
    expect.arrayContaining(['2-3 Ray, Bo: Yes.', '5-6 Lee, Cy: So.']),
  ],
  [
    'an answer broken into lines, one of which begins with a word and a colon',
    'broken.txt',
    [
      ...[
        'M: Why?',
        'Ana: Then he asked me',
        'तुरंत: why?',
        'Bo: Yes.',
        'M: And then?',
        'Bo: It was',
        'gone.',
      ],
      ...['M: So?', 'Ana: Ah.'],
    ],
    expect.arrayContaining(['1-2 Ana: Then he asked me तुरंत: why?']),
  ],
  [
    'wide colons',
    'wide.txt',
    ['聞き手：はい', '花子：いいえ', '聞き手：例えば：何？'],
    ['untimed', '0-1 聞き手: はい', '1-2 花子: いいえ', '2-3 聞き手: 例えば：何？'],
  ],
  [
    'names behind the times',
    'behind.txt',
    [
      '00:00:05 Speaker 1',
      'Okay',
      '',
      '00:00:09 Speaker 2',
      'Yes',
      '',
      '00:00:12 Speaker 1',
      'So',
    ].concat(['', '00:00:15 Speaker 2', 'Ah']),
    ['5-9 Speaker 1: Okay', '9-12 Speaker 2: Yes', '12-15 Speaker 1: So', '15-15 Speaker 2: Ah'],
  ],
  [
    'words behind the times',
    'plain.txt',
    ['00:00:05 Okay', '00:00:09 Yes', '00:00:12 Okay', '00:00:15 Yes'],
    ['5-9 -: Okay', '9-12 -: Yes', '12-15 -: Okay', '15-15 -: Yes'],
  ],
  [
    'speech recognition without speakers',
    'heard.txt',
    [
      '[0:01] So.',
      '[0:05] One thing: the price.',
      '[0:09] Ah.',
      '[0:12] I said: no.',
      '[0:15] So.',
    ],
    expect.arrayContaining(['5-9 -: One thing: the price.', '12-15 -: I said: no.']),
  ],
  [
    'subtitles without speakers',
    'heard.srt',
    ['So.', 'One thing: the price.', 'Ah.', 'Example: the menu.', 'Ah.']
      .map((said, at) => `00:00:0${at},000 --> 00:00:0${at + 1},000\n${said}\n`)
      .join('\n'),
    expect.arrayContaining(['1-2 -: One thing: the price.', '3-4 -: Example: the menu.']),
  ],
  [
    'two in a subtitle, one of whom speaks once',
    'two.srt',
    [
      ...['1', '00:00:01,000 --> 00:00:04,000', 'Ana: Why?', 'Wouter: So.', ''],
      ...['2', '00:00:04,000 --> 00:00:05,000', 'Ana: Ah.'],
    ],
    ['1-4 Ana: Why?', '1-4 Wouter: So.', '4-5 Ana: Ah.'],
  ],
  [
    'captions with a name only where somebody begins to speak',
    'once.srt',
    ['Ana: Why did', 'you go?', 'Bo: I was', 'late.', '[Music]', 'Ana: Oh.', 'Cy: Hm.', 'Bo: So.']
      .map((said, at) => `00:00:0${at},000 --> 00:00:0${at + 1},000\n${said}\n`)
      .join('\n'),
    [
      ...['0-1 Ana: Why did', '1-2 Ana: you go?', '2-3 Bo: I was', '3-4 Bo: late.'],
      ...['4-5 -: [Music]', '5-6 Ana: Oh.', '6-7 Cy: Hm.', '7-8 Bo: So.'],
    ],
  ],
  [
    'facts without a date',
    'place.txt',
    ['Ort: Berlin', 'Thema: Rad', 'I: Und?', 'B: Gut.', 'I: Ja?', 'B: Ja.', 'I: Ah.'],
    expect.arrayContaining(['0-1 -: Ort: Berlin Thema: Rad', '1-2 I: Und?']),
  ],
  [
    'one who answers once',
    'once.txt',
    [
      'I: Und?',
      'Ana: Gut.',
      'I: Und du?',
      'Bo: Nein.',
      'Ana: Ach.',
      'I: Ja?',
      'Ana: Ja.',
      'I: So.',
    ],
    expect.arrayContaining(['3-4 Bo: Nein.', '4-5 Ana: Ach.']),
  ],
  [
    'names in brackets',
    'brackets.txt',
    ['[SPEAKER_00] Hello', '[SPEAKER_01] [laughs] Hi', '[SPEAKER_00] So', '[SPEAKER_01] Yes'],
    [
      'untimed',
      '0-1 SPEAKER_00: Hello',
      '1-2 SPEAKER_01: [laughs] Hi',
      '2-3 SPEAKER_00: So',
      '3-4 SPEAKER_01: Yes',
    ],
  ],
  [
    'dashes behind the names, also within words and names',
    'dashes.txt',
    ['P1 – Ana – So – yes.', 'I – Why?', 'P1 – Ana – It works.', 'I – And then?'],
    [
      'untimed',
      '0-1 P1 – Ana: So – yes.',
      '1-2 I: Why?',
      '2-3 P1 – Ana: It works.',
      '3-4 I: And then?',
    ],
  ],
  [
    'a letter each for questions and answers, and paragraphs that begin with one',
    'letters.txt',
    ['Q. Why?', 'A. Because.', 'I think so.', 'Q. And then?', 'A. Nothing.'],
    [
      'untimed',
      '0-1 Q: Why?',
      '1-2 A: Because. I think so.',
      '2-3 Q: And then?',
      '3-4 A: Nothing.',
    ],
  ],
  [
    'every fifth line numbered, one of words with a number of its own',
    'numbered.txt',
    [
      ...[
        'I: Why?',
        'B: I paid',
        '30 euros',
        'for it.',
        '5  I: And?',
        'B: So.',
        'I: When?',
        'B: Now.',
      ],
      ...['I: Ah.', '10  B: Yes.', 'I: Why?', 'B: Hm.', 'I: So?', 'B: No.', '15  I: Ah.'],
      ...['B: It', 'was', 'for', 'me.', '20  I: So.'],
    ],
    expect.arrayContaining(['1-2 B: I paid 30 euros for it.', '2-3 I: And?', '7-8 B: Yes.']),
  ],
  [
    'numbered turns below many facts',
    'facts.txt',
    [
      ...['Interview 3', 'Date: 3 May', 'Time: 14:30', 'Place: Leeds', 'Length: 45 min'],
      ...['Guest: Ana Ruiz', 'Age: 54', 'Consent: signed', 'Recorder: DS-2', 'Language: English'],
      ...['1 I: Why?', '2 Ana Ruiz: So.', '3 I: And?', '4 Ana Ruiz: No.', '5 I: Ah.'],
    ],
    expect.arrayContaining(['1-2 I: Why?', '2-3 Ana Ruiz: So.', '5-6 I: Ah.']),
  ],
  [
    'a numbered line a breath, further in than the names',
    'breaths.txt',
    [
      ...[
        '01  A:  Why?',
        '02  B:  Well,',
        '03      it was late.',
        '04      And he said: not today.',
      ],
      ...['05  A:  And?', '06  B:  So I left.', '07      That was all.', '08      He said: good.'],
      ...['09  A:  Ah.', '10  B:  It was late.', '11      Then the letter came', '12  A:  Ah.'],
    ],
    expect.arrayContaining([
      ...['1-2 B: Well, it was late. And he said: not today.', '2-3 A: And?'],
      '5-6 B: It was late. Then the letter came',
    ]),
  ],
  [
    'numbers, names and words behind tabs, where some go on',
    'tabs.txt',
    [
      ...['01\tA:\tWhy?', '02\tB:\tWell,', '03\t\tit was late.', '04\tA:\tAnd?'],
      ...['05\tB:\tSo I left.', '06\tA:\tAh.'],
    ],
    expect.arrayContaining(['1-2 B: Well, it was late.', '2-3 A: And?']),
  ],
  [
    'copied from a meeting’s page, each time in words, too',
    'page.txt',
    ['Ana', 'Bo', 'Ana', 'Bo', 'Ana'].flatMap((name, at) => [
      name,
      `1 Minute ${at} Sekunden`,
      `1:0${at}`,
      'So.',
    ]),
    expect.arrayContaining(['60-61 Ana: So.', '61-62 Bo: So.']),
  ],
  [
    'a chat with a dash before its dates, and a time in other digits that is said',
    'chat.txt',
    [
      ...['زهرا — 12.03.2024 14:30', 'ساعت ۱۴:۳۰ بود.', 'پویا — 12.03.2024 14:31', 'بله.'],
      ...['زهرا — 12.03.2024 14:32', 'چرا؟'],
    ],
    expect.arrayContaining(['52200-52260 زهرا: ساعت ۱۴:۳۰ بود.', '52260-52320 پویا: بله.']),
  ],
  [
    'seats of a focus group, and a list that somebody counts',
    'seats.txt',
    [
      ...['M: Who has one?', '2: I do.', '4: So do I.', 'M: And?', '4: My son has it.', '1: Ah.'],
      ...['M: Is it good?', '1: No.', '2: It has: 1: a lid', 'M: Ah.'],
    ],
    expect.arrayContaining(['1-2 2: I do.', '5-6 1: Ah.', '8-9 2: It has: 1: a lid']),
  ],
  [
    'the same behind times, in wide digits',
    'times.txt',
    [
      '0:01 M：Why?',
      '0:02 ２：So.',
      '0:03 ４：Ah.',
      '0:04 M：And?',
      '0:05 ４：No.',
      '0:06 M：Ah.',
      '0:07 ２：Yes.',
    ],
    expect.arrayContaining(['2-3 ２: So.', '5-6 ４: No.']),
  ],
  [
    'names in quotation marks',
    'quoted.txt',
    ['"Ana": Why?', '"Bo": So.', '"Ana": And?', '"Bo": No.'],
    ['untimed', '0-1 Ana: Why?', '1-2 Bo: So.', '2-3 Ana: And?', '3-4 Bo: No.'],
  ],
  [
    'a word before a colon, once with a capital letter and once without',
    'simply.txt',
    [
      'I: Why?',
      'B: So.',
      'Simply: it was late.',
      'I: And?',
      'B: I left.',
      'simply: no bus.',
      'I: Ah.',
      'B: Yes.',
      'I: So?',
      'B: No.',
    ],
    expect.arrayContaining(['1-2 B: So. Simply: it was late.', '3-4 B: I left. simply: no bus.']),
  ],
  [
    'turns counted at the name',
    'counted.txt',
    ['Co1: Why?', 'Cl1: So.', 'Co2: And?', 'Cl2: No.', 'Co3: Ah.', 'Cl3: Yes.'],
    [
      'untimed',
      '0-1 Co: Why?',
      '1-2 Cl: So.',
      '2-3 Co: And?',
      '3-4 Cl: No.',
      '4-5 Co: Ah.',
      '5-6 Cl: Yes.',
    ],
  ],
  [
    'lists in answers, in a list of turns',
    'lists.txt',
    [
      ...['1. I: Why?', '2. B: Two things:', '1) the price', '2) For example: time', '3. I: So?'],
      ...['4. B: Yes.', '5. I: And?', '6. B: No.'],
    ],
    expect.arrayContaining(['1-2 B: Two things: 1) the price 2) For example: time']),
  ],
  [
    'times of film editors, magazines and players, and one that is said',
    'signs.txt',
    [
      '[00:00:05:12] Ana: Why?',
      'Bo (0’09’’): At 9.30.12.',
      '00.00.12 Ana: Ah.',
      '00.00.15 Bo: So.',
      '00.00.20 Ana: Hm.',
    ],
    expect.arrayContaining(['5-9 Ana: Why?', '9-12 Bo: At 9.30.12.']),
  ],
  [
    'slips behind names',
    'slips.txt',
    [
      ...['I: Why?', 'Ana Ruiz:So.', 'I; And?', 'Ana Ruiz Yes.', 'I Think so?', 'I: Ah.'],
      ...['Ana Ruiz: No.', 'I: So?', 'Ana Ruiz: Yes.'],
    ],
    expect.arrayContaining(['1-2 Ana Ruiz: So.', '2-3 I: And?', '3-4 Ana Ruiz: Yes. I Think so?']),
  ],
  [
    'somebody who speaks once, without a blank, as others do',
    'glued.txt',
    [
      ...[
        'Ana: Why?',
        'Bo:Because.',
        'Ana: And?',
        'Kit:It was late.',
        'Ana: So?',
        'Bo: Two things.',
      ],
      ...['Nutzer:innen say so.', 'Ana: Ah.', 'Bo: Yes.'],
    ],
    expect.arrayContaining(['3-4 Kit: It was late.', '5-6 Bo: Two things. Nutzer:innen say so.']),
  ],
  [
    'Persian digits, and signs that nobody sees',
    'digits.txt',
    ['[۰۰:۰۵] \u200fسارا\u200f: ساعت ۱۸:۳۰', '[۰۰:۰۹] \u2068علی\u2069: نه'],
    ['5-9 سارا: ساعت ۱۸:۳۰', '9-9 علی: نه'],
  ],
  [
    'tabs between long names and short words',
    'tabs.txt',
    [
      ...['Interviewer 1\tWhy?', 'Participant 1\tI paid by card.', 'Interviewer 1\tWhy?'],
      ...[
        'Participant 1\tIt works for me.',
        'Interviewer 1\tWhy?',
        'Participant 1\tI paid by card.',
      ],
    ],
    expect.arrayContaining(['0-1 Interviewer 1: Why?', '3-4 Participant 1: It works for me.']),
  ],
  [
    'laughter in brackets',
    'laughs.txt',
    ['[laughs] Yes', 'I do', 'So', '[laughs] No'],
    ['untimed', '0-1 -: [laughs] Yes I do So [laughs] No'],
  ],
  [
    'times where paragraphs end',
    'behind.txt',
    ['I: Und? #00:00:05-1#', 'B: Gut. #00:00:09-0#', 'I: Ja. #00:01:02-5#'],
    ['0-5.1 I: Und?', '5.1-9 B: Gut.', '9-62.5 I: Ja.'],
  ],
  [
    'times behind answers in many parts',
    'parts.txt',
    ['I: Why? [0:05]', 'I: And? [0:31]'].flatMap((asked, at) => [
      ...[asked, 'B: Hm.', 'Firstly: yes.', 'Secondly: no.', 'Thirdly: so.'],
      `For example: now. [0:${at + 1}9]`,
    ]),
    expect.arrayContaining([
      '0-5 I: Why?',
      '5-19 B: Hm. Firstly: yes. Secondly: no. Thirdly: so. For example: now.',
    ]),
  ],
  [
    'the time of day above the words',
    'noon.txt',
    [
      'Ana Ruiz   11:59:58 AM',
      'Hi',
      '',
      'Bo   12:00:01 PM',
      'Around 2:15:00 PM.',
      '',
      'Ana Ruiz   1:00:02 PM',
      'So',
    ],
    ['43198-43201 Ana Ruiz: Hi', '43201-46802 Bo: Around 2:15:00 PM.', '46802-46802 Ana Ruiz: So'],
  ],
  [
    'the time of day above answers of several paragraphs',
    'morning.txt',
    [
      ...['Ana 10:00:01 AM', 'Why?', 'Bo 10:00:15 AM', 'It works.', 'It is quick.', 'I like it.'],
      ...['I do.', 'Ana 10:01:01 AM', 'And?', 'Bo 10:02:15 AM', 'Yes.', 'No.', 'Hm.', 'So.'],
    ],
    expect.arrayContaining(['36015-36061 Bo: It works. It is quick. I like it. I do.']),
  ],
  [
    'the same without seconds',
    'chat.txt',
    ['Ana 11:59 AM', 'Hi', 'Bo 12:01 PM', 'At 9:15 AM', 'Ana 12:02 PM', 'So'],
    ['719-721 Ana: Hi', '721-722 Bo: At 9:15 AM', '722-722 Ana: So'],
  ],
  [
    'the same behind names with a dot',
    'dots.txt',
    ['J. Ray 11:59 AM', 'Hi', 'Prof. Horvat 12:01 PM', 'At 9:15 AM', 'J. Ray 12:02 PM', 'So'],
    ['719-721 J. Ray: Hi', '721-722 Prof. Horvat: At 9:15 AM', '722-722 J. Ray: So'],
  ],
  [
    'the same before the words',
    'afternoon.txt',
    ['Ana 3:03 PM: Hi?', 'Bo 3:08 PM: At 9:15 AM: no', 'Ana 3:12 PM: So', 'Bo 3:15 PM: Yes'],
    ['903-908 Ana: Hi?', '908-912 Bo: At 9:15 AM: no', '912-915 Ana: So', '915-915 Bo: Yes'],
  ],
  [
    'a messenger’s export, over midnight',
    'phone.txt',
    [
      '3/14/25, 11:58 PM - Ana: Hi?',
      '3/14/25, 11:59 PM - Bo: One',
      'two',
      '3/15/25, 12:01 AM - Ana: So',
    ],
    ['86280-86340 Ana: Hi?', '86340-86460 Bo: One two', '86460-86460 Ana: So'],
  ],
  [
    'messages below their dates and names',
    'copied.txt',
    [
      ...['[14.03.2025 10:02] Ana', 'Why: so?', '[14.03.2025 10:03] Bo', 'Hm'],
      ...['[14.03.2025 10:03] Ana', 'And?', '[14.03.2025 10:05] Bo', 'So'],
    ],
    [
      '36120-36180 Ana: Why: so?',
      '36180-36180 Bo: Hm',
      '36180-36300 Ana: And?',
      '36300-36300 Bo: So',
    ],
  ],
  [
    'what was written beside a meeting, and to whom',
    'meeting_saved_chat.txt',
    [
      ...['10:02:05 From Ana Horvat to Everyone:', '\tWhere: here?', '\tOr there?'],
      ...['10:02:09 From Bo to Ana Horvat(Direct Message):', '\tHm'],
      '10:03:01 Von Ana Horvat an Alle: So',
    ],
    [
      '36125-36129 Ana Horvat: Where: here? Or there?',
      '36129-36181 Bo: Hm',
      '36181-36181 Ana Horvat: So',
    ],
  ],
  [
    'a wide blank behind the names',
    'minutes.txt',
    ['佐藤　今は？', '', '鈴木　はい。', '　そうです。', '', '佐藤　なぜ？', '', '鈴木　さあ。'],
    [
      'untimed',
      '0-1 佐藤: 今は？',
      '1-2 鈴木: はい。 そうです。',
      '2-3 佐藤: なぜ？',
      '3-4 鈴木: さあ。',
    ],
  ],
  [
    'a list, below a fact',
    'list.txt',
    ['Date: 3 May', '⁃ Me: Why?', '⁃ Ana: So', '⁃ Me: Ah', '⁃ Ana: Yes'],
    ['untimed', '0-1 -: Date: 3 May', '1-2 Me: Why?', '2-3 Ana: So', '3-4 Me: Ah', '4-5 Ana: Yes'],
  ],
  [
    'rules, and facts in bold',
    'tidy.md',
    [
      'Here it is.',
      '',
      '---',
      '',
      '**Date:** 3 May',
      '',
      '---',
      '',
      '**Me:** Why?',
      '',
      '**Ana:** So',
      '',
      '**Me:** Ah',
      '',
      '**Ana:** Yes',
    ],
    [
      'untimed',
      '0-1 -: Here it is. Date: 3 May',
      '1-2 Me: Why?',
      '2-3 Ana: So',
      '3-4 Me: Ah',
      '4-5 Ana: Yes',
    ],
  ],
  [
    'times with a full stop or a stroke',
    'dots.txt',
    ['00.01 Ana: Hi?', '00.08 Bo: At 10.15', "[0'12] Ana : So", '01.02 Bo: Yes'],
    ['1-8 Ana: Hi?', '8-12 Bo: At 10.15', '12-62 Ana: So', '62-62 Bo: Yes'],
  ],
  [
    'a magazine’s quotes',
    'quotes.txt',
    ['佐藤「今は？」', '鈴木「『はい』と言った」', '佐藤「なぜ？」', '鈴木「さあ」'],
    [
      'untimed',
      '0-1 佐藤: 今は？',
      '1-2 鈴木: 『はい』と言った',
      '2-3 佐藤: なぜ？',
      '3-4 鈴木: さあ',
    ],
  ],
  [
    'dates above the words, over midnight',
    'dated.txt',
    [
      'Ana, [14.03.2025 23:59]',
      'Hi?',
      'Bo, [15.03.2025 00:01]',
      'Yes',
      'Ana, [15.03.2025 00:02]',
      'So',
    ],
    ['86340-86460 Ana: Hi?', '86460-86520 Bo: Yes', '86520-86520 Ana: So'],
  ],
  [
    'a diary',
    'diary.txt',
    ['14.03.2025 10:02 - Got up', '15.03.2025 10:30 - Got up', '16.03.2025 9:00 - Still in bed'],
    [
      'untimed',
      '0-1 -: 14.03.2025 10:02 - Got up 15.03.2025 10:30 - Got up 16.03.2025 9:00 - Still in bed',
    ],
  ],
  [
    'a name, a time and words on one line',
    'copied.txt',
    ['Ana 0:03 Hi?', 'Bo 0:08 At 10:15 or so', 'Ana 0:12 So', 'Bo 0:15 Yes'],
    ['3-8 Ana: Hi?', '8-12 Bo: At 10:15 or so', '12-15 Ana: So', '15-15 Bo: Yes'],
  ],
  [
    'a name without words',
    'unheard.txt',
    [
      'Speaker 1: Hi?',
      '',
      'Speaker 2: ',
      '',
      'Speaker 1: So?',
      '',
      'Speaker 2: Yes',
      '',
      'Speaker 1:',
    ],
    ['untimed', '0-1 Speaker 1: Hi?', '1-2 Speaker 1: So?', '2-3 Speaker 2: Yes'],
  ],
  [
    'a time between the name and its colon',
    'between.txt',
    ['Ana Ruiz 00:00: Hi', 'Bo 00:08: At 10:15: no', 'Ana Ruiz 00:12: So', 'Bo 00:15: Yes'],
    ['0-8 Ana Ruiz: Hi', '8-12 Bo: At 10:15: no', '12-15 Ana Ruiz: So', '15-15 Bo: Yes'],
  ],
  [
    'two recordings',
    'two.txt',
    ['[0:00] I: Hi', '[40:00] B: Ho', '[45:00] I: Bye', '[0:02] I: Back', '[0:09] B: Yes'],
    [
      '0-2400 I: Hi',
      '2400-2700 B: Ho',
      '2700-2702 I: Bye',
      '2702-2709 I: Back',
      '2709-2709 B: Yes',
    ],
  ],
  [
    'one wrong time',
    'wrong.txt',
    ['[30:00] I: Hi', '[40:00] B: Ho', '[4:10] I: Why', '[42:00] B: So', '[43:00] I: Ah'],
    [
      '1800-2400 I: Hi',
      '2400-2520 B: Ho',
      '2400-2520 I: Why',
      '2520-2580 B: So',
      '2580-2580 I: Ah',
    ],
  ],
  [
    'all that one says, then all that the other does',
    'listed.txt',
    ['[0:00] I: Hi', '[4:00] I: Why', '[8:00] I: Ah', '[0:09] B: Ho', '[5:00] B: So'],
    ['0-240 I: Hi', '9-300 B: Ho', '240-480 I: Why', '300-300 B: So', '480-480 I: Ah'],
  ],
  ['one spoken line', 'one.txt', ['Guest: Hi'], ['untimed', '0-1 Guest: Hi']],
  [
    'Markdown with front matter and times after the names',
    'talk.md',
    [
      '---',
      'title: A talk',
      '---',
      '## Part one',
      '**Ana**: 00:00:01',
      '',
      '> So: _very_ good',
      'Bo: 00:00:04',
      '- yes',
    ],
    ['1-4 Ana: So: very good', '4-4 Bo: yes'],
  ],
  [
    'Markdown that begins with a rule',
    'rule.md',
    ['---', 'Ana: Hi', 'Bo: Ho', 'Ana: So', '---', '## Part one', 'Bo: Yes'],
    ['untimed', '0-1 Ana: Hi', '1-2 Bo: Ho', '2-3 Ana: So', '3-4 Bo: Yes'],
  ],
  [
    'a table in Markdown that names a person once',
    'once.md',
    [
      '| Who | What | Code |',
      '|---|---|---|',
      '| I | Why? | |',
      '| Bo | So. | |',
      '| | A thing: yes. | |',
      '| I | Ah? | |',
      '| Bo | Ho | |',
    ],
    ['untimed', '0-1 I: Why?', '1-2 Bo: So. A thing: yes.', '2-3 I: Ah?', '3-4 Bo: Ho'],
  ],
  [
    'short lines below their times, some of which come again',
    'copied.txt',
    'it froze,and so,I left,no,it froze,I said,and so,that was,all of it,for me'
      .split(',')
      .flatMap((line, at) => [`0:0${at}`, line]),
    [
      '0-1 -: it froze',
      '1-2 -: and so',
      '2-3 -: I left',
      '3-4 -: no',
      '4-5 -: it froze',
      '5-6 -: I said',
      '6-7 -: and so',
      '7-8 -: that was',
      '8-9 -: all of it',
      '9-9 -: for me',
    ],
  ],
  [
    'a table in Markdown',
    'table.md',
    [
      '| Zeit | Wer | **Was** |',
      '|---|:--|---|',
      '| 0:01 | I | Ja \\| nein? |',
      '| 0:04 | Bo | Ja |',
      '| 0:06 | I | Ah |',
      '| 0:09 | Bo | Ho |',
    ],
    ['1-4 I: Ja | nein?', '4-6 Bo: Ja', '6-9 I: Ah', '9-9 Bo: Ho'],
  ],
  [
    'speakers as headings',
    'heads.md',
    ['# Talk', '### Ana (0:01)', 'Hi', '### Bo (0:04)', 'Ho'],
    ['1-4 Ana: Hi', '4-4 Bo: Ho'],
  ],
  [
    'a time, a name and words with bars between them',
    'bars.txt',
    [
      ...['0:01 | I | Why?', '0:03 | Bo Ray | It was late.', 'So: much too late.'],
      ...['0:05 | I | And?', '0:07 | Bo Ray | Home.'],
    ],
    [
      ...['1-3 I: Why?', '3-5 Bo Ray: It was late. So: much too late.'],
      ...['5-7 I: And?', '7-7 Bo Ray: Home.'],
    ],
  ],
  [
    'a time that was said, where its line was broken',
    'broken.txt',
    [
      ...['I: [00:09:20] When?', 'Bo: [00:09:25] We met there', '(9:30)', 'I: [00:09:36] Why?'],
      ...Array.from({ length: 7 }, (_, n) => `Bo: [00:10:0${n}] So.`),
    ],
    expect.arrayContaining(['565-576 Bo: We met there (9:30)', '576-600 I: Why?']),
  ],
  [
    'somebody whose initials are half a day',
    'initials.txt',
    [
      ...['00:00:02 AM:', 'Why?', '', '00:00:08 RB:', 'So.', ''],
      ...['00:00:11 AM:', 'And?', '', '00:00:14 RB:', 'No.'],
    ],
    ['2-8 AM: Why?', '8-11 RB: So.', '11-14 AM: And?', '14-14 RB: No.'],
  ],
  [
    'somebody alone, with a sign and a name where a paragraph begins',
    'alone.srt',
    Array.from({ length: 9 }, (_, n) => [
      `00:00:0${n},000 --> 00:00:0${n + 1},000`,
      `${n % 2 ? '' : '>> Ana Ruiz: '}It is ${n}.\n`,
    ]).flat(),
    expect.arrayContaining(['0-1 Ana Ruiz: It is 0.', '1-2 Ana Ruiz: It is 1.']),
  ],
  [
    'somebody who speaks in one of many cues, each with a name',
    'once.srt',
    Array.from({ length: 21 }, (_, n) => [
      `00:00:${n + 10},000 --> 00:00:${n + 11},000`,
      `${n === 9 ? 'विकास गुप्ता' : n % 2 ? 'अमित' : 'प्रिया'}: हाँ।\n`,
    ]).flat(),
    expect.arrayContaining(['19-20 विकास गुप्ता: हाँ।']),
  ],
  [
    'what somebody told, at the start of one of many cues with a name each',
    'told.srt',
    Array.from({ length: 21 }, (_, n) => [
      `00:00:${n + 10},000 --> 00:00:${n + 11},000`,
      `${n === 9 ? 'E poi mi ha detto' : n > 9 !== n % 2 > 0 ? 'Giulia' : 'Niccolò'}: vieni.\n`,
    ]).flat(),
    expect.arrayContaining(['19-20 Niccolò: E poi mi ha detto: vieni.']),
  ],
  [
    'somebody who is named again behind a word of somebody else',
    'again.srt',
    [
      ...['Ana: Why did you', 'leave?', 'Bo: It rained (Ana: Ah.)', 'Bo: all day, and'],
      ...['I was cold.', 'Ana: I see.'],
    ].flatMap((words, n) => [`00:00:0${n},000 --> 00:00:0${n + 1},000`, `${words}\n`]),
    expect.arrayContaining(['1-2 Ana: leave?', '4-5 Bo: I was cold.']),
  ],
  [
    'a title with a date, where a dash stands behind the names',
    'dashes.txt',
    ['Talk with Bo – 12.03.2025', 'I – Why?', 'Bo Ray – It was late.', 'I – And?', 'Bo Ray – No.'],
    expect.arrayContaining(['0-1 -: Talk with Bo – 12.03.2025', '1-2 I: Why?']),
  ],
  [
    'initials above the words, and somebody who speaks once',
    'above.txt',
    ['J. Doe', 'B. Ray', 'J. Doe', 'B. Ray', 'C. Lee', 'J. Doe', 'B. Ray'].flatMap((name, n) => [
      `00:00:0${n} ${name}:`,
      `So it is ${n}.`,
      '',
    ]),
    expect.arrayContaining(['0-1 J. Doe: So it is 0.', '4-5 C. Lee: So it is 4.']),
  ],
  [
    'a time between dashes, behind the names',
    'dashed.txt',
    ['I – 0:05 – Why?', 'Bo Ray – 0:09 – 3 of us.', 'I – 0:12 – And?', 'Bo Ray – 0:15 – No.'],
    ['5-9 I: Why?', '9-12 Bo Ray: 3 of us.', '12-15 I: And?', '15-15 Bo Ray: No.'],
  ],
  [
    'a time said behind a sentence that comes again',
    'again.txt',
    [
      ...['0:05 - Ana', 'Let me see. Why?', '0:09 - Bo', 'Let me see. (9:15)'],
      ...['0:12 - Ana', 'And?', '0:15 - Bo', 'Let me see. (9:30)'],
    ],
    expect.arrayContaining(['5-9 Ana: Let me see. Why?', '9-12 Bo: Let me see. (9:15)']),
  ],
  [
    'a name above its words, where others stand beside them',
    'long.txt',
    ['[0:05] Ana: Why?', '[0:09] Bo:', 'So.', '[0:12] Ana: And?', '[0:15] Bo: No.'],
    ['5-9 Ana: Why?', '9-12 Bo: So.', '12-15 Ana: And?', '15-15 Bo: No.'],
  ],
  [
    'initials that are explained where somebody begins to speak',
    'short.txt',
    [
      ...['Người phỏng vấn (IN): Sao?', 'NTG 2 (RA): Dạ.'],
      ...Array.from({ length: 8 }, (_, n) => [`IN: ${n}?`, `RA: Dạ, ${n}.`]).flat(),
    ],
    expect.arrayContaining(['0-1 Người phỏng vấn (IN): Sao?']),
  ],
  [
    'roles with a colon, and no blank behind the next one',
    'roles.txt',
    ['Ida (Leiter:in):Warum?', 'Bo (Nutzer:in):So.', 'Ida (Leiter:in):Ja?', 'Bo (Nutzer:in):Ja.'],
    expect.arrayContaining(['0-1 Ida (Leiter:in): Warum?', '1-2 Bo (Nutzer:in): So.']),
  ],
  [
    'a comma behind the times',
    'comma.txt',
    ['0:05, I: Why?', '0:09, Bo Ray: At 0:05, yes.', '0:12, I: And?', '0:15, Bo Ray: No.'],
    ['5-9 I: Why?', '9-12 Bo Ray: At 0:05, yes.', '12-15 I: And?', '15-15 Bo Ray: No.'],
  ],
  [
    'a slash between names and times',
    'slash.txt',
    ['I / 0:05', 'Why?', 'Bo Ray / 0:09', 'So.', 'I / 0:12', 'And?', 'Bo Ray / 0:15', 'No.'],
    ['5-9 I: Why?', '9-12 Bo Ray: So.', '12-15 I: And?', '15-15 Bo Ray: No.'],
  ],
  [
    'dots in times and names',
    'dots.txt',
    ['J. Doe 00.00.05', 'Why?', 'B. Ray 00.00.09', 'So.', 'J. Doe 00.00.12', 'And?'],
    ['5-9 J. Doe: Why?', '9-12 B. Ray: So.', '12-12 J. Doe: And?'],
  ],
  [
    'initials before names above the words, and somebody who speaks once',
    'initials.txt',
    ['H. Đỗ   0:05', 'Why?', 'M. Lê   0:09', 'So.', 'T. Võ   0:12', 'Yes.', 'H. Đỗ   0:15', 'Ah.'],
    ['5-9 H. Đỗ: Why?', '9-12 M. Lê: So.', '12-15 T. Võ: Yes.', '15-15 H. Đỗ: Ah.'],
  ],
  [
    'a colon typed twice',
    'twice.txt',
    ['聞き手：なぜ？', '話し手：：はい。', '聞き手：それで？', '話し手：ええ。'],
    expect.arrayContaining(['1-2 話し手: はい。', '3-4 話し手: ええ。']),
  ],
  [
    'a single heading with a number',
    'agenda.txt',
    ['Ana: Hi.', 'Bo: Ah.', 'Agenda 2: Prices', 'Ana: So?', 'Bo: Yes.', 'Ana: And?', 'Bo: No.'],
    expect.arrayContaining(['1-2 Bo: Ah.', '2-3 -: Agenda 2: Prices', '3-4 Ana: So?']),
  ],
  [
    'times in braces',
    'braces.txt',
    ['{0:05} I: Why?', '{0:09} Bo Ray: So.', '{0:12} I: And?', '{0:15} Bo Ray: No.'],
    ['5-9 I: Why?', '9-12 Bo Ray: So.', '12-15 I: And?', '15-15 Bo Ray: No.'],
  ],
  [
    'words that look like half a day',
    'half.txt',
    ['00:00:05 Wann?', '00:00:09 Am Anfang.', '01:00:12 Am Montag?', '01:00:15 Nein.'],
    ['5-9 -: Wann?', '9-3612 -: Am Anfang.', '3612-3615 -: Am Montag?', '3615-3615 -: Nein.'],
  ],
  [
    'a name and words with a bar between them',
    'bar.txt',
    ['I | Why?', 'Bo Ray | It was late.', 'I | And?', 'Bo Ray | Home.'],
    ['untimed', '0-1 I: Why?', '1-2 Bo Ray: It was late.', '2-3 I: And?', '3-4 Bo Ray: Home.'],
  ],
  [
    'words lined up behind the names',
    'aligned.txt',
    ['Ana     Why?', 'Bo Ray  It was late.', 'Ana     And then?', 'Bo Ray  So: home.'],
    [
      'untimed',
      '0-1 Ana: Why?',
      '1-2 Bo Ray: It was late.',
      '2-3 Ana: And then?',
      '3-4 Bo Ray: So: home.',
    ],
  ],
  [
    'times as code, or with links to their moments',
    'code.md',
    [
      '**Ana** `0:05`',
      'Why?',
      '',
      '**Bo** [0:09](https://example.org/t=9) No.',
      '',
      '**Ana** `0:12`',
      'So.',
    ],
    ['5-9 Ana: Why?', '9-12 Bo: No.', '12-12 Ana: So.'],
  ],
  [
    'who speaks once, in bold as all others are',
    'once.md',
    [
      '**Ana:** Why?',
      '**Bo:** It was late.',
      'Much too late.',
      '**Ana:** And then?',
      '**Bo:** Home.',
      '**Cy:** Me too.',
      '**Ana:** Oh.',
    ],
    expect.arrayContaining(['4-5 Cy: Me too.']),
  ],
  [
    'answers that begin with a time',
    'early.txt',
    [
      '[0:05] Ana',
      'When?',
      '[0:09] Bo',
      'At 8.',
      '[0:12] Ana',
      'And you?',
      '[0:15] Cy',
      '10:15 is too late.',
      '[0:20] Bo',
      'No.',
      '[0:25] Ana',
      'So.',
      '[0:30] Bo',
      'Yes.',
    ],
    expect.arrayContaining(['15-20 Cy: 10:15 is too late.']),
  ],
  [
    'names in bold, and words in bold',
    'bold.md',
    [
      '**Ana** Why?',
      '',
      '**Bo** It is:',
      '',
      '**Note:** fast',
      '',
      '**Ana** And?',
      '',
      '**Bo** So.',
    ],
    ['untimed', '0-1 Ana: Why?', '1-2 Bo: It is: Note: fast', '2-3 Ana: And?', '3-4 Bo: So.'],
  ],
  [
    'names in bold, and a dash that is said',
    'dash.md',
    ['**Ana:** Why?', '', '**Bo:** – It was late.', '', '**Ana:** And?', '', '**Bo:** So.'],
    expect.arrayContaining(['1-2 Bo: – It was late.']),
  ],
  [
    'names in italics, and a thing that is said',
    'italic.md',
    ['*Ana:* Why?', '', '*Bo:* It is:', '', 'Price: low', '', '*Ana:* And?', '', '*Bo:* So.'],
    expect.arrayContaining(['1-2 Bo: It is: Price: low']),
  ],
  [
    'names in bold, with a comma and a time',
    'comma.md',
    [
      ...['**Ana**, 0:01', '', 'Why?', '', '**Bo**, 0:03', '', 'So.', '', '**Ana**, 0:05'],
      ...['', 'And?', '', '**Bo**, 0:07', '', 'No.'],
    ],
    ['1-3 Ana: Why?', '3-5 Bo: So.', '5-7 Ana: And?', '7-7 Bo: No.'],
  ],
  [
    'names as headings',
    'headings.md',
    [
      '## Part one',
      '### Ana',
      '',
      'Why?',
      '### Bo',
      'It is fast.',
      '### Ana',
      'And?',
      '### Bo',
      'So.',
    ],
    ['untimed', '0-1 Ana: Why?', '1-2 Bo: It is fast.', '2-3 Ana: And?', '3-4 Bo: So.'],
  ],
  [
    'the name of somebody who dictates as a heading',
    'dictated.md',
    ['It rained.', 'I left.', 'It was late.', 'So.'].flatMap((line) => ['### Hannah (host)', line]),
    expect.arrayContaining(['1-2 Hannah (host): I left.']),
  ],
  [
    'a word and a question with a colon within answers, where all others are one paragraph',
    'once.txt',
    [...TALK, 'Budget: It is small.', ...TALK, 'Question 3: Who pays?', ...TALK],
    expect.arrayContaining([
      ...[
        '15-16 Bo: So it did. Budget: It is small.',
        '31-32 Bo: So it did. Question 3: Who pays?',
      ],
    ]),
  ],
  [
    'blanks behind a name with a colon',
    'aligned.txt',
    TALK.map((line) => line.replace('Ana: ', 'Leser:in   ').replace('Bo: ', 'Dr. Bo   ')),
    expect.arrayContaining(['0-1 Leser:in: It rained.', '1-2 Dr. Bo: So it did.']),
  ],
  [
    'a list within an answer, where all others are one paragraph',
    'list.txt',
    [...TALK, 'Excel: It is open all day.', 'Paper: It never breaks.', ...TALK],
    expect.arrayContaining([
      '15-16 Bo: So it did. Excel: It is open all day. Paper: It never breaks.',
    ]),
  ],
  [
    'the interviewer’s name below who was there',
    'facts.txt',
    ['Present: Host, Guest', 'Host: Chip', '', ...TALK.flatMap((line) => [line, ''])].map((line) =>
      line.replace('Ana:', 'Host:').replace('Bo:', 'Guest:'),
    ),
    expect.arrayContaining(['0-1 -: Present: Host, Guest Host: Chip', '1-2 Host: It rained.']),
  ],
  [
    'a transcript’s text, cut into subtitles as it came',
    'cut.srt',
    Array.from(
      { length: 9 },
      () => 'Host: How do you get there? Dr. Ana Horvat: By bike. It is fast.',
    )
      .join(' ')
      .match(/(?:\S+\s?){5}/g)!
      .map((line, at) => `00:00:${at + 10},000 --> 00:00:${at + 11},000\n${line.trim()}\n`),
    expect.arrayContaining([
      ...['10-11 Host: How do you get', '11-12 Host: there?', '11-12 Dr. Ana Horvat: By'],
      ...['12-13 Dr. Ana Horvat: bike. It is fast.', '13-14 Host: How do you get there?'],
    ]),
  ],
  [
    'the same, with a colon that is said, where no subtitle begins with the one who asks',
    'asked.srt',
    Array.from({ length: 4 }, (_, n) => [
      `خالد: ${n === 1 ? 'الورق: لا' : 'لا'} يتعطل.`,
      'سلمى: لماذا؟ خالد: هو سريع. سلمى:',
      'ومتى؟',
    ])
      .flat()
      .map((line, at) => `00:00:${at + 10},000 --> 00:00:${at + 11},000\n${line}\n`),
    expect.arrayContaining([
      ...['13-14 خالد: الورق: لا يتعطل.', '14-15 سلمى: لماذا؟', '14-15 خالد: هو سريع.'],
      '15-16 سلمى: ومتى؟',
    ]),
  ],
  [
    'a sound in brackets, as names are, in a script without capital letters',
    'sound.txt',
    ['[鈴木] はい。', '[佐藤] ええ。', '[電話が鳴る]', '[鈴木] もしもし。', '[佐藤] どうぞ。'],
    expect.arrayContaining(['1-2 佐藤: ええ。', '2-3 -: [電話が鳴る]']),
  ],
  [
    'two who share a subtitle, one of them for once, and italics',
    'two.srt',
    [...TALK, ...TALK].map((line, at) => {
      // Index 5 is a Bo line, shown at 10 + 5 seconds. It gets italics around the whole turn, name
      // included, and a second line by somebody who occurs nowhere else in the file. The name has
      // to be found inside the tag, and both turns keep the times of their one cue, so `15-16` is
      // expected twice.
      const shown = at === 5 ? `<i>${line}</i>\nChip: Hello!` : line
      // Starting at 10 keeps two digits without padding. The 32 lines run up to `00:00:42`; a list
      // of more than 49 would pass second 59 and need minutes.
      return `00:00:${at + 10},000 --> 00:00:${at + 11},000\n${shown}\n`
    }),
    expect.arrayContaining(['15-16 Bo: So it did.', '15-16 Chip: Hello!']),
  ],
  [
    'two who share each subtitle, one of them called by what they do',
    'shared.srt',
    TALK.map(
      (line, at) => `00:00:${at + 10},000 --> 00:00:${at + 11},000\nLeser(in): Why?\n${line}\n`,
    ),
    expect.arrayContaining(['10-11 Leser(in): Why?', '10-11 Ana: It rained.']),
  ],
  [
    'one person who has initials from the second paragraph on',
    'dictated.txt',
    ['Ana Horvat (AH): It rained.', ...TALK.map((_, at) => `AH: It took ${at} days.`)],
    expect.arrayContaining(['0-1 Ana Horvat (AH): It rained.', '1-2 AH: It took 0 days.']),
  ],
  [
    'somebody who speaks once, with a slip behind the name',
    'slip.txt',
    [...TALK, 'Lukas; Hello!', ...TALK],
    expect.arrayContaining(['15-16 Bo: So it did.', '16-17 Lukas: Hello!']),
  ],
  [
    'who is who above, though nobody is often called so',
    'letters.txt',
    [
      ...['Host: Chip', 'Guest: Quill', ''],
      ...TALK.map((line) => line.replace('Ana:', 'Host:').replace('Bo:', 'Guest:')),
    ],
    expect.arrayContaining(['0-1 -: Host: Chip Guest: Quill', '1-2 Host: It rained.']),
  ],
  [
    'a rare name above each paragraph of a long dictation',
    'long.md',
    TALK.flatMap((_, at) => ['## Chip', `It took ${at} days.`]),
    expect.arrayContaining(['1-2 Chip: It took 1 days.']),
  ],
  [
    'initials, and no blank behind the colons',
    'glued.txt',
    [
      ...TALK.map((line) => line.replace('Ana: ', 'K. Holm:').replace('Bo: ', 'N. Lind:')),
      'K. Holm:15 days.',
    ],
    expect.arrayContaining(['0-1 K. Holm: It rained.', '16-17 K. Holm: 15 days.']),
  ],
  [
    'who is who above, and below it some speak of numbers',
    'numbers.txt',
    [
      ...['I: Ana Horvat', 'B: Bo', ''],
      ...TALK.flatMap(() => ['I: Why?', '', 'B: We had 15 orders left, nobody read them.', '']),
    ],
    expect.arrayContaining(['0-1 -: I: Ana Horvat B: Bo', '1-2 I: Why?']),
  ],
  [
    'all that people say in quotes',
    'quotes.txt',
    ['佐藤さん', 'マリア', '髙橋', 'マリア', '部長', '髙橋', '部長', 'マリア'].flatMap(
      (name, at) => [`${name}: “${at}日かかりました。”`, ''],
    ),
    expect.arrayContaining([
      '0-1 佐藤さん: “0日かかりました。”',
      '1-2 マリア: “1日かかりました。”',
    ]),
  ],
  [
    'who was there, below the date, and a list of what they say',
    'list.md',
    [
      ...['วันที่: 2025-03-12', 'สถานที่: Berlin', 'มานี, ประเสริฐ', ''],
      ...TALK.flatMap((_, at) => [`- ${at % 2 ? 'ประเสริฐ' : 'มานี'}: ครับ ผมพิมพ์แล้วออกไป`, '']),
    ],
    expect.arrayContaining(['1-2 มานี: ครับ ผมพิมพ์แล้วออกไป']),
  ],
  [
    'a forgotten blank behind a colon, and another colon in what is said',
    'forgotten.txt',
    [...TALK, 'Bo:No, never: it was gone.', ...TALK],
    expect.arrayContaining(['16-17 Bo: No, never: it was gone.']),
  ],
  [
    'who is who right above Thai answers, which nothing ends',
    'who.txt',
    [
      ...['วันที่: 3.5.2025', 'I: สมชาย ใจดี', 'B: มาลี ศรีสุข'],
      ...TALK.flatMap(() => ['I: ใช้บ่อยไหมครับ', 'B: ทุกวันค่ะ']),
    ],
    expect.arrayContaining(['1-2 I: ใช้บ่อยไหมครับ', '2-3 B: ทุกวันค่ะ']),
  ],
  [
    'a remark behind a name, and whose transcript it is below',
    'remark.txt',
    [...TALK, 'Ana (lacht): Na ja.', 'Bo: So.', '', 'Ana hat die Transkription beendet'],
    expect.arrayContaining([
      ...[
        '16-17 Ana: (lacht) Na ja.',
        '17-18 Bo: So.',
        '18-19 -: Ana hat die Transkription beendet',
      ],
    ]),
  ],
  [
    'headings between two turns, what happens meanwhile, and the last of a list',
    'parts.txt',
    [
      ...[...TALK, 'Teil 2: Einkauf', ...TALK, 'Unterwegs', ...TALK, '(Phone rings)', ...TALK],
      ...['Two things.', '1. The price', '2. The app', ...TALK, '[laughs]', ...TALK],
      ...['It was quite easy –', 'Ana: So.'],
    ],
    expect.arrayContaining([
      ...['16-17 -: Teil 2: Einkauf', '33-34 -: Unterwegs', '50-51 -: (Phone rings)'],
      '66-67 Bo: So it did. Two things. 1. The price 2. The app',
      '82-83 Bo: So it did. [laughs]',
      '98-99 Bo: So it did. It was quite easy –',
    ]),
  ],
  [
    'a tab behind names, some with their time, and behind what stands above',
    'tabs.txt',
    [
      ...['Ort\tKöln', 'Dauer:\t45:12', 'Interviewerin\tAna'],
      ...TALK.map((line, at) => `[0:${at + 10}] ${line.replace(': ', '\t')}`),
    ],
    expect.arrayContaining([
      '10-10 -: Ort Köln Dauer: 45:12 Interviewerin Ana',
      '10-11 Ana: It rained.',
    ]),
  ],
  [
    'the same without times',
    'facts.txt',
    [...['Ort\tKöln', 'Interviewerin\tAna', ''], ...TALK.map((line) => line.replace(': ', '\t'))],
    expect.arrayContaining(['0-1 -: Ort Köln Interviewerin Ana', '1-2 Ana: It rained.']),
  ],
  [
    'how a Japanese talk ends',
    'end.txt',
    [...TALK, '以上'],
    expect.arrayContaining(['15-16 Bo: So it did.', '16-17 -: 以上']),
  ],
  [
    'numbered lines with a tab below facts',
    'lines.txt',
    [
      ...['Ort:\tKöln', 'Alter: 54', 'Alle Namen sind geändert.'],
      ...TALK.map((line, at) => `${String(at + 1).padStart(3, '0')}  ${line.replace(': ', ':\t')}`),
    ],
    expect.arrayContaining([
      '0-1 -: Ort: Köln Alter: 54 Alle Namen sind geändert.',
      '1-2 Ana: It rained.',
    ]),
  ],
  [
    'times behind the words of names in brackets, a title in Hebrew, and who wrote it down',
    'behind.txt',
    [
      ...TALK.map((line, at) =>
        line.replace(/(.*): (.*)/, (_, name, words) => `[ד"ר ${name}] ${words} [0:${at + 10}]`),
      ),
      'Ende der Aufnahme (Transkription: M. Weber)',
    ],
    expect.arrayContaining([
      '0-10 ד"ר Ana: It rained.',
      '24-25 -: Ende der Aufnahme (Transkription: M. Weber)',
    ]),
  ],
  [
    'shortened names with their time and a colon',
    'short.txt',
    TALK.map((line, at) => line.replace(/(.*):/, (_, name) => `${name}xy. (0:${at + 10}):`)),
    expect.arrayContaining(['10-11 Anaxy.: It rained.']),
  ],
  [
    'who takes part and a sentence above, and what was noted below',
    'notes.txt',
    [
      ...[
        'Date: 3 May',
        'Age: 54',
        'We met in her kitchen.',
        'Ana: 54, nurse',
        'Bo: 47, nurse',
        '',
      ],
      ...[...TALK, '[Not clear, inaudible]', ...TALK, 'Mwisho wa kurekodi', 'She thanked us.'],
    ],
    expect.arrayContaining([
      '0-1 -: Date: 3 May Age: 54 We met in her kitchen. Ana: 54, nurse Bo: 47, nurse',
      '16-17 Bo: So it did. [Not clear, inaudible]',
      ...['33-34 -: Mwisho wa kurekodi', '34-35 -: She thanked us.'],
    ]),
  ],
  [
    'bullets before each turn, where a finger slipped and where an answer goes on',
    'bullets.txt',
    [
      ...['Interview 3', ...TALK.map((line) => `- ${line}`)],
      ...['- Ana:Why?', '- Bo; It rained.', 'He said: never.', '- the street'],
    ],
    expect.arrayContaining([
      ...['0-1 -: Interview 3', '17-18 Ana: Why?'],
      '18-19 Bo: It rained. He said: never. - the street',
    ]),
  ],
  [
    'names spaced out to one width, and "next question"',
    'wide.txt',
    [
      ...TALK.map((line) => line.replace('Ana: ', '司　会：').replace('Bo: ', '田　中：')),
      ...['司　会：ええ。', 'Next question: why?', '田　中：はい。'],
    ],
    expect.arrayContaining(['0-1 司 会: It rained.', '16-17 司 会: ええ。 Next question: why?']),
  ],
  [
    'shortened names and a time above the words',
    'resp.txt',
    TALK.flatMap((_, at) => [`${at % 2 ? 'Resp.' : 'Entr.'}  0:${at + 10}`, 'It rained.', '']),
    expect.arrayContaining(['10-11 Entr.: It rained.', '11-12 Resp.: It rained.']),
  ],
  [
    'the same with brackets',
    'int.txt',
    TALK.flatMap((_, at) => [`${at % 2 ? 'Resp.' : 'Int.'} [0:${at + 10}]`, 'It rained.', '']),
    expect.arrayContaining(['10-11 Int.: It rained.', '11-12 Resp.: It rained.']),
  ],
  [
    'names behind the words',
    'signed.txt',
    [...TALK.map((line) => line.replace(/(.*): (.*)/, '$2 ($1)')), 'Well: no.', 'So. (Ana)'],
    expect.arrayContaining(['0-1 Ana: It rained.', '16-17 Ana: Well: no. So.']),
  ],
  [
    'each person’s turns with their own count',
    'counted.txt',
    TALK.map((line, at) => line.replace(':', `${Math.floor(at / 2) + 1}:`)),
    expect.arrayContaining(['0-1 Ana: It rained.', '15-16 Bo: So it did.']),
  ],
  [
    'a word before each time, and a name in capital letters by mistake',
    'minutes.txt',
    TALK.map((line, at) =>
      line.replace(':', ` (min. 0:${at + 10}):`).replace('Ana (min. 0:20)', 'ANA (min. 0:20)'),
    ),
    expect.arrayContaining(['10-11 Ana: It rained.', '20-21 Ana: It rained.']),
  ],
  [
    'names as a play has them',
    'play.txt',
    TALK.map((line) => line.replace('Ana:', 'ANA. –').replace('Bo:', 'BO. –')),
    expect.arrayContaining(['0-1 ANA: It rained.', '15-16 BO: So it did.']),
  ],
  [
    'somebody called #4',
    'number.txt',
    TALK.map((line) => line.replace('Bo', '#4')),
    expect.arrayContaining(['0-1 Ana: It rained.', '15-16 #4: So it did.']),
  ],
  [
    'a talk that lost its lines',
    'one.txt',
    TALK.join(' '),
    expect.arrayContaining(['0-1 Ana: It rained.', '15-16 Bo: So it did.']),
  ],
  [
    'a full stop for a colon, and a day between two parts',
    'days.txt',
    [
      ...TALK.map((line) => line.replace('Ana', 'Interviewer')),
      ...['4 november', 'Interviewer. Why?', 'Bo: It rained.'],
    ],
    expect.arrayContaining(['16-17 -: 4 november', '17-18 Interviewer: Why?']),
  ],
  [
    'a microphone that was tried before',
    'microphone.txt',
    [
      '0:02 Ana: One, two.',
      '0:06 Bo: Yes.',
      '0:00 Ana: So?',
      '0:28 Bo: It rained.',
      '1:00 Ana: Ah.',
    ],
    [
      '2-6 Ana: One, two.',
      '6-6 Bo: Yes.',
      '6-34 Ana: So?',
      '34-66 Bo: It rained.',
      '66-66 Ana: Ah.',
    ],
  ],
  [
    'a first turn with a number, right below facts, and who ended it all',
    'first.txt',
    [
      ...['Recorder:\tAna Ruiz', 'File:\tday_03.m4a', 'Y1: Yes, (2.5) of course.'],
      ...[...TALK.map((line) => line.replace('Ana', 'Y1')), 'dr Bo Ray stopped transcription'],
    ],
    expect.arrayContaining([
      ...['0-1 -: Recorder: Ana Ruiz File: day_03.m4a', '1-2 Y1: Yes, (2.5) of course.'],
      '18-19 -: dr Bo Ray stopped transcription',
    ]),
  ],
  [
    'an Interviewer who has the last word, with its time behind it',
    'last.txt',
    TALK.map(
      (line, at) =>
        `${line.replace('Ana:', 'Bo -').replace('Bo:', 'Interviewer -')} #00:00:${at + 10}-0#`,
    ),
    expect.arrayContaining(['24-25 Interviewer: So it did.']),
  ],
  [
    'how long somebody was silent, alone on its line below names with times',
    'silent.txt',
    TALK.flatMap((line, at) => [
      line.replace(/: .*/, ` 0:${at + 10}`),
      ...['It rained.', '', ...(at % 5 ? [] : ['[silence 0:05]', 'So.', ''])],
    ]),
    expect.arrayContaining(['10-11 Ana: It rained. [silence 0:05] So.', '11-12 Bo: It rained.']),
  ],
  [
    'who takes part, below a length with a tab before it',
    'length.txt',
    ['Length\t45:12', 'Place\tLeeds', 'Ana: 54, nurse', 'Bo: 47, nurse', ...TALK],
    expect.arrayContaining([
      '0-1 -: Length 45:12 Place Leeds Ana: 54, nurse Bo: 47, nurse',
      '1-2 Ana: It rained.',
    ]),
  ],
  [
    'names in small letters, in brackets beside the time of day',
    'small.txt',
    TALK.flatMap((_, at) => [
      `[${at % 2 ? 'dr. Bo Ray' : 'ana.ruiz'}] 14:00:${at + 10}`,
      ...['It rained.', ''],
    ]),
    expect.arrayContaining([
      '50410-50411 ana.ruiz: It rained.',
      '50411-50412 dr. Bo Ray: It rained.',
    ]),
  ],
  [
    'who is heard while somebody else speaks, where their line was broken',
    'heard.txt',
    TALK.flatMap((line) => [...line.replace(': ', ':\n').split('\n'), 'So I (Ana: Mhm.) went.']),
    expect.arrayContaining(['1-2 Bo: So it did. So I (Ana: Mhm.) went.']),
  ],
  [
    'a recording that goes on, where names stand in brackets and times behind',
    'resumed.txt',
    [...TALK, 'Resumed', ...TALK.slice(8), 'Resumed', 'Ana: So?'].map((line, at) =>
      line.replace(/^(\w+): (.*)|^.*/, (all, name, words) =>
        name ? `[${name}] ${words} #00:00:${at + 10}-0#` : `[${all}]`,
      ),
    ),
    expect.arrayContaining(['25-27 -: [Resumed]', '25-27 Ana: It rained.']),
  ],
  [
    'last words of an Entrevistador, which is no end of an “entrevista”',
    'dashes.txt',
    [...TALK, 'Ana: ah', 'Bo: yes'].map((line) =>
      line.replace('Ana:', 'Entrevistador/a.-').replace('Bo:', 'Bo.-'),
    ),
    expect.arrayContaining(['16-17 Entrevistador/a: ah', '17-18 Bo: yes']),
  ],
  [
    'somebody who once speaks through a phone',
    'phone.txt',
    [...TALK, 'iPhone von Mehmet: Hm.', ...TALK],
    expect.arrayContaining(['16-17 iPhone von Mehmet: Hm.']),
  ],
  [
    'who is who, with empty lines between',
    'who.txt',
    [
      ...['Date\t3 May', 'Enq. : Enquêteur', 'Rép. : Enquêtée', '[Début]'],
      ...TALK.map((line) => line.replace('Ana:', '0:01 Enq. :').replace('Bo:', '0:02 Rép. :')),
    ].flatMap((line) => [line, '']),
    expect.arrayContaining(['1-1 -: Date 3 May Enq. : Enquêteur Rép. : Enquêtée [Début]']),
  ],
  [
    'a part that begins with its number, among lists',
    'numbered.txt',
    [
      ...[...TALK, '1. The price.', '2. The app.', ...TALK, '1. The bus.', '2. The rain.'],
      ...['Ana: So?', 'Bo: Yes.', '2. rész: Bevásárlás', ...TALK],
    ],
    expect.arrayContaining(['33-34 Bo: Yes.', '34-35 -: 2. rész: Bevásárlás']),
  ],
  [
    'a wide blank behind names of two words',
    'names.txt',
    TALK.map((line, at) => `(0:${at + 10}) ${line.replace(/:\s/, ' 翔太　')}`),
    expect.arrayContaining(['10-11 Ana 翔太: It rained.', '11-12 Bo 翔太: So it did.']),
  ],
  [
    'a name that begins in small letters',
    'begins.txt',
    ['ana ruiz: It rained.', ...TALK.map((line) => line.replace('Ana:', 'Ana Ruiz:'))],
    expect.arrayContaining(['0-1 Ana Ruiz: It rained.']),
  ],
  [
    'initials of a script without capital letters, above the words',
    'initials.txt',
    TALK.flatMap((_, at) => [`${at % 2 ? 'السيدة ن.' : 'الباحثة'} 0:${at + 10}`, 'نعم.', '']),
    expect.arrayContaining(['10-11 الباحثة: نعم.', '11-12 السيدة ن.: نعم.']),
  ],
  [
    'a short word at a name’s end, before its time',
    'word.txt',
    TALK.map((line, at) => line.replace(':', ` phối viên 0:${at + 10}:`)),
    expect.arrayContaining(['10-11 Ana phối viên: It rained.']),
  ],
  [
    'a part’s title below words without a full stop',
    'title.txt',
    [...TALK, 'Ana: Why?', 'Bo: I had to go', 'Part 2: Shopping', ...TALK],
    expect.arrayContaining(['17-18 Bo: I had to go', '18-19 -: Part 2: Shopping']),
  ],
  [
    'short answers that come again, each alone in its subtitle',
    'okay.srt',
    Array.from({ length: 24 }, (_, at) => {
      // Picks one of four by turns, so `Okay` and `Not yet` come six times each among the 24 cues,
      // while the other two carry the index and differ each time. That is the pattern of names
      // above their words: a short line that recurs, followed by one that doesn't. Here each
      // stands in a cue of its own and must remain words without a speaker.
      const said = ['Okay', `It took ${at} days`, 'Not yet', `So ${at} it was`][at % 4]
      // The last break and the one from `join` leave the empty line between cues. `Not yet` at
      // index 2 runs from second 12 to 13, which is the expected `12-13`. The cues follow each
      // other without a gap, so no pause hints at where a new speaker might begin.
      return `${at + 1}\n00:00:${at + 10},000 --> 00:00:${at + 11},000\n${said}\n`
    }),
    expect.arrayContaining(['10-11 -: Okay', '12-13 -: Not yet']),
  ],
])('%s', async (_, name, content, lines) => {
  // Lists are joined with plain line breaks; an entry may itself hold several lines, as those with
  // a break inside do. A string passes unchanged, which keeps the cases that need a bare carriage
  // return or a byte order mark. A Buffer is no array for `Array.isArray`, so bytes reach the disk
  // as they are.
  const text = Array.isArray(content) ? content.join('\n') : content
  // With a plain list the lines must agree in number, order and content. A row that uses
  // `expect.arrayContaining` asks just that its lines occur somewhere: surplus lines and the order
  // go unnoticed there. In untimed text the positions make up for much of that, since a turn split
  // or merged further up moves the numbers after it.
  expect((await read(name, text)).lines).toEqual(lines)
})

/**
 * A ZIP with one entry is enough of a Word file for these cases; it has no styles or relations.
 * The body goes into the XML as it stands, so a caller has to escape what it writes itself: the
 * cases use `&amp;` and `--&gt;` for that reason. A bare ampersand in a body would make the XML
 * invalid instead of testing the words.
 */
const docx = (body: string) =>
  writeZip([{ name: 'word/document.xml', data: Buffer.from(`<w:document>${body}</w:document>`) }])
/**
 * One paragraph, with a run for each line and a `w:br` between them, as when somebody breaks a
 * line without ending the paragraph. So `p('Ana', 'Why?')` is a name and words in one paragraph,
 * while `p('Ana') + p('Why?')` would be two. `p('')` still makes a paragraph, with an empty text.
 * A line break inside one argument stays in the `w:t` and makes no `w:br`.
 */
const p = (...lines: string[]) =>
  `<w:p>${lines.map((line) => `<w:r><w:t>${line}</w:t></w:r>`).join('<w:br/>')}</w:p>`
/**
 * Two runs in one paragraph, with `w:b` on the first alone, since this bold type belongs to a run.
 * Nothing is put between them, so the caller adds the separator to the name: in the heading case
 * the name ends with a raw tab, which is then part of the bold text.
 */
const bold = (name: string, words: string) =>
  `<w:p><w:r><w:rPr><w:b/></w:rPr><w:t>${name}</w:t></w:r><w:r><w:t>${words}</w:t></w:r></w:p>`
/**
 * Each row is a list of cells, and each cell holds one paragraph. Rows may differ in length:
 * `['Task 2']` below rows of two gives a row with a single cell, without any span written, which
 * is how the cases make a heading across the table. An empty string gives an empty cell, used
 * where a row leaves out the speaker. The case with a table inside a cell writes its outer table
 * by hand.
 */
const table = (...rows: string[][]) =>
  `<w:tbl>${rows.map((row) => `<w:tr>${row.map((text) => `<w:tc>${p(text)}</w:tc>`).join('')}</w:tr>`).join('')}</w:tbl>`

// Rows are a title, a body built with the helpers above, and the expected lines. Tables and
// paragraphs go into one sequence, so text beside a table needs a place too. In a timed document
// it gets the span between its neighbours: `Bo: So?` between rows at 0:03 and 0:07 is expected as
// `3-7`, and the task above the first time as `3-3`. A table without talk may be kept as words, as
// the agenda is, or left out, as in the program's report.
test.each([
  [
    'paragraphs',
    p('Ana 0:01', 'a &amp; b') + p('') + p('Bo 0:02') + p('c'),
    ['1-2 Ana: a & b', '2-2 Bo: c'],
  ],
  [
    'a heading between two turns, and bold names with a tab behind them',
    bold('Ana\t', 'Why?') +
      bold('Bo\t', 'It was gone.') +
      '<w:p><w:pPr><w:pStyle w:val="Heading2"/></w:pPr><w:r><w:t>Task 2: Lamps</w:t></w:r></w:p>' +
      bold('Ana\t', 'And?') +
      bold('Bo\t', 'So.'),
    [
      ...['untimed', '0-1 Ana: Why?', '1-2 Bo: It was gone.', '2-3 -: Task 2: Lamps'],
      ...['3-4 Ana: And?', '4-5 Bo: So.'],
    ],
  ],
  [
    'names above their words, without empty lines',
    p('Ana', 'Why?') + p('Bo', 'Because.') + p('Ana', 'And?') + p('Bo', 'So.'),
    ['untimed', '0-1 Ana: Why?', '1-2 Bo: Because.', '2-3 Ana: And?', '3-4 Bo: So.'],
  ],
  [
    'the speaker between the times and the words, times with single digits',
    p('0:0:3.270 --&gt; 0:0:4.5', 'Ana B', 'Well then') + p('0:1:5.0 --&gt; 0:1:6.0', 'Bo', 'Yes'),
    ['3.27-4.5 Ana B: Well then', '65-66 Bo: Yes'],
  ],
  [
    'a table of times, of which two headers are known',
    table(
      ['Zeit', 'Person', 'Text'],
      ['0:01', 'Ana', 'Wie?'],
      ['0:04', 'Bo', 'So.'],
      ['0:06', 'Ana', 'Ah.'],
    ),
    ['1-4 Ana: Wie?', '4-6 Bo: So.', '6-6 Ana: Ah.'],
  ],
  [
    'a table that names whoever speaks once, with Greek questions',
    table(
      ...[
        ['I', 'Γιατί;'],
        ['Bo', 'Ναι'],
        ['', 'Όχι.'],
        ['I', 'Γιατί;'],
        ['Bo', 'Όχι.'],
      ],
      ...[
        ['I', 'Και τότε;'],
        ['Bo', 'Ναι.'],
      ],
    ),
    expect.arrayContaining(['1-2 Bo: Ναι', '2-3 Bo: Όχι.']),
  ],
  [
    'who asks, named above a table in which they speak',
    p('Place: Rome') +
      p('Seen by: Cy') +
      p('I: Zlatko') +
      table(['I', 'Why?'], ['Bo', 'So.'], ['I', 'And?'], ['Bo', 'No.']),
    [
      ...['untimed', '0-1 -: Place: Rome Seen by: Cy I: Zlatko'],
      ...['1-2 I: Why?', '2-3 Bo: So.', '3-4 I: And?', '4-5 Bo: No.'],
    ],
  ],
  [
    'facts above a table, where the recording begins, and a heading between two tables',
    ['Place: Rome', 'Length: 45:12', 'Age: 54', 'Job: nurse', '[Recording starts]']
      .map((line) => p(line))
      .join('') +
      table(['1', 'I', 'Why?'], ['2', 'Bo', 'So.'], ['3', 'I', 'And?'], ['4', 'Bo', 'No.']) +
      '<w:p><w:pPr><w:pStyle w:val="Heading2"/></w:pPr><w:r><w:t>Lamps</w:t></w:r></w:p>' +
      table(['5', 'I', 'Ah.'], ['6', 'Bo', 'Yes.']),
    expect.arrayContaining(['1-2 I: Why?', '2-3 Bo: So.', '6-7 I: Ah.']),
  ],
  [
    'when it ended, below the table',
    table(
      ['0:01', 'I', 'Why?'],
      ['0:05', 'Bo', 'So.'],
      ['0:09', 'I', 'And?'],
      ['0:12', 'Bo', 'No.'],
    ) + p('15:15 Ende'),
    expect.arrayContaining(['12-12 -: 15:15 Ende']),
  ],
  [
    'a table for each part, with a title above the header',
    table(
      ['Teil 1', ''],
      ['Sprecher', 'Text'],
      ['I', 'Warum?'],
      ['Bo', 'Darum.'],
      ['Ana', 'Nein.'],
    ) + table(['Sprecher', 'Text'], ['I', 'Und?'], ['Ana', 'Nichts.'], ['Bo', 'Doch.']),
    [
      ...['untimed', '0-1 -: Teil 1', '1-2 I: Warum?', '2-3 Bo: Darum.', '3-4 Ana: Nein.'],
      ...['4-5 I: Und?', '5-6 Ana: Nichts.', '6-7 Bo: Doch.'],
    ],
  ],
  [
    'somebody alone, with a header above each part',
    table(['Spreker', 'Tekst'], ...Array(5).fill(['I', 'Het regent.'])) +
      table(['Spreker', 'Tekst'], ['I', 'Het is laat.']),
    expect.arrayContaining(['0-1 I: Het regent.', '5-6 I: Het is laat.']),
  ],
  [
    'the same in Thai, where nothing ends a sentence',
    table(['I', 'ทำไม'], ['Bo', 'ไม่เคย'], ['', 'ใช่'], ['I', 'แล้วไง'], ['Bo', 'ใช่แล้วครับ']),
    expect.arrayContaining(['1-2 Bo: ไม่เคย', '2-3 Bo: ใช่']),
  ],
  [
    'a table between others that goes on in another',
    table(['Speaker', 'Mood']) +
      table(
        ['Start', 'Dur.', 'Speaker', 'Transcription'],
        ['0:01', '2 s', 'Ana', 'Hi'],
        ['0:03', '1 s', 'Bo', 'Yes'],
      ) +
      table(['Start', 'Dur.', 'Speaker', 'Transcription'], ['0:04', '1 s', 'Ana', 'So']),
    ['1-1 -: Speaker Mood', '1-3 Ana: Hi', '3-4 Bo: Yes', '4-4 Ana: So'],
  ],
  [
    'a table that goes on below a heading without its header, and another of as many columns',
    table(['Speaker', 'Text'], ['Ana', 'Hi'], ['Bo', 'Yes']) +
      p('Task 2') +
      table(['Bo', 'So'], ['Cy', 'No']) +
      table(['Age', '34'], ['Role', 'Admin']),
    [
      ...['untimed', '0-1 Ana: Hi', '1-2 Bo: Yes', '2-3 -: Task 2', '3-4 Bo: So', '4-5 Cy: No'],
      '5-6 -: Age 34 Role Admin',
    ],
  ],
  [
    'paragraphs above and below the table, with facts and a heading',
    p('Date: 3 May') +
      p('Guest: Bo') +
      table(['Speaker', 'Text'], ['Ana', 'Hi'], ['Bo', 'Yes']) +
      p('Task 2') +
      p('Ana: And after the break?') +
      table(['Bo', 'So']) +
      p('Ana: Why?') +
      p('Cy: I gave up.'),
    [
      'untimed',
      '0-1 -: Date: 3 May Guest: Bo',
      '1-2 Ana: Hi',
      '2-3 Bo: Yes',
      '3-4 -: Task 2',
      '4-5 Ana: And after the break?',
      '5-6 Bo: So',
      '6-7 Ana: Why?',
      '7-8 Cy: I gave up.',
    ],
  ],
  [
    'a cell over the whole row, and paragraphs without times',
    table(['Time', 'Speaker', 'Text'], ['Task 1: find a lamp'], ['0:03', 'Ana', 'Hi']) +
      p('Bo: So?') +
      table(['Speaker', 'Time', 'Text'], ['Bo', '0:07', 'Yes'], ['Task 2']),
    ['3-3 -: Task 1: find a lamp', '3-7 Ana: Hi', '3-7 Bo: So?', '7-7 Bo: Yes', '7-7 -: Task 2'],
  ],
  [
    'somebody with signs in their name who speaks once outside of the table',
    table(['Speaker', 'Text'], ['Doe, Ana', 'Hi'], ['Bo', 'Yes']) +
      p('Doe, Ana: And after the break?'),
    ['untimed', '0-1 Doe, Ana: Hi', '1-2 Bo: Yes', '2-3 Doe, Ana: And after the break?'],
  ],
  [
    'an agenda above paragraphs',
    table(['Time', 'Content'], ['10:00', 'Welcome'], ['10:05', 'Tasks']) +
      p('Ana: Hi') +
      p('Bo: Yes') +
      p('Ana: So?') +
      p('Bo: No'),
    [
      'untimed',
      '0-1 -: Time Content 10:00 Welcome 10:05 Tasks',
      '1-2 Ana: Hi',
      '2-3 Bo: Yes',
      '3-4 Ana: So?',
      '4-5 Bo: No',
    ],
  ],
  [
    'a table with a header in another language, and one that goes on without',
    table(
      ['Sprecher', 'Zeit', 'Text'],
      ['Ana', '[0:01]', 'Und wie war das?'],
      ['Bo', '0:03 – 0:05', 'Ganz gut, denke ich.'],
      ['Ana', '0:05', 'Warum?'],
      ['Bo', '0:07', 'Es ging schnell.'],
    ) +
      p('Aufgabe 2') +
      table(['Ana', '0:09', 'Und das?']),
    [
      '1-3 Ana: Und wie war das?',
      '3-5 Bo: Ganz gut, denke ich.',
      '5-7 Ana: Warum?',
      '7-9 Bo: Es ging schnell.',
      '7-9 -: Aufgabe 2',
      '9-9 Ana: Und das?',
    ],
  ],
  [
    'times in one column, and who speaks before their words in the next',
    table(['Time', 'Text'], ['0:01', 'Ana: Why?'], ['0:03', 'Bo: So.'], ['0:05', 'Ana: And?']),
    expect.arrayContaining(['1-3 Ana: Why?', '3-5 Bo: So.', '5-5 Ana: And?']),
  ],
  [
    'names that end with a dot, without a header',
    table(
      ['Ana H.', 'Why?'],
      ['B.R.', 'It was slow.'],
      ['Ana H.', 'And then?'],
      ['B.R.', 'I left.'],
    ),
    [
      'untimed',
      '0-1 Ana H.: Why?',
      '1-2 B.R.: It was slow.',
      '2-3 Ana H.: And then?',
      '3-4 B.R.: I left.',
    ],
  ],
  [
    'names only where somebody begins, below a task',
    table(
      ['Speaker', 'Text'],
      ['Ana', 'Hi.'],
      ['Bo', 'Yes.'],
      ['', 'It was slow.'],
      ['Task 2'],
      ['Ana', 'Why?'],
      ['Bo', 'So.'],
    ),
    [
      'untimed',
      '0-1 Ana: Hi.',
      '1-2 Bo: Yes.',
      '2-3 Bo: It was slow.',
      '3-4 -: Task 2',
      '4-5 Ana: Why?',
      '5-6 Bo: So.',
    ],
  ],
  [
    'an agenda above a table',
    table(['Time', 'Content'], ['10:00', 'Welcome']) + table(['Speaker', 'Text'], ['Ana', 'Hi']),
    ['untimed', '0-1 -: Time Content 10:00 Welcome', '1-2 Ana: Hi'],
  ],
  [
    "a program's report around a talk",
    p('Loudness') +
      table(['Speaker', 'Q1', 'Q2'], ['Ana', '1', '2']) +
      table(['Speaker', 'Text'], ['Ana', 'Hi'], ['Bo', 'Yes']),
    ['untimed', '0-1 Ana: Hi', '1-2 Bo: Yes'],
  ],
  [
    'a table within a cell, whose words come once',
    `<w:tbl><w:tr><w:tc>${p('Talk 4')}${table(['Speaker', 'Text'], ['Ana', 'Hi'])}</w:tc></w:tr></w:tbl>`,
    ['untimed', '0-1 Ana: Hi'],
  ],
  [
    'a table with names and times in one cell, and headings across it',
    table(
      ['Kuka', 'Mitä'],
      ...TALK.map((line, at) => line.replace(':', `\n0:${at + 10}:`).split(': ')),
      ['Osa 2: Ostokset'],
    ),
    expect.arrayContaining(['10-11 Ana: It rained.', '25-25 -: Osa 2: Ostokset']),
  ],
])('a Word transcript: %s', async (_, body, lines) => {
  // These cases share one name, so each replaces the document of the one before. `.docx` sends the
  // ZIP bytes to `parseDocx` without decoding them as text first.
  expect((await read('talk.docx', docx(body))).lines).toEqual(lines)
})

// Instead of picked examples this goes through combinations of blocks and asks one question of
// each: does every marked remark come out once, in the order in which it went in? Speakers and
// times are left to the cases above. It guards the seams, where a table follows a paragraph, an
// agenda or another table and words could be dropped, doubled or moved.
test('a Word transcript keeps what is said in and beside tables, in its order', () => {
  // Maps one letter to the XML of one kind of block. The builders take the remark that has to be
  // found again; other words in them, such as `Yes`, `So` and `Task`, carry no mark and may end up
  // anywhere without failing the test. A new kind needs a letter here and in the list passed to
  // `shortTexts`.
  const blocks: Record<string, (said: string) => string> = {
    // A turn as a plain paragraph, its name before a colon. Ana also speaks in the tables, so
    // behind one of them this is a known speaker outside of it.
    a: (said) => p(`Ana: ${said}`),
    // Two paragraphs for one letter: a line that could be a heading, then a turn. Behind a table,
    // the line without a speaker comes between the last row and what is said next.
    b: (said) => p('Task') + p(`Bo: ${said}`),
    // The plain talk table, header included. The mark is in the first row below the header, so a
    // reader that skipped one row too many would lose it.
    t: (said) => table(['Speaker', 'Text'], ['Ana', said], ['Bo', 'Yes']),
    // The marked words are a single cell between the header and the first turn, like a task
    // written across the table. They belong to no speaker, and skipping rows with too few cells
    // would lose them.
    m: (said) => table(['Speaker', 'Text'], [said], ['Ana', 'So'], ['Bo', 'Yes']),
    // One row without a header, so nothing in the table itself says which column holds the words.
    // The table before it can tell.
    f: (said) => table(['Ana', said]),
    // Takes no remark. Its header and its clock time look much like those of a table of turns, so
    // it tests that an agenda doesn't disturb the blocks around it, for example by lending its
    // columns to the next table.
    g: () => table(['Time', 'Content'], ['10:00', 'Welcome']),
  }
  // The pieces are letters of `blocks`, save for `tf`, which ties `f` to a `t` right before it. On
  // its own a row of two cells without a header could as well be a fact, like `Age` and `34` in a
  // case above. The loop body takes a text letter by letter, so a piece of two letters makes two
  // blocks.
  for (const text of shortTexts(['a', 'b', 't', 'tf', 'm', 'g'], 4)) {
    // Numbers the remarks by place, so each is unique and the list shows their order: `atg` gives
    // `said0`, `said1` and an empty string. The agenda gets the empty one because it prints no
    // remark; its place still counts, so `ga` gives an empty string and `said1`.
    const said = [...text].map((sign, index) => (sign === 'g' ? '' : `said${index}`))
    // Builds the blocks in the order of the letters. The index is the same in both lists, so a
    // letter gets its own remark, and the agenda is handed an empty string that it doesn't use.
    // The `!` on the lookup holds as long as every letter offered to `shortTexts` has an entry in
    // `blocks`.
    const body = [...text].map((sign, index) => blocks[sign]!(said[index]!)).join('')
    // Calls `parseDocx` on the bytes without the folder or the background call, which saves a file
    // for each of the many small documents. It also passes by the check for an empty transcript in
    // `parseTranscriptFile`, so a document of nothing but agendas is judged by `parseDocx` alone.
    const heard = parseDocx(docx(body)).segments.map((segment) => segment.text)
    // `match` with the g flag returns null where nothing is found, as with agendas alone, hence
    // the empty list. The pattern takes one digit, so a text may have at most ten letters before
    // `said10` would be read as `said1`. For `atg` both sides are `said0`, `said1`. The second
    // argument of `expect` puts the letters into the failure message, from which the document can
    // be rebuilt.
    expect(heard.join(' ').match(/said\d/g) ?? [], text).toEqual(said.filter(Boolean))
  }
})

// Rows are a title, the CSV text and the expected lines. Two of them share the header
// `Start,End,Text`, so the numbers decide the unit: 0 to 4500 is read as milliseconds and gives
// `0-4.5`, 0 to 45 as seconds. The last two bracket how many rows must have a time. With 20 of 22
// the table stays timed, and the rows without one take their place from the rows beside them, so
// `d` between 5 and 7 is `5-7`. With 8 of 10 it becomes untimed.
test.each([
  [
    'milliseconds',
    'Start (ms),Speaker,Text\n1500,Ana,Hi\n"2.250,5",,  so   so ',
    ['untimed', '0-1 Ana: Hi', '1-2 -: so so'],
  ],
  ['milliseconds', 'startMs;End;Text\n1500;1800;Hi\n2500;;Ho', ['1.5-1.8 -: Hi', '2.5-2.5 -: Ho']],
  [
    'whole milliseconds that nothing names',
    'Start,End,Text\n0,4500,Hello there\n4500,9000,Hi',
    ['0-4.5 -: Hello there', '4.5-9 -: Hi'],
  ],
  [
    'whole seconds',
    'Start,End,Text\n0,45,Hello there\n300,310,Hi',
    ['0-45 -: Hello there', '300-310 -: Hi'],
  ],
  [
    'kinds of rows',
    'Type,Time,Message\nTranscript,0:01,Hi\nHighlight,0:02,Wow\ntranscript,0:03,Ho',
    ['1-3 -: Hi', '3-3 -: Ho'],
  ],
  [
    'nearly all times',
    `Time,Text\nx,a\n${'2,b\n'.repeat(18)}5,c\n,d\n7,e`,
    ['2-2 -: a', ...Array(17).fill('2-2 -: b'), '2-5 -: b', '5-7 -: c', '5-7 -: d', '7-7 -: e'],
  ],
  [
    'too few times',
    `Time,Text\n${'1,a\n'.repeat(8)}x,b\ny,c`,
    expect.arrayContaining(['untimed', '9-10 -: c']),
  ],
])('a table with %s', async (_, csv, lines) => {
  // The reader isn't told the separator: the rows above use commas and semicolons under the same
  // file name, so it has to be found in the content. `.csv` leads to `parseTableFile`, which also
  // reads the workbook below, told apart by its third argument.
  expect((await read('rows.csv', csv)).lines).toEqual(lines)
})

// This case compares the whole result of `read`, not just its lines. It shows that a workbook can
// carry something beside its turns: the address of the recording, which ends up in `link` and not
// among the words.
test('a workbook with a link to its recording', async () => {
  // The first value in the URL column is no address, so the link has to come from the row below
  // it. That one has a query and a fragment, which are treated differently. The first row is the
  // header, so two turns are left.
  const rows = [
    ['Speaker', 'Text', 'URL'],
    ['Ana', 'Hi', 'x'],
    ['Bo', 'Ho', 'https://a.b/c?d#e'],
  ]
  // `format` and `link` come from the `rest` in `read`. The link keeps `?d` but loses `#e`.
  // `toEqual` leaves undefined properties out of account, yet any other defined field would fail
  // here. The URL column must not appear in the lines, where the two turns have just their words.
  expect(await read('rows.xlsx', xlsxOf(rows))).toEqual({
    format: 'xlsx',
    link: 'https://a.b/c?d',
    lines: ['untimed', '0-1 Ana: Hi', '1-2 Bo: Ho'],
  })
})

test.each([
  ['a.vtt', ' WEBVTT', 'a WebVTT transcript. Line 1: a WebVTT file starts with WEBVTT.'],
  ['a.vtt', 'WEBVTT\n\nNOTE x', 'a WebVTT transcript. It has no cues.'],
  [
    'a.vtt',
    'WEBVTT\n\na\nb\n00:01.000 --> 00:02.000',
    'Line 3: a cue needs a time line like 00:00:01.000 --> 00:00:04.000.',
  ],
  [
    'a.vtt',
    'WEBVTT\n\na\n00:03.000 --> 00:02.000',
    'Line 4: the cue ends (00:02.000) before it starts (00:03.000).',
  ],
  [
    'a.srt',
    '12\n\n00:00:01,000 --> 00:00:02,000\nHi',
    'an SRT subtitle file. Line 2: expected a time line like 00:00:01,000 --> 00:00:04,000.',
  ],
  ['a.srt', '\n', 'an SRT subtitle file. It has no subtitles.'],
  ['a.srt', '00:00:01,000 --> soon\nHi', 'Line 1: “soon” is not a time like 00:01:02.500.'],
  [
    'a.txt',
    'Hi\n00:00:61 there',
    'a text transcript. Line 2: “00:00:61” is not a time like 00:01:02.500.',
  ],
  ['a.txt', ' \n', 'There is no transcript text in it.'],
  [
    'a.csv',
    'Timestamp,Message\n1,Hi',
    'a transcript table. Row 1: a transcript table needs a text column',
  ],
  [
    'a.xlsx',
    'Text',
    'an Excel transcript. It is not a readable Excel workbook: This is not a ZIP archive.',
  ],
  [
    'a.docx',
    'Text',
    'a Word transcript. It is not a Word document (.docx): This is not a ZIP archive. Save',
  ],
])('%s %j is refused with its reason', async (name, content, message) => {
  // `toThrow` with a string asks whether the message contains it, which is why the rows can give a
  // part. `rejects` waits for the promise and unwraps its error; without the `await` the test
  // could end before the comparison.
  await expect(read(name, content)).rejects.toThrow(message)
  // Reads once more, since the string form checks one piece per call. This half has the same shape
  // for all rows: it shows that the reason was wrapped by `parseTranscriptFile` and names the
  // file. An error of another type would have come through without this beginning.
  await expect(read(name, content)).rejects.toThrow(`Can't read ${name} as `)
})

// Covers the refusal that comes before a reader is chosen. It is thrown outside the try in
// `parseTranscriptFile`, so its message stands alone, without the `Can't read` that the cases
// above begin with.
test('a file of another kind is refused', async () => {
  // No such file is needed: the format is told by the path before `readFile` is called, so the
  // result is this refusal and not an error about a file that doesn't exist. `read` is passed over
  // here, as it would first write one into the folder.
  await expect(readTranscriptFile('/x/photo.jpg')).rejects.toThrow(
    'photo.jpg is not a transcript this app reads',
  )
})

// Guards against steps that hold for a page and fail for a very long recording, such as spreading
// a list into the arguments of a call, which can exceed the stack at this size.
test('a transcript of many lines', () => {
  // Two turns of 8 and 7 characters, repeated, come to 1.2 million characters in 160,000 lines.
  // The text ends with a line break, which must not add a turn.
  const text = 'Ana: Hi\nBo: Ho\n'.repeat(80_000)
  // Counts instead of comparing, as a difference between lists of this length would be unreadable.
  // Two turns for each of 80,000 repetitions make 160,000, so the number shows that no line was
  // merged with its neighbour or dropped.
  expect(parseTranscriptText(text, 'txt').segments).toHaveLength(160_000)
})

/**
 * Words that look like signs of a format and must come out as written: a dash as before a list
 * entry, angle brackets as around tags, a bare number as above a subtitle, a time in brackets, an
 * ampersand. The test compares the full text of a turn, so a reader that strips one of them fails.
 * An entry added here should have single blanks between its words, as the parser may tidy wider
 * ones.
 */
const SAID = ['Well yes', '-5 degrees', 'I <3 it', 'a < b > c', '12', '(18:15 all laugh)', 'R & D']
/**
 * Times that belong to the words: alone, with a full stop or `pm` behind them, at the start, at
 * the end, and as a span like those of some layouts. As minutes and seconds 18:15 is 1095, close
 * to 1100, where the sixth turn starts if the pause is 220. So neither place nor size alone sets
 * them apart from the times of turns.
 */
const SAID_TIMES = [
  '18:30',
  '18:30.',
  '18:30pm',
  'Around 18:15',
  '18:15 is fine',
  'From 18:15 - 19:00',
  'We always eat with the children at 18:15',
]
/**
 * Names for the second speaker, from plain to hard: one word, brackets, a comma, a number sign,
 * five words. The order matters, because the test takes the first two alone for some layouts. A
 * hard name moved to the front would reach those layouts as well.
 */
const NAMES = ['Ben', 'Ben Ray (Guest)', 'Ray, Ben', 'Participant #3', 'Ana María del Mar Ruiz']
/**
 * What stands above the first turn. The empty string is in there twice, so two of the seven
 * entries put nothing above. The others hold a time, some behind a word or a colon, and must
 * neither join the first turn nor split into several segments. The test puts the entry into a
 * regular expression as it is, so a new one with signs such as a question mark or a bracket would
 * need escaping.
 */
const ABOVE = [
  '',
  '',
  'Duration 45:12',
  'Duration: 45:12',
  'Recorded at 14:05',
  '14:05, at home',
  '9:30–10:15, at home',
]

/**
 * Writes seconds as `00:MM:SS`: 1100 becomes `00:18:20`. The hour is fixed, so the argument must
 * stay below 3600; the largest here is 2605, for the end of the last turn, which gives `00:43:25`.
 * Fractions are left to the layouts, which add `.500` or `,500` themselves.
 */
const at = (seconds: number) =>
  `00:${String(Math.floor(seconds / 60)).padStart(2, '0')}:${String(seconds % 60).padStart(2, '0')}`
/**
 * Writes one turn in one layout. The times come as finished text and the words as a list of parts,
 * so the layout decides whether the parts stand on lines of their own or on one. It must use each
 * part, in order, and the name as given, or the expected words can't match. A layout without times
 * ignores the first two arguments.
 */
type Write = (start: string, end: string, name: string, said: string[]) => string

// Pairs a title with the function for its layout. The test reads the title, too: a pattern on it
// decides which names are tried, so rewording one can change the input. The times in the titles
// are examples; the real spans take five seconds. Layouts with the time, name and words on one
// line join the parts with blanks. The others break them onto lines, where a part like `18:30` can
// stand alone just as the time of a turn would.
test.each<[string, Write]>([
  ['Ana: words', (_, _end, name, said) => `${name}: ${said.join('\n')}`],
  ['Ana: above her words', (_, _end, name, said) => `${name}:\n${said.join('\n')}`],
  ['Ana 0:05 above her words', (start, _, name, said) => `${name} ${start}\n${said.join('\n')}`],
  ['0:05 above Ana: words', (start, _, name, said) => `${start}\n${name}: ${said.join('\n')}`],
  ['[0:05] Ana: words', (start, _, name, said) => `[${start}] ${name}: ${said.join(' ')}`],
  [
    '[0:05 --> 0:07] Ana: words',
    (...[start, end, name, said]) => `[${start}.500 --> ${end}.500] ${name}: ${said.join(' ')}`,
  ],
  [
    '0:05 - 0:07 Ana: words',
    (...[start, end, name, said]) => `${start}.500 - ${end}.500 ${name}: ${said.join(' ')}`,
  ],
  [
    'Ana [0:05 - 0:07]: words',
    (...[start, end, name, said]) => `${name} [${start} - ${end}]: ${said.join(' ')}`,
  ],
  [
    'subtitles',
    (...[start, end, name, said]) => `${start},500 --> ${end},500\n${name}: ${said.join('\n')}`,
  ],
])('each word stands at whoever said it, written as “%s”', (name, write) => {
  // Made anew for each layout and with a fixed argument, so the draws of one layout don't depend
  // on those of another, and a layout that fails can be run alone. Adding or moving a draw below
  // shifts those that follow it and so changes the texts that are tried.
  const random = new Random(1)
  // A thousand texts for each of nine layouts. The choices multiply: pause, guest, number of
  // turns, words, the line above and the gap between turns. A rule that fails on a rare meeting of
  // these, say a turn of a bare time right below a line that holds another, can be found here
  // where a picked case would miss it.
  for (let run = 0; run < 1000; run++) {
    // What is said then is said at about that time, too.
    const pause = random.pick([20, 220])
    // Looks at the layout's title, not at a speaker: `name` is still the parameter of the test
    // here. `Ana 0:05 above her words` and `Ana [0:05 - 0:07]: words` match and get all five
    // names, since there a time right behind the name marks its end. The others keep to the first
    // two, as a comma or a long name before a mere colon is harder to tell from words.
    const guest = random.pick(/^Ana (?:0|\[)/.test(name) ? NAMES : NAMES.slice(0, 2))
    // Even turns are Ana's and odd ones the guest's, so neighbours differ and none of these can be
    // joined for having the same speaker. There are at least four turns, so both names occur twice
    // or more and neither has to be recognised from a single turn.
    const turns = Array.from({ length: 4 + random.below(6) }, (_, index) => {
      // Plain words at both ends and two drawn parts between. The second drawn part comes from
      // either list, so longer turns hold said times as well. In layouts with line breaks the
      // first and the last line of such a turn are therefore plain, and the odd ones stand in the
      // middle of an answer.
      const whole = [
        'Yes',
        random.pick(SAID),
        random.pick(random.below(2) ? SAID : SAID_TIMES),
        'so',
      ]
      // When `below(4)` gives 0, the turn is nothing but a said time. Then `Ana: 18:30` or, in the
      // layout with the name above, `18:30` alone on its line has no plain word beside it. It must
      // still be kept as what Ana said and not begin a new turn.
      const said = random.below(4) ? whole : [random.pick(SAID_TIMES)]
      // With a pause of 20 the turns start at 0, 20, 40, and with 220 at 0, 220, 440. The first
      // start is thus `00:00:00`, a real time whose value is 0, which a check for truthiness in
      // the parser would mistake for none.
      return { name: index % 2 ? guest : 'Ana', start: index * pause, said }
    })
    // Adds two turns in a row by one speaker with the same word, which must stay two: neither
    // joined for the equal name nor dropped as a repetition. They start at 2500 and 2600, behind
    // the turns above, where index 8 and a pause of 220 give 1760, so the times keep rising to the
    // end.
    turns.push(
      { name: 'Eva', start: 2500, said: ['Bye'] },
      { name: 'Eva', start: 2600, said: ['Bye'] },
    )
    // An empty pick still takes part in the join below, so such a text begins with one or two
    // empty lines before its first turn. Those must not make a segment of their own.
    const above = random.pick(ABOVE)
    // The inner `name` is the speaker and hides the layout's title. Both times are formatted here,
    // five seconds apart, so with a pause of 20 there is a gap behind each turn: `00:00:20` to
    // `00:00:25`, then `00:00:40`.
    const lines = turns.map(({ name, start, said }) => write(at(start), at(start + 5), name, said))
    // One separator is drawn for the whole text and used between turns as well as below the line
    // above them. With a single line break nothing but the layout shows where a turn begins. With
    // an empty line the turns stand apart, while the breaks inside a turn stay single.
    const text = [above, ...lines].join(random.pick(['\n', '\n\n']))
    // Reads as `txt` for every layout, the one called subtitles included, so that one goes through
    // the text parser and not the reader for `.srt`. The starts and ends in the result aren't
    // compared; this test is about who said what.
    const read = parseTranscriptText(text, 'txt').segments
    // A segment without a speaker begins with a bare colon and a blank, so it can't pass for a
    // turn with the same words and a name. The pattern for the line above relies on this form.
    const heard = read.map(({ speaker, text }) => `${speaker ?? ''}: ${text}`)
    // The parts are joined by one blank whether the layout broke them into lines or not. The
    // parser is thus expected to turn line breaks inside a turn into blanks and to leave the words
    // themselves as they were.
    const expected = turns.map(({ name, said }) => `${name}: ${said.join(' ')}`)
    // If something stands above, it must make up exactly one segment. Cutting that one off and
    // comparing the rest in full catches a turn too many, one too few and words that slipped to a
    // neighbour. The text is handed over as the message, because the drawn input can't be seen
    // otherwise.
    expect(heard.slice(above ? 1 : 0), text).toEqual(expected)
    // Accepts two readings of the line above: without a speaker, as `: Duration: 45:12`, or with
    // `Duration` as the one who says `45:12`, which prints without the leading colon. The anchors
    // forbid anything more, so words of the first turn can't hide in this segment.
    if (above) expect(heard[0]).toMatch(new RegExp(`^(?:: )?${above}$`))
  }
})

// Forms of a time that the layouts above leave out, each as one sample turn. `01` marks the
// seconds and `Ana` the speaker; the test replaces the first of each, so a sample must have no
// other `01` before its seconds and no other `Ana` before the name. The `12` behind the seconds in
// the third one stays as it is and must not count towards the start, which is expected as 1.
test.each([
  '<0:01> Ana: A',
  '0m01s Ana: A',
  'TC 00:00:01:12 Ana: A',
  "0:01' Ana: A",
  'Ana (min. 0:01): A',
  'Ana @ 0:01: A',
  'Ana kl. 0:01: A',
  'Ana um 0:01 Uhr: A',
  '* [0:01] Ana: A',
])('a time as in “%s”', async (line) => {
  // Four seconds with gaps of 2, 1 and 2, so starts that were counted instead of read would not
  // match. `at` is the index here and hides the function of that name.
  const lines = [1, 3, 4, 6].map((second, at) => {
    // For 3 the sample `0m01s Ana: A` becomes `0m03s Ana: A`. The 0 in front keeps two digits, so
    // the seconds listed have to stay below 10. `replace` with a string changes the first match
    // alone.
    const turn = line.replace('01', `0${second}`)
    // Every second line goes to Bo, so two names come twice each and the speakers alternate.
    // Without the change one person would say all four lines, and a mix-up of speakers could not
    // be seen.
    return at % 2 ? turn.replace('Ana', 'Bo') : turn
  })
  // The four lines are read as one text with single breaks between them, so no empty line helps to
  // separate the turns. A lone line would also give the parser no second one with which to compare
  // its form.
  const { segments } = parseTranscriptText(lines.join('\n'), 'txt')
  // Speaker and text show whatever is left of the signs around a time: if `kl.`, `Uhr` or a stroke
  // stayed, the name or the words would differ from `Ana` and `A`. There is no fallback for an
  // absent speaker, which would print as `undefined` and fail. Ends are not compared.
  expect(segments.map(({ start, speaker, text }) => `${start} ${speaker}: ${text}`)).toEqual([
    ...['1 Ana: A', '3 Bo: A', '4 Ana: A', '6 Bo: A'],
  ])
})
