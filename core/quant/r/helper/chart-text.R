# A chart's numbers as text, for whoever doesn't see it: "Germany: agree 45%, disagree 20%; France: …".
# They come from what ggplot2 draws from, with the names that axes and legends show.

# Nobody listens to more.
.qm_most_marks <- 60

.qm_chart_text <- function(plot) {
  # Without them a chart still says what it is about.
  tryCatch(suppressMessages(suppressWarnings(.qm_said(plot))), error = function(e) NULL)
}

.qm_said <- function(plot) {
  plot <- .qm_unpainted(ggplot2::ggplot_build(plot)$plot)
  built <- ggplot2::ggplot_build(plot)
  marks <- do.call(rbind, lapply(seq_along(plot$layers), function(at) {
    is_filled <- inherits(plot$layers[[at]]$position, "PositionFill")
    if (nrow(built$data[[at]]) > 0) .qm_marks(built$data[[at]], built, is_filled)
  }))
  marks <- unique(marks[nzchar(paste0(marks$amount, marks$legend)), ])
  # A bar's number comes again with its interval.
  keys <- paste(marks$place, marks$legend, marks$amount)
  marks <- marks[nzchar(marks$interval) | !(keys %in% keys[nzchar(marks$interval)]), ]
  if (is.null(marks) || nrow(marks) == 0) return(NULL)
  if (nrow(marks) > .qm_most_marks) return(.qm_ranges(built))
  said <- trimws(paste(marks$legend, paste0(marks$amount, marks$interval)))
  said <- tapply(said, factor(marks$place, unique(marks$place)), paste, collapse = ", ")
  text <- paste0(names(said), ifelse(nzchar(names(said)), ": ", ""), said, collapse = "; ")
  gsub("\\s+", " ", text)
}

# The chart with answers in place of their colours, and each bar on its own ground.
.qm_unpainted <- function(plot) {
  plot$scales$scales <- lapply(plot$scales$scales, function(scale) {
    if (.qm_is_axis(scale)) return(scale)
    ggplot2::ggproto(NULL, scale, map_df = function(self, df, i = NULL) {
      as.list(df[intersect(self$aesthetics, names(df))])
    })
  })
  aside <- c("GeomText", "GeomLabel", "GeomHline", "GeomVline", "GeomAbline", "GeomBlank")
  layers <- Filter(function(layer) !inherits(layer$geom, aside), plot$layers)
  plot$layers <- lapply(layers, function(layer) {
    # Those that fill their place become shares only there.
    if (inherits(layer$position, "PositionFill")) return(layer)
    ggplot2::ggproto(NULL, layer, position = ggplot2::position_identity())
  })
  plot
}

.qm_is_axis <- function(scale) any(c("x", "y") %in% scale$aesthetics)

# For each mark of a layer the place where it stands, what the legend says of it, and its amount.
.qm_marks <- function(data, built, is_filled) {
  panel <- built$layout$layout[data$PANEL, , drop = FALSE]
  scales <- function(axis) built$layout[[paste0("panel_scales_", axis)]]
  is_words <- function(axis) scales(axis)[[1]]$is_discrete()
  along <- function(axis, values) {
    which <- panel[[paste0("SCALE_", toupper(axis))]]
    said <- character(nrow(data))
    for (at in unique(which)) said[which == at] <- .qm_label(values[which == at], scales(axis)[[at]])
    said
  }
  has <- function(...) all(c(...) %in% names(data))
  span <- function(axis, names = paste0(axis, c("min", "max"))) {
    do.call(paste, c(lapply(data[names], along, axis = axis), sep = "–"))
  }

  is_lying <- any(data$flipped_aes) || (is_words("y") && !is_words("x"))
  across <- if (is_lying) "y" else "x"
  up <- if (is_lying) "x" else "y"
  ends <- paste0(up, c("min", "max"))
  quartiles <- paste0(if (is_lying) "x", c("lower", "middle", "upper"))
  is_bin <- !is_words(across) && has("count", paste0(across, "min"))
  is_between <- !is_words(up) && has(up, ends) &&
    all(data[[ends[1]]] < data[[up]] & data[[up]] < data[[ends[2]]])
  amount <- if (is_words(up)) ""
    else if (has(quartiles)) span(up, c(ends[1], quartiles, ends[2]))
    else if (is_filled) along(up, data[[ends[2]]] - data[[ends[1]]])
    else if (has(up)) along(up, data[[up]])
    else span(up)

  place <- if (is_bin) span(across) else along(across, data[[across]])
  panels <- setdiff(names(panel), c("PANEL", "ROW", "COL", "SCALE_X", "SCALE_Y", "COORD"))
  legends <- lapply(Filter(Negate(.qm_is_axis), built$plot$scales$scales), function(scale) {
    shown <- intersect(scale$aesthetics, names(data))
    texts <- if (length(shown) > 0) .qm_label(data[[shown[1]]], scale)
    if (!identical(texts, place)) texts
  })
  data.frame(
    place = .qm_joined(c(panel[panels], list(place), if (is_words(up)) list(along(up, data[[up]])))),
    legend = .qm_joined(c(legends, list(character(nrow(data))))),
    amount = amount,
    interval = if (is_between) sprintf(" (%s)", span(up)) else ""
  )
}

# Texts side by side, without those that are empty or the same.
.qm_joined <- function(columns) {
  columns <- lapply(Filter(Negate(is.null), columns), as.character)
  apply(do.call(cbind, columns), 1, function(texts) {
    paste(unique(texts[!is.na(texts) & nzchar(texts)]), collapse = ", ")
  })
}

# Values as their scale writes them.
.qm_label <- function(values, scale) {
  if (scale$is_discrete()) {
    limits <- scale$get_limits()
    labels <- as.character(scale$get_labels(limits))
    if (length(labels) != length(limits)) labels <- limits
    at <- if (is.numeric(values)) as.integer(values) else match(values, limits)
    return(ifelse(is.na(at), "", labels[at]))
  }
  if (!is.null(scale$trans)) values <- scale$trans$inverse(as.numeric(values))
  if (!is.numeric(values)) return(as.character(values))
  most <- max(abs(values), 0, na.rm = TRUE)
  is_whole <- all(values == round(values), na.rm = TRUE)
  digits <- if (is_whole) 0 else min(6, max(0, 2 - floor(log10(most))))
  values <- round(values, digits)
  if (is.function(scale$labels)) return(as.character(scale$labels(values)))
  # Years have no comma.
  text <- formatC(values, digits, format = "f", big.mark = if (most >= 1e4) "," else "")
  ifelse(is.na(values), "", text)
}

# How far the axes of a chart with too many marks reach.
.qm_ranges <- function(built) {
  said <- unlist(lapply(c("x", "y"), function(axis) {
    scale <- built$layout[[paste0("panel_scales_", axis)]][[1]]
    title <- built$plot$labels[[axis]]
    if (scale$is_discrete() || !is.character(title)) return(NULL)
    paste0(title, ": ", paste(.qm_label(scale$get_limits(), scale), collapse = "–"))
  }))
  if (length(said) > 0) gsub("\\s+", " ", paste(said, collapse = "; "))
}
