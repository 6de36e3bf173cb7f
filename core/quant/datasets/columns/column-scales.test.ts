/*
 * Tests how the answers of a survey column become a scale: which points it has and in what order,
 * which answers are no points, and which scales remain to choose from. Each case writes a column
 * as one short text, which `column` spreads into answers and `guessesFor` turns into a table for
 * `guessesOf`. How often each answer stands there matters as much as its words, since the
 * thresholds in `addScales` and its helpers compare the number of answers with the number of
 * points. A changed count can therefore change the expected result.
 */
import { expect, test } from 'vitest'
import { guessesOf } from './guess-columns'

/** `Agree × 40` stands for forty such answers. */
const column = (text: string): string[] =>
  text.split(' / ').flatMap((answer) => {
    // Without a count the answer stands once. Only ` / ` with its blanks parts two answers, so
    // `teils/teils` and `N/A` stay whole.
    const [one = '', count = 1] = answer.split(' × ')
    return Array<string>(Number(count)).fill(one)
  })

function guessesFor(columns: Record<string, string>) {
  const cells = Object.values(columns).map(column)
  // Columns may differ in length, but a table has full rows: the shorter ones are filled up with
  // blank cells, which are no answers. `Good × 3` beside a column of 100 gets 97 of them.
  const length = Math.max(...cells.map((each) => each.length))
  const rows = Array.from({ length }, (_, row) => cells.map((each) => each[row] ?? ''))
  // No question texts are given, so the headers are all there is to tell which columns belong
  // together.
  return guessesOf({ columns: Object.keys(columns), questions: [], rows })
}

// Left are the answers given, right the whole scale expected, from its lowest point to its
// highest. Each answer stands once, which is too seldom for the counts to rule out a scale: two
// answers are far below the 10 for each point that `fitting` asks for. So the points that nobody
// chose have to come from the ready-made scale.
test.each([
  [
    'И согласен, и не согласен / Скорее согласен / Полностью не согласен / Полностью согласен',
    'Полностью не согласен | Скорее не согласен | И согласен, и не согласен | Скорее согласен | Полностью согласен',
  ],
  [
    'Hài lòng / Rất không hài lòng / Bình thường / Rất hài lòng',
    'Rất không hài lòng | Không hài lòng | Bình thường | Hài lòng | Rất hài lòng',
  ],
  [
    'Extremely satisfied / Somewhat dissatisfied',
    'Extremely dissatisfied | Somewhat dissatisfied | Neither satisfied nor dissatisfied | Somewhat satisfied | Extremely satisfied',
  ],
  [
    'Definitely yes / Probably not',
    'Definitely not | Probably not | Might or might not | Probably yes | Definitely yes',
  ],
  ['A great deal / A little', 'None at all | A little | A moderate amount | A lot | A great deal'],
  ['None / A lot / A little', 'None | A little | A moderate amount | A lot | A great deal'],
  [
    'Always / Most of the time',
    'Never | Sometimes | About half the time | Most of the time | Always',
  ],
  [
    'Slightly tasty / Very tasty / Moderately tasty',
    'Not at all tasty | Slightly tasty | Moderately tasty | Very tasty | Extremely tasty',
  ],
  [
    'Auf jeden Fall / Eher nicht / Vielleicht',
    'Auf keinen Fall | Eher nicht | Vielleicht | Eher ja | Auf jeden Fall',
  ],
  ['Czasami / Zawsze / Rzadko', 'Nigdy | Rzadko | Czasami | Często | Zawsze'],
  [
    'Ani souhlasím, ani nesouhlasím / Spíše souhlasím',
    'Rozhodně nesouhlasím | Spíše nesouhlasím | Ani souhlasím, ani nesouhlasím | Spíše souhlasím | Rozhodně souhlasím',
  ],
  ['Bardzo dobrze / Źle', 'Bardzo źle | Źle | Średnio | Dobrze | Bardzo dobrze'],
  ['Çok önemli / Az önemli', 'Hiç önemli değil | Az önemli | Önemli | Çok önemli'],
  [
    'Muy importante / Nada importante / Importante',
    'Nada importante | Poco importante | Algo importante | Importante | Muy importante',
  ],
  ['満足 / 非常に不満', '非常に不満 | 不満 | どちらでもない | 満足 | 非常に満足'],
])('a ready-made scale has the points that nobody chose: %s', (answers, points) => {
  const [guess] = guessesFor({ Q1: answers })
  expect(guess?.type).toBe('ordinal')
  // Only the first scale is compared, the one that fits best by the order of `scalesWith`; others
  // may follow it.
  expect(guess?.scales?.[0]?.join(' | ')).toBe(points)
})

// Each text is a complete scale in its right order, which serves both as the input and as the
// expected result. To add one, write its points from the lowest to the highest.
test.each([
  'Strongly disagree / Disagree / Somewhat disagree / Neither agree nor disagree / Somewhat agree / Agree / Strongly agree',
  'Very dissatisfied / Dissatisfied / Somewhat dissatisfied / Neutral / Somewhat satisfied / Satisfied / Very satisfied',
  'Extremely unlikely / Very unlikely / Unlikely / Somewhat unlikely / Neutral / Somewhat likely / Likely / Very likely / Extremely likely',
  'Never / Rarely / Sometimes / Often / Very often / Always',
  'Very poor / Poor / Fair / Average / Good / Very good / Excellent',
  'Not at all / Slightly / Somewhat / Moderately / Very / Extremely',
  'Very difficult / Difficult / Somewhat difficult / Neutral / Somewhat easy / Easy / Very easy',
  'Not at all important / Slightly important / Somewhat important / Moderately important / Important / Very important / Extremely important',
  'Not at all important / Slightly important / Moderately important / Important / Very important',
  'Very poor / Poor / Fair / Good / Excellent',
  'Poor / Fair / Average / Good / Excellent',
  'Not at all / Somewhat / Moderately / Very / Extremely',
  'Poor / Below average / Average / Above average / Excellent',
  'Nie / Selten / Manchmal / Oft / Sehr oft / Immer',
  'Not important at all / Not very important / Neutral / Somewhat important / Important / Very important',
  '全く重要ではない / あまり重要ではない / どちらともいえない / やや重要 / とても重要',
  'Совсем не доволен / Скорее не доволен / Затрудняюсь ответить / Скорее доволен / Полностью доволен',
  'Never / A few times a year / Once a month / Once or twice a week / More than 3 times a week / Daily or almost daily',
  'Nie / Seltener / Einmal im Jahr / Mehrmals im Monat / Alle zwei Tage / Täglich',
  'Jamais / Moins souvent / Une fois par semaine / Plusieurs fois par semaine / Tous les jours',
  'Ποτέ / Μία φορά τον μήνα / Μία φορά την εβδομάδα / Κάθε μέρα',
  '年に数回 / 月に1回程度 / 週に1〜2回 / ほぼ毎日',
  'Non, pas du tout / Non, plutôt pas / Oui, plutôt / Oui, tout à fait',
  'Nein / Eher nein / Eher ja / Ja',
  'Did not meet expectations / Met expectations / Exceeded expectations',
  '🙁 / 😐 / 🙂 / 😀',
  '★☆☆☆ / ★★☆☆ / ★★★☆ / ★★★★',
  'S / M / L / XL',
  'Slet ikke / I mindre grad / I nogen grad / I høj grad',
  'Not a problem / Minor problem / Serious problem',
  'Un peu moins bien que prévu / Comme prévu / Bien mieux que prévu',
  'Worse than expected / As expected / Better than expected',
  'Very unsafe / Unsafe / Neither safe nor unsafe / Safe / Very safe',
  'Contre / Plutôt contre / Plutôt pour / Pour',
  'No / Yes, partly / Yes, completely',
  'Realschule / Abitur / Studium',
  'まったく行かない / めったに行かない / ときどき行く / よく行く / いつも行く',
  '전혀 안 온다 / 거의 안 온다 / 가끔 온다 / 자주 온다 / 항상 온다',
  'מאוד לא מרוצה / לא מרוצה / ניטרלי / מרוצה / מרוצה מאוד',
  'אף פעם / לעיתים רחוקות / לפעמים / לעיתים קרובות / תמיד',
  'Никога / Няколко пъти в годината / Веднъж месечно / Веднъж седмично / Няколко пъти седмично',
  'אף פעם / כמה פעמים בשנה / פעם בחודש / פעם בשבוע / כמה פעמים בשבוע',
  'Không bao giờ / Vài lần một năm / Một lần một tháng / Một lần một tuần',
  'Muito pior / Pior / Igual / Melhor / Muito melhor',
  'Çok zor / Zor / Ne kolay ne zor / Kolay / Çok kolay',
  '절대 아니다 / 아마 아니다 / 아마 그렇다 / 확실히 그렇다',
  'No qualifications / A levels / Master’s degree or higher',
  'Teens / Twenties / Thirties / Forties / Fifties or older',
  'Kind / Jugendlicher / Erwachsener / Senior',
  'Sangat tidak puas / Tidak puas / Netral / Puas / Sangat puas',
  'tidak_pernah / jarang / kadang_kadang / sering / selalu',
  'Много недоволен / Недоволен / Неутрален / Доволен / Много доволен',
  'Дуже незадоволені / Незадоволені / Нейтрально / Задоволені / Дуже задоволені',
  'Bardzo niezadowolony / Niezadowolony / Ani tak, ani nie / Zadowolony / Bardzo zadowolony',
  'Totally disagree / Tend to disagree / Tend to agree / Totally agree',
  'Not at all / To a small extent / To some extent / To a large extent / Completely',
  'trifft nicht zu / trifft eher nicht zu / teils/teils / trifft eher zu / trifft voll zu',
  'auf keinen Fall / eher nein / eher ja / auf jeden Fall',
  'Never / 1–2 days a week / 3–6 days a week / Every day',
  'Seltener als einmal im Monat / Einmal im Monat / Einmal pro Woche',
  'Helt uenig / Delvis uenig / Hverken/eller / Delvis enig / Helt enig',
  'Not disappointed (it isn’t that useful) / Somewhat disappointed / Very disappointed',
  'ไม่เห็นด้วยอย่างยิ่ง / ไม่เห็นด้วย / เฉยๆ / เห็นด้วย / เห็นด้วยอย่างยิ่ง',
  'ไม่เคย / น้อยกว่าเดือนละครั้ง / เดือนละครั้ง / สัปดาห์ละครั้ง / ทุกวัน',
  'Hiç / Ayda birden az / Ayda bir / Haftada bir / Her gün',
  'เป็นไปไม่ได้เลย / ไม่น่าเป็นไปได้ / ปานกลาง / น่าจะเป็นไปได้ / เป็นไปได้มาก',
  'बहुत कम संभावना / कम संभावना / मध्यम संभावना / संभावना है / बहुत संभावना है',
  'خیلی بد / بد / متوسط / خوب / خیلی خوب',
  'Веома незадовољан / Незадовољан / Ни задовољан ни незадовољан / Задовољан / Веома задовољан',
  '從不 / 每月不到一次 / 每月一次 / 每週一次 / 每天',
  // Whatever they have in common
  'Trifft gar nicht auf mich zu / Trifft eher nicht auf mich zu / Trifft teilweise auf mich zu / Trifft genau auf mich zu',
  'Je ne l’utilise jamais / Je l’utilise rarement / Je l’utilise tous les jours',
  'Much worse than last year / A bit worse than last year / No change / A bit better than last year / Much better than last year',
  'Слишком дорого / Немного дорого / Нормально / Дёшево / Очень дёшево',
  '太短 / 有点短 / 刚好 / 有点长 / 太长',
  // The last of them has the only place that is left
  'Only fit for the bin / A bit limp / Pretty fresh / As if just picked',
  '只能扔掉 / 有点蔫 / 还算新鲜 / 像刚摘的一样',
])('a known scale is no question, whatever the order of its answers: %s', (scale) => {
  const points = scale.split(' / ')
  // Turned round, so that the order in which answers appear can't be what puts them right. Ten of
  // each is just enough for `fitting` to settle on the whole scale: five points need 50 answers
  // and have 50. With nine of each, longer scales that fit as well would be offered beside it.
  const some = [...points].reverse().map((point) => `${point} × 10`)
  // `toMatchObject` wants arrays of equal length, so a second scale would fail here, as would a
  // point too many.
  expect(guessesFor({ Q1: some.join(' / ') })).toMatchObject([
    { type: 'ordinal', scales: [points] },
  ])
})

// Left are the points, right the answers that must end up in `noPoints`, in that order.
// `undefined` means that every answer belongs to the column's own answers, even one such as `None`
// or `Not sure` that says nothing elsewhere.
test.each([
  ['Very dissatisfied / Dissatisfied / Neutral / Satisfied / Very satisfied', 'Not sure'],
  ['Sehr unzufrieden / Unzufrieden / Neutral / Zufrieden', 'Kann ich nicht beurteilen'],
  ['Très insatisfait / Insatisfait / Neutre / Satisfait', 'Ne se prononce pas'],
  ['Muy insatisfecho / Insatisfecho / Neutral / Satisfecho', 'No sabe / No estoy seguro/a'],
  ['Molto insoddisfatto / Insoddisfatto / Neutrale / Soddisfatto', 'Non so'],
  ['Muito insatisfeito / Insatisfeito / Neutro / Satisfeito', 'Não sei'],
  ['Zeer ontevreden / Ontevreden / Neutraal / Tevreden', 'Weet ik niet / N.v.t.'],
  [
    'Very easy / Easy / Difficult',
    'I haven’t used it / N/A (not applicable) / N/A – we share one / Refused / -',
  ],
  ['Poor / Fair / Excellent', 'I don’t use it / Not relevant to me'],
  ['Sehr unzufrieden / Unzufrieden / Zufrieden / Sehr zufrieden', 'Weiß nicht'],
  ['Très insatisfait(e) / Neutre / Satisfait(e)', 'Non concerné(e)'],
  ['5 / 1 / 3', 'Don’t know/Not sure'],
  // Here it is the lowest, or the middle.
  ['None / Low / High', undefined],
  ['I don’t use it / Monthly / Daily', undefined],
  ['Definitely yes / Probably yes / Not sure / Probably not', undefined],
  ['Rare / Medium / Well done', 'Not sure'],
  // Nobody but the researcher knows.
  ['None / Some days / Whole weeks', undefined],
])('an answer that says nothing is no point of a scale: %s, %s', (points, others) => {
  const [guess] = guessesFor({ Q1: [points, others].filter(Boolean).join(' / ') })
  // Where no others are named, both sides are `undefined`: `noPoints` has to be left out, an empty
  // list won't do.
  expect(guess?.noPoints).toEqual(others?.split(' / '))
  // Some rows, such as bare numbers, needn't become a scale. For those the check of `noPoints` is
  // the whole test.
  if (guess?.type === 'ordinal' && guess.scales)
    for (const point of points.split(' / ')) expect(guess.scales[0]).toContain(point)
})

test('what one of many wrote in place of a point is no middle of the scale', () => {
  const points = ['Very difficult', 'Difficult', 'Easy', 'Very easy']
  // 40 answers lie on four points and two stand alone. That makes 42 for six different answers,
  // above the 30 that `withoutOwnWords` asks for, so it takes the lone ones out one after the
  // other. The 40 left then just suffice for a scale of exactly these four points.
  const many = points.map((point) => `${point} × 10`).join(' / ')
  const others = ['Only on my phone', 'Depends on the day']
  const [guess] = guessesFor({ Q1: [many, ...others].join(' / ') })
  expect(guess).toMatchObject({ type: 'ordinal', scales: [points], noPoints: others })
  // Of ten, one may well have chosen it.
  const [few] = guessesFor({ Q1: [...points, ...points, 'About right'].join(' / ') })
  // Nine answers for five different ones are below the 25 needed, so `About right` isn't taken out
  // and gets the middle place, the third of five.
  expect(few?.scales?.[0]?.[2]).toBe('About right')
})

// The numbers are the lengths of the scales on offer, in their order. Three smileys with 15
// answers pass 4 for each point but not 10, so the scale of three comes first and the longer ones
// follow. An empty list means that the order is unknown, `undefined` that no scale is needed, as
// with numbers. In the row without `Somewhat satisfied`, the five points stay because its
// opposite, `Somewhat dissatisfied`, was chosen.
test.each([
  // Whoever could have chosen another point would have.
  ['Disagree × 20 / Strongly disagree × 20 / Agree × 20 / Strongly agree × 20', [4]],
  ['Disagree / Strongly disagree / Agree / Strongly agree', [5, 4, 6, 7]],
  ['🙁 × 3 / 😐 × 5 / 🙂 × 7', [3, 5, 4]],
  // So may have been their own list, and a mean goes by its places.
  ['Never × 20 / Once a month × 20 / Once a week × 20 / Daily × 20', [4, 7]],
  // They left out an end of five points rather than half of seven.
  [
    'Neutral × 20 / Somewhat satisfied × 20 / Very satisfied × 20 / Somewhat dissatisfied × 20',
    [5],
  ],
  ['Neutral × 20 / Somewhat dissatisfied × 20 / Very satisfied × 20 / Very dissatisfied × 20', [5]],
  ['Rare / Medium / Well done', []],
  ['1 / 4 / 2', undefined],
  ['Under 18 / 65+ / 18–24', undefined],
  ['Ground floor / First floor / Attic', []],
])('what is asked of a scale: %s', (answers, lengths) => {
  const [guess] = guessesFor({ Q1: answers })
  expect(guess?.scales?.map(({ length }) => length)).toEqual(lengths)
  // The different answers come along, in the order first given, when there is something to ask:
  // several scales or none that is known. One scale alone settles it, and without `scales` nothing
  // is asked.
  expect(guess?.answers).toEqual(
    lengths && lengths.length !== 1 ? [...new Set(column(answers))] : undefined,
  )
})

// Words that look like a scale but have no order, or whose order is of no use. Each answer stands
// once, too seldom for `withoutOwnWords` to take out a stray one like `Not visited` and leave a
// scale behind.
test.each([
  'Yes / No / Maybe', // their order says nothing
  'Morning / Afternoon / Evening',
  'Small business / Government / Charity',
  'With my partner / With friends / With nobody',
  'Room 1 / Room 2 / Room 4',
  'Too expensive / Too slow / Too far away',
  'Inside / Outside',
  '2 times / 3 times / 5 times', // one wants the mean
  '1 day / 2 days / 1 week',
  'Very bad / Bad / Good / Very good / Not visited',
  'Immangeable / Un peu fané / Assez frais / Je n’en ai pas acheté',
])('these are no scale: %s', (answers) => {
  // Which other type the column gets is left open here.
  expect(guessesFor({ Q1: answers })[0]?.type).not.toBe('ordinal')
})

test('the columns of one question have the same scale', () => {
  // The two `Rate these` columns are counted together: 103 answers on five points, more than the
  // 50 needed, so one scale is left for both. Alone, the three `Good` would fit every scale with
  // that word. `How often?` shares its question with no other column and keeps both scales that
  // its two answers fit.
  const all = 'Very good × 20 / Good × 20 / Fair × 20 / Poor × 20 / Excellent × 20'
  const guesses = guessesFor({
    'Rate these [Food]': all,
    'Rate these [Staff]': 'Good × 3',
    'How often?': 'Never / Rarely',
  })
  // Type and number of scales in one text, so that a failure shows all three columns at once.
  expect(guesses.map(({ type, scales }) => `${type} ${scales?.length}`)).toEqual([
    'ordinal 1',
    'ordinal 1',
    'ordinal 2',
  ])
})
