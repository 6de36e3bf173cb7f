qm_theme <- function(base_size = 12, grid = c("y", "x", "none")) {
  .qm_need("ggplot2")
  grid <- match.arg(grid)
  theme <- .qm$theme
  text <- function(...) ggplot2::element_text(size = base_size, ...)
  muted <- function(...) text(colour = theme$muted, ...)
  none <- ggplot2::element_blank()
  clear <- ggplot2::element_rect(fill = "transparent", colour = NA)
  # ggplot2 before 3.4 calls a line's width its size.
  width <- if ("linewidth" %in% names(formals(ggplot2::element_line))) "linewidth" else "size"
  # It cuts what is longer than its panel.
  clip <- if (utils::packageVersion("ggplot2") >= "3.4.0") list(strip.clip = "off")
  line <- do.call(ggplot2::element_line, stats::setNames(list(theme$grid, 0.3), c("colour", width)))
  ggplot2::theme_minimal(base_size = base_size, base_family = .qm_family("font")) +
    do.call(ggplot2::theme, as.list(clip)) +
    ggplot2::theme(
      text = ggplot2::element_text(colour = theme$primary),
      plot.title = ggplot2::element_text(
        family = .qm_family("heading"), face = "bold", size = 1.25 * base_size, hjust = 0
      ),
      plot.subtitle = muted(),
      plot.caption = muted(hjust = 0),
      axis.text = muted(),
      axis.title = muted(),
      # Apart from answers in several lines.
      axis.title.x = ggplot2::element_text(margin = ggplot2::margin(t = base_size / 2)),
      axis.title.y = ggplot2::element_text(margin = ggplot2::margin(r = base_size / 2)),
      legend.text = text(),
      legend.title = text(),
      strip.text = text(face = "bold", hjust = 0),
      strip.text.x = ggplot2::element_text(vjust = 0),
      strip.text.y = ggplot2::element_text(angle = 0),
      # The last number below one panel and the first below the next.
      panel.spacing.x = grid::unit(1.5 * base_size, "pt"),
      panel.spacing.y = grid::unit(base_size, "pt"),
      plot.margin = ggplot2::margin(6, base_size, 6, 6),
      panel.grid.minor = none,
      panel.grid.major.x = if (grid == "x") line else none,
      panel.grid.major.y = if (grid == "y") line else none,
      legend.position = "top",
      legend.justification = "left",
      plot.title.position = "plot",
      plot.caption.position = "plot",
      plot.background = clear,
      panel.background = clear,
      legend.background = clear,
      legend.key = clear
    )
}

qm_palette <- function(n = NULL, type = c("categorical", "diverging", "sequential", "comparison")) {
  type <- match.arg(type)
  theme <- .qm$theme
  if (type == "comparison") {
    return(c(worse = theme$worse, same = theme$neutral, better = theme$better))
  }
  if (type == "categorical") {
    if (is.null(n)) return(theme$palette)
    if (n > length(theme$palette)) {
      .qm_stop(
        "The brand has ", length(theme$palette), " colours for categories: group the smallest ",
        "into \"Other\", or use type = \"sequential\" for an ordered scale"
      )
    }
    return(utils::head(theme$palette, n))
  }
  if (is.null(n)) .qm_stop("qm_palette(n, type = \"", type, "\") needs the number of colours")
  if (type == "sequential") {
    return(.qm_mix(theme$light, theme$accent, seq(0, 1, length.out = n)))
  }
  half <- n %/% 2
  paler <- if (half > 1) 0.6 * (seq_len(half) - 1) / (half - 1) else rep(0, half)
  c(
    .qm_mix(theme$worse, "#ffffff", paler),
    if (n %% 2 == 1) toupper(theme$neutral),
    .qm_mix(theme$better, "#ffffff", rev(paler))
  )
}

qm_format <- function(x, format = c("percent", "number"), digits = NULL) {
  format <- match.arg(format)
  if (!is.null(digits) && !.qm_is_decimals(digits)) {
    .qm_stop("qm_format(digits = ) is a number of decimals, 0 to 6")
  }
  is_percent <- format == "percent"
  if (is.null(digits)) digits <- if (is_percent || all(x == round(x), na.rm = TRUE)) 0 else 1
  # Halves go up, as in the app's tables. So many digits are exact: 100 * 0.285 is below 28.5.
  steps <- signif(abs(if (is_percent) 100 * x else x) * 10^digits, 15)
  rounded <- sign(x) * floor(steps + 0.5) / 10^digits + 0
  text <- formatC(rounded, digits = digits, format = "f", big.mark = ",", decimal.mark = ".")
  ifelse(is.na(x), "", paste0(text, if (is_percent) "%"))
}

# Each share of the way from one colour to another.
.qm_mix <- function(from, to, shares) {
  ends <- grDevices::col2rgb(c(from, to))
  vapply(shares, function(share) {
    channels <- round(ends[, 1] + (ends[, 2] - ends[, 1]) * share)
    sprintf("#%02X%02X%02X", channels[1], channels[2], channels[3])
  }, "")
}

# What every chart of the script starts from.
.qm_style <- function() {
  if (!requireNamespace("ggplot2", quietly = TRUE)) return(invisible())
  theme <- .qm$theme
  options(ggplot2.discrete.fill = theme$palette, ggplot2.discrete.colour = theme$palette)
  shade <- function(scale) {
    function(...) {
      scale(..., low = theme$light, high = theme$accent, guide = ggplot2::guide_colourbar(barwidth = 10))
    }
  }
  options(
    ggplot2.continuous.fill = shade(ggplot2::scale_fill_gradient),
    ggplot2.continuous.colour = shade(ggplot2::scale_colour_gradient)
  )
  defaults <- function(geoms, ...) {
    for (geom in geoms) try(ggplot2::update_geom_defaults(geom, list(...)), silent = TRUE)
  }
  defaults(c("bar", "col", "area"), fill = theme$accent)
  # Pale, so that the median shows in any colour.
  defaults(c("boxplot", "violin"), fill = theme$accent, alpha = 0.4)
  defaults(
    c(
      "point", "line", "path", "step", "smooth", "pointrange", "errorbar", "errorbarh",
      "linerange", "segment"
    ),
    colour = theme$accent
  )
  # Thinner ones hide their colour.
  defaults(c("line", "path", "step"), linewidth = 0.9)
  defaults(c("text", "label"),
    colour = theme$primary, size = 12 / ggplot2::.pt, family = .qm_family("font")
  )
  ggplot2::theme_set(qm_theme())
  invisible()
}

# The brand's font when R can draw with it, else R's own.
.qm_family <- function(which) {
  if (is.null(.qm$families)) {
    .qm$families <- character(0)
    if (requireNamespace("systemfonts", quietly = TRUE)) {
      for (font in .qm$theme$fonts) {
        try(systemfonts::register_font(font$family, font$plain, font$bold), silent = TRUE)
      }
      .qm$families <- c(systemfonts::registry_fonts()$family, systemfonts::system_fonts()$family)
    }
  }
  known <- match(tolower(.qm$theme[[which]]), tolower(.qm$families))
  if (is.na(known)) "" else .qm$families[known]
}

# A device that shows nothing. R's own null device lacks the brand's fonts and
# would warn of every text.
.qm_blank <- function(...) {
  if (requireNamespace("ragg", quietly = TRUE)) {
    ragg::agg_png(file.path(tempdir(), "blank.png"), 7, 4.5, units = "in", res = 72)
  } else {
    grDevices::pdf(NULL, 7, 4.5)
  }
}
