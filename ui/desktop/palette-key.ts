import { COMMANDS } from '../../app/bridge/channels/commands'

let openPalette: (() => void) | null = null

/**
 * The palette opens while its key is pressed, without the way through the menu bar: what is typed
 * next belongs to it, not to the text below.
 */
export function onPaletteKey(open: () => void): () => void {
  openPalette = open
  return () => {
    openPalette = null
  }
}

/** False: it is another key, or there is no palette yet. */
export function opensPalette(key: string | undefined): boolean {
  if (!openPalette || key !== COMMANDS['palette.open'].key) return false
  openPalette()
  return true
}
