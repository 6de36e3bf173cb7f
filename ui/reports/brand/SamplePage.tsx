import { useEffect, useRef } from 'react'
import { PageFrame } from '../PageFrame'

/** A whole page, made as small as the room for it. */
export function SamplePage({ title, html, width }: { title: string; html: string; width: number }) {
  const box = useRef<HTMLDivElement>(null)
  const frame = useRef<HTMLIFrameElement>(null)
  const scaleToBox = () => {
    const page = frame.current?.contentDocument?.documentElement
    if (!box.current || !frame.current || !page) return
    const scale = box.current.clientWidth / width
    // A scrollbar would take its width from the page.
    page.style.overflow = 'hidden'
    // Measured anew: a page is never shorter than its frame.
    frame.current.style.height = '0'
    const height = page.scrollHeight
    frame.current.style.cssText = `width: ${width}px; height: ${height}px; transform: scale(${scale})`
    box.current.style.height = `${Math.ceil(height * scale)}px`
  }
  const loaded = async () => {
    scaleToBox()
    await frame.current?.contentDocument?.fonts.ready
    scaleToBox()
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: it measures what is there by then
  useEffect(() => {
    if (!box.current) return
    const observer = new ResizeObserver(scaleToBox)
    observer.observe(box.current)
    return () => observer.disconnect()
  }, [])
  return (
    <div ref={box} className="qm-sample-page">
      <PageFrame ref={frame} html={html} title={title} onLoad={loaded} />
    </div>
  )
}
