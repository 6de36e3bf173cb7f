import './agent-glyph.css'

/** The agent's mark, before everything that it does. */
export const AgentGlyph = () => (
  <span className="qm-agent-glyph" aria-hidden="true">
    {'>_'}
  </span>
)
