/**
 * What a Study's plan starts with. Its hint begins and ends on one line: when the example filled lines of
 * its own, questions typed in its place took away the comment's end, and the plan below was no more read.
 */
export const PLAN_STARTER = (study: string): string => `# ${study}: plan

## Research questions

<!-- One question per list item, e.g. What stops new admins from finishing setup? -->
- 

## Method
`
