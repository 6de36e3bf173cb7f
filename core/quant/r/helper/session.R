# The R console: answers requests from standard input, with marker lines between
# what R prints, and keeps what each request defines for the next.

.qm_session <- function() {
  .qm$rendering <- FALSE
  .qm_screen()
  # As many letters as fit beside the outputs in a usual window: wrapped tables can't be read.
  options(device = .qm_screen, width = 70)
  setHook("before.plot.new", function(...) if (graphics::par("page")) .qm_new_page())
  setHook("before.grid.newpage", function(...) .qm_new_page())
  options(help_type = "text", pager = .qm_pager)
  if (.qm$charts) try(.qm_style(), silent = TRUE)
  .qm_no_editors()
  libraries <- strsplit(Sys.getenv("R_LIBS_USER"), .Platform$path.sep, fixed = TRUE)[[1]]
  .qm$unmade <- libraries[!dir.exists(libraries)]
  input <- .qm_requests()
  .qm_mark("ready", paste(R.version$major, R.version$minor, sep = "."))
  while (length(header <- readLines(input, 1)) > 0) {
    words <- strsplit(header, " ", fixed = TRUE)[[1]]
    count <- suppressWarnings(as.integer(words[3]))
    lines <- if (is.na(count) || count < 1) character(0) else readLines(input, count)
    if (words[1] == "QM-LINE") lines <- .qm_around(lines, as.integer(words[2]))
    if (length(lines) > 0) {
      tryCatch(.qm_run(lines), error = function(problem) {
        .qm_note("error", "Error: ", conditionMessage(problem))
      })
    }
    # What the code left diverted would swallow every answer from here on.
    while (sink.number() > 0) sink()
    .qm_mark("done")
  }
}

# Help pages underline for a terminal, with the steps back in between.
.qm_pager <- function(files, header, title, delete.file) {
  for (file in files) cat(gsub(".\b", "", readLines(file, warn = FALSE)), sep = "\n")
  if (delete.file) unlink(files)
}

# Standard input brings the requests. What the code starts, an editor or `cat`, would take them, or
# wait for ever: from here on, it finds nothing there.
.qm_requests <- function() {
  requests <- file("stdin", "r", encoding = "UTF-8")
  try(parallel:::closeFD(0), silent = TRUE)
  nothing <- file(nullfile(), "r") # takes the place that is free now
  own <- c(requests, nothing)
  close_all <- function() {
    while (sink.number() > 0) sink()
    if (sink.number("message") != 2) sink(type = "message")
    for (each in setdiff(getAllConnections(), c(0:2, own))) close(getConnection(each))
  }
  .qm_replace("closeAllConnections", close_all)
  requests
}

.qm_mark <- function(...) {
  cat("\n", .qm$marker, " ", paste(...), "\n", sep = "")
  flush(stdout())
}

# The lines of the whole expression at a line, or at the next one that holds code.
.qm_around <- function(lines, line) {
  if (length(lines) == 0) return(character(0))
  line <- min(max(line, 1), length(lines))
  code <- grep("^\\s*(#.*)?$", lines, invert = TRUE)
  line <- code[code >= line][1]
  if (is.na(line)) return(character(0))
  parsed <- function(lines) {
    tryCatch(parse(text = lines, keep.source = TRUE, encoding = "UTF-8"), error = function(e) NULL)
  }
  range <- c(line, line)
  whole <- parsed(lines)
  if (is.null(whole)) {
    # It is being written: the fewest lines from here that are complete.
    for (last in line:min(line + 200, length(lines))) {
      if (!is.null(parsed(lines[line:last]))) {
        range <- c(line, last)
        break
      }
    }
  } else {
    for (place in attr(whole, "srcref")) {
      if (place[1] <= line && place[3] >= line) range <- range(range, place[c(1, 3)])
    }
  }
  .qm_mark("range", range[1], range[2])
  lines[range[1]:range[2]]
}

.qm_run <- function(lines) {
  .qm_mark("kind", "input")
  cat(lines, sep = "\n")
  .qm_mark("kind", "out")
  .qm$used <- character(0)
  unlink(.qm$manifest)
  # The first package that is installed makes the researcher's library, which R looks for
  # only as it starts.
  if (any(dir.exists(.qm$unmade))) {
    .libPaths(c(.qm$unmade, .libPaths()))
    .qm$unmade <- character(0)
  }
  # One may have been imported, or its dictionary mended, since the last request.
  .qm$datasets <- source(.qm$datasets_file, encoding = "UTF-8")$value
  if (!.qm_on_screen(.qm$device)) .qm_screen()
  .qm$pages <- list()
  .qm$fresh <- FALSE
  .qm$base <- .qm_drawn(.qm_page())
  script <- tryCatch(
    parse(text = lines, keep.source = TRUE, encoding = "UTF-8"),
    error = function(problem) {
      .qm_note("error", "Error: ", sub("^<text>:", "line ", conditionMessage(problem)))
    }
  )
  for (each in script) if (!.qm_evaluate(each)) break
  .qm_keep_page()
  for (page in .qm$pages) .qm_render(page)
  .qm$pages <- list()
}

.qm_note <- function(kind, ...) {
  .qm_mark("kind", kind)
  cat(..., "\n", sep = "")
  .qm_mark("kind", "out")
}

# False when the expression failed.
.qm_evaluate <- function(expression) {
  later <- list()
  keep <- function(kind, ...) {
    # A loop may warn of every row; R itself keeps so many.
    if (length(later) < 50) later[[length(later) + 1]] <<- list(kind, ...)
  }
  problem <- tryCatch(
    withCallingHandlers(
      {
        result <- withVisible(eval(expression, globalenv()))
        if (result$visible) .qm_show(result$value, expression)
        NULL
      },
      warning = function(w) {
        keep("warning", "Warning", .qm_call(w), ": ", conditionMessage(w))
        invokeRestart("muffleWarning")
      },
      message = function(m) {
        # Inside capture.output() a note would land in the script's own text.
        note <- if (sink.number() > 0) keep else .qm_note
        note("message", sub("\n$", "", conditionMessage(m)))
        invokeRestart("muffleMessage")
      }
    ),
    error = identity
  )
  for (note in later) do.call(.qm_note, note)
  if (is.null(problem)) return(TRUE)
  .qm_note("error", "Error", .qm_call(problem), ": ", conditionMessage(problem))
  FALSE
}

.qm_call <- function(condition) {
  call <- conditionCall(condition)
  if (is.null(call)) return("")
  own <- c("eval", "withVisible", "doTryCatch")
  text <- deparse(call)[1]
  if (deparse(call[[1]])[1] %in% own || nchar(text) > 60) "" else paste0(" in ", text)
}

.qm_show <- function(value, expression) {
  # As large as .qm_render() draws it.
  if (inherits(value, "ggplot")) return(.qm_print(.qm_fit(value, 7, 4.5)$plot))
  if (!is.data.frame(value) || sink.number() > 0) return(print(value))
  .qm$count <- .qm$count + 1
  file <- file.path(.qm$plots, paste0("table-", .qm$count, ".csv"))
  first <- .qm_flat(as.data.frame(utils::head(value, 200)))
  is_numbered <- identical(rownames(first), as.character(seq_len(nrow(first))))
  utils::write.csv(first, file, row.names = !is_numbered, na = "NA", fileEncoding = "UTF-8")
  label <- gsub("\\s+", " ", deparse(expression, width.cutoff = 60)[1])
  .qm_mark("table", file, nrow(value), ncol(value), label)
  count <- function(n, noun) paste0(n, " ", noun, if (n != 1) "s")
  cat("A data frame: ", count(nrow(value), "row"), ", ", count(ncol(value), "column"),
    " (in Scratch)\n",
    sep = ""
  )
}

# What the console draws on: never shown, but R keeps how each page was drawn.
.qm_screen <- function(...) {
  .qm_blank()
  grDevices::dev.control("enable")
  .qm$device <- grDevices::dev.cur()
  .qm$fresh <- TRUE
  .qm$base <- 0
}

.qm_on_screen <- function(device) device %in% grDevices::dev.list()

# The screen's current page, as R can draw it again.
.qm_page <- function() {
  before <- grDevices::dev.cur()
  on.exit(grDevices::dev.set(before))
  grDevices::dev.set(.qm$device)
  grDevices::recordPlot()
}

# How many steps drew something: setting margins or colours leaves a page as it is.
.qm_drawn <- function(page) {
  setting <- c(
    "C_par", "C_layout", "palette", "palette2", "gridDirty", "setGPar", "setviewport",
    "unsetviewport", "upviewport", "downviewport", "downvppath"
  )
  steps <- vapply(page[[1]], function(step) {
    what <- step[[2]][[1]]
    if (is.list(what)) what$name else ""
  }, "")
  sum(!(steps %in% setting))
}

.qm_new_page <- function() {
  if (.qm$rendering || grDevices::dev.cur() != .qm$device) return(invisible())
  .qm_keep_page()
  .qm$fresh <- TRUE
  .qm$base <- 0
}

# Keeps the page if this request drew on it.
.qm_keep_page <- function() {
  if (!.qm_on_screen(.qm$device)) return(invisible())
  page <- .qm_page()
  drawn <- .qm_drawn(page)
  if (drawn > 0 && (.qm$fresh || drawn > .qm$base)) .qm$pages <- c(.qm$pages, list(page))
}

.qm_render <- function(page) {
  .qm$rendering <- TRUE
  on.exit(.qm$rendering <- FALSE)
  .qm$count <- .qm$count + 1
  file <- function(type) file.path(.qm$plots, paste0("plot-", .qm$count, type))
  draw <- function() grDevices::replayPlot(page)
  draws <- function(drawing) {
    tryCatch(
      {
        suppressWarnings(drawing)
        TRUE
      },
      error = function(problem) FALSE
    )
  }
  is_drawn <- draws(.qm_draw(draw, .qm_svglite(file(".svg"), 7, 4.5)))
  # Its words would be pressed, or cut off.
  is_pressed <- is_drawn && any(grepl(.qm_pressed, .qm_lines_of(file(".svg")), perl = TRUE))
  if (is_drawn && !is_pressed) return(.qm_mark("plot", file(".svg")))
  if (draws(.qm_png(draw, file(".png"), 7, 4.5, 144))) {
    return(.qm_mark("plot", file(".png")))
  }
  .qm_note(
    "error", "The plot couldn't be drawn: install svglite (Install packages… in Settings)."
  )
}
