/** Word keeps `~$Report.docx` while a document is open; file managers note what they know of a folder. */
const LEFT_BY_PROGRAMS = /^(?:\.|~\$|(?:thumbs\.db|desktop\.ini|icon\r)$)/i

/** Whether nobody put that file beside their own. */
export const isLeftByPrograms = (name: string): boolean => LEFT_BY_PROGRAMS.test(name)

/** Finder leaves it in every folder that it showed: one that holds nothing else counts as empty. */
export const isFolderNote = (name: string): boolean => name === '.DS_Store'
