/*
 * Draws the open menu as one popover for each open level, submenus included. An item is known by
 * its path, the indexes that lead to it from the top, and `data-path` carries that path so that a
 * submenu can find the item it belongs to. Pointer moves change the mark through `mark`, a release
 * goes to `press`, and the levels are then drawn from the menu state again.
 */
import { useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import type { DrawnItem } from '../../app/bridge/channels/desktop'
import { Icon } from '../kit/icons/Icon'
import { itemsWithKeys, type MenuPath } from './menu-state'
import { levelsOf, mark, type OpenMenu, press } from './open-menu'
import { openedByThisPress } from './presses'
import { useDesktop, useKeys, useOpenMenu } from './use-desktop'
import './menu.css'

/** How long the pointer may cross other items on its way into a submenu. */
const CROSSING_MS = 200
/**
 * In pixels: the least distance to the window's edge, and how far a submenu is raised above the
 * top of its item.
 */
const EDGE = 4

/** The open menu, above everything else in the window. */
export function Menu() {
  const menu = useOpenMenu()
  if (!menu) return null
  // Outside of an open dialog nothing could be pressed.
  const dialogs = document.querySelectorAll('dialog:modal')
  // The list is in document order, so a dialog inside another comes after it and is the one taken.
  return createPortal(<Levels menu={menu} />, dialogs[dialogs.length - 1] ?? document.body)
}

function Levels({ menu }: { menu: OpenMenu }) {
  const levels = levelsOf(menu)
  const last = levels.at(-1)
  // The item spoken in the status line below is that of the deepest level. An index of -1 finds
  // none, and nothing is spoken.
  const marked = last?.items[last.marked]
  return (
    <>
      {levels.map(({ items, prefix, marked }, depth) => (
        <Level
          key={menu.from === 'bar' ? `${menu.place} ${prefix.join()}` : prefix.join()}
          items={items}
          prefix={prefix}
          marked={marked}
          anchor={
            depth > 0
              ? `[data-path="${prefix.join('-')}"]`
              : menu.from === 'bar'
                ? `[data-menu="${menu.place}"]`
                : menu.at
          }
        />
      ))}
      <span role="status" className="qm-spoken">
        {marked && marked.kind !== 'separator' && marked.label}
      </span>
    </>
  )
}

interface LevelProps {
  items: readonly DrawnItem[]
  prefix: MenuPath
  marked: number
  /** The element it belongs to, or the point it opens at. */
  anchor: string | { x: number; y: number }
}

/**
 * It is placed once, when it mounts, so a level that should stand elsewhere needs another `key`.
 * That is why the key of a bar's level includes the menu's place.
 */
function Level({ items, prefix, marked, anchor }: LevelProps) {
  const panel = useRef<HTMLDivElement>(null)
  const [place, setPlace] = useState({ left: 0, top: 0 })
  const crossing = useRef(0)
  const { ownKeyText } = useKeys()
  // The keys of all the desktop's menus, not just the open one, are what `ownKeyText` gets to
  // compare an item's key with.
  const all = itemsWithKeys(useDesktop().menus.flatMap(({ items }) => items))
  const keyOf = (item: DrawnItem) =>
    item.kind === 'item' &&
    item.key &&
    ownKeyText(
      item.key,
      all.map(({ key = '' }) => key),
    )

  // biome-ignore lint/correctness/useExhaustiveDependencies: a level opens once, at one place
  useLayoutEffect(() => {
    const element = panel.current
    if (!element) return
    // A manual popover shows only when told to and has no size before that, so it has to be shown
    // before it is measured. In a layout effect both happen before the browser paints, and the
    // level isn't seen at 0, 0 first.
    element.showPopover()
    setPlace(placeFor(element.getBoundingClientRect(), anchor, prefix.length > 0))
    // A wait still running would otherwise set the mark after this level has gone.
    return () => clearTimeout(crossing.current)
  }, [])

  const over = (index: number) => {
    // Comes before the checks, so that moving onto a disabled item also ends the wait for the one
    // before.
    clearTimeout(crossing.current)
    const item = items[index]
    const path = [...prefix, index]
    // For item 2 of the top level, a plain item marks [2] and a submenu [2, -1]: one level deeper,
    // with nothing marked in it yet.
    const point = () => mark(item?.kind === 'submenu' ? [...path, -1] : path)
    if (item?.kind === 'separator' || (item?.kind === 'item' && item.disabled)) return
    // Another submenu is open: give the pointer time to reach it.
    const inside = document.querySelector(`[data-level="${prefix.length + 1}"]`)
    if (inside && index !== marked) crossing.current = window.setTimeout(point, CROSSING_MS)
    else point()
  }

  return (
    <div
      ref={panel}
      popover="manual"
      role="menu"
      className="qm-menu"
      data-level={prefix.length}
      style={place}
      // The focus stays where the researcher is writing.
      onMouseDown={(event) => event.preventDefault()}
      onPointerEnter={() => clearTimeout(crossing.current)}
    >
      {items.map((item, index) =>
        item.kind === 'separator' ? (
          // biome-ignore lint/suspicious/noArrayIndexKey: an open menu's items don't move
          <hr key={index} />
        ) : (
          <div
            // biome-ignore lint/suspicious/noArrayIndexKey: an open menu's items don't move
            key={index}
            role="menuitem"
            tabIndex={-1}
            data-path={[...prefix, index].join('-')}
            data-marked={index === marked || undefined}
            aria-disabled={(item.kind === 'item' && item.disabled) || undefined}
            aria-haspopup={item.kind === 'submenu' ? 'menu' : undefined}
            title={item.kind === 'item' ? item.tooltip : undefined}
            onPointerMove={() => index !== marked && over(index)}
            onPointerUp={() => !openedByThisPress() && press([...prefix, index])}
          >
            <span className="qm-menu-label">
              {item.label}
              {item.kind === 'item' && item.detail && <small>{item.detail}</small>}
            </span>
            {item.kind === 'submenu' && <Icon name="chevron-right" size={14} />}
            {keyOf(item) && <kbd>{keyOf(item)}</kbd>}
          </div>
        ),
      )}
    </div>
  )
}

/** Below or beside its anchor, and always inside the window. */
function placeFor({ width, height }: DOMRect, anchor: LevelProps['anchor'], beside: boolean) {
  // A point becomes a box without size, so its left and bottom are the point itself.
  const box =
    typeof anchor === 'string'
      ? document.querySelector(anchor)?.getBoundingClientRect()
      : new DOMRect(anchor.x, anchor.y, 0, 0)
  // An anchor that isn't in the page counts as a box at 0, 0, which puts the level in the window's
  // top left corner.
  const { left, right, top, bottom } = box ?? new DOMRect()
  const most = { left: innerWidth - width - EDGE, top: innerHeight - height - EDGE }
  // In a window 1000 wide, a submenu of 200 beside an item from 650 to 850 would end at 1050, so
  // it goes to the left, at 450.
  const x = beside ? (right + width > innerWidth ? left - width : right) : left
  const y = beside ? top - EDGE : bottom
  // `EDGE` is applied last: a menu taller than the window has a negative `most.top`, yet begins at
  // 4 and runs over at the bottom, with its first items in view.
  return {
    left: Math.max(EDGE, Math.min(x, most.left)),
    top: Math.max(EDGE, Math.min(y, most.top)),
  }
}
