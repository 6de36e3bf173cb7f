/** Ids that people read in files; the help texts complete "An id is …". */

const helpFor = (prefix: string) =>
  `${prefix} followed by 10 lowercase letters or digits, e.g. \`${prefix}k3v9x2m4qa\``

export const NOTE_ID = /^note-[0-9a-z]{10}$/
export const NOTE_ID_HELP = helpFor('note-')

export const FINDING_ID = /^f-[0-9a-z]{10}$/
export const FINDING_ID_HELP = helpFor('f-')

export const INSIGHT_ID = /^ins-[0-9a-z]{10}$/
export const INSIGHT_ID_HELP = helpFor('ins-')

/** Codes and general tags may have speaking ids: `code-sentiment-pain-point`. */
export const CODE_ID = /^code-[a-z0-9]+(?:-[a-z0-9]+)*$/
export const CODE_ID_HELP = helpFor('code-')
export const DIMENSION_ID = /^dim-[a-z0-9]+(?:-[a-z0-9]+)*$/

/** Participants had ids of their own once; old Findings still list them. */
export const OLD_PARTICIPANT_ID = /^P\d+$/
