/** However busy the machine: only what never comes takes so long. */
export const PATIENCE_MS = 120_000
