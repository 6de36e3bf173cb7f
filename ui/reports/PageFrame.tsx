import { type Ref, useEffect, useRef, useState } from 'react'

/** The window hears nothing of files that are dragged over a frame. */
function handOn(event: DragEvent, frame: HTMLIFrameElement): void {
  if (!frame.dispatchEvent(new DragEvent(event.type, event))) event.preventDefault()
}

/**
 * A report's page, apart from the app: no script runs in it. It is loaded from an address of its
 * own, since a link to one of its sections would otherwise load the app into it.
 */
export function PageFrame({
  html,
  title,
  className,
  onLoad,
  ref,
}: {
  html: string
  title: string
  className?: string
  onLoad?(): void
  ref?: Ref<HTMLIFrameElement>
}) {
  const [address, setAddress] = useState<string>()
  const scrolled = useRef(0)
  useEffect(() => {
    const url = URL.createObjectURL(new Blob([html], { type: 'text/html;charset=utf-8' }))
    setAddress(url)
    return () => URL.revokeObjectURL(url)
  }, [html])
  return (
    address && (
      <iframe
        ref={ref}
        src={address}
        title={title}
        className={className}
        sandbox="allow-same-origin"
        onLoad={({ currentTarget }) => {
          const { contentWindow } = currentTarget
          // Bars like the window's own; the page is light in the dark too.
          const page = contentWindow?.document.documentElement
          page?.style.setProperty('scrollbar-width', 'thin')
          page?.style.setProperty('scrollbar-color', 'rgb(0 0 0 / 20%) transparent')
          // A page that changed goes on where it was being read.
          contentWindow?.scrollTo(0, scrolled.current)
          contentWindow?.addEventListener('scroll', () => {
            scrolled.current = contentWindow.scrollY
          })
          for (const type of ['dragover', 'dragleave', 'drop'] as const)
            contentWindow?.addEventListener(type, (event) => handOn(event, currentTarget))
          onLoad?.()
        }}
      />
    )
  )
}
