/** Stands around what is bold where a paragraph begins, and around a heading. Nobody writes that. */
export const MARKS = { bold: '\ue002', heading: '\ue003' }

export const ANY_MARK = new RegExp(`[${MARKS.bold}${MARKS.heading}]`, 'g')

export const withoutMarks = (text: string): string => text.replace(ANY_MARK, '')
