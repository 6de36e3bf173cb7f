/*
 * Checks how a column of survey answers is typed, how its numbers are read and in what order its
 * options stand. Most tables write a column as one string, which a test splits at ` / ` into
 * cells. Those cells go either to `guessColumn`, where one column is judged alone, or as rows to
 * `guessesOf`, where the other columns and what the file says can change the result. `separatorOf`
 * and the option functions are also called directly. The tests share only constants and a helper
 * for repeated answers, so their order is free.
 */
import { expect, test } from 'vitest'
import { answerOptions, withLabelledOptions } from '../options/answer-options'
import { separatorOf } from '../options/option-separator'
import { guessColumn, guessesOf } from './guess-columns'

// `sign` is what stands before decimals, and `unsure` an answer that could be read either way.
// `9.150 / 957 / 12.400` tells nothing by itself, so semicolons in the file or a `3,5` in the
// other column make the sign a comma, and `3.5` makes it a dot. `0.512` or `12.5` outweighs the
// semicolons. `12,400` stays unsure beside `a` but not beside `3.5`, since `guessesOf` drops a
// doubtful comma once another column surely has decimal points; `2.500` holds no comma and stays
// unsure.
test.each<[income: string, other: string, hasSemicolons: boolean, sign: string, unsure?: string]>([
  ['9.150 / 957 / 12.400', 'a', true, ',', '9.150'],
  ['9.150 / 957 / 12.400', '3,5', false, ',', '9.150'],
  ['9.150 / 957 / 12.400', '3.5', false, '.', '9.150'],
  ['9.150 / 0.512', 'a', true, '.'],
  ['9.150 / 12.5', 'a', true, '.'],
  ['1.234.567 / 9.150', 'a', false, ','],
  ['3,125 / 2,250', 'a', true, ',', '3,125'],
  ['12,400 / 957', 'a', false, '.', '12,400'],
  ['12,400 / 957', '3.5', false, '.'],
  ['24.000 / 300 / 60.500 / 9.000', '3.5', false, ',', '24.000'],
  ['2.500 / 3.000 / 1.500', '3.5', false, '.', '2.500'],
  ['33.000 € / 600 €', '3.5', false, ','],
  ['1440 / 4.440 € / 5760 / 950 / 3120', '3.5', false, ',', '4.440'],
])('numbers written %s beside %s', (income, other, hasSemicolons, sign, unsure) => {
  // The second column repeats one answer in each row, so it can sway the usual sign of the table
  // and nothing else.
  const rows = income.split(' / ').map((answer) => [answer, other])
  const [guess] = guessesOf({ columns: ['Pay', 'X'], questions: [], rows, hasSemicolons })
  expect(guess).toMatchObject({ type: 'numeric', decimals: { sign } })
  // `toMatchObject` lets further fields pass, so an unexpected `unsure` would go unnoticed without
  // this line.
  expect(guess?.decimals?.unsure).toBe(unsure)
})

// Each text lists its options in the order expected of them, across languages, currencies, stars
// and open ends such as `65+`.
test.each([
  '1 - Poor / 2 - Fair / 5 - Excellent',
  'Under 18 / 18–24 / 25-34 years / 65+',
  '★☆☆ / ★★☆ / ★★★',
  'Unter 18 / 18 bis 24 / 65 und älter',
  'מתחת לגיל 18 / 18-29 / 65 ומעלה',
  'น้อยกว่า 1 ปี / 1-2 ปี / มากกว่า 10 ปี',
  '10,000 से कम / 10,000 - 25,000 / 25,001 - 50,000 / 50,000 से अधिक',
  '2 minggu / Kurang dari 1 tahun / 1-5 tahun',
  'Petit 18 / 18–24 / 65 ha koroa', // whatever these words say
  'Never / Up to 2 times / 3–5 times / More than 5 times',
  'Less than 6 months / 6–12 months / 1–2 years / 3 years or more',
  'Less than $10,000 / $10,000 - $49,999 / $50,000+',
  'ponizej_400_000 / 400_000_799_999 / 800_000_1_199_999',
  "Moins d'une heure / 1 à 2 heures / Plus de 2 heures",
  'Weniger als ein Jahr / 1–3 Jahre / Länger als 3 Jahre',
  '0 - Not at all likely / 1 / 9 / 10 - Extremely likely',
  'Stimme eher nicht zu / Teils, teils / Stimme voll und ganz zu',
  'Pas du tout satisfaite / Plutôt satisfait(e) / Très satisfait',
])('options stand in their order: %s', (text) => {
  const options = text.split(' / ')
  // Given backwards, as options already in order would pass even if nothing sorted them.
  expect(answerOptions('single', [...options].reverse(), null)).toEqual(options)
  // `Zoo` fits no scale, so it must keep its place before the others, while `N/A` may not stand
  // first.
  expect(answerOptions('single', ['N/A', 'Zoo', ...options], null)?.[0]).toBe('Zoo')
})

/**
 * Joins with the same sign at which the tests split, and counts from 0: `many(3, (n) => n)` gives
 * `0 / 1 / 2`.
 */
const many = (count: number, answer: (n: number) => unknown) =>
  Array.from({ length: count }, (_, n) => answer(n)).join(' / ')

// The last value is the options joined by blanks, empty where there are none. Many rows sit at a
// limit of `columnTypeOf`. Five running numbers make an id, but the 13 under `Score` begin with 0
// and so don't; being more than 11, they are numeric and no scale. Of the 20 answers that begin
// `Every day`, the ten ending in `with others` are over 40 characters yet all alike, so they count
// as chosen. Under `Comments`, 201 forms with only `No` shared make a text, although most answers
// are `No`.
test.each([
  ['Duration (in seconds)', '1 / 2', 'metadata', ''],
  ['seed. Zufallsstartwert', '1203948576 / 2039485761', 'metadata', ''],
  ['Participant ID', 'a / b', 'id', ''],
  ['Participant ID', 'a / a', 'single', 'a'],
  ['How?', 'Mail; / Mail;Chat;', 'multiple', 'Mail Chat'],
  ['How?', 'Mail;Fax / Chat / Mail;Chat / Chat;Fax;Mail', 'multiple', 'Mail Fax Chat'],
  [
    'How?',
    'Yes, soon / Yes, later / No / Yes, soon / Yes, later',
    'single',
    'Yes, soon Yes, later No',
  ],
  ['When?', '2026-01-02 / 31.12.23 10:15', 'date', ''],
  ['When?', '24-11-2025 / 2026. 1. 31. / 2026.01.31 / 2026年1月31日', 'date', ''],
  ['When?', '1. 3. 2026 / 24. 12. 2025 10:15', 'date', ''],
  [
    'When?',
    'Fri Jul 12 2026 22:00:00 GMT+0100 (CET) / Wed, 13 May 2026 / 4th March 2026',
    'date',
    '',
  ],
  [
    'When?',
    '20260312 / 06-01-26 / 26. 3. 21. AM 12:05 / Montag, 5. August 2026 / 1er mars 2026',
    'date',
    '',
  ],
  ['When?', '2026. 3. 4. 오후 1:20:30 / 2026/3/4 下午1:20 / 4/3/2026 1:20 μ.μ.', 'date', ''],
  [
    'When?',
    '24.04.2026 r. / 5 мая 2026 г. / 7 de enero de 2026 / 5 мая 2026 / 15. marraskuuta 2026 / 9 Ağustos 2026',
    'date',
    '',
  ],
  ['When?', '01-Jan-2026 / 1. März 2026 / December 24, 2025', 'date', ''],
  ['When?', '03/04/2026 - 08:14', 'date', ''],
  ['Spent', '$1,148.50 / $20', 'numeric', ''],
  ['Spent', '92000:- / 50:-', 'numeric', ''],
  ['Spent', 'NT$520 / $80 / 71元', 'numeric', ''],
  ['Time', '45 min / 5 min. / 12', 'numeric', ''],
  ['Time', '45 min / 2 hours', 'single', '45 min 2 hours'],
  ['Age', '58 שנים / 41 שנים / 38 / 45', 'numeric', ''],
  ['Time', '35 นาที / 12 / 20 / 45', 'numeric', ''],
  ['Paid', 'Rp. 260000 / 30000 rupiah / 410000', 'numeric', ''],
  ['Since', '2 years / 1 year / 2 years / 1 year', 'single', '1 year 2 years'],
  ['Share', '5% / 10 %', 'numeric', ''],
  ['Spent', '$5 / €5', 'single', '$5 €5'],
  ['Satisfaction', '5 / 1 / -99 / 3', 'ordinal', '1 2 3 4 5'],
  ['How many times', '5 / 1 / 3', 'numeric', ''],
  ['How satisfied are you with the price?', '5 / 1 / 3', 'ordinal', '1 2 3 4 5'],
  ['Q1 - How many of them are satisfied?', '5 / 1 / 3', 'numeric', ''],
  ['Q1', many(12, (n) => n + 41), 'id', ''],
  ['Q1', many(5, (n) => n + 1), 'id', ''],
  ['Participant', many(5, (n) => `P0${n + 1}`), 'id', ''],
  ['Nr.', '7 / 3 / 5', 'id', ''],
  ['Q1', ' / Longer opening hours /  / It is too cold / ', 'text', ''],
  [
    'Q1',
    'Longer opening hours / Nothing / It is too cold / All fine, thanks / More books for children / Please answer your phone',
    'text',
    '',
  ],
  ['Score', many(13, (n) => n), 'numeric', ''],
  ['Price', '3,5 / 2', 'numeric', ''],
  ['Hours', '35 / - / 12 / Not sure', 'numeric', ''],
  ['Which tools? - Not sure', 'Not sure / ', 'single', ''],
  ['Shop', '00123 / 00124', 'single', '00123 00124'],
  ['Salary', '50,000 / 1,200,000 / 900', 'numeric', ''],
  ['Salary', '2,85,343 / 50,000', 'numeric', ''],
  [
    'Q1',
    'Agree / Strongly agree / don’t mind / Neutral',
    'single',
    'Agree Strongly agree don’t mind Neutral',
  ],
  ['Q1', 'Agree /  strongly  AGREE / n/a / Neutral', 'ordinal', 'Neutral Agree strongly  AGREE'],
  ['Q1', 'Neutral / Neutral', 'single', 'Neutral'],
  ['Q1', 'Red;Blue / Blue / Red;Green / Green;Blue', 'multiple', 'Red Blue Green'],
  ['Q1', 'Red / Red;Blue / Green;Blue / Red', 'multiple', 'Red Blue Green'],
  ['Q1', many(40, (n) => `City ${n}`), 'text', ''],
  ['Q1', many(3, () => 'An answer of more than forty characters, at length'), 'text', ''],
  [
    'Q1',
    many(20, (n) => `Every day, at work and at home, ${n % 2 ? 'alone' : 'with others'}`),
    'single',
    'Every day, at work and at home, with others Every day, at work and at home, alone',
  ],
  ['Comments', `${many(500, () => 'No')} / ${many(200, (n) => `Page ${n} is slow`)}`, 'text', ''],
  ['Q1', ' / ', 'text', ''],
])('answers under %s: %s', (header, text, type, values) => {
  const cells = text.split(' / ')
  expect(guessColumn(header, header, cells).type).toBe(type)
  // Each multiple column in this table parts its options by semicolons; one with commas would need
  // its own separator here.
  const separator = type === 'multiple' ? ';' : null
  // The cast only satisfies the compiler, as the table types this value as a string; the function
  // still receives the real type.
  expect((answerOptions(type as 'single', cells, separator) ?? []).join(' ')).toBe(values)
})

test.each([
  [
    'single',
    'Room number / What is your room number? / Zimmernummer / Zimmer-Nr. / Numéro de chambre / Número de habitación / Número do quarto / Numero di camera / Rumsnummer / Numer pokoju / Číslo pokoje / Oda numarası / Номер комнаты / Αριθμός δωματίου / 部屋番号 / 房间号 / 방 번호 / Room / Collector ID',
  ],
  [
    'numeric',
    'Number of rooms / Total number / Pick any number / Anzahl Zimmer / Nombre de chambres / Número de habitaciones / Numero di camere / Liczba pokoi / Oda sayısı / Сколько стоил номер в отеле? / Αριθμός δωματίων / 部屋の数',
  ],
])('below a header a number names something, or counts it: %s', (type, headers) => {
  // 204 and 311 are past 10, so no scale is possible and the header decides. The repeated 204
  // keeps `Collector ID` from being an id, which needs all answers to differ. It also leaves two
  // different numbers among three answers, more than half, so counted ones aren't taken for
  // lengths of time to choose from.
  for (const header of headers.split(' / '))
    expect([header, guessColumn(header, header, ['204', '204', '311']).type]).toEqual([
      header,
      type,
    ])
})

// The same sign may part options or belong to one. `Chat` stands alone and beside other words,
// whereas `Yes` never occurs without `/Oui`.
test.each([
  // A comma within an option, or a text
  ['Press, radio or TV / Press, radio or TV / A poster / A friend / A friend', 'single'],
  ['No, thanks / Nothing, thanks / Price, thanks / No / Nothing / Price / No, thanks', 'single'],
  [
    'Price, parking / Price / Parking, price / It says open, but the door was locked twice / Service, price / Price / Service',
    'single',
  ],
  // Several were chosen.
  ['Too far, No time / Too far / No time, Too dear / Too far, Too dear', 'multiple'],
  ['Email, phone / Phone / Email / Email, letter / Letter, phone', 'multiple'],
  ['Mail/Fax / Chat / Mail/Chat / Chat/Fax/Mail / Chat', 'multiple'],
  ['Bus/tram, Car / Car / Car, Bus/tram / Bus/tram / Bike, Car / Bike', 'multiple'],
  ['Yes/Oui / No/Non / Yes/Oui / No/Non / Maybe/Peut-être', 'single'],
  [
    'über 900 €/Monat / über 900 €/Monat / über 900 €/Monat / 600 - 899 €/Monat / 600 - 899 €/Monat / 600 - 899 €/Monat / 600 - 899 €/Monat / 600 - 899 €/Monat / 300 - 599 €/Monat / 300 - 599 €/Monat / 300 - 599 €/Monat / unter 300 €/Monat',
    'single',
  ],
  ['Mail;Visit / App / Web;App / Web;Fax / Web;with help / Visit / Visit / Visit', 'multiple'],
  ['Fine; thanks / Fine / Fine; bye / Fine / No;) / Fine / Fine / Fine', 'single'],
])('signs in few answers: %s', (text, type) => {
  expect(guessColumn('Q1', 'Q1', text.split(' / ')).type).toBe(type)
})

test('a month of a year is no two options, however many answered', () => {
  // 12 and 5 share no divisor, so the 60 pairs of month and year all differ. Each month meets each
  // year, much as options chosen together would.
  const months = Array.from({ length: 60 }, (_, n) => `${(n % 12) + 1}/${2018 + (n % 5)}`)
  // Asked directly, so that no earlier check in `columnTypeOf`, such as the one for dates, can
  // settle the matter first.
  expect(separatorOf(months, new Set(months))).toBeNull()
})

const THINGS = 'Tea / Rice / Pasta / Coffee / Soap / Milk / Eggs / Bread / Salt / Jam'

// In the first row each of the ten things stands in exactly one pair and is written as it is
// alone. The others break this by small letters, by a thing paired with itself, or by three things
// that recur in a ring.
test.each([
  ['Tea, Rice / Pasta, Soap / Milk, Eggs / Bread, Salt / Coffee, Jam', 'multiple'],
  ['Tea, rice / Pasta, soap / Milk, eggs / Bread, salt / Coffee, jam', 'single'],
  ['Tea, Rice / Pasta, Soap / Milk, Eggs / Bread, Salt / Jam, Jam / Coffee', 'single'],
  ['Tea, Rice / Rice, Soap / Soap, Tea / Bread, Salt / Coffee, Jam / Milk, Eggs', 'single'],
])('whether a few chose several or typed what they name: %s', (several, type) => {
  const answers = `${THINGS} / ${several}`.split(' / ')
  // Goes round the list until there are 75 answers: 15 different ones come five times each, and of
  // 16 the first eleven come five times and the rest four.
  const all = Array.from({ length: 75 }, (_, at) => answers[at % answers.length]!)
  expect(guessColumn('Bought', 'Bought', all).type).toBe(type)
})

// `31 × 40` stands for forty cells of `31`. The counts matter, since `remarksAmong` works on how
// often each answer was given. Were `99` kept beside 1, 2 and 5, it would exceed the 10 that a
// scale may reach, and the column would be no longer ordinal.
test.each([
  // What one column holds, its type, and what the researcher is told isn't counted.
  ['4,50 × 40 / 7 × 9 / 5,00 Euro, no more', 'numeric', '5,00 Euro, no more'],
  ['31 × 40 / 45 × 9 / -77 × 3 / -1', 'numeric', '-77'],
  ['31 × 40 / 45 × 9 / -77 × 3 / -5', 'numeric', undefined],
  ['1 × 20 / 2 × 9 / 5 × 9 / 99 × 3', 'ordinal', '99'],
  ['31 × 20 / 45 × 9 / 99 × 9 / 999 × 3', 'numeric', '999'],
  ['25000 × 20 / 61000 × 9 / 48000 × 9 / 999999 × 3', 'numeric', '999999'],
  ['31 × 20 / 45 × 9 / NaN × 8', 'numeric', 'NaN'],
  ['5 × 2 / 75 / 2 / 20 × 3 / 30 × 3 / 14 × 2 / 60 / it depends × 2', 'numeric', 'it depends'],
  ['31 × 20 / 45 × 9 / (跳过) × 8', 'numeric', '(跳过)'],
  ['3 × 40 / 5 × 9 / 4, maybe 5', 'ordinal', '4, maybe 5'],
  ['4,50 € × 40 / 7 € × 9 / 3 weeks', 'numeric', '3 weeks'],
  ['0 × 40 / 1 × 9 / 2 × 9 / test', 'ordinal', 'test'],
  ['0 × 40 / 1 × 9 / 2 × 9 / All of them × 2', 'single', undefined],
  // An option, though hardly anybody chose it.
  ['0 × 40 / 1 × 9 / 2 or more', 'single', undefined],
  ['101 × 40 / 102 × 9 / A103', 'single', undefined],
])('numbers with a few other answers: %s', (text, type, told) => {
  const cells = text.split(' / ').flatMap((each) => {
    // An answer without ` × ` was given once.
    const [answer = '', times = 1] = each.split(' × ')
    return Array<string>(Number(times)).fill(answer)
  })
  const rows = cells.map((cell) => [cell])
  const [guess] = guessesOf({ columns: ['X'], questions: [], rows })
  // Where nothing was set aside, `noPoints` is undefined and stays so through `?.`, which differs
  // from an empty list joined to an empty string.
  expect([guess?.type, guess?.noPoints?.join(' ')]).toEqual([type, told])
})

test.each([
  ['# Personen', 'numeric'],
  ['#人', 'numeric'],
  ['# € im Monat', 'numeric'],
  ['# €/mo', 'numeric'],
  ['# / 99', 'numeric'],
  ['#x', 'numeric'],
  ['n. # min.', 'numeric'],
  ['ca. kr. #', 'numeric'],
  // As many thousands
  ['# k €', 'text'],
  ['#. Klasse', 'text'],
  ['40# Basel', 'text'],
])('whatever stands behind many different numbers is what they count: %s', (answer, type) => {
  // Thirty different answers, from 10 to 39, are too many for a choice, so what isn't read as a
  // number ends as text. Bare, these running numbers would make an id; `40# Basel` becomes `4010
  // Basel` and so on.
  const rows = Array.from({ length: 30 }, (_, n) => [answer.replace('#', `${n + 10}`)])
  const [guess] = guessesOf({ columns: ['X'], questions: [], rows })
  expect(guess?.type).toBe(type)
})

test('grams and kilograms, or sums for a month and for a year, have no mean together', () => {
  for (const [one, other] of [
    ['# g', '# kg'],
    ['# €/month', '# €/year'],
  ] as const) {
    // The units alternate, `5 kg`, `6 g`, `7 kg`, so neither is a rare exception that could be set
    // aside as a remark.
    const rows = Array.from({ length: 40 }, (_, n) => [
      (n % 2 ? one : other).replace('#', `${n + 5}`),
    ])
    const [guess] = guessesOf({ columns: ['X'], questions: [], rows })
    // The unit stands beside the type so that a failure shows which pair it was.
    expect([one, guess?.type]).toEqual([one, 'text'])
  }
})

test('two words for times are one', () => {
  // Alternates just as the grams and kilograms do, yet must come out numeric.
  const rows = Array.from({ length: 40 }, (_, n) => [`${n + 5} ${n % 2 ? 'kez' : 'defa'}`])
  expect(guessesOf({ columns: ['X'], questions: [], rows })[0]?.type).toBe('numeric')
})

test('many remarks make no text of twenty different numbers', () => {
  // Every sixth row, from 0 to 24, holds the remark: five in all, beside 20 different numbers. The
  // gaps at 6, 12 and 18 also keep the numbers from looking like numbered rows.
  const rows = Array.from({ length: 25 }, (_, n) => [n % 6 ? `${n}` : 'it depends'])
  const [guess] = guessesOf({ columns: ['X'], questions: [], rows })
  // The remark was given five times but is told once.
  expect([guess?.type, guess?.noPoints?.length]).toEqual(['numeric', 1])
})

test('a guess shows what it rests on', () => {
  // Six of the seven cells are filled, hence one empty. Samples are the first three different
  // spellings, so `a` and `A` both show, and so does `none`. `distinct` counts forms after `norm`
  // and without missing answers: a, b and c.
  expect(guessColumn('Q1', 'Why?', [' a ', '', 'A', 'none', 'b', 'a', 'c'])).toEqual({
    header: 'Q1',
    question: 'Why?',
    type: 'single',
    pii: false,
    piiReason: null,
    samples: ['a', 'A', 'none'],
    distinct: 3,
    empty: 1,
  })
})

test('value labels from SPSS make a choice of numbers and come first', () => {
  // `values` runs parallel to `columns`. Labels turn the 12 under `q1`, otherwise numeric, into a
  // choice, but `correctByFile` leaves the type of a private column alone, so `email` stays
  // numeric.
  const table = {
    columns: ['q1', 'email'],
    questions: [],
    rows: [['12', '40']],
    values: [['Yes', 'No'], ['Yes']],
  }
  // With no questions given, each header serves as its own question.
  expect(guessesOf(table).map(({ type, question }) => `${question} ${type}`)).toEqual([
    'q1 single',
    'email numeric',
  ])
  // Labels keep their order, and answers found in the cells follow unless a label already names
  // them, so `No` comes once.
  expect(withLabelledOptions('single', ['Yes', 'No'], ['Maybe', 'No'])).toEqual([
    'Yes',
    'No',
    'Maybe',
  ])
  // A text has no options, even where labels exist.
  expect(withLabelledOptions('text', ['Yes'], null)).toBeNull()
})
