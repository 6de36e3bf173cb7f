/*
 * Draws each open dialog that `useDesktop` gives, chosen by `drawn.kind`, and the menu after them.
 * What a dialog answers goes to `closeDrawing` under that drawing's id.
 */
import { AboutBox } from './AboutBox'
import { FilePicker } from './FilePicker'
import { closeDrawing } from './link'
import { Menu } from './Menu'
import { MessageBox } from './MessageBox'
import { useDesktop } from './use-desktop'

/** Everything the desktop would show over the window. Stands beside the app, not in it. */
export function Desktop() {
  const { open } = useDesktop()
  return (
    <>
      {open.map(({ id, drawn }) => {
        const answer = (value: unknown) => closeDrawing(id, value)
        if (drawn.kind === 'message')
          return <MessageBox key={id} box={drawn.box} onAnswer={answer} />
        if (drawn.kind === 'about')
          return <AboutBox key={id} panel={drawn.panel} onAnswer={answer} />
        // Any other kind is taken for a picker, so a new kind needs its branch before this.
        return <FilePicker key={id} picker={drawn.picker} places={drawn.places} onAnswer={answer} />
      })}
      <Menu />
    </>
  )
}
