/*
 * Checks the R helper functions by running real R code and comparing what it prints. A test is a
 * list of R expressions with their expected answers; check() passes them to answers(), which
 * writes them into one analysis script, runs it in a temporary workspace and cuts the console text
 * back into single answers. The expressions of one test share one R session and run in order, so a
 * later one may depend on variables, options and used titles left by earlier ones. Moving or
 * removing a case can therefore change others.
 */
import { expect, test } from 'vitest'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { runAnalysis } from '../analyses/run-analysis'

// Each test starts R, which takes its time on a busy machine.
const FOLDER = 'studies/a/analyses/x'

/**
 * The data is untidy on purpose, and the expected answers depend on its details. In plans, XL is
 * not among the declared values, -99 is declared missing, the days are written in three ways, and
 * "soon" stands in a date column. The file of study b begins with a byte order mark and holds an
 * empty line, a null character, padded text and quotes inside unquoted fields. The excel file uses
 * semicolons, which qm_data is expected to refuse, and has no dataset.yaml, yet is still listed by
 * its folder's name.
 */
const files = {
  'studies/a/study.yaml': 'id: study-a\nname: A\n',
  'studies/b/study.yaml': 'id: study-b\nname: B\n',
  'studies/a/surveys/plans/dataset.yaml': 'id: ds-k3v9x2m4qa\nname: Plans survey\n',
  'studies/a/surveys/plans/schema.yaml': `variables:
  - { id: var-1, name: Größe, question: "Why \\"so\\"?\\n\\\\", type: ordinal, values: [S, M] }
  - { id: var-2, name: n, type: numeric, missing: [-99] }
  - { id: var-3, name: day, type: date }
  - { id: var-4, name: maybe, type: date }
  - { id: var-5, name: tools, type: multiple, separator: ";" }
  - { id: var-6, question: Email, type: text, pii: true }
`,
  'studies/a/surveys/plans/data.csv': `respondent,Größe,n,day,maybe,tools
R0001,M,"3,5",31/12/2023,2024-01-05,a;b
R0002,XL,1'200,1.2.24 10:30,soon,
R0003,S,-99,2024-03-04T10:00,,a
R0004, ,n/a,,,NA
`,
  'studies/b/surveys/other/dataset.yaml': 'id: ds-b000000000\nname: Other\n',
  // As people leave it when they edit it.
  'studies/b/surveys/other/data.csv':
    '\ufeffrespondent,x\nR0005, b ,\n\nR0006,\x005" ä,\nR0007,6" ü\n',
  'studies/b/surveys/other/schema.yaml':
    'variables: [{ id: var-7, name: x, type: single, values: [b] }]',
  'studies/a/surveys/excel/data.csv': 'respondent;x\nR0007;1\n',
  'studies/a/surveys/excel/schema.yaml': 'variables: [{ id: var-8, name: x, type: numeric }]',
}

/** What R prints for each expression, or its error; all in one run. */
async function answers(expressions: string[]): Promise<string[]> {
  // The braces let one case hold several statements, of which the last value is printed, with "|"
  // between its elements. An error prints its message in place of the answer, so the cases after
  // it still run. The closing symbol is printed after either outcome and marks where an answer
  // ends; it is chosen to be absent from the answers, which may themselves contain line breaks.
  const tries = expressions.map(
    (each) =>
      `tryCatch(cat({\n${each}\n}, sep = "|"), error = function(e) cat(conditionMessage(e))); cat("\\u241e")`,
  )
  // The script lies in study a, which makes that "this Study" for the helper: the Dataset of study
  // b is found by its id, but not by its name.
  const { workspace } = await temporaryWorkspace({
    files: { ...files, [`${FOLDER}/analysis.R`]: tries.join('\n') },
  })
  // `console` is the text R printed in this run and hides the global of that name here.
  const { error, console } = await runAnalysis(workspace, FOLDER)
  // Errors inside a case are caught in R, so an error here means the script as a whole failed and
  // the answers can't be matched to their cases.
  expect(error).toBeUndefined()
  // The symbol also follows the last answer, so split leaves one empty piece at the end: two cases
  // give "a", "b" and "", of which the last is dropped.
  return console.split('\u241e').slice(0, -1)
}

async function check(cases: [expression: string, answer: string][]): Promise<void> {
  const given = await answers(cases.map(([expression]) => expression))
  // Each answer is compared together with its expression, so a failure shows which R code it
  // belongs to. One comparison for the whole list reports the wrong answers at once instead of
  // stopping at the first.
  expect(cases.map(([expression], at) => [expression, given[at]])).toEqual(cases)
}

// Values passed together are read together, and one can settle how another is meant. "1.234" is
// 1234 beside "1.234,5", where the point groups thousands, but stays 1.234 beside "0.5". "1/5/24"
// is 5 January beside "12/31/2023", as there is no month 31. Where no single order fits, as with
// "12/31/2023" and "31/12/2023", the texts are expected back unchanged, and so is a column with a
// word like "soon". A value outside the dictionary is kept as a further level after the declared
// ones: S, M, then XL.
test('a Dataset is read as its dictionary says, however people write numbers and dates', () =>
  check([
    ['d <- qm_data(" PLANS "); as.character(d$Größe)', 'M|XL|S|NA'],
    ['levels(d$Größe)', 'S|M|XL'],
    ['attr(d$Größe, "label")', 'Why "so"?\n\\'],
    ['d$n', '3.5|1200|NA|NA'],
    ['.qm_numbers(c("12,500", "1,234,567", "2,85,343", NA))', '12500|1234567|285343|NA'],
    ['.qm_numbers(c("1.234", "1.234,5", "3,125"))', '1234|1234.5|3.125'],
    ['.qm_numbers(c("1.234", "0.5"))', '1.234|0.5'],
    ['.qm_numbers(c("9.150", "957", "2,5"), ",")', '9150|957|2.5'],
    ['.qm_numbers(c("1\\u202f234,5", "2\\u2019000"), ",")', '1234.5|2000'],
    ['.qm_numbers(c("12,400", "9.150"), ".")', '12400|9.15'],
    ['format(d$day)', '2023-12-31|2024-02-01|2024-03-04|NA'],
    ['d$maybe', '2024-01-05|soon|NA|NA'],
    ['format(.qm_dates(c("1/5/24", "12/31/2023 9:05", NA)))', '2024-01-05|2023-12-31|NA'],
    [
      'format(.qm_dates(c("12/31/2023 3:45 PM", "2024/02/01 3:45:10 PM GMT+1", "2024-01-05T10:00:00Z")))',
      '2023-12-31|2024-02-01|2024-01-05',
    ],
    [
      'format(.qm_dates(c("01-Jan-2026", "1. M\u00e4rz 2026", "December 24, 2025", "5 ao\u00fbt 2026 10:15")))',
      '2026-01-01|2026-03-01|2025-12-24|2026-08-05',
    ],
    [
      '.qm_numbers(c("$1,148.50", "23%", "-5 \u20ac", "CHF 40", "5 km"), ".")',
      '1148.5|23|-5|40|NA',
    ],
    [
      '.qm_numbers(c("12,50 z\u0142", "5,- z\u0142", "-3 z\u0142", "kr. 7", "-kr. 8", "about 5", NA), ",", c("z\u0142", "kr.", ",-"))',
      '12.5|5|-3|7|-8|NA|NA',
    ],
    ['format(.qm_dates(c("3/4/2026", "3/11/2026"), "month first"))', '2026-03-04|2026-03-11'],
    [
      'format(.qm_dates(c("5-12-2025", "2026. 1. 31.", "2026.02.01 9:05", "2026\\u5e743\\u67081\\u65e5")))',
      '2025-12-05|2026-01-31|2026-02-01|2026-03-01',
    ],
    [
      'format(.qm_dates(c("1. 3. 2026", "24. 12. 2025 10:15", "2026/3/4 \\u4e0b\\u53481:20")))',
      '2026-03-01|2025-12-24|2026-03-04',
    ],
    [
      'format(.qm_dates(c("7 de enero de 2026", "15. marraskuuta 2026", "9 A\\u011fustos 2026", "24.04.2026 r.")))',
      '2026-01-07|2026-11-15|2026-08-09|2026-04-24',
    ],
    [
      'format(.qm_dates(c("Friday, August 14, 2026", "Sun Jul 12 2026 22:00:00 GMT+0100 (CET)", "4th March 2026", "20260312", "06-01-26")))',
      '2026-08-14|2026-07-12|2026-03-04|2026-03-12|2026-01-06',
    ],
    [
      'format(.qm_dates(c("2026. 7. 14. AM 12:05:00", "26. 3. 21. AM 12:05", "segunda-feira, 2 de nov. de 2026", "28.9.2026 klo 0.05", "1 Mart 2026 Pazar", "2026\\u5e743\\u67081\\u65e5\\u65e5\\u66dc\\u65e5")))',
      '2026-07-14|2026-03-21|2026-11-02|2026-09-28|2026-03-01|2026-03-01',
    ],
    ['.qm_dates(c("12/31/2023", "31/12/2023"))', '12/31/2023|31/12/2023'],
    ['d$tools', 'a;b|NA|a|NA'],
    ['o <- qm_data("ds-b000000000"); c(names(o), o$respondent)', 'respondent|x|R0005|R0006|R0007'],
    ['levels(o$x)', 'b|5" ä|6" ü'],
    [
      'x <- .qm_options(c("never", "Often", "other", NA), c("Never", "Often"), TRUE); c(levels(x), as.numeric(x))',
      'Never|Often|other|1|2|3|NA',
    ],
    [
      'qm_data("excel")',
      'studies/a/surveys/excel/data.csv has none of the columns in its schema.yaml. If a spreadsheet saved it with semicolons, save it with commas.',
    ],
    ['qm_data("other")', 'No Dataset "other" in this Study. Its Datasets: excel, plans.'],
    [
      'qm_data()',
      'qm_data() takes a Dataset\'s name, folder or ds- id, e.g. qm_data("checkout-survey")',
    ],
  ]))

// The first case creates `t` and uses up the title "T", which is why " T" then collides and "t!"
// gets the id t-2. Titles without Latin letters fall back to output, output-2 and so on. The
// OutDec option stays set for the case after it, so 0.0000001 must keep its point there as well.
// In that JSON a NULL entry is left out, while NA becomes null. Of "n = 268 / 283" the first
// number is the base.
test('what can’t be saved says how to mend it', () =>
  check([
    ['t <- data.frame(share = 0.5, sig = TRUE); names(qm_table(t, "T"))', 'share|sig'],
    ['qm_table(t, " T")', 'Two outputs are both named "T": give one of them its own id = "..."'],
    [
      'for (title in c("Цены", "Планы", "价格", "t!")) qm_table(t, title); .qm$used[-1]',
      'output|output-2|output-3|t-2',
    ],
    [
      'qm_table(t, " ")',
      'Give each table and chart a title, e.g. qm_table(df, "Satisfaction by market")',
    ],
    [
      'qm_table(t, "A", n = Inf)',
      'n = is the number of respondents an output is based on, one whole number',
    ],
    [
      'qm_table(t, "B", formats = list(sum = "percent", share = 2))',
      'qm_table(formats = ) names columns of the table, e.g. list(share = "percent"); not sum',
    ],
    [
      'qm_table(t, "C", formats = list(share = 7))',
      'qm_table(formats = ): share must be "percent", "label", "number", "change", "change_lower" (lower is better, as for times), "sig" or a number of decimals (0 to 6)',
    ],
    [
      'qm_table(t, "D", formats = list(sig = "sig"))',
      'qm_table(): say in note = what the asterisk means, e.g. note = "* p < .05, chi-squared test, Holm-corrected"',
    ],
    ['nrow(qm_table(t, "E", formats = list(sig = "sig"), note = "* p < .05"))', '1'],
    [
      'm <- aggregate(a ~ b, data.frame(a = 1:2, b = 1), function(x) c(m = mean(x), n = 2)); m$t <- strptime("2024-02-01", "%Y-%m-%d"); qm_table(m, "M"); readLines(file.path(.qm$outputs, "m.csv"))',
      '"b","a.m","a.n","t"|1,1.5,2,2024-02-01',
    ],
    [
      'vapply(c("Alle, n = 1.234", "n = 12,345", "n = 1 234", "Saw it, n = 268 / 283"), function(x) .qm_base(x, NULL)$n, 1)',
      '1234|12345|1234|268',
    ],
    [
      'library(ggplot2); p <- ggplot(t, aes(share, share)) + theme(legend.position = "bottom"); inherits(qm_chart(p, "P"), "ggplot")',
      'TRUE',
    ],
    ['qm_chart(1, "F")', 'qm_chart() saves a ggplot2 chart, not a numeric'],
    [
      'qm_value("G", 1)',
      'qm_value() needs its base: the respondents it is based on, e.g. base = nrow(d) or base = "All who saw task 3, n = 268"',
    ],
    [
      'qm_value("H", 1, base = 2, ci = c(2, 1))',
      "qm_value(ci = ) is the interval's two ends, lower first, e.g. ci = c(0.59, 0.70)",
    ],
    // To R, `n` alone could be the begin of `note`.
    ['qm_value("N", 0.5, n = 20)', '0.5'],
    ['qm_value("I", 1, base = 2, note = 3)', 'note = is one line of text'],
    // Numbers stay numbers in JSON, whatever the script prefers.
    ['options(OutDec = ","); .qm_json(1.5)', '1.5'],
    [
      '.qm_json(list(a = 1e-7, b = NULL, c = "x\\u0007\\"\\n", d = 1:2, e = list("x"), f = NA))',
      '{"a":0.0000001,"c":"x\\"\\n","d":[1,2],"e":["x"],"f":null}',
    ],
  ]))

// `files` sets no brand colours, so the expected ones are what the helper gets without them.
// Asking for 7 categories must fail because there are 6, and "seq" shows that a type may be
// shortened. In qm_format, 0.285 is rounded to 29%, -0.001 becomes 0% without a minus sign, and NA
// becomes empty text, which is why that answer ends in a bar.
test('colours and labels follow the brand', () =>
  check([
    ['qm_palette(type = "comparison")', '#85362d|#a9a9a8|#2d8552'],
    ['qm_palette(2)', '#2b4c7e|#85622d'],
    [
      'qm_palette(7)',
      'The brand has 6 colours for categories: group the smallest into "Other", or use type = "sequential" for an ordered scale',
    ],
    ['qm_palette(5, "diverging")', '#85362D|#CEAFAB|#A9A9A8|#ABCEBA|#2D8552'],
    ['qm_palette(3, "seq")', '#D9DFE8|#8296B3|#2B4C7E'],
    [
      'qm_palette(type = "diverging")',
      'qm_palette(n, type = "diverging") needs the number of colours',
    ],
    ['qm_format(c(0.285, 12.5, -0.001, NA))', '29%|1,250%|0%|'],
    ['qm_format(c(1234.5, 2), "number")', '1,234.5|2.0'],
  ]))
