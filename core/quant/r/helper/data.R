qm_data <- function(dataset) {
  if (missing(dataset) || !is.character(dataset) || length(dataset) != 1 || is.na(dataset) ||
    !nzchar(dataset)) {
    .qm_stop(
      "qm_data() takes a Dataset's name, folder or ds- id, e.g. qm_data(\"checkout-survey\")"
    )
  }
  found <- .qm_dataset(dataset)
  data <- .qm_cells(found$file)
  columns <- vapply(found$variables, function(variable) variable$name, "")
  if (length(columns) > 0 && !any(columns %in% names(data))) {
    .qm_stop(
      found$folder, "/data.csv has none of the columns in its schema.yaml. ",
      "If a spreadsheet saved it with semicolons, save it with commas."
    )
  }
  for (variable in found$variables) {
    if (variable$name %in% names(data)) {
      data[[variable$name]] <- .qm_answers(data[[variable$name]], variable)
    }
  }
  .qm_manifest(list(type = "data", dataset = found$id, folder = found$folder))
  data
}

# Every cell as text, in the rows and columns that the Dataset's page shows. R by itself
# takes the respondents for row names and moves each column by one when rows end with a
# comma, and begins a new row where one is longer than the first five.
.qm_cells <- function(file) {
  file <- .qm_closed_quotes(.qm_without_nul(file))
  widths <- utils::count.fields(file, ",", quote = "\"", blank.lines.skip = FALSE, comment.char = "")
  if (length(widths) == 0) return(data.frame())
  cells <- utils::read.csv(file,
    header = FALSE, col.names = seq_len(max(widths, na.rm = TRUE)), check.names = FALSE,
    colClasses = "character", na.strings = character(0), encoding = "UTF-8"
  )
  header <- trimws(sub("^\ufeff", "", unlist(cells[1, ])))
  is_filled <- nzchar(trimws(cells[[1]]))
  rest <- cells[!is_filled, , drop = FALSE]
  is_filled[!is_filled] <- Reduce(`|`, lapply(rest, grepl, pattern = "\\S"))
  data <- cells[-1, nzchar(header), drop = FALSE][is_filled[-1], , drop = FALSE]
  names(data) <- header[nzchar(header)]
  rownames(data) <- NULL
  data
}

# R takes a NUL byte for the end of its row.
.qm_without_nul <- function(file) {
  bytes <- readBin(file, "raw", file.size(file))
  is_nul <- bytes == 0
  if (!any(is_nul)) return(file)
  copy <- tempfile(fileext = ".csv")
  writeBin(bytes[!is_nul], copy)
  copy
}

# R takes the quote in `5" screen` for the begin of a text that may end some rows later.
# Gives a copy in which such cells stand in quotes, when there are any.
.qm_closed_quotes <- function(file) {
  text <- readChar(file, file.size(file), useBytes = TRUE)
  quoted <- "\"(?:[^\"]++|\"\")*+\""
  open <- "(?<=[,\r\n])[^\",\r\n][^,\r\n\"]*\"[^,\r\n]*"
  found <- gregexpr(paste0(quoted, "(*SKIP)(*F)|", open), text, perl = TRUE, useBytes = TRUE)
  if (found[[1]][1] < 0) return(file)
  cells <- gsub("\"", "\"\"", regmatches(text, found)[[1]], fixed = TRUE, useBytes = TRUE)
  regmatches(text, found) <- list(paste0("\"", cells, "\""))
  copy <- tempfile(fileext = ".csv")
  writeBin(charToRaw(text), copy)
  copy
}

# Another Study's Dataset is found by its id only.
.qm_dataset <- function(asked) {
  for (each in .qm$datasets) if (identical(each$id, asked)) return(each)
  own <- Filter(function(each) each$here, .qm$datasets)
  plain <- function(text) tolower(trimws(text))
  for (each in own) {
    if (plain(asked) %in% plain(c(each$short, each$name, each$folder))) return(each)
  }
  names <- vapply(own, function(each) each$short, "")
  .qm_stop(
    "No Dataset \"", asked, "\" in this Study. ",
    if (length(names) > 0) {
      paste0("Its Datasets: ", paste(names, collapse = ", "), ".")
    } else {
      "It has no Datasets yet: import one in the app."
    }
  )
}

.qm_answers <- function(answers, variable) {
  plain <- trimws(answers)
  answers[!nzchar(plain) | plain %in% variable$missing] <- NA
  typed <- switch(variable$type,
    numeric = .qm_numbers(answers, variable$decimal, variable$units),
    single = .qm_options(trimws(answers), variable$values),
    ordinal = .qm_options(trimws(answers), variable$values, ordered = TRUE),
    date = .qm_dates(answers, variable$dates),
    answers
  )
  attr(typed, "label") <- variable$question
  attr(typed, "qm_id") <- variable$id
  attr(typed, "separator") <- variable$separator
  typed
}

# People write 1'200, 3,5 and 12,500. Where the dictionary doesn't tell what is decimal, a
# comma before three digits parts thousands, unless another answer shows that commas are
# decimal here. The Dataset's page reads them the same way.
.qm_numbers <- function(answers, decimal = NULL, units = NULL) {
  sign <- "[$\u20ac\u00a3\u00a5\u20b9%]|(?:chf|eur|usd|gbp|euros?)\\b"
  unit <- paste0("(?i)^(-?)(?:us|a|c)?(?:", sign, ") ?(?=\\d)|(?<=\\d)[ \u00a0\u202f]?(?:", sign, ")$")
  plain <- sub(unit, "\\1", .qm_without_units(trimws(answers), units), perl = TRUE)
  plain <- gsub("'", "", plain, fixed = TRUE)
  in_threes <- function(sign, decimal) {
    threes <- paste0("[1-9][0-9]{0,2}([", sign, "][0-9]{3})+")
    if (sign == ",") threes <- paste0(threes, "|[1-9][0-9]?(,[0-9]{2})+,[0-9]{3}")
    grepl(paste0("^-?(", threes, ")([", decimal, "][0-9]+)?$"), plain)
  }
  if (!is.null(decimal)) {
    blank <- " \u00a0\u2009\u202f\u2019"
    parted <- in_threes(blank, ".,")
    plain[parted] <- gsub(paste0("[", blank, "]"), "", plain[parted])
  }
  parted <- in_threes(",", ".")
  thousands <- ","
  has_commas <- any(grepl("^-?[0-9.]+,[0-9]+$", plain) & !parted)
  if (if (is.null(decimal)) has_commas else decimal == ",") {
    parted <- in_threes(".", ",")
    thousands <- "."
  }
  plain[parted] <- gsub(thousands, "", plain[parted], fixed = TRUE)
  plain <- sub(",", ".", plain, fixed = TRUE)
  numbers <- rep(NA_real_, length(plain))
  is_number <- grepl("^-?[0-9]+([.][0-9]+)?$", plain)
  numbers[is_number] <- as.numeric(plain[is_number])
  numbers
}

# In the order of the dictionary: of "5,- kr" first "kr" goes, then ",-".
.qm_without_units <- function(answers, units) {
  for (unit in units) {
    is_behind <- !is.na(answers) & endsWith(answers, unit)
    is_before <- !is.na(answers) & !is_behind & grepl(paste0("^-?\\Q", unit, "\\E"), answers, perl = TRUE)
    answers[is_behind] <- substr(answers[is_behind], 1, nchar(answers[is_behind]) - nchar(unit))
    answers[is_before] <- sub(unit, "", answers[is_before], fixed = TRUE)
    answers <- gsub("^(-?)[ \u00a0\u202f]+|[ \u00a0\u202f]+$", "\\1", answers, perl = TRUE)
  }
  answers
}

# "yes" is "Yes" where only that is in the dictionary: behind the last point of a scale it would be
# the best of all. The Dataset's page counts them the same way.
.qm_options <- function(answers, values, ordered = FALSE) {
  plain <- function(text) tolower(gsub("\\s+", " ", trimws(text)))
  option <- match(plain(answers), plain(values))
  is_same <- !is.na(answers) & !(answers %in% values) & !is.na(option)
  answers[is_same] <- values[option[is_same]]
  others <- setdiff(answers[!is.na(answers)], values)
  factor(answers, levels = c(unique(values), sort(others)), ordered = ordered)
}
