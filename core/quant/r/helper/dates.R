# Dates begin with the year or the day, or with the month where the dictionary says so or they
# can only be meant so; unless every answer is one, they stay texts.
.qm_dates <- function(answers, order = NULL) {
  plain <- .qm_months(trimws(answers))
  plain <- sub("^([0-9]{4})/([0-9]{1,2})/([0-9]{1,2})", "\\1-\\2-\\3", plain)
  time <- "(?:,?[ T][0-9]{1,2}:[0-9]{2}[0-9:.,]*[\\s\u00a0\u202f]*(?:[AaPp]\\.?[Mm]\\.?)?[ A-Z0-9:+-]*)?"
  plain <- sub("^([0-9]{1,2})-([0-9]{1,2})-([0-9]{4})", "\\1.\\2.\\3", plain)
  with_blanks <- "^([0-9]{1,2})\\. ?([0-9]{1,2})\\. (?=(?:[0-9]{2}){1,2}(?:$|,?[ T]))"
  plain <- sub(with_blanks, "\\1.\\2.", plain, perl = TRUE)
  year_before <- "^([0-9]{4})(?:\\.|\u5e74|\ub144) ?([0-9]{1,2})(?:\\.|\u6708|\uc6d4) ?([0-9]{1,2})(?:\\.|\u65e5|\uc77c)?(?=$|[ T])"
  plain <- sub(year_before, "\\1-\\2-\\3", plain, perl = TRUE)
  short <- paste0("^([0-9]{1,2})[./]([0-9]{1,2})[./]([0-9]{4}|[0-9]{2})", time, "$")
  is_short <- grepl(short, plain, perl = TRUE)
  part <- function(n) as.integer(sub(short, paste0("\\", n), plain[is_short], perl = TRUE))
  can_only <- all(part(1) <= 12) && any(part(2) > 12)
  month_first <- if (is.null(order)) can_only else order == "month first"
  parts <- if (month_first) "\\3-\\1-\\2" else "\\3-\\2-\\1"
  iso <- sub(short, parts, plain[is_short], perl = TRUE)
  plain[is_short] <- sub("^([0-9]{2}-)", "20\\1", iso)
  dates <- as.Date(ifelse(grepl("^[0-9]{4}-", plain), plain, NA), format = "%Y-%m-%d")
  if (anyNA(dates[!is.na(answers)])) answers else dates
}

# `01-Jan-2026` and `January 1, 2026` become `2026-1-1`, as on the Dataset's page.
.qm_months <- function(answers) {
  begins <- c(
    "jan|ene|gen", "f.[bv]", "m.r|mrz|mrt|maa", "a[pvb]r", "ma[yig]|mei", "jun|juin|giu",
    "jul|juil|lug", "aug|ao|ago", "sep|set", "o[ckut]t", "nov", "d[ei][cz]|d.c"
  )
  for (month in seq_along(begins)) {
    name <- paste0("(?i)(?=(?:", begins[month], "))\\p{L}{3,10}")
    end <- "([0-9]{4})(?=$|,?[ T][0-9])"
    day_first <- paste0("^([0-9]{1,2})[-. ]{1,2}", name, "[-., ]{1,2}", end)
    month_first <- paste0("^", name, "\\.? ([0-9]{1,2}),? ", end)
    iso <- paste0("\\2-", month, "-\\1")
    answers <- sub(month_first, iso, sub(day_first, iso, answers, perl = TRUE), perl = TRUE)
  }
  answers
}
