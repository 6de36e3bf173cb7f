/** The hidden comment at the end of a line that names the research question in it. */
export const ID_COMMENT = /<!--[ \t]*(rq-[a-z0-9]+(?:-[a-z0-9]+)*)[ \t]*-->/

/** The files whose lines are named so, behind the folder of their Study: its plan, guide and survey. */
export const NAMED_LINES = /^(studies\/[^/]+)\/plan(\/[^/]+)?\.md$/i
