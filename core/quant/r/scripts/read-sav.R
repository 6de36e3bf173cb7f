# Writes an SPSS file's answers and what it says of its variables as two CSV files.
# Where R has no locale for UTF-8 it would garble the texts it writes, and not find a
# file with an umlaut in its name: hence the raw bytes. Many scales have labels at their ends only,
# so the codes between them go along.
if (!requireNamespace("haven", quietly = TRUE)) quit(status = 3)
a <- commandArgs(TRUE)
sav <- readBin(a[1], "raw", file.size(a[1]))
d <- tryCatch(haven::read_sav(sav, user_na = TRUE), error = function(e) {
  message(conditionMessage(e))
  quit(status = 1)
})
number <- function(v) sub("^-0$", "0", sub("\\.?0+$", "", sprintf("%.10f", v)))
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
values <- vapply(labels, function(l) paste(enc2utf8(c(names(l), "")[seq_along(l)]), collapse = "\x1f"), "")
type <- ifelse(vapply(d, is.numeric, NA), "number", "text")
write(list(c("name", names(d)), c("label", label), c("values", values), c("type", type)), a[3])
