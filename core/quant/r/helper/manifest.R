# Tells the app what a run read and saved: a line of JSON for each.

.qm_record <- function(kind, key, caption, basis, note, ...) {
  .qm_manifest(list(
    type = "output", kind = kind, name = key$name, title = key$title, caption = caption,
    n = basis$n, base = basis$text, note = note, ...
  ))
}

.qm_manifest <- function(record) .qm_write(.qm_json(record), .qm$manifest, "ab")

# As bytes: a connection would write signs that the machine's locale lacks in another way.
.qm_write <- function(text, file, mode = "wb") {
  connection <- file(file, mode)
  on.exit(close(connection))
  writeLines(enc2utf8(text), connection, useBytes = TRUE)
}

.qm_json <- function(x) {
  if (is.null(x)) return("null")
  if (is.list(x) && !is.null(names(x))) {
    x <- x[!vapply(x, is.null, NA)]
    members <- paste0(vapply(names(x), .qm_string, ""), ":", vapply(x, .qm_json, ""))
    return(paste0("{", if (length(x) > 0) paste(members, collapse = ","), "}"))
  }
  if (is.list(x) || length(x) != 1) {
    return(paste0("[", paste(vapply(as.list(x), .qm_json, ""), collapse = ","), "]"))
  }
  if (is.na(x)) return("null")
  if (is.logical(x)) return(if (x) "true" else "false")
  if (is.numeric(x)) {
    return(format(as.numeric(x), digits = 15, scientific = FALSE, decimal.mark = ".", trim = TRUE))
  }
  .qm_string(as.character(x))
}

.qm_string <- function(text) {
  text <- iconv(enc2utf8(text), "UTF-8", "UTF-8", sub = "")
  for (sign in c("\\", "\"")) text <- gsub(sign, paste0("\\", sign), text, fixed = TRUE)
  text <- gsub("\n", "\\n", text, fixed = TRUE)
  text <- gsub("\r", "\\r", text, fixed = TRUE)
  text <- gsub("\t", "\\t", text, fixed = TRUE)
  paste0("\"", gsub("[\001-\037\177]", "", text), "\"")
}
