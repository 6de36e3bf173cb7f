# Nobody can type into what R starts here: an editor would wait for ever.
.qm_no_editors <- function() {
  refuse <- function(...) .qm_stop("R can't wait for typing here. Change it with code instead.")
  options(editor = refuse) # for edit(), fix() and file.edit()
  for (name in c("vi", "emacs", "pico", "xedit", "xemacs")) .qm_replace(name, refuse)
}

# One of R's own functions, for the researcher's code.
.qm_replace <- function(name, by) assign(name, by, as.environment("package:quillmoor"))
