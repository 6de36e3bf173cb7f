/** The Study that a Workspace path lies in. */
export const studyOf = (path: string): string | null =>
  /^studies\/[^/]+(?=\/|$)/.exec(path)?.[0] ?? null

/** Rows of the Explorer carry their path: the Study under the pointer, if any. */
export function studyAt(target: EventTarget | null): string | null {
  const row = target instanceof Element ? target.closest<HTMLElement>('[data-path]') : null
  return row ? studyOf(row.dataset.path ?? '') : null
}

/** Marks the row of the Study that a drop would go to, and no other. */
export function markDropTarget(study: string | null): void {
  for (const row of document.querySelectorAll<HTMLElement>('[data-path]')) {
    row.toggleAttribute('data-drop-target', study !== null && row.dataset.path === study)
  }
}

export const inTerminal = (target: EventTarget | null): boolean =>
  target instanceof Element && target.closest('.qm-terminal') !== null
