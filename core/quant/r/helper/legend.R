# A legend as wide as the chart has room for.

.qm_fit_legend <- function(plot, scales, width, height) {
  has_legend <- function(scale) !any(c("x", "y") %in% scale$aesthetics)
  if (!any(vapply(scales, has_legend, NA)) || .qm_legend(plot, width, height)$fits) return(plot)
  listed <- Filter(function(scale) scale$is_discrete() && has_legend(scale), scales)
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
