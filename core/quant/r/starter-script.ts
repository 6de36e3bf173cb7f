interface Starter {
  title: string
  /** The Dataset it reads, by its folder's name. */
  dataset: string
  /** The Study's other Datasets. */
  others: readonly string[]
  /** A column worth a chart. */
  column: string | null
}

/** What stands in a comment must not end it. */
const inOneLine = (text: string): string => text.replace(/[\r\n]+/g, ' ')

/** A column's name as R code, in backticks when it needs them. */
const rName = (name: string): string =>
  /^[a-z](?:[\w.]*)$/i.test(name)
    ? name
    : `\`${JSON.stringify(name).slice(1, -1).replaceAll('\\"', '"').replaceAll('`', '\\`')}\``

/** What a new Analysis begins with: it runs as it is. */
export const starterScript = ({ title, dataset, others, column }: Starter): string =>
  [
    `# ${inOneLine(title)}`,
    '#',
    '# Runs in a fresh R session with Quillmoor’s R helper attached. Read a Dataset of',
    '# this Study with qm_data(), then save each table with qm_table(), each chart with',
    '# qm_chart() and each headline figure with qm_value(), each with its base. Run all',
    '# saves them as this Analysis’s outputs.',
    ...(others.length > 0
      ? [`# Other Datasets in this Study: ${inOneLine(others.join(', '))}.`]
      : []),
    '',
    `data <- qm_data(${JSON.stringify(dataset)})`,
    '',
    'qm_table(',
    '  data.frame(Respondents = nrow(data)),',
    '  title = "Respondents",',
    '  n = nrow(data)',
    ')',
    '',
    '# A chart needs the ggplot2 package:',
    '# library(ggplot2)',
    `# qm_chart(ggplot(data, aes(${column === null ? '<column>' : rName(column)})) + geom_bar(), title = "Answers", n = nrow(data))`,
    '',
  ].join('\n')
