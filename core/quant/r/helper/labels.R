# ggplot2 lets long answers run into each other and out of the picture. Here charts get their
# words in several lines, legends as many rows as they need, and panels the height that the
# words beside them take.

# The chart and the height that it needs; `grows` is whether it may be taller than asked.
.qm_fit_labels <- function(plot, width, height, grows = FALSE) {
  # One with a mistake in it says so when it is drawn.
  tryCatch(
    suppressMessages(suppressWarnings(.qm_fitted(plot, width, height, grows))),
    error = function(e) list(plot = plot, height = height)
  )
}

.qm_fitted <- function(plot, width, height, grows) {
  plot$layers <- lapply(plot$layers, .qm_ends_outside)
  built <- ggplot2::ggplot_build(plot)
  is_flipped <- inherits(plot$coordinates, "CoordFlip")
  beside <- .qm_axis(built, if (is_flipped) "x" else "y")
  below <- .qm_axis(built, if (is_flipped) "y" else "x")
  # Inches that each panel is high at least.
  needed <- 0.6
  if (beside$is_words) {
    plot <- .qm_wrap_labels(plot, beside$scale, width / 3)
    lines <- lengths(.qm_lines(beside$texts, width / 3))
    needed <- max(needed, max(lines) * beside$count * .qm_line_height)
  }
  has_facets <- !inherits(plot$facet, "FacetNull")
  has_names <- identical(plot$facet$params$labeller, ggplot2::label_value)
  if (has_names) plot <- .qm_wrap_strips(plot, width, width / 7)
  plot <- .qm_fit_legend(plot, built$plot$scales$scales, width, height)
  panel <- .qm_panel(plot, width, height)
  longest <- .qm_widest(unlist(strsplit(below$texts, "\\s+"))) + 0.05
  params <- plot$facet$params
  if (inherits(plot$facet, "FacetWrap") && is.null(params$ncol) && is.null(params$nrow)) {
    # Fewer panels beside each other leave more room to their words.
    columns <- floor(panel$width * panel$columns / longest / below$count)
    if (below$is_words && columns < panel$columns) {
      plot <- .qm_with_facet(plot, ncol = max(1, columns), nrow = NULL)
      panel <- .qm_panel(plot, width, height)
    }
  }
  if (has_names) plot <- .qm_wrap_strips(plot, panel$width, width / 7)
  room <- panel$width / below$count
  if (below$is_words) {
    needed <- max(needed, 1)
    if (longest <= room) {
      plot <- .qm_wrap_labels(plot, below$scale, room - 0.05)
    } else {
      # Upright, as many lines as stand beside each other.
      lines <- max(1, floor(room / .qm_line_height))
      plot <- .qm_wrap_labels(plot, below$scale, max(.qm_widest(below$texts) / lines * 1.2, 1)) +
        ggplot2::theme(axis.text.x = ggplot2::element_text(angle = 90, hjust = 1, vjust = 0.5))
    }
  } else {
    most <- floor(panel$width / (.qm_widest(below$texts) + 0.15))
    if (most < below$count) plot <- .qm_fewer_breaks(plot, below$scale, max(2, most))
  }
  if (!has_facets && !below$is_words && !beside$is_words) {
    return(list(plot = plot, height = height))
  }
  panel <- .qm_panel(plot, width, height)
  missing <- (needed - panel$height) * panel$rows
  if (missing <= 0) return(list(plot = plot, height = height))
  if (grows) return(list(plot = plot, height = min(height + missing, 2 * width)))
  size <- max(7, 12 * panel$height / needed)
  list(
    plot = plot + ggplot2::theme(axis.text.y = ggplot2::element_text(size = size)),
    height = height
  )
}

# ggplot2 stacks a scale around zero with "Strongly disagree" outside, but "Strongly agree" inside.
.qm_ends_outside <- function(layer) {
  stack <- layer$position
  if (!inherits(stack, "PositionStack") || isTRUE(stack$reverse)) return(layer)
  values <- function(data, params) if (isTRUE(params$flipped_aes)) data$x else data$y
  position <- ggplot2::ggproto(NULL, stack,
    setup_params = function(self, data) {
      params <- stack$setup_params(data)
      # Where the scale's last answers stand, the order turns round.
      place <- tapply(data$group, sign(values(data, params)), mean)
      params$turned <- if (all(c("-1", "1") %in% names(place))) {
        if (place["1"] > place["-1"]) 1 else -1
      }
      params
    },
    compute_panel = function(data, params, scales) {
      if (is.null(params$turned)) return(stack$compute_panel(data, params, scales))
      is_turned <- sign(values(data, params)) == params$turned
      others <- stack$compute_panel(data[!is_turned, ], params, scales)
      params$reverse <- TRUE
      turned <- stack$compute_panel(data[is_turned, ], params, scales)
      rbind(turned, others)[order(c(which(is_turned), which(!is_turned))), ]
    }
  )
  ggplot2::ggproto(NULL, layer, position = position)
}

# What stands along an axis: its texts, and how many the fullest panel has.
.qm_axis <- function(built, axis) {
  panels <- built$layout[[paste0("panel_scales_", axis)]]
  texts <- lapply(panels, function(scale) as.character(scale$get_labels()))
  texts <- lapply(texts, function(each) each[!is.na(each)])
  list(
    scale = built$plot$scales$get_scales(axis),
    is_words = panels[[1]]$is_discrete(),
    count = max(lengths(texts), 1),
    texts = unlist(texts)
  )
}

# Inches from one line of a label to the next.
.qm_line_height <- 0.19

.qm_inches <- function(widths) sum(grid::convertWidth(widths, "in", valueOnly = TRUE))

# How large each panel of a chart is, once all around it has its place.
.qm_panel <- function(plot, width, height) {
  drawn <- ggplot2::ggplotGrob(plot)
  panels <- drawn$layout[grepl("^panel", drawn$layout$name), ]
  rows <- length(unique(panels$t))
  columns <- length(unique(panels$l))
  high <- sum(grid::convertHeight(drawn$heights, "in", valueOnly = TRUE))
  list(
    width = (width - .qm_inches(drawn$widths)) / columns, columns = columns,
    height = (height - high) / rows, rows = rows
  )
}

# Inches that the widest of these texts takes.
.qm_widest <- function(texts, face = "plain") {
  if (length(texts) == 0) return(0)
  look <- grid::gpar(fontsize = 12, fontfamily = .qm_family("font"), fontface = face)
  max(vapply(texts, function(text) .qm_inches(grid::grobWidth(grid::textGrob(text, gp = look))), 1))
}

# Each text in lines that fit into so many inches, unless one word is longer.
.qm_lines <- function(texts, inches, face = "plain") {
  letters <- max(8, ceiling(1.2 * inches / .qm_widest(paste(texts, collapse = " "), face) *
    nchar(paste(texts, collapse = " "), "width")))
  lapply(texts, function(text) {
    lines <- strsplit(text, "\n", fixed = TRUE)[[1]]
    while (letters > 7 && .qm_widest(lines, face) > inches) {
      lines <- strwrap(text, letters)
      letters <- letters - 1
    }
    lines
  })
}

.qm_wrapped <- function(texts, inches, face = "plain") {
  vapply(.qm_lines(texts, inches, face), paste, "", collapse = "\n")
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

# Leaves out every other number, or more, where they would touch.
.qm_fewer_breaks <- function(plot, scale, most) {
  is_own <- !inherits(scale$breaks, "waiver") || !is.null(scale$n.breaks)
  if (is_own || !identical(scale$trans$name, "identity")) return(plot)
  scale <- scale$clone()
  scale$breaks <- function(limits) {
    breaks <- scales::extended_breaks()(limits)
    breaks <- breaks[breaks >= limits[1] & breaks <= limits[2]]
    breaks[seq(1, length(breaks), by = ceiling(length(breaks) / most))]
  }
  plot + scale
}

.qm_with_facet <- function(plot, ...) {
  plot + ggplot2::ggproto(NULL, plot$facet, params = utils::modifyList(plot$facet$params, list(...)))
}

# The names of panels, which stand above them, and those of a grid's rows beside them.
.qm_wrap_strips <- function(plot, above, beside) {
  wrapped <- function(inches) {
    function(labels) {
      lapply(ggplot2::label_value(labels), .qm_wrapped, inches = inches, face = "bold")
    }
  }
  .qm_with_facet(plot, labeller = if (inherits(plot$facet, "FacetGrid")) {
    ggplot2::labeller(.rows = wrapped(beside), .cols = wrapped(above))
  } else wrapped(above))
}

.qm_fit_legend <- function(plot, scales, width, height) {
  if (.qm_legend(plot, width, height)$fits) return(plot)
  listed <- Filter(
    function(scale) scale$is_discrete() && !any(c("x", "y") %in% scale$aesthetics), scales
  )
  plot <- plot + ggplot2::theme(
    legend.direction = "vertical", legend.box = "vertical", legend.box.just = "left"
  )
  for (columns in 4:1) {
    fitted <- .qm_legend_columns(plot, listed, columns)
    legend <- .qm_legend(fitted, width, height)
    if (legend$fits) return(fitted)
  }
  for (scale in listed) fitted <- .qm_wrap_labels(fitted, scale, legend$room - 0.5)
  fitted
}

# Whether the legend fits, and into how many inches. One beside the chart may take half of it.
.qm_legend <- function(plot, width, height) {
  drawn <- ggplot2::ggplotGrob(plot)
  places <- drawn$layout
  panels <- places$l[grepl("^panel", places$name)]
  for (at in grep("^guide-box", places$name)) {
    if (inherits(drawn$grobs[[at]], "zeroGrob")) next
    columns <- places$l[at]:places$r[at]
    is_beside <- !any(panels %in% columns)
    room <- if (is_beside) width / 2 else width - .qm_inches(drawn$widths[-columns])
    # A pie is as wide as it is high, and its legend begins where it does.
    if (!is_beside && isTRUE(drawn$respect)) room <- (room + min(room, height)) / 2 - 0.5
    return(list(fits = .qm_inches(drawn$grobs[[at]]$widths) <= room, room = room))
  }
  list(fits = TRUE)
}

# What the script says of a legend itself stays.
.qm_legend_columns <- function(plot, scales, columns) {
  own <- plot$guides
  if (is.environment(own)) own <- own$guides
  plain <- Filter(function(scale) identical(scale$guide, "legend"), scales)
  names <- setdiff(unlist(lapply(plain, function(scale) scale$aesthetics)), names(own))
  guides <- lapply(names, function(name) ggplot2::guide_legend(ncol = columns))
  plot + do.call(ggplot2::guides, stats::setNames(guides, names))
}

# Draws a chart as print() does, with light letters on dark bars.
.qm_print <- function(plot) {
  grid::grid.newpage()
  built <- ggplot2::ggplot_build(plot)
  built <- tryCatch(.qm_with_contrast(built), error = function(e) built)
  grid::grid.draw(ggplot2::ggplot_gtable(built))
}

.qm_with_contrast <- function(built) {
  layers <- built$plot$layers
  bars <- do.call(rbind, lapply(built$data, function(data) {
    columns <- c("PANEL", "xmin", "xmax", "ymin", "ymax", "fill")
    if (all(columns %in% names(data))) data[columns]
  }))
  if (is.null(bars) || nrow(bars) > 1000) return(built)
  is_dark <- function(fill) {
    channels <- (grDevices::col2rgb(fill) / 255)^2.2
    colSums(channels * c(0.2126, 0.7152, 0.0722)) < 0.25
  }
  is_flipped <- inherits(built$plot$coordinates, "CoordFlip")
  for (at in seq_along(layers)) {
    layer <- layers[[at]]
    texts <- built$data[[at]]
    has_colour <- any(c("colour", "color") %in%
      c(names(layer$aes_params), names(layer$mapping), names(built$plot$mapping)))
    if (!inherits(layer$geom, "GeomText") || has_colour || nrow(texts) > 1000) next
    # One at the end of its bar stands inside or outside by how it is aligned.
    aside <- function(aligned, low, high) {
      aligned <- if (is.numeric(aligned)) aligned else rep(0.5, nrow(texts))
      (0.5 - aligned) * 1e-6 * max(high - low)
    }
    across <- if (is_flipped) texts$vjust else texts$hjust
    along <- if (is_flipped) texts$hjust else texts$vjust
    x <- texts$x + aside(across, bars$xmin, bars$xmax)
    y <- texts$y + aside(along, bars$ymin, bars$ymax)
    for (row in seq_len(nrow(texts))) {
      under <- bars$PANEL == texts$PANEL[row] &
        x[row] > pmin(bars$xmin, bars$xmax) & x[row] < pmax(bars$xmin, bars$xmax) &
        y[row] > pmin(bars$ymin, bars$ymax) & y[row] < pmax(bars$ymin, bars$ymax)
      fill <- utils::tail(bars$fill[which(under)], 1)
      if (length(fill) > 0 && !is.na(fill) && is_dark(fill)) built$data[[at]]$colour[row] <- "#ffffff"
    }
  }
  built
}
