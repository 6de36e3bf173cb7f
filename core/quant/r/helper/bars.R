# What ggplot2 leaves unclear about bars that stand on each other.

# ggplot2 stacks a scale around zero with "Strongly disagree" outside, but "Strongly agree" inside,
# and lying bars from the last answer to the first, though their legend begins with the first.
.qm_in_order <- function(plot) {
  is_text <- function(layer) inherits(layer$geom, c("GeomText", "GeomLabel"))
  is_stacked <- function(layer) inherits(layer$position, "PositionStack")
  # Where the script says itself what stands where, only its own order fits.
  is_free <- !.qm_has_turned_legend(plot) &&
    all(vapply(plot$layers, function(layer) is_stacked(layer) || !is_text(layer), NA))
  is_flipped <- inherits(plot$coordinates, "CoordFlip")
  plot$layers <- lapply(plot$layers, function(layer) {
    if (!is_stacked(layer) || isTRUE(layer$position$reverse)) return(layer)
    ggplot2::ggproto(NULL, layer, position = .qm_stack(layer$position, is_free, is_flipped))
  })
  plot
}

.qm_stack <- function(stack, is_free, is_flipped) {
  ggplot2::ggproto(NULL, stack,
    setup_params = function(self, data) {
      params <- stack$setup_params(data)
      values <- if (isTRUE(params$flipped_aes)) data$x else data$y
      # Where the scale's last answers stand, the order turns round.
      place <- tapply(data$group, sign(values), mean)
      params$turned <- if (all(c("-1", "1") %in% names(place))) {
        if (place["1"] > place["-1"]) 1 else -1
      } else if (is_free && isTRUE(params$flipped_aes) != is_flipped) {
        c(-1, 0, 1)
      }
      params
    },
    compute_panel = function(data, params, scales) {
      if (is.null(params$turned)) return(stack$compute_panel(data, params, scales))
      values <- if (isTRUE(params$flipped_aes)) data$x else data$y
      is_turned <- sign(values) %in% params$turned
      others <- stack$compute_panel(data[!is_turned, ], params, scales)
      params$reverse <- TRUE
      turned <- stack$compute_panel(data[is_turned, ], params, scales)
      rbind(turned, others)[order(c(which(is_turned), which(!is_turned))), ]
    }
  )
}

.qm_has_turned_legend <- function(plot) {
  own <- plot$guides
  if (is.environment(own)) own <- own$guides
  guides <- c(own, lapply(plot$scales$scales, function(scale) scale$guide))
  any(vapply(guides, function(guide) {
    !is.character(guide) && (isTRUE(guide$reverse) || isTRUE(guide$params$reverse))
  }, NA))
}

# Numbers behind the end of a bar need more room than ggplot2 leaves there.
.qm_fit_ends <- function(plot, built, panel) {
  shown <- plot$coordinates
  if (length(shown$limits$x) + length(shown$limits$y) > 0) return(plot)
  plot$coordinates <- ggplot2::ggproto(NULL, shown, clip = "off")
  behind <- function(side) {
    unlist(lapply(seq_along(plot$layers), function(at) {
      texts <- built$data[[at]]
      is_behind <- inherits(plot$layers[[at]]$geom, "GeomText") && is.numeric(texts[[side]])
      if (is_behind) as.character(texts$label[texts[[side]] < 0])
    }))
  }
  widen <- function(plot, axis, share) {
    scale <- plot$scales$get_scales(axis)
    if (is.null(scale)) scale <- built$plot$scales$get_scales(axis)
    if (share <= 0 || scale$is_discrete() || !inherits(scale$expand, "waiver")) return(plot)
    scale <- scale$clone()
    scale$expand <- ggplot2::expansion(mult = c(0.05, 1.1 * share / (1 - share)))
    plot + scale
  }
  axes <- if (inherits(shown, "CoordFlip")) c("y", "x") else c("x", "y")
  wide <- min(0.5, 1.2 * .qm_widest(behind("hjust")) / panel$width)
  high <- if (length(behind("vjust")) > 0) min(0.5, 1.2 * .qm_line_height / panel$height) else 0
  widen(widen(plot, axes[1], wide), axes[2], high)
}

# An interval is drawn over its bar in the same colour, and only a pale bar shows its lower half.
.qm_pale_bars <- function(plot) {
  lacks <- function(layer, name, ...) {
    chosen <- c(names(layer$aes_params), names(layer$mapping), names(plot$mapping))
    inherits(layer$geom, c(...)) && !(name %in% chosen)
  }
  intervals <- c("GeomErrorbar", "GeomErrorbarh", "GeomLinerange", "GeomPointrange")
  if (!any(vapply(plot$layers, lacks, NA, "colour", intervals))) return(plot)
  plot$layers <- lapply(plot$layers, function(layer) {
    if (!lacks(layer, "alpha", "GeomBar", "GeomCol")) return(layer)
    ggplot2::ggproto(NULL, layer, aes_params = c(layer$aes_params, alpha = 0.4))
  })
  plot
}

# A number inside the end of its bar stands behind it where the bar is too short: white on dark,
# half of "4%" would be white on white.
.qm_fit_inside <- function(plot, built, panel) {
  is_bars <- vapply(plot$layers, function(layer) inherits(layer$geom, c("GeomBar", "GeomCol")), NA)
  if (!any(is_bars) || !inherits(plot$coordinates, "CoordCartesian")) return(plot)
  is_turned <- isTRUE(built$data[[which(is_bars)[1]]]$flipped_aes[1])
  is_lying <- is_turned != inherits(plot$coordinates, "CoordFlip")
  side <- if (is_lying) "hjust" else "vjust"
  shown <- built$layout$panel_params[[1]][[if (is_lying) "x.range" else "y.range"]]
  inches <- (if (is_lying) panel$width else panel$height) / diff(shown)
  plot$layers <- lapply(seq_along(plot$layers), function(at) {
    layer <- plot$layers[[at]]
    aligned <- layer$aes_params[[side]]
    if (identical(aligned, if (is_lying) "right" else "top")) aligned <- 1
    is_inside <- inherits(layer$geom, "GeomText") && is.numeric(aligned) && all(aligned > 0.5)
    # Behind a part of a stack stands the next one.
    if (!is_inside || inherits(layer$position, "PositionStack")) return(layer)
    texts <- built$data[[at]]
    size <- if (is_lying) vapply(as.character(texts$label), .qm_widest, 0) else .qm_line_height
    needed <- aligned * size * texts$size * ggplot2::.pt / 12
    end <- texts[[if (is_turned) "x" else "y"]]
    is_short <- end >= 0 & end * inches < needed # below zero it stands behind its bar anyway
    params <- layer$aes_params
    params[[side]] <- ifelse(is_short, 1 - aligned, aligned)
    ggplot2::ggproto(NULL, layer, aes_params = params)
  })
  plot
}

# Draws a chart as print() does, with light letters on dark bars.
.qm_print <- function(plot) .qm_paint(.qm_laid_out(plot))

.qm_laid_out <- function(plot) {
  built <- ggplot2::ggplot_build(plot)
  built <- tryCatch(.qm_with_contrast(built), error = function(e) built)
  ggplot2::ggplot_gtable(built)
}

.qm_paint <- function(table) {
  grid::grid.newpage()
  grid::grid.draw(table)
}

.qm_with_contrast <- function(built) {
  layers <- built$plot$layers
  bars <- do.call(rbind, lapply(built$data, function(data) {
    columns <- c("PANEL", "xmin", "xmax", "ymin", "ymax", "fill", "alpha")
    if (all(columns %in% names(data))) data[columns]
  }))
  if (is.null(bars) || nrow(bars) > 1000) return(built)
  is_dark <- function(fill, alpha) {
    opaque <- grDevices::col2rgb(fill) / 255
    channels <- if (is.na(alpha)) opaque else 1 - alpha * (1 - opaque)
    colSums(channels^2.2 * c(0.2126, 0.7152, 0.0722)) < 0.25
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
      bar <- utils::tail(bars[which(under), ], 1)
      if (nrow(bar) > 0 && !is.na(bar$fill) && is_dark(bar$fill, bar$alpha)) {
        built$data[[at]]$colour[row] <- "#ffffff"
      }
    }
  }
  built
}
