/** So much of a line is looked at on either side: a web page may be a single one. */
const REACH = 400

/** Where a sentence begins: not behind "Mr." or "e.g.", which belong to the name that follows. */
const BEGINS = /(?<=(?:[!?…]|\p{L}{5}\.)["'”’»)\]*_]?)\s+/gu
const ENDS = /[.!?…]["'”’»)\]*_]?(?=\s)/u
const ENDED = /[.!?…]["'”’»)\]*_]*$/
const WORD = /[\p{L}\p{N}]+/gu

export interface Sentence {
  before: string
  after: string
}

/** What stands around a part of a line, in the same sentence. */
export function sentenceAround(line: string, start: number, end: number): Sentence {
  const before = line.slice(Math.max(0, start - REACH), start)
  const after = line.slice(end, end + REACH)
  const begins = [...before.matchAll(BEGINS)].at(-1)
  const ends = ENDS.exec(after)
  return {
    before: before.slice(begins ? begins.index + begins[0].length : 0),
    after: after.slice(0, ends ? ends.index + ends[0].length : undefined),
  }
}

/** Headings, cells and fields don't tell who is meant: the same text may mean somebody elsewhere. */
export const isWholeSentence = (sentence: string): boolean =>
  ENDED.test(sentence) && (sentence.match(WORD)?.length ?? 0) > 2
