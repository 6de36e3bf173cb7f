/*
 * Runs small R scripts through `runAnalysis` and checks the charts that they save, mostly by where
 * texts stand in the SVG and what colour they have. `drawn` puts a script into a temporary
 * Workspace, runs it and returns its charts in the order of the outputs, which the tests rely on
 * when they compare lists. `textsIn` then works out the left and right edge of the texts in a
 * drawing, so that overlaps and reading order can be checked as plain numbers. Several charts
 * share one script where possible, since starting R is slow.
 */
import { expect, test } from 'vitest'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { runAnalysis } from '../analyses/run-analysis'

// Each test starts R, which takes its time on a busy machine.
const FOLDER = 'studies/a/analyses/x'

/** The charts that a script saves, and how large each is. */
async function drawn(script: string) {
  // `runAnalysis` is given the folder, so the script has to lie in it under the name `analysis.R`,
  // inside a study that has its own `study.yaml`.
  const { workspace, read } = await temporaryWorkspace({
    files: { 'studies/a/study.yaml': 'id: study-a\nname: A\n', [`${FOLDER}/analysis.R`]: script },
  })
  const { analysis, error } = await runAnalysis(workspace, FOLDER)
  // A script that fails stops the test here with R's error, rather than later with a chart that is
  // missing.
  expect(error).toBeUndefined()
  // The first file of an output is read as its SVG, so the tests depend on the order of `files`.
  return Promise.all(
    analysis.outputs.map(async ({ title, numbers, width, height, files }) => ({
      title,
      numbers,
      size: [width, height],
      svg: await read(`${FOLDER}/${files[0]}`),
    })),
  )
}

/** Where each text stands that is written from left to right. */
const textsIn = (svg: string) =>
  Array.from(
    svg.matchAll(
      /<text x='(\S+)' y='(\S+)'(?: text-anchor='(\w+)')? style='[^']*?fill: ([^;]+);[^']*' textLength='(\S+)px'[^>]*>([^<]*)/g,
    ),
    ([, x, y, anchor, colour, length, text]) => {
      // The share of the text's length that lies to the left of `x`. With x = 100 and a length of
      // 40, `middle` gives 80 to 120, `end` gives 60 to 100, and no anchor gives 100 to 140.
      const part = anchor === 'middle' ? 0.5 : anchor === 'end' ? 1 : 0
      const left = Number(x) - part * Number(length)
      return { text: text!, left, right: left + Number(length), y: Number(y), colour: colour! }
    },
  )

/**
 * The grid has 5 × 3 × 2 = 30 rows, with `n` from 1 to 30. The answer changes fastest, so `d[1:5,
 * ]` holds the five answers once, all for the first size and role, with `n` from 1 to 5.
 */
const DATA = `library(ggplot2)
answers <- c("Strongly agree, and would recommend it to colleagues", "Agree, but would not recommend it",
  "Neither agree nor disagree", "Disagree", "Strongly disagree")
d <- expand.grid(answer = factor(answers, answers), size = c("1–10 people", "11–50 people", "More than 250 people"),
  role = c("IT administrator", "Founder or managing director"))
d$n <- seq_len(nrow(d))
`

// The last two charts have values up to 5 × 2384 = 11920 on either side of zero, so their longest
// bar ends shortly before 12500, where a label at the edge of the panel has little room. The last
// one also lacks the texts of its y axis, which would otherwise leave space on the left.
test('words in a chart are drawn whole and apart from each other', async () => {
  const charts = await drawn(`${DATA}
chart <- ggplot(d[1:5, ], aes(n, "a", fill = answer)) + geom_col()
qm_chart(chart, "Legend above")
qm_chart(chart + theme(legend.position = "right"), "Legend beside")
long <- "How far the administrators got with setting up single sign-on in the last three months, by their role"
qm_chart(ggplot(d[1:5, ], aes(n, answer)) + geom_col() + geom_text(aes(label = paste(n, "teams")), hjust = -0.1) +
  labs(title = long, subtitle = long, caption = long, x = long), "Titles, and numbers behind bars")
qm_chart(ggplot(d, aes(answer, n)) + geom_col(), "Below")
qm_chart(ggplot(d, aes(answer, n)) + geom_col() + facet_wrap(~size), "Below panels")
qm_chart(ggplot(d, aes(n, answer)) + geom_col() + facet_wrap(~size), "Beside panels")
qm_chart(ggplot(d, aes(n, answer)) + geom_col() + facet_grid(role ~ size), "Beside a grid")
qm_chart(ggplot(d[1:5, ], aes(n * 2384, size)) + geom_col(position = "dodge"), "Just below 12500")
qm_chart(ggplot(d[1:5, ], aes(n * -2384, size)) + geom_col(position = "dodge") +
  theme(axis.text.y = element_blank(), axis.title.y = element_blank()), "Just above -12500")`)
  for (const { title, svg } of charts) {
    const texts = textsIn(svg)
    // The third number of the viewBox is the drawing's width, in the same units as the edges from
    // `textsIn`.
    const [, width] = /viewBox='0 0 (\S+)/.exec(svg)!
    // Without this, a drawing whose texts the pattern in `textsIn` no longer matches would pass
    // with nothing compared.
    expect(texts.length).toBeGreaterThan(5)
    const outside = texts.filter(({ left, right }) => left < 0 || right > Number(width))
    // Compares a text with those after it, so a pair is looked at once. Two texts collide when
    // their baselines are less than 10 apart and their spans cross: 10 to 60 and 55 to 90 do,
    // while 10 to 60 and 60 to 90 merely touch.
    const over = texts.filter((one, at) =>
      texts
        .slice(at + 1)
        .some(
          (other) =>
            Math.abs(one.y - other.y) < 10 && one.left < other.right && other.left < one.right,
        ),
    )
    // The title stands on both sides so that a failure names the chart along with the texts at
    // fault.
    expect([title, ...outside, ...over]).toEqual([title])
  }
  // A chart takes the whole width of a slide only where that spares it height.
  expect(charts.map(({ size }) => size[0])).toEqual([7.4, 7.4, 7.4, 7.4, 11.6, 7.4, 7.4, 7.4, 7.4])
})

// `textsIn` can't serve here: it needs a `textLength`, which is just what the Japanese lines are
// expected to lack.
test('words that the brand’s font lacks are as wide as they are, and go on in the next line', async () => {
  // A sentence of 27 characters, three times: 81 characters without a space, so lines can't be
  // broken at spaces.
  const answer = '配送料が最後に表示されたので、とても不満に思いました。'.repeat(3)
  const [chart] = await drawn(`library(ggplot2)
qm_chart(ggplot(data.frame(n = 1:2, answer = c("${answer}", "Fine")), aes(n, answer)) + geom_col(), "Fees")`)
  const texts = [...chart!.svg.matchAll(/<text([^>]*)>([^<]*)/g)]
  // The chart's other texts are in Latin letters or digits, so the script tells the lines of the
  // answer from them.
  const lines = texts.filter(([, , text]) => /\p{Script=Han}|\p{Script=Hiragana}/u.test(text!))
  expect(lines.length).toBeGreaterThan(2)
  // Joined without anything between them, the lines have to give the answer back: no character
  // lost, doubled or added at a break.
  expect(lines.map(([, , text]) => text).join('')).toBe(answer)
  // Japanese typesetting doesn't let a line begin with a comma or full stop.
  expect(lines.filter(([, , text]) => /^[、。]/.test(text!))).toEqual([])
  // `textLength` makes a viewer press or stretch a text to the given width. That width would be
  // wrong for letters drawn in another font than the measured one, so the count has to come out as
  // all texts without the Japanese lines.
  const pressed = texts.filter(([, look]) => look!.includes('textLength'))
  expect(pressed).toHaveLength(texts.length - lines.length)
})

// Without the neutral row, four shares are left: 20, 10, -5 and -30. The small ones belong next to
// zero and the large ones outside, so the bars run from -35 to -5, -5 to 0, 0 to 10 and 10 to 30.
// The outer fills are almost black and the inner ones pale, which calls for white letters outside
// and dark ones inside.
test('a scale around zero has its ends outside, with letters that show on them', async () => {
  const [chart] = await drawn(`${DATA}
d <- d[1:5, ][-3, ]
d$share <- c(20, 10, -5, -30)
colours <- c("#000001", "#dddddd", "#eeeeee", "#000002")
qm_chart(ggplot(d, aes(share, "a", fill = answer)) + geom_col() + scale_fill_manual(values = colours) +
  geom_text(aes(label = paste0("=", share)), position = position_stack(vjust = 0.5)), "Scale")`)
  // The `=` in front tells the labels on the bars from the numbers of the axis. Sorting by the
  // left edge gives the order in which they are read, whatever their order in the SVG.
  const labels = textsIn(chart!.svg)
    .filter(({ text }) => text.startsWith('='))
    .sort((a, b) => a.left - b.left)
  expect(labels.map(({ text, colour }) => `${text} ${colour.toLowerCase()}`)).toEqual([
    '=-30 #ffffff',
    '=-5 #1d1c1a',
    '=10 #1d1c1a',
    '=20 #ffffff',
  ])
})

// The share of 0.02 makes a bar too short for its own label, so `2%` has to move out of it and
// lose the white that is used on the bar. The other two have room. The same data is drawn lying,
// turned and standing, since the end of a bar lies in another direction in each.
test('numbers inside the ends of bars stand behind those that are too short for them', async () => {
  const charts = await drawn(`library(ggplot2)
d <- data.frame(what = letters[1:3], share = c(.62, .3, .02))
numbers <- function(...) geom_text(aes(label = qm_format(share)), ...)
qm_chart(ggplot(d, aes(share, what)) + geom_col() + numbers(hjust = 1.2), "Lying")
qm_chart(ggplot(d, aes(share, what)) + geom_col() + numbers(hjust = "right"), "In words")
qm_chart(ggplot(d, aes(what, share)) + geom_col() + numbers(hjust = 1.2) + coord_flip(), "Turned")
qm_chart(ggplot(d, aes(what, share)) + geom_col() + numbers(vjust = 1.5), "Standing")
qm_chart(ggplot(d, aes(share, what)) + geom_col() + numbers(hjust = 1.2) + scale_x_reverse(), "From the right")`)
  for (const { title, svg } of charts) {
    // The labels come in the order of the data, 62%, 30%, 2%, and the expected colours below rely
    // on that.
    const numbers = textsIn(svg).filter(({ text }) => ['62%', '30%', '2%'].includes(text))
    const colours = numbers.map(({ colour }) => colour === '#FFFFFF')
    // On the reversed axis the bars grow to the left, so `hjust = 1.2` doesn't put a number inside
    // the end of its bar, and none of the three is expected in white.
    const isInside = title !== 'From the right'
    expect([title, ...colours]).toEqual([title, isInside, isInside, false])
  }
})

// The label stands at 2, well inside bars of 4 and 5, while the intervals reach from 3 to 5 and
// from 4 to 6. Half of an interval therefore lies on its bar and would vanish there if both had
// the same solid colour.
test('bars are pale, with dark numbers, where an interval of their colour is drawn over them', async () => {
  const charts = await drawn(`library(ggplot2)
bars <- ggplot(data.frame(what = c("a", "b"), n = c(4, 5)), aes(what, n)) + geom_col() + geom_text(aes(y = 2, label = "n"))
ends <- aes(ymin = n - 1, ymax = n + 1)
qm_chart(bars + geom_errorbar(ends), "Its colour")
qm_chart(bars + geom_pointrange(ends), "With a point")
qm_chart(bars + geom_errorbar(ends, colour = "red"), "Another colour")`)
  // Two signs for a chart: whether its bars are see-through, and whether a label on them is white.
  // They have to change together, as white letters would be hard to read on a pale bar.
  const looks = charts.map(({ svg }) => [
    svg.includes('fill-opacity: 0.4'),
    textsIn(svg).some(({ text, colour }) => text === 'n' && colour === '#FFFFFF'),
  ])
  // The red interval shows on a solid bar, so that chart keeps its full colour and its white
  // labels.
  expect(looks).toEqual([
    [true, false],
    [true, false],
    [false, true],
  ])
})

// By itself ggplot2 stacks the first level last, so lying bars would read Good, Fair, Bad beside a
// legend that reads Bad, Fair, Good. A script that reverses its legend has settled the matter
// itself, and its bars have to stay as ggplot2 stacks them.
test('lying bars stack as their legend reads', async () => {
  const charts = await drawn(`library(ggplot2)
d <- data.frame(answer = factor(c("Bad", "Fair", "Good"), c("Bad", "Fair", "Good")), n = c(3, 4, 5))
bars <- ggplot(d, aes(n, "a", fill = answer)) + geom_col()
label <- aes(label = paste0("=", answer))
qm_chart(bars + geom_text(label, position = position_stack(vjust = 0.5)), "In order")
qm_chart(ggplot(d, aes("a", n, fill = answer)) + geom_col() + coord_flip() +
  geom_text(label, position = position_stack(vjust = 0.5)), "Flipped")
qm_chart(bars + geom_text(label, position = position_stack(vjust = 0.5)) +
  guides(fill = guide_legend(reverse = TRUE)), "Its own legend")`)
  // The legend holds the same words without the `=`, so the filter leaves the labels on the bars
  // alone.
  const labels = charts.map(({ svg }) =>
    textsIn(svg)
      .filter(({ text }) => text.startsWith('='))
      .sort((a, b) => a.left - b.left)
      .map(({ text }) => text),
  )
  expect(labels).toEqual([
    ['=Bad', '=Fair', '=Good'],
    ['=Bad', '=Fair', '=Good'],
    ['=Good', '=Fair', '=Bad'],
  ])
})

test('a chart’s numbers are kept as text, by the names that it shows', async () => {
  // Pairs of a plot and the text expected for it. Numbers follow the labels of the axis where
  // these are percentages, and discrete names follow the scale, as in `Ja` for `Yes`. With
  // `position = "fill"` the drawn share counts and not the value: 0.45 × 7 = 3.15 of 7 is 45%
  // again. An interval follows its number in brackets, and 99 points are too many to list, so the
  // range of each axis stands for them.
  const cases = [
    [
      'ggplot(d, aes(who, share, fill = answer)) + geom_col() + geom_text(aes(label = share)) + as_percent',
      'Ana: Yes 45%, No 55%; Ben: Yes 20%, No 80%',
    ],
    [
      'ggplot(d, aes(who, share * 7, fill = answer)) + geom_col(position = "fill") + coord_flip() + as_percent',
      'Ana: Yes 45%, No 55%; Ben: Yes 20%, No 80%',
    ],
    [
      'ggplot(d, aes(share, answer, fill = answer)) + geom_col() + facet_wrap(~who)',
      'Ana, Yes: 0.450; Ana, No: 0.550; Ben, Yes: 0.200; Ben, No: 0.800',
    ],
    [
      'ggplot(d, aes(y = answer)) + geom_bar() + scale_y_discrete(labels = c("Ja", "Nein"))',
      'Ja: 2; Nein: 2',
    ],
    [
      'ggplot(d, aes(who, answer, fill = share)) + geom_tile()',
      'Ana, Yes: 0.450; Ana, No: 0.550; Ben, Yes: 0.200; Ben, No: 0.800',
    ],
    [
      'ggplot(d[c(1, 3), ], aes(who, share, ymin = share - 0.1, ymax = share + 0.1)) + geom_col() + geom_errorbar()',
      'Ana: 0.450 (0.350–0.550); Ben: 0.200 (0.100–0.300)',
    ],
    [
      'ggplot(data.frame(year = 2024:2025, nps = c(12.5, 20)), aes(year, nps)) + geom_line() + geom_point()',
      '2024: 12.5; 2025: 20.0',
    ],
    [
      'ggplot(data.frame(age = 1:99, n = 99:1), aes(age, n)) + geom_point() + labs(x = "Age")',
      'Age: 1–99; n: 1–99',
    ],
  ]
  // One script draws all the cases, titled by their index, so R starts once.
  const charts = await drawn(`library(ggplot2)
d <- data.frame(who = c("Ana", "Ana", "Ben", "Ben"), answer = factor(c("Yes", "No"), c("Yes", "No")), share = c(0.45, 0.55, 0.2, 0.8))
as_percent <- scale_y_continuous(labels = function(x) paste0(100 * x, "%"))
${cases.map(([plot], at) => `qm_chart(${plot}, "${at}")`).join('\n')}`)
  // Outputs come in the order of the `qm_chart` calls, which is that of the cases.
  expect(charts.map(({ numbers }) => numbers)).toEqual(cases.map(([, numbers]) => numbers))
})
