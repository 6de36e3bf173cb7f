import { basename } from '../../base/text'
import { HISTORY_DAYS, HISTORY_LIMIT, type UndoConflict, type UndoReason } from './history'

const KEPT = `for ${HISTORY_DAYS} days or ${HISTORY_LIMIT} changes, whichever ends first`

const REASONS: Record<UndoReason, string> = {
  'in-use': 'Undoing takes away what these need. They stay, but without it:',
  // An import before the History kept recordings may have brought it.
  unknown:
    'These lie beside it, and stay, also for your team. Move them to the Trash if nobody is to have them:',
  trashed:
    'These went to the Trash, and stay as they are. To undo it there too, put them back first:',
  away: "These aren't there any more. To undo it there too, put them back first:",
  gone: 'The folder that these lay in is gone. Only they would come back, without the rest of it:',
  'only-copy': `The original isn't where it was any more. Only the History will have this copy, ${KEPT}:`,
}

export interface UndoQuestion {
  text: string
  about: UndoConflict[]
}

/** Why an undo asks first, and about which files; `changed` words it for those that changed since. */
export function undoQuestions(
  conflicts: readonly UndoConflict[],
  changed: (files: number) => string,
): UndoQuestion[] {
  const byReason = (reason?: UndoReason) => conflicts.filter((each) => each.reason === reason)
  const later = byReason()
  return [
    { text: changed(later.length), about: later },
    ...Object.entries(REASONS).map(([reason, text]) => ({
      text,
      about: byReason(reason as UndoReason),
    })),
  ].filter(({ about }) => about.length > 0)
}

/** Told once an undo has taken the last copies of recordings. */
export const onlyCopiesText = (paths: readonly string[]): string =>
  `Only the History has ${paths.map(basename).join(', ')} now, ${KEPT}.`

/** What was undone and done again has the name that it began with. */
export const changeName = ({ label }: { label: string }): string =>
  label.replace(/^(?:Undo: Undo: )+/, '')
