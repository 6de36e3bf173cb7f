/** Stands for a letter that nobody can tell. */
export const UNREADABLE = '\ufffd'

/**
 * A letter that its font doesn't tell is this and its number there: until a line's signs are in their order, it matters
 * whether two are the same.
 */
export const UNTOLD = 0xf0000
/** Or what TeX calls one that its font lacks. */
const UNTOLD_SIGNS = /[\u{f0000}-\u{fffff}\uffff]/gu

export const withUnreadable = (text: string): string => text.replace(UNTOLD_SIGNS, UNREADABLE)
