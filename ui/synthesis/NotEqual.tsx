/** Drawn: where no font has the sign, the system puts it together from two pieces. */
export const NotEqual = () => (
  <svg className="qm-not-equal" viewBox="0 0 10 10" role="img" aria-label="≠">
    <path d="M1 3.5h8M1 6.5h8M7 1 3 9" />
  </svg>
)
