/** What ends a sentence wherever it stands, in any script, for building larger expressions. */
export const ENDS = '?!…。？！؟۔।։።'
/** The same with the full stop, which shortens words, too. */
export const STOPS = `.${ENDS}`
