/** Stands in an editor whose record somebody else deleted meanwhile. */
export const GoneNote = ({ what, canKeep = true }: { what: string; canKeep?: boolean }) => (
  <p className="qm-gone-note" role="status">
    {`Somebody deleted or merged this ${what}. What you wrote is still here: copy it${canKeep ? ', or keep it as a new one' : ''}.`}
  </p>
)
