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
    const read = parts.map((part, at) => {
      if (part.kind !== 'quote' || !part.clip) return part
      if (!played.has(part.note))
        slides.push({ kind: 'clip', kicker: kickerOf(parts, at), quote: part })
      played.add(part.note)
      const { clip: _, ...quote } = part
      return quote
    })
    return [read, ...slides.map((slide) => [slide])]
  })
}

/** What the quote there is about: the Finding that it follows, where there are several. */
function kickerOf(parts: readonly ReportPart[], at: number): string {
  const isFinding = (part: ReportPart) => part.kind === 'finding'
  const finding = parts.slice(0, at).findLast(isFinding) ?? parts.find(isFinding)
  return (finding?.headline ?? slideHead(parts).head ?? '').replace(/[*_`]/g, '')
}
