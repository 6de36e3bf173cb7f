import { escapeHtml } from '../../../base/character-references'
import { readZipEntry, writeZip, zipEntries } from '../../../reading/zip'

/**
 * The writer's package as PowerPoint wants it: `notes` are each slide's
 * paragraphs. PowerPoint offers to repair a file in which two shapes share an
 * id, and a notes page that says nothing only gets in the way.
 */
export function mendPackage(data: Uint8Array, notes: readonly (readonly string[])[]): Uint8Array {
  const isNoted = (n: string) => notes[Number(n) - 1]!.length > 0
  const names = zipEntries(data).filter((name) => {
    const n = /^ppt\/notesSlides\/.*notesSlide(\d+)\.xml/.exec(name)?.[1]
    return !name.endsWith('/') && (!n || isNoted(n))
  })
  const known = new Set(names)
  const entries = names.map((name) => {
    const bytes = readZipEntry(data, name, Number.POSITIVE_INFINITY)!
    const mend = /\.(?:xml|rels)$/.test(name) && mendsFor(name, { notes, isNoted, known })
    return { name, data: mend ? Buffer.from(mend(Buffer.from(bytes).toString())) : bytes }
  })
  return writeZip(entries)
}

interface Package {
  notes: readonly (readonly string[])[]
  isNoted: (slide: string) => boolean
  known: ReadonlySet<string>
}

function mendsFor(
  name: string,
  { notes, isNoted, known }: Package,
): ((xml: string) => string) | null {
  const noted = /^ppt\/notesSlides\/notesSlide(\d+)\.xml$/.exec(name)?.[1]
  if (noted) return (xml) => withParagraphs(xml, notes[Number(noted) - 1]!)
  if (/^ppt\/slides\/slide\d+\.xml$/.test(name)) return mendSlide
  if (name.startsWith('ppt/slides/_rels/'))
    return (xml) =>
      xml.replace(/<Relationship [^>]*notesSlide(\d+)\.xml"\/>/g, (link, n) =>
        isNoted(n) ? link : '',
      )
  if (name === 'ppt/presentation.xml') return notesMasterFirst
  if (name === '[Content_Types].xml')
    return (xml) =>
      xml
        .replace(/<Override PartName="\/([^"]+)"[^>]*\/>/g, (part, path) =>
          known.has(path) ? part : '',
        )
        .replace('image/jpg', 'image/jpeg')
  return null
}

function mendSlide(xml: string): string {
  let id = 0
  return (
    xml
      .replace(/<p:cNvPr id="\d+"/g, () => `<p:cNvPr id="${++id}"`)
      // A paragraph's properties stand once, before all its runs.
      .replace(/(?<=<\/a:r>)<a:pPr\b.*?<\/a:pPr>/gs, '')
  )
}

const notesMasterFirst = (xml: string): string => {
  const list = /<p:notesMasterIdLst>.*?<\/p:notesMasterIdLst>/s.exec(xml)?.[0] ?? ''
  return xml.replace(list, '').replace('<p:sldIdLst>', () => `${list}<p:sldIdLst>`)
}

const withParagraphs = (xml: string, paragraphs: readonly string[]): string =>
  xml.replace(/<a:p>(?:(?!<a:fld).)*?<\/a:p>/s, () =>
    paragraphs
      .map((text) =>
        text
          ? `<a:p><a:r><a:rPr lang="en-US"/><a:t>${escapeHtml(text)}</a:t></a:r></a:p>`
          : '<a:p/>',
      )
      .join(''),
  )
