# Texts of a chart in lines of a given length, as its font draws them.

# Inches from one line of a label to the next.
.qm_line_height <- 0.19

.qm_inches <- function(widths) sum(grid::convertWidth(widths, "in", valueOnly = TRUE))

# Inches that the widest of these texts takes. Each is drawn for it, and only once.
.qm_widest <- function(texts, face = "plain") {
  if (length(texts) == 0) return(0)
  keys <- paste(face, texts)
  for (at in which(!(keys %in% names(.qm$widths)))) {
    look <- grid::gpar(fontsize = 12, fontfamily = .qm_family("font"), fontface = face)
    .qm$widths[keys[at]] <- .qm_inches(grid::grobWidth(grid::textGrob(texts[at], gp = look)))
  }
  max(.qm$widths[keys])
}

# Each text in lines that fit into so many inches, unless one word is longer.
.qm_lines <- function(texts, inches, face = "plain") {
  lapply(texts, function(text) {
    lines <- strsplit(text, "\n", fixed = TRUE)[[1]]
    letters <- ceiling(1.1 * inches / .qm_widest(text, face) * nchar(text, "width"))
    while (.qm_widest(lines, face) > inches) {
      lines <- .qm_broken(text, letters)
      if (letters < 8) break
      letters <- letters - 1
    }
    lines
  })
}

# Chinese and Japanese go on in the next line after any letter, though not before a full stop.
.qm_unspaced <- "\\p{Han}\\p{Hiragana}\\p{Katakana}"

# A text in lines of so many letters; wide ones count for two.
.qm_broken <- function(text, letters) {
  if (!grepl(sprintf("[%s]", .qm_unspaced), text, perl = TRUE)) return(strwrap(text, letters))
  piece <- sprintf(
    "\\s+|[\\p{Ps}\\p{Pi}]*([%s]|[^\\s\\p{Ps}\\p{Pi}%s]+)[\\p{Pe}\\p{Pf}\\p{Po}\\p{Lm}]*|.",
    .qm_unspaced, .qm_unspaced
  )
  lines <- ""
  for (part in regmatches(text, gregexpr(piece, text, perl = TRUE))[[1]]) {
    last <- paste0(lines[length(lines)], part)
    if (nchar(trimws(last), "width") < letters) lines[length(lines)] <- last
    else lines <- c(lines, part)
  }
  trimws(lines[nzchar(trimws(lines))])
}

# The words that should stay whole, and of those scripts a few letters.
.qm_words <- function(texts) {
  words <- unlist(strsplit(texts, "\\s+"))
  is_long <- grepl(sprintf("[%s]", .qm_unspaced), words, perl = TRUE)
  c(words[!is_long], substr(words[is_long], 1, 5))
}

.qm_wrapped <- function(texts, inches, face = "plain") {
  vapply(.qm_lines(texts, inches, face), paste, "", collapse = "\n")
}

# The titles above and below a chart, and those along its x and y axis.
.qm_wrap_titles <- function(plot, width, along) {
  room <- c(title = 0.75 * width, subtitle = width, caption = width, x = along[1], y = along[2])
  for (name in names(room)) {
    text <- plot$labels[[name]]
    if (is.character(text)) plot$labels[[name]] <- .qm_wrapped(text, room[[name]])
  }
  plot
}

.qm_wrap_labels <- function(plot, scale, inches) {
  wrap <- function(labels) if (is.character(labels)) .qm_wrapped(labels, inches) else labels
  scale <- scale$clone()
  labels <- scale$labels
  scale$labels <- if (is.function(labels)) {
    function(...) wrap(labels(...))
  } else if (inherits(labels, "waiver")) wrap else wrap(labels)
  plot + scale
}
