# Nobody can type into what R starts here: it would wait for ever, or open a file that nobody chose.
.qm_no_editors <- function() {
  refuse <- function(...) .qm_stop("R can't wait for typing here. Write it into the code instead.")
  options(editor = refuse) # for edit(), fix() and file.edit()
  asking <- c("vi", "emacs", "pico", "xedit", "xemacs", "file.choose", "debugger")
  for (name in asking) .qm_replace(name, refuse)
}

# One of R's own functions, for the researcher's code.
.qm_replace <- function(name, by) assign(name, by, as.environment("package:quillmoor"))
