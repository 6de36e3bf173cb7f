/** The types of a channel; at run time only its kind matters. */
export interface Request<Args extends unknown[], Result> {
  kind: 'request'
  /** Never set: it carries the types. */
  types?: { args: Args; result: Result }
}
export interface OneWay<Args extends unknown[]> {
  kind: 'one-way'
  types?: { args: Args }
}
export interface Push<Args extends unknown[]> {
  kind: 'push'
  types?: { args: Args }
}

/** The page asks, the main process answers or fails. */
export const request = <Args extends unknown[], Result>(): Request<Args, Result> => ({
  kind: 'request',
})
/** The page tells, in order; there is no answer. */
export const oneWay = <Args extends unknown[]>(): OneWay<Args> => ({ kind: 'one-way' })
/** The main process tells the page; dropped while there is no window. */
export const pushChannel = <Args extends unknown[]>(): Push<Args> => ({ kind: 'push' })
