# A package that isn't there ends a run, whoever needs it.
.qm_need <- function(package, insist = FALSE) {
  if (!insist && requireNamespace(package, quietly = TRUE)) return(invisible())
  .qm_write(package, .qm$missing_file)
  .qm_stop("there is no package called '", package, "'")
}

.qm_main <- function() {
  missing <- Filter(function(name) length(find.package(name, quiet = TRUE)) == 0, .qm$needs)
  if (length(missing) > 0) {
    .qm_write(missing, .qm$missing_file)
    quit("no", 3)
  }
  # R itself would draw into Rplots.pdf in the Analysis, and tell warnings after the error.
  options(device = .qm_blank, warn = 1)
  .qm_no_editors()
  if (.qm$charts) .qm_style()
  lines <- readLines(.qm$script, warn = FALSE, encoding = "UTF-8")
  lines <- sub("^\ufeff", "", lines)
  source <- srcfilecopy("analysis.R", lines)
  script <- tryCatch(
    parse(text = lines, srcfile = source, keep.source = TRUE, encoding = "UTF-8"),
    error = function(problem) {
      .qm_fail(sub("^.*?analysis\\.R:", "analysis.R line ", conditionMessage(problem)))
    }
  )
  # Standard output is what the run's log and the tool show. Inside capture.output() a
  # warning would land in the script's own text, and a loop may warn of every row.
  told <- ""
  tell <- function(restart, ...) {
    if (sink.number() > 0 || sink.number("message") != 2) return()
    text <- paste0(...)
    if (text != told) cat(text, "\n", sep = "")
    told <<- text
    invokeRestart(restart)
  }
  last_warning <- ""
  for (each in seq_along(script)) {
    first <- attr(script, "srcref")[[each]][1]
    withCallingHandlers(
      {
        result <- withVisible(eval(script[[each]], globalenv()))
        if (result$visible) print(result$value)
      },
      warning = function(problem) {
        last_warning <<- conditionMessage(problem)
        if (getOption("warn") %in% 0:1) {
          line <- .qm_line(sys.calls(), source, first)
          tell("muffleWarning", "Warning at line ", line, ": ", last_warning)
        }
      },
      message = function(note) {
        if (inherits(note, "packageStartupMessage")) return()
        tell("muffleMessage", sub("\n$", "", conditionMessage(note)))
      },
      error = function(problem) {
        message <- conditionMessage(problem)
        # R says which file only in the warning before.
        if (startsWith(message, "cannot open") && nzchar(last_warning)) message <- last_warning
        .qm_fail(message, .qm_line(sys.calls(), source, first))
      }
    )
  }
}

# Where the script was when the innermost of these calls was made.
.qm_line <- function(calls, source, otherwise) {
  for (call in rev(calls)) {
    place <- attr(call, "srcref")
    if (identical(attr(place, "srcfile"), source)) return(place[1])
  }
  otherwise
}

.qm_fail <- function(message, line = NULL) {
  quoted <- "there is no package called [^A-Za-z]([A-Za-z][A-Za-z0-9.]*)"
  package <- regmatches(message, regexec(quoted, message))[[1]]
  if (identical(package[2], "quillmoor")) {
    message <- "qm_data() and the others have no quillmoor:: before their names"
  } else if (length(package) > 0) {
    .qm_write(package[2], .qm$missing_file)
    quit("no", 3)
  }
  cat("Error", if (!is.null(line)) paste(" at line", line), ": ", message, "\n",
    sep = "", file = stderr()
  )
  quit("no", 1)
}
