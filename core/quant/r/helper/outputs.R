# Quillmoor's R helper: how an Analysis script reads the Study's Datasets and
# saves the tables, charts and figures that become its Quant Results. Every run
# is a fresh Rscript session with this file attached and `.qm` beside it.
#
#   qm_data(dataset)
#       a Dataset as a data frame, by its name, folder or ds- id
#   qm_table(df, title, id, formats, n, caption, base, note)
#       saves a table
#   qm_chart(plot, title, id, n, caption, base, note, size, width, height)
#       saves a ggplot2 chart
#   qm_value(title, value, base, ci, compare, format, digits, id, note, caption, ci_level, n)
#       saves a headline figure
#   qm_theme(base_size, grid)       the brand's ggplot2 theme, which charts have anyway
#   qm_palette(n, type)             the brand's colours
#   qm_format(x, format, digits)    numbers as texts, for labels
#
# Every output can state its base (`base =`, `n =`) and a note (`note =`).
# Charts are drawn for the slide box they land in, two thirds of a slide or its
# full width, with their text at least 12 pt, in the colours and fonts of the
# brand that the Study's latest report uses.
#
# A script reads data through qm_data() only: personal data stays outside.

qm_table <- function(df, title, id = NULL, formats = NULL, n = NULL, caption = NULL,
                     base = NULL, note = NULL) {
  table <- .qm_flat(as.data.frame(df, stringsAsFactors = FALSE))
  key <- .qm_key(title, id)
  basis <- .qm_base(base, n)
  note <- .qm_text(note, "note")
  formats <- .qm_formats(formats, table, note)
  .qm_check_rows(table, key$title)
  file <- paste0(key$slug, ".csv")
  utils::write.csv(table, file.path(.qm$outputs, file),
    row.names = FALSE, na = "", fileEncoding = "UTF-8"
  )
  .qm_record("table", key, caption, basis, note,
    files = list(file), formats = formats, rows = nrow(table), columns = as.list(names(table))
  )
  invisible(df)
}

qm_chart <- function(plot, title, id = NULL, n = NULL, caption = NULL, base = NULL, note = NULL,
                     size = c("two-thirds", "full"), width = NULL, height = NULL) {
  .qm_need("ggplot2")
  if (!inherits(plot, "ggplot")) {
    .qm_stop("qm_chart() saves a ggplot2 chart, not a ", class(plot)[1])
  }
  key <- .qm_key(title, id)
  basis <- .qm_base(base, n)
  note <- .qm_text(note, "note")
  is_free <- missing(size) && is.null(width) && is.null(height)
  box <- .qm$sizes[[match.arg(size)]]
  if (is.null(width)) width <- box$width
  grows <- is.null(height)
  if (grows) height <- box$height
  if (!.qm_is_number(width) || !.qm_is_number(height) || width <= 0 || height <= 0) {
    .qm_stop(
      "qm_chart(width =, height =) are inches; or leave them out and give ",
      "size = \"two-thirds\" or \"full\""
    )
  }
  # The script's own theme settings come last, so they win over the brand's. Those that
  # theme() alone made are kept as a plain list, which nothing can be added from.
  own <- plot$theme
  if (!inherits(own, "theme")) own <- do.call(ggplot2::theme, own)
  themed <- plot + qm_theme() + own
  fitted <- .qm_fit(themed, width, height, grows)
  if (is_free && fitted$height > 1.15 * height) {
    # What has so many words may do with less height on the whole slide.
    full <- .qm$sizes$full
    wide <- .qm_fit(themed, full$width, full$height, grows)
    if (wide$height < 0.9 * fitted$height) {
      fitted <- wide
      width <- full$width
    }
  }
  drawn <- fitted$plot
  height <- fitted$height
  files <- paste0(key$slug, ".svg")
  .qm_svg(drawn, file.path(.qm$outputs, files), width, height)
  if (!isTRUE(.qm$scratch)) {
    files <- c(files, paste0(key$slug, ".png"))
    # What there is to warn of was said at the first drawing.
    again <- function() suppressMessages(suppressWarnings(.qm_print(drawn)))
    .qm_png(again, file.path(.qm$outputs, files[2]), width, height, 300)
  }
  .qm_record("chart", key, caption, basis, note,
    width = width, height = height, files = as.list(files),
    numbers = if (!isTRUE(.qm$scratch)) .qm_chart_text(plot)
  )
  invisible(plot)
}

qm_value <- function(title, value, base, ci = NULL, compare = NULL,
                     format = c("percent", "number"), digits = NULL, id = NULL, note = NULL,
                     caption = NULL, ci_level = 0.95, n = NULL) {
  key <- .qm_key(title, id)
  format <- match.arg(format)
  note <- .qm_text(note, "note")
  if (!.qm_is_number(value)) {
    .qm_stop("qm_value(value = ) is one number, e.g. mean(d$success) for a share")
  }
  if (missing(base)) base <- NULL
  if (is.null(base) && is.null(n)) {
    .qm_stop(
      "qm_value() needs its base: the respondents it is based on, e.g. base = nrow(d) or ",
      "base = \"All who saw task 3, n = 268\""
    )
  }
  basis <- .qm_base(base, n)
  if (!is.null(ci) &&
    !(is.numeric(ci) && length(ci) == 2 && all(is.finite(ci)) && ci[1] <= ci[2])) {
    .qm_stop("qm_value(ci = ) is the interval's two ends, lower first, e.g. ci = c(0.59, 0.70)")
  }
  if (!.qm_is_number(ci_level) || ci_level <= 0 || ci_level >= 1) {
    .qm_stop("qm_value(ci_level = ) is the interval's level, e.g. 0.95")
  }
  if (!is.null(compare)) {
    if (is.numeric(compare)) compare <- list(value = compare)
    if (!is.list(compare) || !.qm_is_number(compare[["value"]])) {
      .qm_stop(
        "qm_value(compare = ) is the number to compare with, or ",
        "list(value = 0.88, label = \"in 2024\")"
      )
    }
    label <- .qm_text(compare[["label"]], "compare$label")
    compare <- list(value = compare[["value"]], label = if (is.null(label)) "was" else label)
  }
  if (!is.null(digits)) {
    if (!.qm_is_decimals(digits)) {
      .qm_stop("qm_value(digits = ) is a number of decimals, 0 to 6")
    }
    digits <- round(digits)
  }
  file <- paste0(key$slug, ".json")
  figure <- list(value = value, format = format, digits = digits)
  if (!is.null(ci)) figure <- c(figure, list(ci = as.list(ci), ci_level = ci_level))
  figure$compare <- compare
  .qm_write(.qm_json(figure), file.path(.qm$outputs, file))
  .qm_record("value", key, caption, basis, note, files = list(file))
  invisible(value)
}

# A column may hold several, as the means and deviations of aggregate() do, or lists.
.qm_flat <- function(table) {
  rows <- attr(table, "row.names")
  is_list <- vapply(table, function(column) {
    is.list(column) && !inherits(column, c("data.frame", "POSIXlt"))
  }, NA)
  table[is_list] <- lapply(table[is_list], function(cells) vapply(cells, toString, ""))
  if (any(vapply(table, function(column) length(dim(column)) == 2, NA))) {
    table <- do.call(data.frame, c(table, check.names = FALSE, stringsAsFactors = FALSE))
    attr(table, "row.names") <- rows
  }
  table
}

# A cross table may name its rows nowhere else.
.qm_check_rows <- function(table, title) {
  rows <- attr(table, "row.names")
  tells_rows <- function(column) {
    is.character(column) || is.factor(column) || all(column %in% rows)
  }
  if (is.character(rows) && length(rows) > 0 && !any(vapply(table, tells_rows, NA))) {
    warning(
      "\"", title, "\" is saved without its row names (", rows[1], " …): make them a column",
      call. = FALSE
    )
  }
}

.qm_stop <- function(...) stop(..., call. = FALSE)

.qm_is_number <- function(x) is.numeric(x) && length(x) == 1 && is.finite(x)

.qm_is_decimals <- function(x) .qm_is_number(x) && x >= 0 && x <= 6

# The name keeps an output's id from run to run; the slug names its files.
.qm_key <- function(title, id) {
  is_text <- function(x) is.character(x) && length(x) == 1 && !is.na(x) && nzchar(trimws(x))
  if (missing(title) || !is_text(title)) {
    .qm_stop(
      "Give each table and chart a title, e.g. qm_table(df, \"Satisfaction by market\")"
    )
  }
  name <- trimws(if (is.null(id)) title else id)
  if (!is_text(name)) {
    .qm_stop("id = is a short name that stays the same, e.g. id = \"nps-by-market\"")
  }
  if (name %in% names(.qm$used)) {
    .qm_stop("Two outputs are both named \"", name, "\": give one of them its own id = \"...\"")
  }
  # Titles in other alphabets have no letters that stay.
  base <- slug <- .qm_slug(name)
  count <- 1
  while (slug %in% .qm$used) {
    count <- count + 1
    slug <- paste0(substr(base, 1, 57), "-", count)
  }
  .qm$used <- c(.qm$used, stats::setNames(slug, name))
  list(name = name, title = title, slug = slug)
}

.qm_slug <- function(name) {
  signs <- strsplit(enc2utf8(name), "")[[1]]
  foreign <- grepl("[^ -~]", signs)
  plain <- iconv(signs[foreign], "UTF-8", "ASCII//TRANSLIT", sub = "")
  # Some systems write an accent as a sign of its own: 'e.
  is_letter <- grepl("[[:alpha:]]", signs[foreign])
  plain <- ifelse(is_letter, gsub("[^A-Za-z]", "", plain), gsub("?", "", plain, fixed = TRUE))
  signs[foreign] <- ifelse(is.na(plain), "-", plain)
  slug <- gsub("[^a-z0-9]+", "-", tolower(paste(signs, collapse = "")))
  slug <- gsub("^-+|-+$", "", slug)
  substr(if (nzchar(slug)) slug else "output", 1, 60)
}

# How many respondents an output is based on, and the same in words.
.qm_base <- function(base, n) {
  count <- function(n) {
    if (!.qm_is_number(n) || n < 0) {
      .qm_stop("n = is the number of respondents an output is based on, one whole number")
    }
    round(n)
  }
  if (!is.null(n)) n <- count(n)
  if (is.numeric(base)) return(list(text = NULL, n = if (is.null(n)) count(base) else n))
  text <- .qm_text(base, "base")
  if (is.null(n) && !is.null(text)) {
    # Thousands are parted in many ways: 1,234 or 1.234 or 1 234.
    number <- "([0-9]{1,3}(?:[,.' \u00a0\u202f\u2019][0-9]{3})+(?![0-9])|[0-9]+)"
    found <- regmatches(text, regexec(paste0("\\bn\\s*=\\s*", number), text, perl = TRUE))[[1]]
    if (length(found) > 0) n <- as.numeric(gsub("[^0-9]", "", found[2]))
  }
  list(text = text, n = n)
}

.qm_text <- function(x, what) {
  if (is.null(x)) return(NULL)
  if (!is.character(x) || length(x) != 1 || is.na(x)) .qm_stop(what, " = is one line of text")
  x <- trimws(x)
  if (nzchar(x)) x
}

.qm_formats <- function(formats, table, note) {
  if (length(formats) == 0) return(NULL)
  formats <- as.list(formats)
  columns <- if (is.null(names(formats))) rep("", length(formats)) else names(formats)
  unknown <- !(columns %in% names(table))
  if (any(unknown)) {
    named <- ifelse(nzchar(columns), columns, vapply(formats, function(x) format(x)[1], ""))
    .qm_stop(
      "qm_table(formats = ) names columns of the table, e.g. list(share = \"percent\"); not ",
      paste(named[unknown], collapse = ", ")
    )
  }
  known <- c("percent", "label", "number", "change", "change_lower", "sig")
  for (column in columns) {
    format <- formats[[column]]
    refuse <- function(...) .qm_stop("qm_table(formats = ): ", column, ...)
    if (!.qm_is_decimals(format) &&
      !(is.character(format) && length(format) == 1 && format %in% known)) {
      refuse(
        " must be \"percent\", \"label\", \"number\", \"change\", \"change_lower\" (lower is ",
        "better, as for times), \"sig\" or a number of decimals (0 to 6)"
      )
    }
    if (identical(format, "sig") && !is.logical(table[[column]])) {
      refuse(
        " is \"sig\", so it holds TRUE where a difference is significant ",
        "(e.g. p.adjust(p, \"holm\") < .05), FALSE where not"
      )
    }
    if (format %in% c("change", "change_lower") && !is.numeric(table[[column]])) {
      refuse(
        " is \"", format, "\", so it holds the difference as a number ",
        "(in percentage points for shares)"
      )
    }
  }
  if ("sig" %in% unlist(formats) && !grepl("*", paste0(note, ""), fixed = TRUE)) {
    .qm_stop(
      "qm_table(): say in note = what the asterisk means, e.g. ",
      "note = \"* p < .05, chi-squared test, Holm-corrected\""
    )
  }
  formats
}
