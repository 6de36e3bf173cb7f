import { useEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import './page-frame.css'

/**
 * Of what happens in a frame the window hears nothing by itself: its keys would do nothing there, a
 * press wouldn't close its menus, and files couldn't be dropped.
 */
const HANDED_ON = [
  ...['keydown', 'pointerdown', 'pointerup', 'pointercancel'],
  ...['dragover', 'dragleave', 'drop'],
]

function handOn(event: Event, frame: HTMLIFrameElement): void {
  const Same = event.constructor as typeof Event
  if (!frame.dispatchEvent(new Same(event.type, event))) event.preventDefault()
}

/** No style can tell that Tab led into a frame. */
const ENTERED = 'qm-entered'

interface PageFrameProps {
  html: string
  title: string
  className?: string
  /** The page is there, but not seen yet: once this is done, it is. */
  onLoad?(): unknown
  /** The newest page. */
  ref?: { current: HTMLIFrameElement | null }
}

/**
 * A report's page, apart from the app: no script runs in it. It is loaded from an address of its
 * own, since a link to one of its sections would otherwise load the app into it. A page that changed
 * is made ready behind the one being read, and takes its place where that was.
 */
export function PageFrame({ html, title, className = '', onLoad, ref }: PageFrameProps) {
  /** What is seen, and what will take its place. */
  const [pages, setPages] = useState<readonly string[]>([])
  const scrolled = useRef(0)
  useEffect(() => {
    const url = URL.createObjectURL(new Blob([html], { type: 'text/html;charset=utf-8' }))
    setPages(([seen]) => (seen ? [seen, url] : [url]))
    return () => URL.revokeObjectURL(url)
  }, [html])

  const loaded = async (frame: HTMLIFrameElement, address: string) => {
    const { contentWindow: page } = frame
    if (!page) return
    if (ref) ref.current = frame
    // Bars like the window's own; the page is light in the dark too.
    const { style } = page.document.documentElement
    style.setProperty('scrollbar-width', 'thin')
    style.setProperty('scrollbar-color', 'rgb(0 0 0 / 20%) transparent')
    for (const type of HANDED_ON) page.addEventListener(type, (event) => handOn(event, frame))
    page.addEventListener('keyup', ({ key }) => key === 'Tab' && frame.classList.add(ENTERED))
    page.addEventListener('blur', () => frame.classList.remove(ENTERED))
    const follow = () =>
      page.addEventListener('scroll', () => {
        scrolled.current = page.scrollY
      })
    const isSeen = frame === frame.parentElement?.firstElementChild
    // It is being read already.
    if (isSeen) follow()
    try {
      await onLoad?.()
    } catch {
      // It went while it was made ready.
    }
    if (!isSeen) {
      page.scrollTo(0, scrolled.current)
      follow()
    }
    const isRead = frame.parentElement?.contains(document.activeElement)
    flushSync(() =>
      setPages((now) => (now.includes(address) ? now.slice(now.indexOf(address)) : now)),
    )
    if (isRead) frame.focus()
  }
  return (
    <div className={`qm-page-frame ${className}`.trim()}>
      {pages.map((address, index) => (
        <iframe
          key={address}
          src={address}
          title={title}
          aria-hidden={index > 0}
          tabIndex={index > 0 ? -1 : undefined}
          sandbox="allow-same-origin"
          onLoad={({ currentTarget }) => loaded(currentTarget, address)}
        />
      ))}
    </div>
  )
}
