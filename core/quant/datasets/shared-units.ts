import { isNumber } from './numbers'

/** `62 Personen`, `30 € a month`, `30人`: a number, and the words behind it */
const COUNTED = /^(-?\d(?:[\d.,'’ \u00a0\u202f]*\d)?)([ \u00a0\u202f]?)([^\s\d.,:;/-][^\d]{0,24})$/u

/** What stands behind a number without a blank is mostly a part of its name: `5th`, `12b` */
const MAY_TOUCH = /^(?:\p{L}{4}|[\p{Script=Han}\p{Script=Hangul}\p{Script=Thai}\p{Script=Kana}])/u

/** `9 Uhr`, `5 th`, `12号`, and `90k`, which is far more than 90 */
const COUNTS_NOTHING =
  /^(?:(?:uhr|o.?clock|[ap]\.? ?m|st|nd|rd|th|er|e|[èe]me|k|tsd|tys|thousand|mil+|mio|mrd|mln|bn|lakhs?|crores?|juta|ribu|rb|jt|triệu|nghìn|тыс\p{L}*|млн|тис)(?!\p{L})|[号號호층楼樓階번万萬만천千億亿억]|백만)/iu

/** Fewer different numbers may be options, or those of a few houses. */
const MANY = 12

/** `4051 Basel`: numbers of one length have a name behind them. */
const areCodes = (numbers: ReadonlySet<string>): boolean =>
  new Set([...numbers].map(({ length }) => length)).size === 1 && /^\d{4,}$/.test([...numbers][0]!)

/**
 * What stands behind so many different numbers of a column that it must be what they count, in whatever
 * language: no list of units has them all. Each as it was written, the longest first.
 */
export function sharedUnits(answers: Iterable<string>): string[] {
  const units = new Map<string, { written: Set<string>; numbers: Set<string> }>()
  for (const answer of answers) {
    if (answer.length > 50 || !/^-?\d/.test(answer) || isNumber(answer)) continue
    const [, number, blank, unit = ''] = COUNTED.exec(answer) ?? []
    if (!number || COUNTS_NOTHING.test(unit) || (!blank && !MAY_TOUCH.test(unit))) continue
    const known = units.get(unit.toLowerCase()) ?? { written: new Set(), numbers: new Set() }
    known.written.add(unit)
    known.numbers.add(number)
    units.set(unit.toLowerCase(), known)
  }
  return [...units.values()]
    .filter(({ numbers }) => numbers.size >= MANY && !areCodes(numbers))
    .flatMap(({ written }) => [...written])
    .sort((a, b) => b.length - a.length)
}

/** `62` of `62 Personen`; any other answer as it is. */
export function withoutShared(answer: string, units: readonly string[]): string {
  const unit = units.find((each) => answer.toLowerCase().endsWith(each.toLowerCase()))
  const number = unit ? answer.slice(0, -unit.length).trim() : answer
  return isNumber(number) ? number : answer
}
