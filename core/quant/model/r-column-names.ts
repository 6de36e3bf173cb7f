/** Names that only a script needs, such as `task_name` or `success.rate`. */
export const rColumnNames = (columns: readonly string[]): string[] =>
  columns.filter((name) => /^[a-z][a-z0-9]*(?:[_.][a-z0-9]+)+$/i.test(name))

/** Completes a sentence that names the table. */
export const R_NAMES_HELP = (names: readonly string[]): string =>
  `has column names written for R (${names.slice(0, 3).join(', ')}), and the report shows them as they are: name the columns for the reader in the script, e.g. names(t) <- c("Task", "Success rate"), before qm_table().`
