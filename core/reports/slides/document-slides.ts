import { parseMarkdown } from '../../records/model/markdown-blocks'
import { headingText, sectionHref } from '../model/headings'
import type { ReportModel, ReportPart } from '../model/report-model'
import { slideHead } from '../model/slide-layout'
import { layoutSlide, READABLE } from '../office/pptx/layout-slide'
import { deckStyles } from '../office/pptx/slide-look'
import type { SlideMedia } from '../office/pptx/slide-pieces'
import { fitDeckTables } from './fit-deck-tables'

/**
 * A document's sections as slides. What a slide can't hold in type that can be read goes on to
 * the next, in its order: every part, and every block of a text, is on one of them.
 */
export function documentSlides(model: ReportModel, media: SlideMedia): ReportPart[][] {
  const styles = deckStyles(model)
  const fits = (parts: ReportPart[]): boolean => {
    const layout = layoutSlide(fitDeckTables([parts])[0]!, styles, media)
    return layout.fits && layout.scale >= READABLE
  }
  const cut = model.sections.map((parts) => (fits(parts) ? [parts] : cutToSlides(parts, fits)))
  const firstSlides = cut.map((_, index) => cut.slice(0, index).flat().length + 1)
  return fitDeckTables(cut.flat().map((parts) => parts.map((part) => relinked(part, firstSlides))))
}

function cutToSlides(
  parts: readonly ReportPart[],
  fits: (parts: ReportPart[]) => boolean,
): ReportPart[][] {
  const slides: ReportPart[][] = []
  let open: ReportPart[] = []
  let head: string | null = null
  for (const group of groupsOf(parts)) {
    const longer = joined([...open, ...group])
    const own = slideHead(group).head
    if (slideHead(open).body.length === 0 || fits(longer)) open = longer
    else {
      slides.push(open)
      const goesOn = own === null && head !== null
      open = joined([...(goesOn ? [text(`## ${head} (continued)`)] : []), ...group])
    }
    head = own ?? head
  }
  const [first = [], ...others] = [...slides, open]
  return [first, ...others.map((slide) => slide.map(withHeadline))]
}

/** The heading that says it may be on the slide before. */
const withHeadline = (part: ReportPart): ReportPart =>
  part.kind === 'finding' || part.kind === 'output' ? { ...part, repeats: false } : part

const text = (markdown: string): ReportPart => ({ kind: 'text', markdown })

/** What stays together: a heading and what follows it, and a whole list. */
function groupsOf(parts: readonly ReportPart[]): ReportPart[][] {
  const groups: ReportPart[][] = []
  for (const piece of parts.flatMap((part) => (part.kind === 'text' ? blocksOf(part) : [part]))) {
    const last = groups.at(-1)?.at(-1)
    if (last?.kind === 'text' && headingText(last.markdown) !== null) groups.at(-1)!.push(piece)
    else groups.push([piece])
  }
  return groups
}

function blocksOf({ markdown }: { markdown: string }): ReportPart[] {
  let inList = false
  const starts = parseMarkdown(markdown).flatMap(({ kind, start }) => {
    const goesOn = inList && (kind === 'item' || /\s/.test(markdown[start]!))
    inList = kind === 'item' || goesOn
    return goesOn ? [] : [start]
  })
  return starts.map((start, at) => text(markdown.slice(start, starts[at + 1]).trimEnd()))
}

/** Texts that follow each other as one. */
function joined(parts: readonly ReportPart[]): ReportPart[] {
  const all: ReportPart[] = []
  for (const part of parts) {
    const last = all.at(-1)
    if (part.kind === 'text' && last?.kind === 'text')
      all.splice(-1, 1, text(`${last.markdown}\n\n${part.markdown}`))
    else all.push(part)
  }
  return all
}

/** Its links lead to the slide on which a section begins. */
function relinked(part: ReportPart, firstSlides: readonly number[]): ReportPart {
  const toSlides = (markdown: string) =>
    markdown.replace(/\]\(#section-(\d+)\)/g, (link, n) => {
      const slide = firstSlides[n - 1]
      return slide ? `](${sectionHref(slide)})` : link
    })
  if (part.kind === 'text' || part.kind === 'action')
    return { ...part, markdown: toSlides(part.markdown) }
  if (part.kind !== 'questions') return part
  const items = part.items.map((item) =>
    item.reason ? { ...item, reason: toSlides(item.reason) } : item,
  )
  return { ...part, items }
}
