# Which R this is, where its researcher installs packages, and the versions of those asked for.
say <- function(...) cat(paste(..., sep = "\t"), "\n", sep = "")
say("version", paste(R.version$major, R.version$minor, sep = "."))
say("library", path.expand(strsplit(Sys.getenv("R_LIBS_USER"), .Platform$path.sep)[[1]][1]))
for (name in commandArgs(TRUE)) {
  version <- tryCatch(as.character(utils::packageVersion(name)), error = function(e) "")
  say("package", name, version)
}
