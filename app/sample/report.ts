/*
 * Puts the report together as Markdown: front matter, then slides with a rule between them.
 * Findings and Notes come in as lists and are cited by number, so the text holds only while their
 * order does.
 */
import { SAMPLE_STUDY } from './content'

/**
 * Several records share one pair of brackets: SETUP and INVITE give [[rq-setup, rq-invite]].
 */
const cite = (...records: { id: string }[]): string =>
  `[[${records.map(({ id }) => id).join(', ')}]]`

/**
 * Shaped like records so that cite takes them; the ids are those in the plan.
 */
const SETUP = { id: 'rq-setup' }
const INVITE = { id: 'rq-invite' }

/** The sample's report, a deck that cites what was found. */
export function report(findings: { id: string }[], notes: { id: string }[]): string {
  // The slides count from 1, the lists from 0: finding(3) is findings[2], and note(8) is notes[7].
  const finding = (n: number) => cite(findings[n - 1]!)
  const note = (n: number) => cite(notes[n - 1]!)
  const slides = [
    [
      '# What we wanted to know',
      cite(SETUP, INVITE),
      'In three interviews, people who set Hearthboard up for their company went through it with us once more.',
    ],
    [cite(SETUP)],
    [
      '## Single sign-on ends the first session',
      `Admins stopped there and were back days later ${finding(1)}.`,
      note(1),
      note(4),
    ],
    ['## Somebody who knows the software unblocks setup', finding(3), note(5)],
    [cite(INVITE)],
    [
      '## The team waits for a finished workspace',
      `Admins tidy alone while the team settles into something else ${finding(2)}.`,
      note(8),
    ],
    [
      '## What we recommend',
      [
        '- Let people past single sign-on, and remind them of it a week later',
        '- Offer to invite one colleague first, as a rehearsal',
        '- Ask on the first page who has used Hearthboard before',
      ].join('\n'),
    ],
  ]
  const front = [
    `title: ${SAMPLE_STUDY}`,
    'subtitle: A sample onboarding readout',
    'form: deck',
    `date: ${new Date().toISOString().slice(0, 10)}`,
  ]
  // Without the blank line before it, Markdown would read --- as the underline of a heading.
  const body = slides.map((parts) => parts.join('\n\n')).join('\n\n---\n\n')
  return `---\n${front.join('\n')}\n---\n\n${body}\n`
}
