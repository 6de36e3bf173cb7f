# ggplot2 lets long answers run into each other and out of the picture. Here charts get their
# words in several lines, legends as many rows as they need, and panels the height that the
# words beside them take.

# The chart and the height that it needs; `grows` is whether it may be taller than asked.
.qm_fit <- function(plot, width, height, grows = FALSE) {
  # One with a mistake in it says so when it is drawn.
  tryCatch(
    suppressMessages(suppressWarnings(.qm_fitted(plot, width, height, grows))),
    error = function(e) list(plot = plot, height = height)
  )
}

.qm_fitted <- function(plot, width, height, grows) {
  plot <- .qm_pale_bars(.qm_in_order(plot))
  built <- ggplot2::ggplot_build(plot)
  is_flipped <- inherits(plot$coordinates, "CoordFlip")
  beside <- .qm_axis(built, if (is_flipped) "x" else "y")
  below <- .qm_axis(built, if (is_flipped) "y" else "x")
  if (beside$is_words) plot <- .qm_wrap_labels(plot, beside$scale, width / 3)
  has_names <- identical(plot$facet$params$labeller, ggplot2::label_value)
  if (has_names) plot <- .qm_wrap_strips(plot, width, width / 7)
  plot <- .qm_fit_legend(plot, built$plot$scales$scales, width, height)
  if (below$is_words) plot <- .qm_fit_columns(plot, below, width, height)
  panel <- .qm_panel(plot, width, height)
  if (has_names) plot <- .qm_wrap_strips(plot, panel$width, width / 7)
  plot <- .qm_fit_ends(.qm_fit_below(plot, below, panel$width), built, panel)
  plot <- .qm_fit_inside(plot, built, panel)
  if (!below$is_words) plot <- .qm_fit_edges(plot, width, height)
  # Answers in several lines have made it lower.
  if (below$is_words) panel <- .qm_panel(plot, width, height)
  along <- c(panel$width * panel$columns, panel$height * panel$rows)
  plot <- .qm_wrap_titles(plot, width - 0.3, if (is_flipped) rev(along) else along)
  if (inherits(plot$facet, "FacetNull") && !below$is_words && !beside$is_words) {
    return(list(plot = plot, height = height))
  }
  lines <- if (beside$is_words) max(lengths(.qm_lines(beside$texts, width / 3))) else 0
  needed <- max(0.6, lines * beside$count * .qm_line_height, if (below$is_words) 1)
  .qm_fit_height(plot, needed, width, height, grows)
}

# What stands along an axis: its texts, how many the fullest panel has, and the inches of
# their longest word.
.qm_axis <- function(built, axis) {
  panels <- built$layout[[paste0("panel_scales_", axis)]]
  texts <- lapply(panels, function(scale) as.character(scale$get_labels()))
  texts <- lapply(texts, function(each) each[!is.na(each)])
  list(
    scale = built$plot$scales$get_scales(axis),
    is_words = panels[[1]]$is_discrete(),
    count = max(lengths(texts), 1),
    texts = unlist(texts),
    longest = .qm_widest(.qm_words(unlist(texts))) + 0.05
  )
}

# How large each panel of a chart is, once all around it has its place.
.qm_panel <- function(plot, width, height) {
  drawn <- ggplot2::ggplotGrob(plot)
  panels <- drawn$layout[grepl("^panel", drawn$layout$name), ]
  rows <- length(unique(panels$t))
  columns <- length(unique(panels$l))
  high <- sum(grid::convertHeight(drawn$heights, "in", valueOnly = TRUE))
  list(
    width = (width - .qm_inches(drawn$widths)) / columns, columns = columns,
    height = (height - high) / rows, rows = rows,
    left = .qm_inches(drawn$widths[seq_len(min(panels$l) - 1)]),
    right = .qm_inches(drawn$widths[-seq_len(max(panels$r))])
  )
}

# Fewer panels beside each other leave more room to the words below them.
.qm_fit_columns <- function(plot, below, width, height) {
  params <- plot$facet$params
  is_free <- inherits(plot$facet, "FacetWrap") && is.null(params$ncol) && is.null(params$nrow)
  if (!is_free) return(plot)
  panel <- .qm_panel(plot, width, height)
  columns <- floor(panel$width * panel$columns / below$longest / below$count)
  if (columns >= panel$columns) return(plot)
  .qm_with_facet(plot, ncol = max(1, columns), nrow = NULL)
}

.qm_fit_below <- function(plot, below, inches) {
  room <- inches / below$count
  if (!below$is_words) {
    most <- floor(inches / (.qm_widest(below$texts) + 0.15))
    return(if (most < below$count) .qm_fewer_breaks(plot, below$scale, max(2, most)) else plot)
  }
  if (below$longest <= room) return(.qm_wrap_labels(plot, below$scale, room - 0.05))
  # Upright, in as many lines as stand beside each other.
  lines <- max(1, floor(room / .qm_line_height))
  .qm_wrap_labels(plot, below$scale, max(1, .qm_widest(below$texts) / lines * 1.2)) +
    ggplot2::theme(axis.text.x = ggplot2::element_text(angle = 90, hjust = 1, vjust = 0.5))
}

# The first and the last number below the panels may reach past them, and out of the picture.
.qm_fit_edges <- function(plot, width, height) {
  if (!inherits(plot$coordinates, "CoordCartesian")) return(plot)
  panel <- .qm_panel(plot, width, height)
  past <- vapply(ggplot2::ggplot_build(plot)$layout$panel_params, function(params) {
    place <- params$x$break_positions()
    shown <- which(is.finite(place))
    half <- vapply(as.character(params$x$get_labels())[shown], .qm_widest, 0) / 2 + 0.02
    place <- place[shown] * panel$width
    c(max(0, half - place), max(0, half + place - panel$width))
  }, c(0, 0))
  missing <- 72 * pmax(0, apply(past, 1, max) - c(panel$left, panel$right))
  margin <- grid::convertUnit(plot$theme$plot.margin, "pt", valueOnly = TRUE)
  plot + ggplot2::theme(plot.margin = ggplot2::margin(
    margin[1], margin[2] + missing[2], margin[3], margin[4] + missing[1]
  ))
}

# Gives each panel the inches that it needs, or else smaller letters.
.qm_fit_height <- function(plot, needed, width, height, grows) {
  panel <- .qm_panel(plot, width, height)
  missing <- (needed - panel$height) * panel$rows
  if (missing > 0 && grows) {
    height <- min(height + missing, 2 * width)
  } else if (missing > 0) {
    size <- max(7, 12 * panel$height / needed)
    plot <- plot + ggplot2::theme(axis.text.y = ggplot2::element_text(size = size))
  }
  list(plot = plot, height = height)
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
