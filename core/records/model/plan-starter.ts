/** What a Study's plan starts with. */
export const PLAN_STARTER = (study: string): string => `# ${study}: plan

## Research questions

<!-- One question per list item, e.g.
- What stops new admins from finishing setup? -->

## Method
`
