import { readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { basename } from '../../base/text'
import { parseCsv, type Rows } from '../../reading/tables/csv'
import { DatasetError } from '../../records/model/errors'
import { temporaryFolderFor } from '../../system/temporary-folders'
import { R_PROJECT } from '../model/r-project'
import { findRscript, rscriptRun } from '../r/rscript'
import { fitted, headersOf, type SurveyTable } from './survey-table'

export const SPSS_NEEDS_R = `Reading an SPSS file (.sav) needs R with its haven package, and R isn't installed or Quillmoor can't find its Rscript. Install R from ${R_PROJECT}, or export the data from SPSS as CSV.`

export const SPSS_NEEDS_HAVEN =
  'Reading an SPSS file (.sav) needs the R package haven, which isn’t installed. Quillmoor can install it for you, or in R: install.packages("haven")'

/** How `READER` ends without haven. */
const NO_HAVEN = 3

/** Between a variable's value labels, which may hold any sign that people type. */
const UNIT_SEPARATOR = '\u001f'

/**
 * Writes an SPSS file's answers and what it says of its variables as two CSV
 * files. R cuts an expression above about 10,000 bytes without failing, so this
 * stays short. Where R has no locale for UTF-8 it would garble the texts it
 * writes, and not find a file called “Größe”: hence the raw bytes. Many scales
 * have labels at their ends only, so the codes between them go along.
 */
const READER = `
if (!requireNamespace("haven", quietly = TRUE)) quit(status = 3)
a <- commandArgs(TRUE)
sav <- readBin(a[1], "raw", file.size(a[1]))
d <- tryCatch(haven::read_sav(sav, user_na = TRUE), error = function(e) {
  message(conditionMessage(e))
  quit(status = 1)
})
number <- function(v) sub("^-0$", "0", sub("\\\\.?0+$", "", sprintf("%.10f", v)))
labels <- lapply(d, function(x) {
  l <- attr(x, "labels")
  if (is.null(l)) return()
  r <- attr(x, "na_range")
  gone <- l %in% attr(x, "na_values") | !nzchar(trimws(names(l)))
  if (is.numeric(l) && length(r) == 2) gone <- gone | (l >= r[1] & l <= r[2])
  l <- l[!gone & !is.na(l)]
  if (is.numeric(l) && length(l) > 0) {
    v <- setdiff(haven::zap_labels(haven::zap_missing(x)), c(l, NA))
    l <- c(l, setNames(v, number(v)))
  }
  l[order(l)]
})
label <- vapply(d, function(x) c(attr(x, "label", exact = TRUE), "")[1], "")
text <- function(x, l) {
  x <- haven::zap_missing(x)
  v <- haven::zap_labels(x)
  t <- if (inherits(v, "POSIXct")) format(v, "%Y-%m-%d %H:%M:%S", tz = "UTC")
    else if (inherits(v, "Date")) format(v, "%Y-%m-%d")
    else if (is.numeric(v) && !is.object(v)) number(v)
    else as.character(v)
  m <- match(v, l)
  t[!is.na(m)] <- names(l)[m[!is.na(m)]]
  t[is.na(v)] <- ""
  t
}
write <- function(rows, file) {
  cell <- function(x) paste0('"', gsub('"', '""', enc2utf8(as.character(x)), fixed = TRUE), '"')
  lines <- do.call(paste, c(lapply(unname(rows), cell), sep = ","))
  f <- file(file, "wb")
  writeLines(lines, f, useBytes = TRUE)
  close(f)
}
cells <- Map(text, d, labels)
write(Map(c, names(d), cells), a[2])
values <- vapply(labels, function(l) paste(enc2utf8(c(names(l), "")[seq_along(l)]), collapse = "\\x1f"), "")
write(list(c("name", names(d)), c("label", label), c("values", values)), a[3])
`

/** An SPSS data file, read by the researcher's own R. */
export async function readSav(
  file: string,
  env: NodeJS.ProcessEnv = process.env,
): Promise<SurveyTable> {
  const rscript = findRscript(env)
  if (!rscript) throw new DatasetError(SPSS_NEEDS_R)
  const folder = await temporaryFolderFor('sav')
  try {
    const data = join(folder, 'data.csv')
    const meta = join(folder, 'meta.csv')
    const run = ['-e', READER, file, data, meta]
    const { code, stderr } = await rscriptRun(rscript, run, { cwd: folder, env })
    if (code === NO_HAVEN) throw new DatasetError(SPSS_NEEDS_HAVEN)
    if (code !== 0) throw new DatasetError(unreadable(file, stderr))
    return surveyOf(
      parseCsv(await readFile(data, 'utf8'), ','),
      parseCsv(await readFile(meta, 'utf8'), ','),
    )
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}

function surveyOf([names = [], ...rows]: Rows, [, ...variables]: Rows): SurveyTable {
  const columns = headersOf(names)
  return {
    columns,
    rows: rows.map((row) => fitted(row, columns.length)),
    questions: columns.map((column, at) => variables[at]?.[1] || column),
    values: columns.map((_, at) => {
      const labels = variables[at]?.[2]
      // Two codes may share a label.
      return labels ? [...new Set(labels.split(UNIT_SEPARATOR).map((label) => label.trim()))] : null
    }),
  }
}

function unreadable(file: string, stderr: string): string {
  const lines = stderr.split('\n').map((line) => line.trim())
  const why = lines
    .filter(Boolean)
    .slice(-2)
    .join(' ')
    .replace(/^Error[^:]*:\s*/, '')
  return `Can't read ${basename(file)} as an SPSS file${why ? `: ${why}` : '.'}`
}
