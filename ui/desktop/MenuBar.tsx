import { isPressedAgain } from '../kit/second-press'
import { dismiss, openBarMenu } from './open-menu'
import { useDesktop, useOpenMenu } from './use-desktop'
import './menu.css'

/** The app's menus, for the title bar's row. The first one shows as the app's mark. */
export function MenuBar() {
  const { menus } = useDesktop()
  const open = useOpenMenu()
  const openPlace = open?.from === 'bar' ? open.place : -1
  return (
    <div className="qm-menu-bar" role="menubar" aria-label="Menus">
      {menus.map(({ label }, place) => (
        <button
          key={label}
          type="button"
          role="menuitem"
          // The keyboard reaches it with F10 or Alt and its first letter, as on the desktop.
          tabIndex={-1}
          aria-haspopup="menu"
          aria-expanded={place === openPlace}
          aria-label={label}
          data-menu={place}
          onPointerDown={(event) => {
            if (event.button !== 0) return
            if (place !== openPlace) openBarMenu(place)
            else if (!isPressedAgain(event)) dismiss()
          }}
          onPointerEnter={() => openPlace >= 0 && place !== openPlace && openBarMenu(place)}
          // The focus stays where the researcher is writing.
          onMouseDown={(event) => event.preventDefault()}
        >
          {place === 0 ? <span className="qm-menu-mark" /> : label}
        </button>
      ))}
    </div>
  )
}
