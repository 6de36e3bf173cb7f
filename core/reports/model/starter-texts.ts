/** They stand in a new report until somebody has written what they ask for. */
export const TAKEAWAY_STARTER = 'The Key takeaway, in a few sentences.'
export const BEYOND_STARTER = 'What we learned beyond the research questions.'
