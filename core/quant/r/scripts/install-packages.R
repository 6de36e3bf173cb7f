# Installs packages for this researcher alone, from the address that comes first unless R has its own.
args <- commandArgs(TRUE)
names <- args[-1]
library <- path.expand(strsplit(Sys.getenv("R_LIBS_USER"), .Platform$path.sep)[[1]][1])
dir.create(library, recursive = TRUE, showWarnings = FALSE)
.libPaths(c(library, .libPaths()))
repos <- getOption("repos")
if (!any(nzchar(repos)) || "@CRAN@" %in% repos) repos <- c(CRAN = args[1])
install.packages(names, lib = library, repos = repos)
missing <- Filter(function(name) length(find.package(name, quiet = TRUE)) == 0, names)
if (length(missing) > 0) {
  cat("Not installed: ", paste(missing, collapse = ", "), "\n", sep = "", file = stderr())
  quit("no", 1)
}
