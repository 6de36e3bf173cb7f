/** What a sample is known to hold beyond its `.expected` file; only what is given is compared. */
export interface Known {
  /** How many lines a transcript has. */
  lines?: number
  /**
   * Each speaker once, in the order of their first line, with null for lines that name nobody. The
   * whole list is compared: if Alice, Bob and Alice speak, it is Alice, Bob, and a third name in
   * the file would count as a difference.
   */
  speakers?: (string | null)[]
  /** Where the first lines start, in seconds. */
  starts?: number[]
  /**
   * Compared with the flag of the same name that the transcript parser returns. False demands
   * false, while leaving it out checks nothing.
   */
  timed?: boolean
  /** The first row of a table. */
  header?: string[]
  /** Rows below it. */
  rows?: number
  /** Something the text says. */
  says?: string[]
  /** It can't be read, and the message says why. */
  refused?: string
}

/**
 * Pieces that have to occur word for word in the Markdown of the everyday page and its Word
 * versions. The first begins inside bold text, hence the two asterisks. A merged cell keeps its
 * text in its first place and leaves the others blank: Both spans two columns, so its row reads
 * Both, blank, 2.
 */
const everydayText = [
  'Müller** & Söhne.',
  '☐ not done ☑ done',
  '| Item | Rating |  |\n| --- | --- | --- |\n|  | Good | Bad |\n| Both |  | 2 |',
]

/**
 * The key is the file name with its ending but without its folder, so files of the same name in
 * two folders would share one entry. A file without an entry is still read, and fails if its
 * reader throws or its expected file differs. Where refused is given, reading has to throw a
 * message that contains those words, and the other facts are not looked at.
 */
export const known: Record<string, Known> = {
  'teams.vtt': { lines: 4, speakers: ['Alice Chen', 'Bob Ferreira'] },
  'zoom.vtt': { lines: 3, speakers: ['Priya Raman', 'Tom Ableton'] },
  'otter.txt': { starts: [1, 9], lines: 2, speakers: ['Alice Chen', 'Bob Ferreira'] },
  'bracketed.txt': { starts: [1, 4, 8], speakers: ['Alice', 'Bob'] },
  'youtube-auto.vtt': { starts: [0, 4.4, 6.88], speakers: [null] },
  'teams-cue-ids.vtt': { lines: 13, speakers: ['Speaker A', null, 'Speaker B'] },
  'interview-voices.vtt': { lines: 13, speakers: ['Roger Bingham', 'Neil deGrasse Tyson'] },
  'podcast.srt': { lines: 222, speakers: ['Travis', 'Sarah', 'Gilon'] },
  'bom.vtt': { lines: 4, starts: [0.5] },
  'missing-time.srt': { refused: 'Line 6: expected a time line' },
  'podcast-interview.md': {
    timed: true,
    starts: [1, 7],
    speakers: ['Shinobi', 'Christian Decker'],
  },
  'call-centre.docx': { timed: true, starts: [0.4, 6.31, 7.94], speakers: ['Agent', 'Customer'] },
  'teams-old.docx': { lines: 2, starts: [0, 3.27], speakers: ['Some Body', 'James Bond'] },

  'checkboxes.docx': { says: ['☒ Orange juice ☐ Tea', '☐ Documentation of the task'] },
  'podcast-transcript.html': { says: ['Travis: 0:00', 'Gilon: 3:39'] },
  'survey-report.html': { says: ['## Insights', '- Documentation is highly valued'] },
  'questionnaire.pdf': { says: ['# Jupyter Education Survey', 'Less than 10'] },
  'interview.pdf': { says: ['# Interview', 'Participant: Yes, we have used PDP and ICE plots.'] },
  'password.pdf': { refused: 'It is password-protected' },
  'no-text.pdf': { refused: 'has no text in it (it may be a scan' },

  'bom.csv': { header: ['A', 'B', 'C'] },
  'people-semicolon.csv': { rows: 5 },
  'qualtrics.csv': { rows: 3 },
  'steak-risk-survey.csv': { rows: 551 },
  'types.xlsx': { header: ['blank', 'boolean', 'date', 'numeric', 'text'] },
  'absolute-paths.xlsx': { rows: 4 },
  'findings.xlsx': { rows: 36 },
  'password.xlsx': { refused: 'It is protected by a password' },

  // Made by `everyday-files.js`.
  'everyday.html': { says: everydayText },
  'everyday.docx': { says: everydayText },
  'everyday-again.docx': { says: everydayText },
  'everyday.pdf': { says: ['5-10 minutes, Müller & Söhne.', 'well be the case in your country'] },
  'everyday-printed.pdf': { says: ['minutes, Müller & Söhne.', '☐ not done ☑ done'] },
  'everyday.xlsx': { header: ['ID', 'How often, if ever, do you call?', 'Größe'], rows: 2 },
  'everyday.csv': { header: ['ID', 'How often, if ever, do you call?', 'Größe'], rows: 2 },

  'jfk.wav': { says: ['audio of 11 s with sound'] },
  'counting.m4a': { says: ['audio of 6.44 s with sound'] },
  'reading.mp4': { says: ['video of 9.99 s with sound'] },
  'rabbit.webm': { says: ['video of 7.8 s with sound'] },
  'audio-only.webm': { says: ['audio of 1.51 s with sound'] },
}
