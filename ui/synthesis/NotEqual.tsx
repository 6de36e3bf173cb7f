/** The sign itself: the text's own font has none and would draw it from two pieces. */
export const NotEqual = () => <span className="qm-not-equal">≠</span>
