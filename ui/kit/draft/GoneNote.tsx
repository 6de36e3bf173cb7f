/** Stands in an editor whose record somebody else deleted meanwhile. */
export const GoneNote = ({ what, canKeep = true }: { what: string; canKeep?: boolean }) => (
  <p className="qm-gone-note" role="status">
    {canKeep
      ? `Somebody deleted this ${what}, or merged it into another. What you wrote is still here: copy it, or keep it as a new one.`
      : `Somebody deleted this ${what}. What you wrote is still here: copy it.`}
  </p>
)
