/**
 * What the sample Workspace says. The interviews themselves are in `resources/sample`, and
 * `scripts/sample` makes them.
 */

export const SAMPLE_STUDY = 'Why teams stall in onboarding'

/**
 * Becomes README.md at the root of the Workspace. What it says the study holds, three interviews
 * among it, is plain text and has to be changed by hand along with the lists below.
 */
export const README = `# Quillmoor sample

This Workspace holds one small study, "${SAMPLE_STUDY}": a plan, three short interviews with their transcripts, Notes and codes, a few support tickets, the Findings that cite them, an Insight and a report. All of it is invented: the software, the companies and the people, whose pictures are drawn and whose voices come from a computer.

Change whatever you like, and delete the folder when you are done.
`

/**
 * Becomes plan/plan.md of the Study. The comments after the questions hold their ids, rq-setup and
 * rq-invite, which FINDINGS names under questions and the report cites; an id changed here has to
 * change in both. Being HTML comments, they don't show in the rendered plan.
 */
export const PLAN = `# ${SAMPLE_STUDY}: plan

> This study, the software in it and the people are invented.

Hearthboard is a shared board for small teams. Half of the companies that start a trial never get their team in, and the numbers don't say why. We ask the people who did the setting up.

## Research questions

- What stops new admins from finishing setup? <!-- rq-setup -->
- When do admins invite their team, and what makes them wait? <!-- rq-invite -->

## Method

Three remote interviews of 30 minutes with people who set Hearthboard up for their company this spring. They share their screen and go through it once more.
`

/**
 * What is added to a recording on import; the spoken lines and the file's name come from
 * sessions.json instead.
 */
export interface Interview {
  name: string
  /**
   * The role does two jobs: it is an attribute of the Session, and it replaces Participant as the
   * speaker in the transcript and the Notes.
   */
  attributes: { role: string; segment: string; market: string }
}

/**
 * The order counts twice. Each entry is paired with the recording at the same place in
 * sessions.json, and NOTES points here by number: 0 is the office manager, 1 the IT admin, 2 the
 * team lead. Moving an entry alone would put its name on another interview's recording.
 */
export const INTERVIEWS: readonly Interview[] = [
  {
    name: 'Office manager interview',
    attributes: { role: 'Office manager', segment: 'Small business', market: 'Sweden' },
  },
  {
    name: 'IT admin interview',
    attributes: { role: 'IT admin', segment: 'Mid-market', market: 'Portugal' },
  },
  {
    name: 'Team lead interview',
    attributes: { role: 'Team lead', segment: 'Small business', market: 'United Kingdom' },
  },
]

/**
 * The keys serve the sample's texts alone: buildSample creates a code from each entry, and tagIds
 * swaps the key for the id that code was given. An entry that no Note uses still becomes a code of
 * the Study.
 */
export const CODES = {
  sso: {
    name: 'Single sign-on',
    definition: 'Setting up single sign-on, skipping it, or getting stuck on it.',
  },
  invites: {
    name: 'Invite timing',
    definition: 'When the admin invites the team, and what makes them wait.',
  },
  colleague: {
    name: 'Experienced colleague',
    definition: 'Somebody who has used Hearthboard before helps with the setup.',
  },
} as const

/**
 * Ties the Notes to CODES: after a key is renamed there, a Note with the old one no longer
 * compiles. At run time tagIds would pass the unknown tag on without a word.
 */
export type SampleCode = keyof typeof CODES

/**
 * A Note before there are any ids; buildSample turns its two places into a Session and a span of
 * time.
 */
interface SampleNote {
  /** Places in the lists of interviews and of the interview's lines. */
  interview: number
  /**
   * Counted from 0, so 3 means the fourth line.
   */
  segment: number
  /**
   * Must be in the line word for word, as the sample's test looks for it there. For a ticket it is
   * the only thing that leads to the passage.
   */
  quote: string
  text: string
  /** Codes of the sample, and general tags by their ids. */
  tags: (SampleCode | `code-${string}`)[]
}

/**
 * Findings and the report refer to these by place, so a new Note belongs at the end; one put in
 * earlier would shift the references behind it. Places 0 to 2 are from the first interview, 3 to 5
 * from the second and 6 to 8 from the third, and the sample's test expects these nine.
 */
export const NOTES: readonly SampleNote[] = [
  {
    interview: 0,
    segment: 3,
    quote: "It asked me to connect single sign-on, and I don't know what that is.",
    text: 'Stops at single sign-on and hands it to somebody outside the company.',
    tags: ['sso', 'code-sentiment-pain-point'],
  },
  {
    interview: 0,
    segment: 5,
    quote: 'I wanted the rooms and the holiday calendar in there first',
    text: 'Fills the workspace alone, so that the first look is worth it.',
    tags: ['invites', 'code-sentiment-neutral'],
  },
  {
    interview: 0,
    segment: 7,
    quote: 'If I could invite just one person. A sort of rehearsal.',
    text: 'Wants to try it out with one colleague before everybody gets an email.',
    tags: ['invites', 'code-sentiment-idea'],
  },
  {
    interview: 1,
    segment: 1,
    quote: 'my first session ended after ten minutes, with a ticket to another department',
    text: 'Needs a certificate that only the security team can issue.',
    tags: ['sso', 'code-sentiment-pain-point'],
  },
  {
    interview: 1,
    segment: 3,
    quote: 'She sat down next to me and said, skip that, start with one project.',
    text: 'A colleague who knows the software gets it going in a morning.',
    tags: ['colleague', 'code-sentiment-positive'],
  },
  {
    interview: 1,
    segment: 5,
    quote: 'She knew which teams would forgive an empty page and which would never come back.',
    text: 'Leaves the order of the invitations to the colleague who knows it.',
    tags: ['colleague', 'invites'],
  },
  {
    interview: 2,
    segment: 1,
    quote: "I pressed skip. There's a small grey link under the button.",
    text: 'Goes past single sign-on without trouble, having found the way.',
    tags: ['sso', 'code-sentiment-neutral'],
  },
  {
    interview: 2,
    segment: 3,
    quote: "I didn't want them to see half a board, so I put off the invitations for three weeks.",
    text: 'Tidies for three weeks while the team makes a list of its own.',
    tags: ['invites', 'code-sentiment-pain-point'],
  },
  {
    interview: 2,
    segment: 5,
    quote: "nobody needs it finished, they need one thing that's due on Friday",
    text: 'One sentence from a colleague who has used it ends the tidying.',
    tags: ['colleague', 'code-sentiment-positive'],
  },
]

/** `resources/sample/support-tickets.md`, with Notes on its passages. */
export const TICKETS: {
  title: string
  /**
   * Looked up in the folder of clips, beside sessions.json.
   */
  file: string
  /**
   * A fixed day, unlike the date of the report, which is the day the sample is made.
   */
  date: string
  /**
   * There is no interview or line to point at: the anchor names the source with start and end 0,
   * and the quote does the rest.
   */
  notes: Omit<SampleNote, 'interview' | 'segment'>[]
} = {
  title: 'Support tickets about setup',
  file: 'support-tickets.md',
  date: '2026-04-14',
  notes: [
    {
      quote: 'I run a bakery. Who would give me one?',
      text: 'A small company has nobody to ask for a certificate.',
      tags: ['sso', 'code-sentiment-pain-point'],
    },
    {
      quote: 'Now they have all seen it empty. I only get one chance at this.',
      text: 'The first look counts so much that an early invitation feels like damage.',
      tags: ['invites', 'code-sentiment-pain-point'],
    },
  ],
}

/**
 * Nearly what createFinding takes: buildSample makes a list of the one tag and joins the two lists
 * of places into the evidence.
 */
interface SampleFinding {
  headline: string
  narrative: string
  /**
   * Passed on as it stands, without tagIds, so a key such as sso wouldn't become a code's id here.
   */
  tag: string
  /**
   * Ids from the comments in PLAN. They are plain strings, so the compiler doesn't notice one that
   * no question has.
   */
  questions: string[]
  /** Places in the list of Notes. */
  supports: number[]
  /**
   * These come after the supporting ones in the evidence; an empty list leaves support alone.
   */
  contradicts: number[]
}

/**
 * The first is the one promoted to INSIGHT, and the report cites all three by number, so their
 * order matters. The order within supports is kept as well: [1, 7, 2] cites the Note at place 7
 * second.
 */
export const FINDINGS: readonly SampleFinding[] = [
  {
    headline: 'Single sign-on ends the first setup session',
    narrative:
      "Admins came to single sign-on within minutes, couldn't finish it alone and closed the window; they were back days later. Where somebody found the small link that skips it, no time was lost.",
    tag: 'code-insight-ux-issue',
    questions: ['rq-setup'],
    supports: [0, 3],
    contradicts: [6],
  },
  {
    headline: 'Admins hold back invitations until the workspace looks finished',
    narrative:
      'Nobody wants to be judged by an empty page, so admins fill and tidy it alone. Meanwhile the team settles into something else. Inviting one colleague first would make it a rehearsal instead of a premiere.',
    tag: 'code-insight-pain-point',
    questions: ['rq-invite'],
    supports: [1, 7, 2],
    contradicts: [],
  },
  {
    headline: 'A colleague who knows Hearthboard gets the setup over the line',
    narrative:
      'Where a stalled setup got moving again, somebody who had used the software before had sat down with the admin. They said what to leave out, and they knew whom to invite first.',
    tag: 'code-insight-opportunity',
    questions: ['rq-setup', 'rq-invite'],
    supports: [4, 8, 5],
    contradicts: [],
  },
]

/**
 * Markdown for the whole Study. It cites no records, so nothing ties it to the Findings but its
 * wording, which has to be kept in step by hand.
 */
export const KEY_TAKEAWAY = `Setup doesn't stall because it is hard. It stalls where the admin waits for somebody: for whoever holds the sign-in certificate, or for their own feeling that the workspace is fit to be seen. Where a colleague had used Hearthboard before, the waiting ended the same day.

So **let people past single sign-on and bring them back to it later**, and **offer to invite one colleague before the whole team**, best of all one who knows the software already.`

/** What the first Finding becomes for the whole Workspace. */
export const INSIGHT = {
  statement: 'A setup step that needs another department ends the first visit',
  narrative:
    'People who try new software have minutes for it, not days. When a step asks for something that only a colleague elsewhere can give, the visit ends there, whatever comes after. So far this rests on single sign-on in one study; billing and permissions are worth a look.',
  tags: ['code-insight-ux-issue'],
  impact: 4,
  status: 'needs-validation',
} as const
