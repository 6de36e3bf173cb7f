/** The hidden comment at the end of a line that names the research question in it. */
export const ID_COMMENT = /<!--[ \t]*(rq-[a-z0-9]+(?:-[a-z0-9]+)*)[ \t]*-->/
