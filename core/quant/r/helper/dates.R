# Dates begin with the year or the day, or with the month where the dictionary says so or they
# can only be meant so; unless every answer is one, they stay texts.
.qm_dates <- function(answers, order = NULL) {
  half <- "[ \u00a0\u202f](?:\uc624[\uc804\ud6c4]|[\u4e0a\u4e0b]\u5348|\u5348[\u524d\u5f8c]|[\u03c0\u03bc]\\.?\u03bc\\.?|[ap]\\.[ \u00a0]m\\.|[AP]M(?= ?[0-9])|[\u0635\u0645](?!\\p{L})|vorm\\.|\u00d6\u00d6|SA|de\\.|\u092a\u0942\u0930\u094d\u0935\u093e\u0939\u094d\u0928|\u0642\\.\u0638\\.|\u05dc\u05e4\u05e0\u05d4[\u05f4]\u05e6|\u043f\u0440\\.[ \u00a0]?\u043e\u0431\\.|\u0e01\u0e48\u0e2d\u0e19\u0e40\u0e17\u0e35\u0e48\u0e22\u0e07|nachm\\.|\u00d6S|CH|du\\.|\u0905\u092a\u0930\u093e\u0939\u094d\u0928|\u0628\\.\u0638\\.|\u05d0\u05d7\u05d4[\u05f4]\u05e6|\u0441\u043b\\.[ \u00a0]?\u043e\u0431\\.|\u0e2b\u0e25\u0e31\u0e07\u0e40\u0e17\u0e35\u0e48\u0e22\u0e07) ?"
  year <- "(?:(?<=[0-9]{4}|[.][0-9]{2})[ \u00a0]?(?:r|\u0433|\u0440)\\.?|(?<=[./ ][0-9]{4}|[.][0-9][.][0-9]{2}|[.][0-9]{2}[.][0-9]{2})\\.)(?=$|,? [0-9])"
  plain <- sub(year, "", trimws(sub(half, " ", answers, perl = TRUE)), perl = TRUE)
  weekday <- "^\\p{L}[\\p{L}-]{1,13}\\.?,? (?=[0-9]{1,2}(?:[./-][0-9]|\\p{L}*\\.? \\p{L})|\\p{L}{3,12}\\.? [0-9]{1,2}(?![0-9]))"
  behind <- "(?<=\u65e5) ?(?:[\u65e5\u6708\u706b\u6c34\u6728\u91d1\u571f]\u66dc\u65e5?|(?:\u661f\u671f|[\u5468\u9031]).)|(?<=\uc77c) .\uc694\uc77c|(?<=\\p{L} [0-9]{4}) \\p{L}{4,10}$| klo(?= [0-9])"
  plain <- sub(behind, "", plain, perl = TRUE)
  ordinal <- "^((?:\\p{L}+\\.? )?[0-9]{1,2})(?:st|nd|rd|th|er|\u00ba|\u00b0)(?=[ ,])"
  plain <- sub(ordinal, "\\1", sub(weekday, "", plain, perl = TRUE), perl = TRUE)
  plain <- .qm_months(plain)
  plain <- sub("^((?:19|20)[0-9]{2})([01][0-9])([0-3][0-9])$", "\\1-\\2-\\3", plain, perl = TRUE)
  plain <- sub("^([0-9]{4})/([0-9]{1,2})/([0-9]{1,2})", "\\1-\\2-\\3", plain)
  time <- "(?:(?:,?[ T]| - )[0-9]{1,2}[:.][0-9]{2}[0-9:.,]*[\\s\u00a0\u202f]*(?:[AaPp]\\.?[Mm]\\.?)?[ A-Z0-9:+-]*)?"
  plain <- sub("^([0-9]{1,2})-([0-9]{1,2})-([0-9]{2,4})", "\\1.\\2.\\3", plain)
  with_blanks <- "^([0-9]{1,2})\\. ?([0-9]{1,2})\\. (?=(?:[0-9]{2}){1,2}(?:$|,?[ T]))"
  plain <- sub(with_blanks, "\\1.\\2.", plain, perl = TRUE)
  plain <- sub("^([0-9]{2})\\. ([0-9]{1,2})\\. ([0-9]{1,2})\\.(?=$| )", "20\\1-\\2-\\3", plain, perl = TRUE)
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
    "jan|ene|gen|ian|\u044f\u043d\u0432|\u0441\u0456\u0447|sty|led|oca|\u03b9\u03b1\u03bd|tammi|\u064a\u0646\u0627\u064a\u0631|\u05d9\u05e0\u05d5\u05d0\u05e8|\u091c\u0928|\u0698\u0627\u0646\u0648\u06cc\u0647|\u044f\u043d\u0443|jaa",
    "f.[bv]|\u0444\u0435\u0432|\u043b\u044e\u0442|lut|\u00fano|\u015fub|\u03c6\u03b5\u03b2|helmi|\u0641\u0628\u0631\u0627\u064a\u0631|\u05e4\u05d1\u05e8\u05d5\u05d0\u05e8|\u092b\u093c?\u0930|\u0641\u0648\u0631\u06cc\u0647|vee",
    "m.r(?!ras)|mrz|mrt|maa|\u043c\u0430\u0440|\u0431\u0435\u0440|b\u0159e|\u03bc.\u03c1|\u0645\u0627\u0631\u0633|\u05de\u05e8\u05e5|\u092e\u093e\u0930\u094d\u091a",
    "a[pvb]r|\u0430\u043f\u0440|\u043a\u0432\u0456|kwi|dub|nis|\u03b1\u03c0\u03c1|huhti|\u0623\u0628\u0631\u064a\u0644|\u0625\u0628\u0631\u064a\u0644|\u05d0\u05e4\u05e8\u05d9\u05dc|\u0905\u092a\u094d\u0930\u0948\u0932|\u0622\u0648\u0631\u06cc\u0644",
    "ma[yigj]|mei|\u043c\u0430[\u0439\u044f]|\u0442\u0440\u0430|kv\u011b|\u03bc[\u03b1\u03ac][\u03b9\u0390]|touko|\u0645\u0627\u064a\u0648|\u05de\u05d0\u05d9|\u092e\u0908|\u0645\u0647",
    "jun|juin|giu|iun|\u0438\u044e\u043d|\u0447\u0435\u0440|cze|\u010derv(?!en(?:ec|ce))|haz|\u03b9\u03bf[\u03c5\u03cd]\u03bd|kes\u00e4|\u064a\u0648\u0646\u064a\u0648|\u05d9\u05d5\u05e0\u05d9|\u091c\u0942\u0928|\u0698\u0648\u0626\u0646|\u044e\u043d\u0438|juun",
    "jul|juil|lug|iul|\u0438\u044e\u043b|\u043b\u0438\u043f|lip(?!a?nj)|\u010derven(?:ec|ce)|tem|\u03b9\u03bf[\u03c5\u03cd]\u03bb|hein|\u064a\u0648\u0644\u064a\u0648|\u05d9\u05d5\u05dc\u05d9|\u091c\u0941\u0932|\u0698\u0648\u0626\u06cc\u0647|\u062c\u0648\u0644\u0627\u06cc|\u044e\u043b\u0438|juul",
    "aug|ao|ago|\u0430\u0432\u0433|\u0441\u0435\u0440|sie|srp(?!a?nj)|a\u011fu|\u03b1[\u03c5\u03cd]\u03b3|elo|\u0623\u063a\u0633\u0637\u0633|\u05d0\u05d5\u05d2\u05d5\u05e1\u05d8|\u0905\u0917|\u0627\u0648\u062a|agu|avg",
    "sep|set|\u0441\u0435\u043d|\u0432\u0435\u0440|wrz|z\u00e1\u0159|eyl|\u03c3\u03b5\u03c0|syys|\u0633\u0628\u062a\u0645\u0628\u0631|\u05e1\u05e4\u05d8\u05de\u05d1\u05e8|\u0938\u093f\u0924|\u0633\u067e\u062a\u0627\u0645\u0628\u0631",
    "o[ckut]t|\u043e\u043a\u0442|\u0436\u043e\u0432|pa\u017a|\u0159\u00edj|eki|\u03bf\u03ba\u03c4|loka|\u0623\u0643\u062a\u0648\u0628\u0631|\u05d0\u05d5\u05e7\u05d8\u05d5\u05d1\u05e8|\u0905\u0915\u094d|\u0627\u06a9\u062a\u0628\u0631",
    "nov|noi|\u043d\u043e\u044f|\u043b\u0438\u0441|lis|kas|\u03bd\u03bf[\u03b5\u03ad]|marras|\u0646\u0648\u0641\u0645\u0628\u0631|\u05e0\u05d5\u05d1\u05de\u05d1\u05e8|\u0928\u0935|\u0646\u0648\u0627\u0645\u0628\u0631|\u043d\u043e\u0435",
    "d[ei][cz]|d.c|\u0434\u0435\u043a|\u0433\u0440\u0443|gru|pro|ara|\u03b4\u03b5\u03ba|joulu|\u062f\u064a\u0633\u0645\u0628\u0631|\u05d3\u05e6\u05de\u05d1\u05e8|\u0926\u093f\u0938|\u062f\u0633\u0627\u0645\u0628\u0631|des"
  )
  for (month in seq_along(begins)) {
    name <- paste0("(?i)(?=\u05d1?(?:", begins[month], "))[\\p{L}\\p{M}]{2,12}")
    end <- "([0-9]{4})(?=$|,?[ T][0-9])"
    day_first <- paste0("^([0-9]{1,2})(?:[-. ]{1,2}| de | d['\u2019])", name, "(?:[-., ]{1,2}|\\.? del? )", end)
    month_first <- paste0("^", name, "\\.? ([0-9]{1,2}),? ", end)
    iso <- paste0("\\2-", month, "-\\1")
    answers <- sub(month_first, iso, sub(day_first, iso, answers, perl = TRUE), perl = TRUE)
  }
  answers
}
