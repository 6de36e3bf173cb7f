/** So much of a line is looked at on either side: a web page may be a single one. */
const REACH = 400

/** Signs that end a sentence, with the word before a full stop. */
const END = /(?:([\p{L}\p{M}\p{N}]*)\.|[!?…])["'”’»)\]*_]*(?=\s|$)/gu
const ENDED = /[.!?…]["'”’»)\]*_]*$/
const WORD = /[\p{L}\p{N}]+/gu

/** What a full stop makes shorter: the name that follows belongs to it. */
const SHORT_FORMS: ReadonlySet<string> = new Set(
  `
  mr mrs ms mx messrs dr drs prof st jr sr hon rev fr br sen rep gov gen col capt cpt lt sgt maj cmdr
  esq hr hrn frl fam dipl ing med phil mag pfr mme mmes mlle mlles mm mgr sra sres srta dna sig
  sigg dott dssa avv dhr mevr mw ir etc vs ca bzw usw evtl ggf inkl exkl zzgl vgl sog geb verh
  bspw resp incl approx dept inc ltd corp co al cf eds nr nos vol fig abb tel str ff pp jan feb apr jun
  jul aug sep sept oct okt nov dec dez
  `
    .trim()
    .split(/\s+/),
)

/** `e.g.`, `J. White`, `3. Mai` */
const isShort = (word: string): boolean =>
  /^(?:\p{L}\p{M}*|\d{1,2})$/u.test(word) || SHORT_FORMS.has(word.toLowerCase())

/** Behind the last sign of each sentence. */
const endsIn = (text: string): number[] =>
  [...text.matchAll(END)].flatMap(({ 0: { length }, 1: word, index }) =>
    word !== undefined && isShort(word) ? [] : [index + length],
  )

export interface Sentence {
  before: string
  after: string
}

/** What stands around a part of a line, in the same sentence. */
export function sentenceAround(line: string, start: number, end: number): Sentence {
  const first = Math.max(0, start - REACH)
  const ends = endsIn(line.slice(first, end + REACH)).map((at) => first + at)
  const begin = ends.findLast((at) => at <= start) ?? first
  return {
    before: line.slice(begin, start).trimStart(),
    after: line.slice(end, ends.find((at) => at > end) ?? end + REACH),
  }
}

/** Headings, cells and fields don't tell who is meant: the same text may mean somebody elsewhere. */
export const isWholeSentence = (sentence: string): boolean =>
  ENDED.test(sentence) && (sentence.match(WORD)?.length ?? 0) > 2
