import type { ClipPart, ReportPart } from '../model/report-model'
import { slideHead } from '../model/slide-layout'

/**
 * A clip plays on a slide of its own, behind the section that quotes it first;
 * in the section itself its quote is read.
 */
export function withClipSlides(sections: readonly ReportPart[][]): ReportPart[][] {
  const played = new Set<string>()
  return sections.flatMap((parts) => {
    const slides: ClipPart[] = []
    const read = parts.map((part) => {
      if (part.kind !== 'quote' || !part.clip) return part
      if (!played.has(part.note))
        slides.push({ kind: 'clip', kicker: kickerOf(parts), quote: part })
      played.add(part.note)
      const { clip: _, ...quote } = part
      return quote
    })
    return [read, ...slides.map((slide) => [slide])]
  })
}

/** What the clip is about. */
const kickerOf = (parts: readonly ReportPart[]): string =>
  (parts.find((part) => part.kind === 'finding')?.headline ?? slideHead(parts).head ?? '').replace(
    /[*_`]/g,
    '',
  )
