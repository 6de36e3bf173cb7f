import { board, form, invites, people, sheet, welcome } from './screens.js'

/**
 * What is said in the sample's recordings, interviewer first and then in turn, with the screen
 * that the interviewee shares meanwhile. The software and the people are invented.
 */
export const interviews = [
  {
    slug: 'office-manager',
    voice: { name: 'slt', pitch: 1.04, tempo: 0.98 },
    person: { skin: '#e7b894', hair: '#c98f4a', style: 'bob', top: '#5d7f73', room: '#dfe4da' },
    lines: [
      [
        'Thanks for making the time. You set up Hearthboard for your office in March. Where did you start?',
        welcome,
      ],
      [
        'With the welcome page. It said fifteen minutes, so I did it between two meetings, with a cup of coffee.',
        welcome,
      ],
      ['And how far did you get in those fifteen minutes?', form('provider')],
      [
        "To the third step. It asked me to connect single sign-on, and I don't know what that is. I wrote to the company that looks after our computers and closed the window. They answered four days later.",
        form('provider'),
      ],
      ['When you came back to it, did you invite your colleagues?', board('rooms')],
      [
        'Not yet. There was nothing in it. I wanted the rooms and the holiday calendar in there first, so that people would see something useful the first time they looked.',
        board('rooms'),
      ],
      ['What would have helped you to ask them in sooner?', invites('all')],
      [
        'If I could invite just one person. A sort of rehearsal. Let Karin break things with me before the other eleven get an email.',
        invites('one'),
      ],
      ['Has everyone joined by now?', people(9, 12)],
      ['Nine of twelve. It took five weeks, and most of that was waiting.', people(9, 12)],
    ],
  },
  {
    slug: 'it-admin',
    voice: { name: 'awb', pitch: 0.97, tempo: 1 },
    person: { skin: '#c68e64', hair: '#2f2722', style: 'short', top: '#34506e', room: '#d8dee6' },
    lines: [
      [
        'You look after two hundred accounts. What happened on your first day with Hearthboard?',
        form('certificate'),
      ],
      [
        'Single sign-on came before anything else, and it wanted a certificate that only our security team can issue. So my first session ended after ten minutes, with a ticket to another department.',
        form('certificate'),
      ],
      ['How did it get moving again?', board('closing')],
      [
        'A colleague in finance had used Hearthboard at her last job. She sat down next to me and said, skip that, start with one project. We had a working space before lunch.',
        board('closing'),
      ],
      ['And the rest of the company?', invites('teams')],
      [
        'I let her decide. She knew which teams would forgive an empty page and which would never come back. We invited finance first, and everybody else two weeks later.',
        invites('teams'),
      ],
      ['If you had to do it again tomorrow?', people(187, 204)],
      [
        "I'd ask on the first morning who has used it before. That question saved me more time than the manual.",
        people(187, 204),
      ],
    ],
  },
  {
    slug: 'team-lead',
    voice: { name: 'slt', pitch: 0.84, tempo: 1.03 },
    person: { skin: '#8d5b3f', hair: '#241a17', style: 'bun', top: '#a9604f', room: '#e9ddd0' },
    lines: [
      [
        'Your team is eight people. Did single sign-on come up when you set things up?',
        form('skip'),
      ],
      [
        "It did, and I pressed skip. There's a small grey link under the button. We sign in with a password, and nobody has complained.",
        form('skip'),
      ],
      ['So what held you up?', board('half')],
      [
        "Me, honestly. I kept tidying. I didn't want them to see half a board, so I put off the invitations for three weeks. By then they'd made their own list in a spreadsheet.",
        board('half'),
      ],
      ['What changed after those three weeks?', board('friday')],
      [
        "Tom came back from leave. He'd used it before, and he said nobody needs it finished, they need one thing that's due on Friday. We invited everyone that afternoon.",
        board('friday'),
      ],
      ['And the spreadsheet?', sheet],
      ['Still there. But nobody has opened it since June.', sheet],
    ],
  },
]
