# A chart's files, drawn for the page and for office programs.

.qm_svg <- function(plot, file, width, height) {
  # Laid out before svglite opens, which takes letters that the brand's font lacks for narrow
  # ones. A mistake in the chart itself shows here, not as a missing package.
  table <- .qm_laid_out(plot)
  table$widths <- .qm_measured(table$widths)
  draw <- function() .qm_paint(table)
  if (requireNamespace("svglite", quietly = TRUE)) {
    .qm_draw(draw, .qm_svglite(file, width, height))
    lines <- gsub(.qm_pressed, "", .qm_lines_of(file), perl = TRUE)
    return(writeLines(lines, file, useBytes = TRUE))
  }
  try(suppressWarnings(.qm_draw(draw, function() {
    grDevices::svg(file, width, height, bg = "transparent")
  })), silent = TRUE)
  if (!file.exists(file)) .qm_need("svglite", insist = TRUE)
}

# In inches, but for what shares the room that is left.
.qm_measured <- function(widths) {
  inches <- grid::convertWidth(widths, "in", valueOnly = TRUE)
  do.call(grid::unit.c, lapply(seq_along(inches), function(at) {
    if (inches[at] > 0) grid::unit(inches[at], "in") else widths[at]
  }))
}

# svglite has such words pressed into the width that it took them for.
.qm_pressed <-
  " textLength='[^']*' lengthAdjust='[^']*'(?=>[^<]*[^<\\p{Latin}\\p{Common}\\p{Inherited}])"

.qm_lines_of <- function(file) readLines(file, encoding = "UTF-8", warn = FALSE)

# Opens svglite with the options that the installed one knows. A picture shows only the
# fonts that it brings along.
.qm_svglite <- function(file, width, height) {
  # Rules of this class are embedded as they are; any other text is taken for an address.
  faces <- structure(.qm$theme$faces, class = c("font_face", "character"))
  options <- list(web_fonts = if (nzchar(faces)) list(faces), user_fonts = .qm_aliases())
  known <- names(options) %in% names(formals(svglite::svglite)) & lengths(options) > 0
  options <- c(list(file, width, height, bg = "transparent"), options[known])
  function() do.call(svglite::svglite, options)
}

# A bold font file calls itself "Newsreader SemiBold", which no page knows.
.qm_aliases <- function() {
  aliases <- lapply(.qm$theme$fonts, function(font) {
    face <- function(file) list(alias = font$family, file = file)
    list(
      plain = face(font$plain), bold = face(font$bold),
      italic = face(font$plain), bolditalic = face(font$bold)
    )
  })
  stats::setNames(aliases, vapply(.qm$theme$fonts, function(font) font$family, ""))
}

.qm_png <- function(draw, file, width, height, dpi) {
  .qm_draw(draw, function() {
    if (requireNamespace("ragg", quietly = TRUE)) {
      ragg::agg_png(file, width, height, units = "in", res = dpi, background = "transparent")
    } else {
      grDevices::png(file, width, height, units = "in", res = dpi, bg = "transparent")
    }
  })
}

# Draws on a device of its own and goes back to the one before.
.qm_draw <- function(draw, open) {
  before <- grDevices::dev.cur()
  open()
  device <- grDevices::dev.cur()
  on.exit({
    grDevices::dev.off(device)
    if (before > 1) grDevices::dev.set(before)
  })
  draw()
  invisible()
}
