# ggplot2 lets long answers run into each other and out of the picture. This is the chart with
# them in several lines along its axes, and with a legend that has as many rows as it needs.
.qm_fit_labels <- function(plot, width) {
  # One with a mistake in it says so when it is drawn.
  tryCatch(suppressMessages(suppressWarnings(.qm_fitted(plot, width))), error = function(e) plot)
}

.qm_fitted <- function(plot, width) {
  built <- ggplot2::ggplot_build(plot)
  scales <- built$plot$scales
  panel <- 0.7 * width / max(built$layout$layout$COL)
  upright <- if (inherits(plot$coordinates, "CoordFlip")) "x" else "y"
  for (axis in c("x", "y")) {
    answers <- built$layout[[paste0("panel_scales_", axis)]][[1]]
    if (!answers$is_discrete()) next
    room <- if (axis == upright) width / 3 else panel / length(answers$get_limits())
    plot <- .qm_wrap_labels(plot, scales$get_scales(axis), room)
  }
  facet <- plot$facet
  if (identical(facet$params$labeller, ggplot2::label_value)) {
    params <- facet$params
    params$labeller <- ggplot2::label_wrap_gen(10 * panel)
    plot <- plot + ggplot2::ggproto(NULL, facet, params = params)
  }
  if (.qm_legend(plot, width)$fits) return(plot)
  listed <- Filter(
    function(scale) scale$is_discrete() && !any(c("x", "y") %in% scale$aesthetics), scales$scales
  )
  plot <- plot + ggplot2::theme(
    legend.direction = "vertical", legend.box = "vertical", legend.box.just = "left"
  )
  for (columns in 4:1) {
    fitted <- .qm_legend_columns(plot, listed, columns)
    legend <- .qm_legend(fitted, width)
    if (legend$fits) return(fitted)
  }
  for (scale in listed) fitted <- .qm_wrap_labels(fitted, scale, legend$room - 0.5)
  fitted
}

# Whether the legend fits, and into how many inches. One beside the chart may take half of it.
.qm_legend <- function(plot, width) {
  drawn <- ggplot2::ggplotGrob(plot)
  places <- drawn$layout
  panels <- places$l[grepl("^panel", places$name)]
  for (at in grep("^guide-box", places$name)) {
    if (inherits(drawn$grobs[[at]], "zeroGrob")) next
    columns <- places$l[at]:places$r[at]
    is_beside <- !any(panels %in% columns)
    room <- if (is_beside) width / 2 else width - .qm_inches(drawn$widths[-columns])
    return(list(fits = .qm_inches(drawn$grobs[[at]]$widths) <= room, room = room))
  }
  list(fits = TRUE)
}

.qm_inches <- function(widths) sum(grid::convertWidth(widths, "in", valueOnly = TRUE))

# What the script says of a legend itself stays.
.qm_legend_columns <- function(plot, scales, columns) {
  own <- plot$guides
  if (is.environment(own)) own <- own$guides
  plain <- Filter(function(scale) identical(scale$guide, "legend"), scales)
  names <- setdiff(unlist(lapply(plain, function(scale) scale$aesthetics)), names(own))
  guides <- lapply(names, function(name) ggplot2::guide_legend(ncol = columns))
  plot + do.call(ggplot2::guides, stats::setNames(guides, names))
}

.qm_wrap_labels <- function(plot, scale, inches) {
  wrap <- function(labels) {
    if (!is.character(labels)) return(labels)
    text <- paste(labels, collapse = " ")
    look <- grid::gpar(fontsize = 12, fontfamily = .qm_family("font"))
    drawn <- .qm_inches(grid::grobWidth(grid::textGrob(text, gp = look)))
    letters <- max(8, floor(inches / drawn * nchar(text, "width")))
    is_long <- nchar(sub("\n.*", "", labels), "width") > letters
    lines <- strwrap(labels[is_long], letters, simplify = FALSE)
    labels[is_long] <- vapply(lines, paste, "", collapse = "\n")
    labels
  }
  scale <- scale$clone()
  labels <- scale$labels
  scale$labels <- if (is.function(labels)) {
    function(...) wrap(labels(...))
  } else if (inherits(labels, "waiver")) wrap else wrap(labels)
  plot + scale
}
