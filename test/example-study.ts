/** The Studies that the skills' worked examples belong to, without what those examples write. */
export const exampleStudy: Record<string, string> = {
  'studies/sso-setup/study.yaml': 'id: study-n6b2x9k4wd\nname: Single sign-on setup\n',
  ...session('sso-setup/sessions/security-lead', 'S01', [
    ['note-6f1t8b5rjx', 'Saved was enough for me. I see every sign-in in the log.'],
  ]),
  ...session('sso-setup/sessions/founder', 'S02', [
    ['note-c7p3m1z8vh', 'Then it wanted a certificate, and that’s where I left it.'],
  ]),
  ...session('sso-setup/sessions/it-admin', 'S03'),
  ...session('sso-setup/sessions/office-manager', 'S06', [
    ['note-t9w4b2n6hs', 'I had a colleague try, because saved could mean anything.'],
    ['note-r4k8v1m6xd', 'The certificate was made by our agency. I couldn’t have.'],
    ['note-w1b5j9f3zs', 'The pictures beside the form got me through.'],
  ]),
  ...session('sso-setup/sessions/school-admin', 'S07', [
    [
      'note-h5q8w2d7tn',
      'It said saved, so I told everybody that single sign-on was on. On Monday nobody got in.',
    ],
  ]),
  'studies/sso-setup/synthesis/findings/f-5x7c2m8ktn.md': `---
id: f-5x7c2m8ktn
evidence:
  - { type: transcript-note, v: 1, id: note-c7p3m1z8vh, role: supports }
  - { type: transcript-note, v: 1, id: note-r4k8v1m6xd, role: supports }
source: manual
---

# Without a specialist, the certificate holds admins up
`,
  'studies/sso-setup/surveys/admin-survey/dataset.yaml': 'id: ds-6m2x9p4hva\nname: Admin survey\n',
  'studies/sso-setup/surveys/admin-survey/schema.yaml':
    'variables:\n  - id: var-h5t8k2c7qn\n    name: progress\n    question: How far did you get?\n    type: single\n  - id: var-c2w7n4x9ba\n    name: company_size\n    question: How many people work there?\n    type: ordinal\n    values: [Up to 50, More]\n',
  'studies/sso-setup/surveys/admin-survey/data.csv':
    'respondent,progress,company_size\nR0001,I saved it,Up to 50\nR0002,Everybody signs in with it,More\nR0003,,More\n',
  'studies/sso-setup/analyses/last-step/analysis.yaml': `id: an-j4w7d1r9fz
outputs:
  - { id: qr-2b7f5j8sdk, name: in-use, kind: value, title: Setups in use, files: [outputs/in-use.json] }
  - { id: qr-9m4d6h2vxt, name: last-step, kind: table, title: The last step that admins reached, files: [outputs/last-step.csv] }
`,
  'studies/sso-setup/analyses/last-step/outputs/in-use.json': '{"value":0.53,"format":"percent"}\n',
  'studies/sso-setup/analyses/last-step/outputs/last-step.csv':
    '"Step","Share"\n"Opened the setup",0.31\n',

  'studies/booking-payment/study.yaml': 'id: study-v1f5q8s3jt\nname: Paying for a booking\n',
  'studies/booking-payment/plan/plan.md':
    '## Research questions\n\n- When do travellers trust that a booking is paid?\n',
  ...session('booking-payment/sessions/traveller', 'S04'),
  'studies/booking-payment/sources/diary-second-week/source.yaml':
    'id: src-9g5x1n3ltz\ntitle: Diary, second week\nkind: diary-entry\ndate: 2026-09-08\n',
  'studies/booking-payment/sources/diary-second-week/source.md':
    'Paid for the room on Tuesday, from my phone.\n\nThe page just went white, so I went back and paid for the room again.\n',
  'studies/booking-interviews-2023/plan/plan.md':
    '## Research questions\n\n- What makes travellers pay late?\n',

  'insights/views/readout.yaml': 'name: Readout\ngroupBy: status\n',
}

/**
 * Gives the files of one session as path → text, to be spread into exampleStudy. As a function
 * declaration it is hoisted, so the constant above can call it while the module loads. Each call
 * needs a path of its own, since a later spread replaces equal keys. Some ids of notes are used
 * elsewhere too: the Finding cites note-c7p3m1z8vh of S02 and note-r4k8v1m6xd of S06 as evidence,
 * so a changed id must change there as well.
 */
function session(path: string, id: string, notes: [id: string, quote: string][] = []) {
  const folder = `studies/${path}`
  // Each entry ends with a line break and is indented to lie in the list under its notes key, so
  // they can be joined with nothing between. The quote is written without quotation marks: a text
  // with a colon and a space, or a space and #, would no longer be read as plain text. The anchor
  // is the same for all notes and isn't worked out from the quote.
  const entries = notes.map(
    ([note, quote]) =>
      `  - id: ${note}\n    anchor: { kind: transcript, start: 1, end: 5 }\n    quote: ${quote}\n`,
  )
  // S03 and S04 have no notes: the condition gives false, whose spread adds nothing, so they get
  // three files, while S06 gets a fourth with three entries. The recording that session.yaml names
  // is there as an empty file. Its stated 2700 seconds leave room for the one segment, which ends
  // at 762.8 and is the same in every session.
  return {
    [`${folder}/session.yaml`]: `id: ${id}\nname: Interview ${id}\nrecording: { file: recording.mp4, duration: 2700 }\nattributes: { segment: SMB }\n`,
    [`${folder}/recording.mp4`]: '',
    [`${folder}/transcript.yaml`]:
      'segments:\n  - start: 754.2\n    end: 762.8\n    speaker: Speaker 2\n    text: I logged out and in again, just to see whether single sign-on worked.\n',
    ...(notes.length > 0 && { [`${folder}/notes.yaml`]: `notes:\n${entries.join('')}` }),
  }
}
