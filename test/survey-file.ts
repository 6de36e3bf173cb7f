import { TextDecoder } from 'node:util'
import { xlsxOf } from '../core/reading/tables/xlsx-writer'
import { Random } from '../scripts/endurance/random'
import { SURVEY_LANGUAGES, type SurveyLanguage } from './survey-languages'

const ANSWERS = 100

/** What was put into one column of a survey's file. */
export interface WrittenColumn {
  question: string
  /** As they stand in the file. */
  cells: string[]
  /** What each respondent chose; only where several could be chosen. */
  chosen?: string[][]
  /** What each number is: null for a remark, and nothing where there is no answer. */
  numbers?: (number | null | undefined)[]
  /** Its options from low to high. */
  order?: readonly string[]
  /** Holds dates, so that it isn't counted. */
  isDated?: true
  /** Mustn't come into the Workspace. */
  isPrivate?: true
  /** As they come in, where the file has the digits of another script. */
  inPlainDigits?: string[]
}

/** A survey's file as some program writes it, with what was put in. */
export interface WrittenSurvey {
  name: string
  bytes: Uint8Array
  /** Of the computer that wrote it. */
  locale: string
  columns: WrittenColumn[]
}

/** How a service or a program writes its tables. */
interface Form {
  extension: 'csv' | 'tsv' | 'xlsx'
  delimiter: (language: SurveyLanguage) => string
  encoding: (language: SurveyLanguage) => string
  /** Joins the options of one answer. */
  join: (options: readonly string[]) => string
  /** Writes the questions below a row of codes, and maybe its own ids below these. */
  codes?: 'with ids' | 'alone'
}

const UTF8_MARKED = 'utf-8 with a mark'

const FORMS: Record<string, Form> = {
  spreadsheet: {
    extension: 'csv',
    delimiter: ({ decimal }) => (decimal === ',' ? ';' : ','),
    encoding: ({ encoding }) => encoding,
    join: (options) => options.join(', '),
  },
  'web form': {
    extension: 'csv',
    delimiter: () => ',',
    encoding: () => 'utf-8',
    join: (options) => options.join(', '),
  },
  platform: {
    extension: 'csv',
    delimiter: () => ',',
    encoding: () => UTF8_MARKED,
    join: (options) => options.join(','),
    codes: 'with ids',
  },
  'lab software': {
    extension: 'csv',
    delimiter: () => ';',
    encoding: () => 'utf-8',
    join: (options) => options.join('|'),
    codes: 'alone',
  },
  workbook: {
    extension: 'xlsx',
    delimiter: () => '',
    encoding: () => '',
    join: (options) => options.map((option) => `${option};`).join(''),
  },
  tabs: {
    extension: 'tsv',
    delimiter: () => '\t',
    encoding: () => 'utf-16le',
    join: (options) => options.join('|'),
  },
}

/** Another one for each seed; the same for the same. */
export function writeSurvey(seed: number): WrittenSurvey {
  const random = new Random(seed)
  const language = random.pick(SURVEY_LANGUAGES)
  const name = random.pick(Object.keys(FORMS))
  const form = FORMS[name]!
  const columns = columnsOf(random, language, form)
  // A workbook holds `20.00` as the number 20.
  if (form.extension === 'xlsx')
    for (const column of columns)
      column.cells = column.cells.map((cell) =>
        /^\d+\.\d+$/.test(cell) ? `${Number(cell)}` : cell,
      )
  const rows = Array.from({ length: ANSWERS }, (_, row) => columns.map(({ cells }) => cells[row]!))
  const questions = columns.map(({ question }) => question)
  const codes = columns.map((_, at) => `Q${at + 1}`)
  const ids = codes.map((code) => JSON.stringify({ ImportId: `${code}_ID` }))
  const head = form.codes ? [codes, questions] : [questions]
  const isByHand = !form.codes && columns.length > 2 && random.next() < 0.2
  const title = isByHand ? [[`${name} 2026`, ...columns.slice(1).map(() => '')]] : []
  const table = [...title, ...head, ...(form.codes === 'with ids' ? [ids] : []), ...rows]
  return {
    name: `${seed} ${name} ${language.locale}.${form.extension}`,
    bytes:
      form.extension === 'xlsx'
        ? xlsxOf(table)
        : encodedAs(csvOf(table, form.delimiter(language), random), form.encoding(language)),
    locale: `${language.locale}.UTF-8`,
    columns,
  }
}

const listOf = (text: string): string[] => text.split(' | ')

function columnsOf(random: Random, language: SurveyLanguage, form: Form): WrittenColumn[] {
  const questions = listOf(language.questions)
  const some = <T>(make: (odd: number) => T): T[] => {
    const odd = new Set(Array.from({ length: 1 + random.below(3) }, () => random.below(ANSWERS)))
    return Array.from({ length: ANSWERS }, (_, row) => make(odd.has(row) ? 1 : 0))
  }
  const number = (amount: number, decimals: number) =>
    amount.toFixed(decimals).replace('.', language.decimal)

  const isPossible = (text: string) => isWritten(text, form.encoding(language))

  const channels = (): WrittenColumn => {
    const options = listOf(language.channels)
    const own = listOf(language.own)
    let owns = random.pick([0, 5, 10])
    const chosen = some((odd) => {
      const picked = options.filter(() => random.next() < 0.4)
      return odd || owns-- > 0 ? [...picked, `${random.pick(own)} ${random.below(100)}`] : picked
    })
    return { question: questions[0]!, cells: chosen.map(form.join), chosen }
  }

  const prices = (): WrittenColumn => {
    const decimals = random.pick([0, 2])
    const money = random.pick(listOf(language.money).filter(isPossible))
    const others = random.pick([['#'], listOf(language.money).filter(isPossible)])
    const isBare = random.pick([0, 0.3])
    const cells = some((odd) => {
      const amount = (1 + random.below(200)) / 4
      const value = decimals ? amount : Math.ceil(amount)
      const text = number(value, decimals)
      if (odd)
        return { number: null, cell: random.pick(listOf(language.remarks)).replace('#', text) }
      const written = random.next() < isBare ? random.pick(others) : money
      return { number: value, cell: written.replace('#', text) }
    })
    return {
      question: questions[1]!,
      cells: cells.map(({ cell }) => cell),
      numbers: cells.map((each) => each.number),
    }
  }

  const counts = (at: number, first: number, last: number) => (): WrittenColumn => {
    const codes = random.pick([['-99'], ['-77', '-66'], ['-88', '-99'], ['-97'], ['-999'], ['']])
    const cells = some((odd) =>
      odd ? random.pick(codes) : String(first + random.below(last - first + 1)),
    )
    const numbers = cells.map((cell) => (codes.includes(cell) ? undefined : Number(cell)))
    return { question: questions[at]!, cells, numbers }
  }

  const ordered = (question: string, options: string) => (): WrittenColumn => {
    const order = listOf(options)
    return { question, cells: some(() => random.pick(order)), order }
  }
  /** Several of options that have a comma of their own. */
  const severalPlans = (): WrittenColumn => {
    const options = listOf(language.plans)
    const chosen = some(() => options.filter(() => random.next() < 0.4))
    return { question: 'Which of these?', cells: chosen.map(form.join), chosen }
  }
  const plans = (): WrittenColumn => ({
    question: questions[4]!,
    cells: some(() => random.pick(listOf(language.plans))),
  })
  const texts = (): WrittenColumn => ({
    question: questions[5]!,
    cells: some((odd) => (odd ? '' : random.pick(listOf(language.texts)))),
  })
  const places = (): WrittenColumn => {
    const byte = () => random.below(256)
    const address = () => `${byte()}.${byte()}.${byte()}.${byte()}`
    const isPrivate = true
    return { question: 'Source', cells: some((odd) => (odd ? '' : `${address()}(X)`)), isPrivate }
  }
  /** Parted by thousands, as people write their pay. */
  const pay = (): WrittenColumn => {
    const signs = [language.decimal === ',' ? '.' : ',', ' ', '\u202f', '']
    const isWorkbook = form.extension === 'xlsx' // which holds plain numbers
    const sign = isWorkbook ? '' : random.pick(signs.filter(isPossible))
    const numbers = some((odd) => (odd ? undefined : 100 * (5 + random.below(900))))
    const written = (amount = 0) =>
      amount < 1000 ? `${amount}` : `${Math.floor(amount / 1000)}${sign}${`${amount}`.slice(-3)}`
    const cells = numbers.map((amount) => (amount ? written(amount) : ''))
    return { question: 'Your pay:', cells, numbers }
  }
  /** Ratings, where somebody explains, or can't say. */
  const ratings = (): WrittenColumn => {
    const odds = [language.noAnswer, `5 (${listOf(language.texts)[0]})`, '4, 5']
    const cells = some((odd) => (odd ? random.pick(odds) : `${1 + random.below(5)}`))
    const numbers = cells.map((cell) => (odds.includes(cell) ? undefined : Number(cell)))
    return { question: 'How good is it?', cells, numbers }
  }
  const dates = (): WrittenColumn => {
    const sign = random.pick(['.', '/', '-'])
    const two = (number: number) => `${number}`.padStart(2, '0')
    const cells = some((odd) => {
      const [day, month] = [1 + random.below(28), 1 + random.below(12)].map(two)
      if (odd) return random.pick(['', listOf(language.remarks)[0]!.replace('#', '2024')])
      return sign === '-' ? `2024-${month}-${day}` : [day, month, '2024'].join(sign)
    })
    return { question: 'Last visit?', cells, isDated: true }
  }
  /** Such headers are all that tells: most answers come again. */
  const personal = (): WrittenColumn => ({
    question: random.pick(listOf(language.personal)),
    cells: some(() => `${random.pick(listOf(language.own))} ${random.pick([...'ABCDEFG'])}.`),
    isPrivate: true,
  })
  /** Some write "34 years", and some type the digits of their own script. */
  const lives = (): WrittenColumn => {
    const share = random.pick([0, 0.1, 1])
    const digits = random.pick(
      ['0123456789', '０１２３４５６７８９', '٠١٢٣٤٥٦٧٨٩'].filter(isPossible),
    )
    const numbers = some(() => 18 + random.below(70))
    const inPlainDigits = numbers.map((age) =>
      random.next() < share ? language.aged.replace('#', `${age}`) : `${age}`,
    )
    const cells = inPlainDigits.map((cell) =>
      /\D/.test(cell) ? cell : cell.replace(/\d/g, (digit) => [...digits][Number(digit)]!),
    )
    return { question: 'How long have you lived?', cells, numbers, inPlainDigits }
  }
  /** As Excel, which makes numbers of them, and people write their shares. */
  const shares = (): WrittenColumn => {
    const numbers = some(() => random.below(101))
    const blank = random.pick(['', ' '])
    return { question: 'Which share?', cells: numbers.map((each) => `${each}${blank}%`), numbers }
  }
  const all = [
    personal,
    personal,
    lives,
    shares,
    ordered('How often?', language.often),
    channels,
    prices,
    counts(2, 0, 45),
    ordered(questions[3]!, language.ages),
    ordered('Since when?', language.since),
    plans,
    texts,
    counts(6, 0, 10),
    places,
    pay,
    ratings,
    dates,
    ...(form.join(['', '']) === ', ' ? [] : [severalPlans]),
  ]
  return all.filter(() => random.next() < 0.6).map((make) => make())
}

/** Programs quote every cell or few, and end their lines and rows in their own ways. */
function csvOf(rows: readonly (readonly string[])[], delimiter: string, random: Random): string {
  const [quotesAll, saysDelimiter, endsEmpty] = [0.3, 0.1, 0.1].map(
    (share) => random.next() < share,
  )
  const end = random.pick(['\r\n', '\n'])
  const cellOf = (cell: string) =>
    quotesAll || /["\r\n]/.test(cell) || cell.includes(delimiter)
      ? `"${cell.replaceAll('"', '""')}"`
      : cell
  const lines = rows.map((row) => row.map(cellOf).join(delimiter) + (endsEmpty ? delimiter : ''))
  return [...(saysDelimiter ? [`sep=${delimiter}`] : []), ...lines, ''].join(end)
}

const letters = new Map<string, Map<string, number[]>>()

/** The runtime only reads these encodings. */
function lettersOf(encoding: string): Map<string, number[]> {
  const known = letters.get(encoding)
  if (known) return known
  const found = new Map<string, number[]>()
  // The runtime leaves out the signs of the most usual one, which others have, too.
  const signs = new TextDecoder('windows-1250')
  const others = new TextDecoder(encoding)
  const add = (...bytes: number[]) => {
    const isSign = encoding === 'windows-1252' && bytes[0]! < 0xa0
    const letter = (isSign ? signs : others).decode(Uint8Array.from(bytes))
    if ([...letter].length === 1 && letter !== '\ufffd' && !found.has(letter))
      found.set(letter, bytes)
  }
  for (let first = 0; first < 256; first++) add(first)
  if (!encoding.startsWith('windows'))
    for (let first = 0x81; first < 255; first++)
      for (let second = 0x40; second < 255; second++) add(first, second)
  letters.set(encoding, found)
  return found
}

/** Spreadsheets write a question mark for the sign of a newer currency. */
const isWritten = (text: string, encoding: string): boolean =>
  !/^(?:windows|shift|gbk|euc)/.test(encoding) ||
  [...text].every((sign) => lettersOf(encoding).has(sign))

export function encodedAs(text: string, encoding: string): Uint8Array {
  if (encoding === 'utf-8') return Buffer.from(text)
  if (encoding === UTF8_MARKED) return Buffer.from(`\ufeff${text}`)
  if (encoding === 'utf-16le') return Buffer.from(`\ufeff${text}`, 'utf16le')
  const known = lettersOf(encoding)
  return Buffer.from([...text].flatMap((letter) => known.get(letter) ?? [0x3f]))
}
