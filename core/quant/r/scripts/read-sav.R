# Writes an SPSS file's answers and what it says of its variables as two CSV files.
# Where R has no locale for UTF-8 it would garble the texts it writes, and not find a
# file with an umlaut in its name: hence the raw bytes.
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
  l[order(l)]
})
plain <- function(x) haven::zap_labels(haven::zap_missing(x))
others <- Map(function(x, l) if (is.numeric(l) && length(l) > 0) setdiff(plain(x), c(l, NA)), d, labels)
# Many scales have labels at their ends only, and "None" may stand for 0 children: where most
# codes have none, or those between labels at equal distances, numbers stay numbers.
is_counted <- mapply(function(l, v) {
  if (length(v) == 0) return(FALSE)
  codes <- c(l, v)
  reach <- diff(range(codes))
  all <- if (reach <= 10 && all(codes %% 1 == 0)) reach + 1 else length(codes)
  steps <- diff(unique(l))
  length(l) < all / 2 || (length(steps) > 0 && steps[1] > 1 && all(steps == steps[1]))
}, labels, others)
options <- Map(function(l, v, is_counted) {
  if (is_counted || length(v) == 0) return(l)
  l <- c(l, setNames(v, number(v)))
  l[order(l)]
}, labels, others, is_counted)
label <- vapply(d, function(x) c(attr(x, "label", exact = TRUE), "")[1], "")
text <- function(x, l, is_counted) {
  v <- plain(x)
  t <- if (inherits(v, "POSIXct")) format(v, "%Y-%m-%d %H:%M:%S", tz = "UTC")
    else if (inherits(v, "Date")) format(v, "%Y-%m-%d")
    else if (is.numeric(v) && !is.object(v)) number(v)
    else as.character(v)
  m <- if (is_counted) NA else match(v, l)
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
cells <- Map(text, d, options, is_counted)
write(Map(c, names(d), cells), a[2])
joined <- function(texts) paste(enc2utf8(texts), collapse = "\x1f")
values <- vapply(options, function(l) joined(c(names(l), "")[seq_along(l)]), "")
codes <- vapply(options, function(l) joined(if (is.numeric(l)) number(l) else character(0)), "")
type <- ifelse(vapply(d, is.numeric, NA), ifelse(is_counted, "counted", "number"), "text")
about <- list(name = names(d), label = label, values = values, codes = codes, type = type)
write(Map(c, names(about), about), a[3])
